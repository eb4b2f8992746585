/*
 * Takes the mana settings from the battle mode or, where those are 0, from the player's own
 * values, and passes each later change through `set`, which caps and reports it.
 */
#include "rules/lane/MpManager.h"

#include "rules/lane/LanxManager.h"

namespace lane {

MpManager::MpManager(arena::Arena& arena) : arena_(arena) {
  const arena::Mode& mode = arena.mode;
  maxMp_ = mode.maxMana ? mode.maxMana : arena.options.playerMana;
  // With a maximum of 100 and no `startMana`, the battle starts at 50.
  currentMp_ = mode.startMana ? mode.startMana : maxMp_ / 2;
  sun_ = mode.sun ? mode.sun : arena.techs->getTechLevel(profile::TechConst::TECH_INDEX_PSI_ENERGY) + 11;
  smallSun_ = mode.smallSun ? mode.smallSun : sun_ / 2;
}

MpManager* MpManager::getExistInstance() {
  LanxManager* lane = LanxManager::getExistInstance();
  return lane ? &lane->mana : nullptr;
}

void MpManager::set(int mp) {
  // Only the upper end is limited here; `useMagic` checks the cost before it subtracts.
  currentMp_ = std::min(mp, maxMp_);
  arena_.send(SYNC_PLAYER_MP, currentMp_);
}

void MpManager::addOneSunToMp(Sun sun) { set(currentMp_ + (sun == Small ? smallSun_ : sun_)); }

void MpManager::recoverMp(int value) { set(value < 0 ? maxMp_ : currentMp_ + value); }

bool MpManager::useMagic(int mpCost) {
  if (mpCost > currentMp_) return false;
  set(currentMp_ - mpCost);
  return true;
}

}  // namespace lane
