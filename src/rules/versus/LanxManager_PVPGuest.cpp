#include "rules/versus/LanxManager_PVPGuest.h"

namespace versus {

using base::Value;
using lane::LanxCoord, lane::LanxManager, lane::ModelLanx, lane::Side;

// Converts a position on the host's lane to the guest's lane, which is mirrored. The point where one side's soldiers
// enter becomes the point where the other side's soldiers enter.
static int mirrored(int x) {
  constexpr int kEntry = 16, kSum = 2 * LanxCoord::INIT_X + LanxCoord::SELF_UNIT_INIT_COL + kEntry;
  return kSum - x;
}

ModelLanx* LanxManager_PVPGuest::find(int index, Side side) const {
  ModelLanx* unit = lane_.unit(index);
  return unit && unit->isPushIn && unit->side() == side ? unit : nullptr;
}

void LanxManager_PVPGuest::killDeadUnits(const Value& player, Side side) {
  for (const UnitRecord& dead : readAll<UnitRecord>(player["BattleProcessDeadUnitInfos"])) {
    if (!dead.isDead) continue;
    deadIds_.insert(dead.index);
    if (ModelLanx* unit = find(dead.index, side); unit && !unit->isBase()) unit->beDeadAction();
  }
}

void LanxManager_PVPGuest::correct(const Value& player, Side side) {
  auto all = readAll<UnitRecord>(player["BattleProcessUnitInfos"]);
  for (const UnitRecord& reported : all) {
    if (ModelLanx* unit = find(reported.index, side)) {
      onlyOnHost_.erase(reported.index);
      correct(*unit, reported);
    } else if (++onlyOnHost_[reported.index] > DIFF_TOLERANCE_COUNT) {
      onlyOnHost_.erase(reported.index);
      add(reported, side);
    }
  }
  removeSurplus(all, side);
}

void LanxManager_PVPGuest::correct(ModelLanx& unit, const UnitRecord& reported) {
  if (unit.isBase()) {
    if (unit.hp() == reported.hp) return;
    unit.setHp(reported.hp);
    return static_cast<lane::ModelBase&>(unit).dispatchBaseHpEvent();
  }
  unit.buffs.syncBuffLanxs(reported.buffs);
  unit.correct(reported.hp, std::clamp(mirrored(reported.x), LanxCoord::INIT_X, LanxCoord::LANX_RIGHT_LIMIT_X));
}

void LanxManager_PVPGuest::add(const UnitRecord& reported, Side side) {
  // Adds only soldiers, and only if the ID is free, so that a wrong message can't replace a unit or a base.
  if (reported.type > profile::Soldier::Last || lane_.unit(reported.index)) return;
  lane::Arrival arrival{.column = std::max(0, LanxCoord::getColCoordFromX(mirrored(reported.x))), .id = reported.index};
  if (side == Side::Right)
    lane_.summonSelfSoldier(reported.type, arrival);
  else
    lane_.summonEnemySoldier(reported.type, arrival);
}

// Removes units that the guest's lane has created itself, if several reports in a row lack them. One isn't enough,
// since a host with a slow connection gets new soldiers later. For all other units, the host reports when they die.
void LanxManager_PVPGuest::removeSurplus(const std::vector<UnitRecord>& reported, Side side) {
  for (const auto& unit : lane_.getForceAllUnits(side)) {
    if (unit->id < LanxManager::GUESTS_OWN_IDS) continue;
    if (std::ranges::find(reported, unit->id, &UnitRecord::index) != reported.end()) {
      onlyOnGuest_.erase(unit->id);
    } else if (++onlyOnGuest_[unit->id] > DIFF_TOLERANCE_COUNT) {
      onlyOnGuest_.erase(unit->id);
      unit->beDeadAction();
    }
  }
}

}  // namespace versus
