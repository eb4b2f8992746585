#include "rules/board/GemToLanxManager.h"

#include "rules/board/GemMapData.h"
#include "rules/profile/Codes.h"

namespace board {
namespace {

using profile::ItemConst;
using profile::MagicConst;
using profile::TechConst;
using enum profile::Soldier::Kind;

constexpr int kMatchesHurtEnemies = 1;  // value of a level's `battleType`: matches hurt marked enemies directly
constexpr int kTroopInterval = 1000;    // ms

// The soldier that a match makes, and the image that flies to the base. For matches of three, `soldier` is 0, since
// `cancel3Handler` chooses their soldiers later.
struct Troop {
  int soldier = 0, image = soldier;
};
struct Magic {
  int id = 0, tech = 0;  // `tech`: the research that makes it stronger
  GemEffect::What effect = {};
};
constexpr Magic kBuff{
    MagicConst::MAGIC_ID_STRIPE_EXCHANGE_BUFF, TechConst::TECH_INDEX_STRIPE_ENERGY, GemEffect::MagicOfStripes};
constexpr Magic kTimeFreeze{
    MagicConst::MAGIC_ID_COLORFUL_EXCHANGE_TIME_FREEZE, TechConst::TECH_INDEX_TIME_STASIS, GemEffect::MagicOfColorfuls};

}  // namespace

// Effect of one kind of match on the lane.
struct GemToLanxManager::Row {
  arena::MatchKind matchKind;
  int damage;
  bool hurtsAll = false;  // all enemies, not only the first one with a mark of the match's color
  Troop troop = {};
  // Can come instead of `troop`, if the player has a badge of the match's color. If there is such a soldier, both
  // depend on the color: its number (0 to 5) is added to those of soldier and image.
  Troop super = {};
  Magic magic = {};
};

constexpr GemToLanxManager::Row GemToLanxManager::kRows[] = {
    {.matchKind = arena::Three, .damage = 250, .troop = {.image = Baby}},
    {.matchKind = arena::Four, .damage = 500, .troop = {MittBoxer}, .super = {Champion}},
    {.matchKind = arena::Crossing, .damage = 1000, .troop = {BigEater}},
    {.matchKind = arena::Five, .damage = 2000},
    {.matchKind = arena::TwoStripes, .damage = 400, .hurtsAll = true, .magic = kBuff},
    {.matchKind = arena::StripeAndBomb,
     .damage = 750,
     .hurtsAll = true,
     .troop = {GrandMittBoxer, MittBoxer},
     .super = {GrandChampion, Champion}},
    {.matchKind = arena::TwoBombs, .damage = 1000, .hurtsAll = true, .troop = {GiantEater, BigEater}},
    {.matchKind = arena::ColorfulAndStripe, .damage = 1200, .hurtsAll = true, .troop = {QueenBee}},
    {.matchKind = arena::ColorfulAndBomb, .damage = 1500, .hurtsAll = true, .troop = {BirthdayBomb}},
    {.matchKind = arena::TwoColorful, .damage = 2000, .hurtsAll = true, .magic = kTimeFreeze},
};

void GemToLanxManager::statisCancelSet(arena::MatchKind matchKind, int color, base::Point point) {
  const Row& row = *std::ranges::find(kRows, matchKind, &Row::matchKind);
  arena_.onMatchCleared(matchKind, point);
  if (matchKind == arena::Three) ++matchesOfThree_;
  if (row.troop.image && !arena_.scene().noTroops) queueTroop(row, color, point);
  if (arena_.scene().battleType == kMatchesHurtEnemies)
    arena_.hurtMarked(row.hurtsAll ? -1 : color, row.damage, point);
  else if (row.magic.id)
    castMagic(row, point);
}

// Shows the soldier's image flying to the base. `sendSoldiers` sends the soldier itself later.
void GemToLanxManager::queueTroop(const Row& row, int color, base::Point point) {
  int badge = ItemConst::ITEM_ID_CHAMPION_BADGE + color;
  bool isSuper = row.super.soldier && arena_.itemCount(badge) > 0 && chance(arena_.mode.superSoldierChance);
  if (isSuper) arena_.useItem(badge);
  auto [soldier, image] = isSuper ? row.super : row.troop;
  if (row.super.soldier) {
    soldier += color;
    image += color;
  }
  if (soldier)
    summonSoldierTypeArr_.push_back(soldier);
  else if (arena_.isSuperManTime())
    image = SuperCell;
  board_.show(
      {.what = GemEffect::TroopAppears, .point = point, .kind = image, .strong = isSuper, .leavesTrail = soldier > 0});
}

void GemToLanxManager::castMagic(const Row& row, base::Point point) {
  board_.show({.what = row.magic.effect, .point = point});
  arena_.cast({.magic = row.magic.id + level(row.magic.tech) + 1, .target = Cell{0, 0}});
}

// The board resets its count before `roundHandler` runs, so the highest number of the turn is kept here.
void GemToLanxManager::onCombosChanged(int combos) {
  highestCombos_ = std::max(highestCombos_, combos);
  if (combos == 3) combosChangeGem(GemMapData::ToStripe);
  if (combos == 5) combosChangeGem(GemMapData::ToLType);
  if (combos == 8) combosChangeGem(GemMapData::ToColorful);
}

// `change` is a `GemMapData::Change`, and also selects the praise, since `GemEffect::Praise` numbers it in the same
// order.
void GemToLanxManager::combosChangeGem(int change) {
  if (chance(TechConst::chanceOfComboCell(level(TechConst::TECH_INDEX_CHAIN_REACTION))))
    board_.changeGemToSpecial(board_.getRandomGeneralNormalGemArr(1), change, GemMapData::Change(change));
}

void GemToLanxManager::roundHandler() {
  if (!arena_.mode.sendsTroopsEachSecond) sendSoldiers();
  highestCombos_ = 0;
}

void GemToLanxManager::tick(int milliseconds) {
  if (!arena_.mode.sendsTroopsEachSecond) return;
  timeSinceSent_ += milliseconds;
  if (timeSinceSent_ < kTroopInterval) return;
  timeSinceSent_ -= kTroopInterval;
  sendSoldiers();
}

void GemToLanxManager::sendSoldiers() {
  std::vector<int> troops;
  if (!arena_.scene().noTroops) troops = cancel3Handler();
  troops.insert(troops.end(), summonSoldierTypeArr_.begin(), summonSoldierTypeArr_.end());
  matchesOfThree_ = 0;
  summonSoldierTypeArr_.clear();
  if (!troops.empty()) arena_.sendTroops(std::move(troops));
}

// Returns the soldiers for the matches of three since the last call, the strongest first. Uncles normally need three
// combos, super soldiers five, and both need research, except in modes without `troopsByResearch`.
std::vector<int> GemToLanxManager::cancel3Handler() {
  if (arena_.isSuperManTime()) return std::vector<int>(std::size_t(matchesOfThree_), SuperCell);
  std::vector<int> troops;
  if (matchesOfThree_ > 0 && combosGiveSuper()) {
    troops.push_back(SuperCell);
    --matchesOfThree_;
  }
  bool needsResearch = arena_.mode.troopsByResearch;
  int level = needsResearch ? this->level(TechConst::TECH_INDEX_BABY_FAMILY) : 0;
  bool supers = highestCombos_ >= 5 && (!needsResearch || level >= 4),
       uncles = highestCombos_ >= 3 && (!needsResearch || level >= 2);
  int superBelow = supers ? 5 + level + 1 : 0;  // a `draw` below this gives a super soldier
  int uncleBelow = supers ? 15 + 2 * (level + 1) : uncles ? 20 + 2 * (level + 1) : 0;
  for (int i = 0; i < matchesOfThree_; ++i) {
    int draw = arena_.random.below(100);
    if (supers && i < 2) draw = i == 0 ? 0 : superBelow;  // the first two are always a super soldier and an uncle
    if (!supers && uncles && i == 0) draw = 0;
    troops.push_back(draw < superBelow ? SuperCell : draw < uncleBelow ? Uncle : Baby);
  }
  std::ranges::sort(troops, std::greater());
  return troops;
}

// With the challenge item `CHALLENGE_ITEM_ID_COMBOS_SUPER`, two to four combos can turn one soldier into a super
// soldier.
bool GemToLanxManager::combosGiveSuper() {
  constexpr int kChances[] = {0, 0, 1500, 5000, 10000};
  return arena_.isCombosSuperUsing() && highestCombos_ < int(std::size(kChances)) && chance(kChances[highestCombos_]);
}

}  // namespace board
