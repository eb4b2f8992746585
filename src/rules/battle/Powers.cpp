/*
 * Decides whether the player may use a power, carries it out and collects its price. `use` asks
 * `refusal` first and then calls `act`, which ends with `spend` if the power took effect. Costs,
 * cooldowns and limits come from one table, and research changes some of them. Special gems and
 * the hammer's strike come later: the chosen gems wait in `targets_` or `hammerTarget_` until a
 * callback on `boardTime` deals with them. `tick` runs down the cooldowns and the super time.
 */
#include "rules/battle/Powers.h"

#include "engine/core/GuideEvents.h"
#include "rules/battle/Battle.h"
#include "rules/hazards/Patient.h"
#include "rules/profile/Codes.h"

namespace battle {

using profile::ItemConst, profile::MagicConst, profile::Soldier, profile::TechConst;
constexpr int kFreezerTech = TechConst::TECH_INDEX_GERMS_FREEZER,
              kCatalyzerTech = TechConst::TECH_INDEX_CELL_STRENGTHEN,
              kAntibioticTech = TechConst::TECH_INDEX_MAGIC_ANTIBIOTIC;

// A row has either a `tech`, and then costs mana, or an `item`; the other one is -1. Items have no
// increase by level, so it doesn't matter which level is found for a `tech` of -1.
struct Powers::Row {
  int tech, item;
  int mana, manaByTwoLevels;  // the cost, and its increase for every two levels of research
  int coolDown, coolDownByLevel;
  int firstLevelId = 0;                    // ID of the first level in which it is available
  int versusCoolDown = 0, versusUses = 0;  // for versus play; 0: the usual cooldown, unlimited uses
};
const Powers::Row& Powers::row(Power power) {
  static constexpr Row rows[] = {
      {kFreezerTech, -1, 40, 4, 60000, -2000, 1},
      {kCatalyzerTech, -1, 20, 2, 5000, 0, 3},
      {kAntibioticTech, -1, 30, 3, 30000, 0, 4},
      {-1, ItemConst::ITEM_ID_CELL_GENERATOR, 0, 0, 20000, 0, 0, 30000, ItemConst::ITEM_CELL_GENERATOR_USE_LIMIT_PVP},
      {-1, ItemConst::ITEM_ID_HAMMER, 0, 0, 2000, 0},
      {-1, ItemConst::ITEM_ID_SUPER_TIME, 0, 0, 40000, 0},
      {-1, ItemConst::ITEM_ID_ADD_SUN_ENERGY, 0, 0, 3000, 0, 0, 0, 1},
      {-1, ItemConst::ITEM_ID_CELL_DICE, 0, 0, 15000, 0},
      {-1, ItemConst::ITEM_ID_CELL_TRUMPET, 0, 0, 30000, 0, 0, 0, 1}};
  static_assert(std::size(rows) == Count, "each power needs a row, in the order of the enum");
  return rows[power];
}

static bool changesCells(Powers::Power power) { return power == Powers::Catalyzer || power == Powers::CellGenerator; }

Powers::Powers(Battle& battle) : superTime(battle), battle_(battle) {}

// Where research doesn't count, the level is -1, and the `+ 1` of the callers turns that into zero
// steps.
int Powers::level(int tech) const { return battle_.mode.research ? battle_.techs->getTechLevel(tech) : -1; }
bool Powers::isOpen(Power power) const { return row(power).firstLevelId <= battle_.scene().ID; }
int Powers::itemOf(Power power) const { return row(power).item; }
int Powers::cost(Power power) const {
  // Multiplies before it divides, and rounds down: the antibiotic costs 30 + 3 * 1 / 2 = 31 at
  // level 0 and 33 at level 1. From level 9 on, it stays at 45.
  return row(power).mana + row(power).manaByTwoLevels * std::min(level(row(power).tech) + 1, 10) / 2;
}
int Powers::coolDown(Power power) const {
  if (battle_.mode.isVersus() && row(power).versusCoolDown) return row(power).versusCoolDown;
  return row(power).coolDown + row(power).coolDownByLevel * std::min(level(row(power).tech) + 1, 10);
}

// The hammer counts as well, because it can still strike a gem when no moves are left.
bool Powers::canStillClearGems() const {
  return battle_.board->steps.canMove() || battle_.career->itemCount(itemOf(KnockHammer)) > 0;
}
bool Powers::isUsedUp(Power power) const {
  int most = row(power).versusUses;
  return battle_.mode.isVersus() && most && uses_[power] >= most;
}

// Gems chosen by an earlier use may still be waiting for their change, and a second use could pick
// them again.
bool Powers::waitsForBoard(Power power) const {
  return changesCells(power) && (!battle_.board->clickEnable() || !targets_.empty());
}

// `ItemLacking` makes the game offer to sell the item, so the reasons why it would be of no use now are checked first.
// In versus play, nothing is sold during the battle.
Powers::Answer Powers::refusal(Power power) const {
  const int item = itemOf(power);
  const bool isLacking = item >= 0 && freeItemUses <= 0 && battle_.career->itemCount(item) <= 0;
  if (battle_.judge->result() != Result::None) return Answer::Busy;
  if (!isOpen(power)) return Answer::Locked;
  if (waitsForBoard(power)) return Answer::Busy;
  if (isLacking && battle_.mode.isVersus()) return Answer::ItemLacking;
  if (timeLeft_[power] > 0) return Answer::CoolingDown;
  if (isUsedUp(power)) return Answer::UsedUp;
  if (power == SuperTime && battle_.scene().noTroops) return Answer::SummonForbidden;
  if ((changesCells(power) || power == SuperTime) && !canStillClearGems()) return Answer::NoMovesLeft;
  if (isLacking) return Answer::ItemLacking;
  return battle_.lane->mana.mp() < cost(power) ? Answer::ManaLacking : Answer::Done;
}

// While the hammer is held, using any power only puts it away, or does nothing once the hammer has
// a target.
Powers::Answer Powers::use(Power power) {
  if (isHoldingHammer_) {
    putHammerAway();
    return Answer::Busy;
  }
  Answer answer = refusal(power);
  if (answer == Answer::Done) answer = act(power);
  namespace Event = core::GuideEvent;
  if (isReported(power, answer))
    battle_.send(
        core::kGuideActionDone, itemOf(power) < 0 ? Event::SYNC_MAGIC_BOX_CLICKED : Event::SYNC_ITEM_BOX_CLICKED);
  return answer;
}

bool Powers::isReported(Power power, Answer answer) {
  if (power == KnockHammer) return false;  // the player still has to choose a cell
  if (answer == Answer::Done) return true;
  return changesCells(power) && (answer == Answer::NoNormalCell || answer == Answer::ManaLacking);
}

// Only a power that took effect reaches `spend`. The early returns cost nothing, and the hammer is
// paid for in `cancelKnockHammer`.
Powers::Answer Powers::act(Power power) {
  switch (power) {
    case Freezer:
      // Level -1 gives the base ID of this magic, and level 2 the base ID plus 3.
      battle_.cast({.magic = MagicConst::MAGIC_ID_GERMS_FREEZER + level(kFreezerTech) + 1, .target = Cell{}});
      break;
    case Antibiotic:
      battle_.cast(
          {.magic = MagicConst::MAGIC_ID_ANTIBIOTIC + level(kAntibioticTech) + 1,
           .target = Cell{0, battle_.lane->columnBeforeFront(Side::Right)}});
      break;
    case Catalyzer:
    case CellGenerator:
      if (bool byMagic = power == Catalyzer; !makeGemsSpecial(byMagic ? getCellChangeMagicCount() : 6, byMagic))
        return Answer::NoNormalCell;
      break;
    case SuperTime:
      if (!superTime.startSuperManTime()) return Answer::SuperTimeAlready;
      break;
    case MagicBottle:
      battle_.lane->mana.recoverMp();
      break;
    case CellDice:
      throwDice();
      break;
    case CellTrumpet:
      battle_.cast({.magic = MagicConst::MAGIC_ID_PVP_CELL_TRUMPET, .target = Cell{}});
      break;
    case KnockHammer:  // it is only used up when it strikes
      // The board isn't paused, since the player still picks a cell there and the strike waits on
      // `boardTime`.
      isHoldingHammer_ = true;
      battle_.pause(PauseReason::Hammer, Lane | Rest);
      return Answer::Done;
    case Count:  // there is no default, so the compiler reports a power that is missing here
      return Answer::Busy;
  }
  spend(power);
  return Answer::Done;
}

void Powers::spend(Power power) {
  timeLeft_[power] = coolDown(power);
  ++uses_[power];
  int item = itemOf(power);
  if (item < 0)
    battle_.lane->mana.useMagic(cost(power));
  else if (freeItemUses > 0)
    --freeItemUses;
  else
    battle_.career->useItem(item);
}

void Powers::refund(Power magic) {
  // Works only while the cooldown runs, and ends it, so a second refund of the same use gives
  // nothing. It is for magic only: an item wouldn't come back.
  if (std::exchange(timeLeft_[magic], 0) <= 0) return;
  battle_.lane->mana.recoverMp(cost(magic));
  --uses_[magic];
}

// Sends a super soldier immediately, and a second one if the player clears three gems of a random color within eight
// seconds.
void Powers::throwDice() {
  constexpr int kTime = 8000;
  battle_.summon({.kind = Soldier::SuperCell, .from = arena::Spot::Patient});
  battle_.send(hazards::SYNC_GEM_AI_TO_PATIENT_AMAZING, hazards::HazardComes);
  battle_.hazards->wishes.needCancelGemByType(
      battle_.random.below(board::ModelGem::kColors), kTime, ItemConst::PVP_ITEM_CELL_DICE_CANCEL_NEEDS,
      {0, {}, Soldier::SuperCell});
}

void Powers::tick(int milliseconds) {
  for (int& left : timeLeft_) left = std::max(0, left - milliseconds);
  superTime.tick(milliseconds);
}

// --- Turning gems into special gems ---

int Powers::getCellChangeMagicCount() const {
  if (battle_.mode.isVersus()) return 2;
  int researched = level(kCatalyzerTech);
  int count = 1;
  // These are two separate draws: with chances of 50 and 20, three gems come in 10 of 100 cases,
  // and the second draw alone is enough for two gems.
  for (int chance : {TechConst::chanceOfSecondCell(researched), TechConst::chanceOfThirdCell(researched)})
    count += battle_.random.below(100) < chance;
  return count;
}

// Chooses the gems now and changes them after the flight. Until then, `targets_` keeps the player
// from swapping, while the callback has its own copy of the list. If no gem is found, the result
// is false and nothing is paid.
bool Powers::makeGemsSpecial(int count, bool byMagic) {
  targets_ = battle_.board->getRandomGeneralNormalGemArr(count);
  battle_.boardTime.after(
      kFlightMs, [this, gems = targets_, byMagic] { changeGemToSpecialByMagicOrItemAction(gems, byMagic); });
  return !targets_.empty();
}

void Powers::changeGemToSpecialByMagicOrItemAction(const board::Gems& gems, bool byMagic) {
  constexpr int kPraise = 3;
  using Map = board::GemMapData;
  for (std::size_t i = 0; i < gems.size(); ++i) {
    // Six gems from the item become one colorful gem, two of the L type and three striped ones.
    // For magic, the kind is drawn for each gem separately.
    Map::Change byItem = i == 0 ? Map::ToColorful : i < 3 ? Map::ToLType : Map::ToStripe;
    battle_.board->changeGemToSpecial({gems[i]}, kPraise, byMagic ? drawSpecialKind() : byItem);
  }
  targets_.clear();
}

board::GemMapData::Change Powers::drawSpecialKind() {
  // Doesn't use `level`, since this research has an effect in versus play as well.
  int grade = battle_.techs->getTechLevel(kCatalyzerTech) + 1;
  // Out of 10000: at grade 3, draws below 1300 give a colorful gem, those from 1300 to 3899 an L
  // type, and the other 61 % a stripe.
  int colorful = 1000 + 100 * grade, bomb = 2000 + 200 * grade;
  int drawn = battle_.random.below(10000);
  if (drawn < colorful) return board::GemMapData::ToColorful;
  return drawn < colorful + bomb ? board::GemMapData::ToLType : board::GemMapData::ToStripe;
}

// --- The hammer ---

void Powers::cancelKnockHammer() {
  // With a target, this strikes and pays; without one, the hammer is put away for free. Because
  // `hammerTarget_` is emptied here, the callback from `knock` does nothing if the strike has
  // already been made.
  if (base::Ref<board::ModelGem> gem = std::exchange(hammerTarget_, nullptr)) {
    battle_.board->knock(*gem);
    spend(KnockHammer);
  }
  isHoldingHammer_ = false;
  battle_.resume(PauseReason::Hammer, Lane | Rest);
}

// Once a target is chosen, the strike can't be taken back.
void Powers::putHammerAway() {
  if (!hammerTarget_) cancelKnockHammer();
}

bool Powers::knock(arena::Cell cell) {
  base::Ref<board::ModelGem> gem = battle_.board->gem(cell);
  if (!isHoldingHammer_ || hammerTarget_ || !battle_.board->clickEnable() || gem->isRemoving) return false;
  hammerTarget_ = gem;
  battle_.boardTime.after(kHammerStrikeMs, [this, gem] {
    if (hammerTarget_ == gem) cancelKnockHammer();
  });
  return true;
}

// --- Super time ---

bool TickSuperManTimeManager::startSuperManTime() {
  if (timeLeft_ > 0) return false;
  timeLeft_ = TOTAL_SUPER_MAN_TIME;
  bannerTimeLeft_ = kBannerMs;
  arena_.send(kSuperTimeBanner);
  return true;
}

void TickSuperManTimeManager::tick(int milliseconds) {
  // The super time stands still while the banner is shown, so all of it is left afterwards.
  // `isSuperManTimeStop` holds back only that time and not the banner.
  if (bannerTimeLeft_ > 0) {
    bannerTimeLeft_ -= milliseconds;
    if (bannerTimeLeft_ <= 0) arena_.send(EVENT_ADD_SUPER_MAN_TIME_PARTICLE);
  } else if (timeLeft_ > 0 && !isSuperManTimeStop) {
    timeLeft_ -= milliseconds;
    if (timeLeft_ <= 0) arena_.send(EVENT_REMOVE_SUPER_MAN_TIME_PARTICLE);
  }
}

}  // namespace battle
