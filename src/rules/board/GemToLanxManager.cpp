#include "rules/board/GemToLanxManager.h"

#include "rules/board/GemMapData.h"
#include "rules/profile/Codes.h"

namespace board {
namespace {

using profile::ItemConst;
using profile::MagicConst;
using profile::TechConst;
using enum profile::Soldier::Kind;

constexpr int kCellsHurt = 1;  // a level's battleType
constexpr int kSecond = 1000;

struct Troop {
  int soldier = 0, picture = soldier;
};
struct Magic {
  int id = 0, tech = 0;  // research makes it stronger
  GemEffect::What seen = {};
};
constexpr Magic kBuff{
    MagicConst::MAGIC_ID_STRIPE_EXCHANGE_BUFF, TechConst::TECH_INDEX_STRIPE_ENERGY, GemEffect::MagicOfStripes};
constexpr Magic kTimeFreeze{
    MagicConst::MAGIC_ID_COLORFUL_EXCHANGE_TIME_FREEZE, TechConst::TECH_INDEX_TIME_STASIS, GemEffect::MagicOfColorfuls};

}  // namespace

// What a tally does on the lane. Where it holds a colour, that is added to soldiers and pictures.
struct GemToLanxManager::Row {
  int matchKind;  // the first one, where it holds a colour
  int damage;
  bool hurtsAll = false;  // not only the front one that is marked with the colour
  Troop troop = {};
  Troop super = {};  // with a badge of the colour
  Magic magic = {};
};

constexpr GemToLanxManager::Row GemToLanxManager::kRows[] = {
    {.matchKind = arena::Three, .damage = 250, .troop = {.picture = Baby}},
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

const GemToLanxManager::Row& GemToLanxManager::rowOf(int matchKind) {
  const Row* row = std::end(kRows) - 1;
  while (row->matchKind > matchKind) --row;
  return *row;
}

void GemToLanxManager::statisCancelSet(arena::MatchKind matchKind, int color, base::Point point) {
  const Row& row = rowOf(matchKind);
  arena_.onMatchCleared(matchKind, color, point);
  if (matchKind == arena::Three) ++threes_;
  if (row.troop.picture && !arena_.scene().noTroops) queueTroop(row, matchKind - row.matchKind, point);
  if (arena_.scene().battleType == kCellsHurt)
    arena_.hurtMarked(row.hurtsAll ? -1 : color, row.damage, point);
  else if (row.magic.id)
    castMagic(row, point);
}

// Its picture flies to the base at once, the soldier sets out when the turn ends.
void GemToLanxManager::queueTroop(const Row& row, int color, base::Point point) {
  int badge = ItemConst::ITEM_ID_CHAMPION_BADGE + color;
  bool isSuper = row.super.soldier && arena_.itemCount(badge) > 0 && chance(arena_.mode.superSoldierChance);
  if (isSuper) arena_.useItem(badge);
  auto [soldier, picture] = isSuper ? row.super : row.troop;
  picture += color;
  if (soldier)
    summonSoldierTypeArr_.push_back(soldier + color);
  else if (arena_.isSuperManTime())
    picture = SuperCell;
  board_.show(
      {.what = GemEffect::TroopAppears, .point = point, .kind = picture, .strong = isSuper, .shadow = soldier > 0});
}

void GemToLanxManager::castMagic(const Row& row, base::Point point) {
  board_.show({.what = row.magic.seen, .point = point});
  arena_.cast({.magic = row.magic.id + level(row.magic.tech) + 1, .target = Cell{0, 0}});
}

// Keeps the highest number of the turn, since the board counts from 0 again before the turn ends.
void GemToLanxManager::onCombosChanged(int combos) {
  combos_ = std::max(combos_, combos);
  if (combos == 3) combosChangeGem(GemMapData::ToStripe);
  if (combos == 5) combosChangeGem(GemMapData::ToLType);
  if (combos == 8) combosChangeGem(GemMapData::ToColorful);
}

// The words of praise are numbered as the changes.
void GemToLanxManager::combosChangeGem(int change) {
  if (chance(TechConst::chanceOfComboCell(level(TechConst::TECH_INDEX_CHAIN_REACTION))))
    board_.changeGemToSpecial(board_.getRandomGeneralNormalGemArr(1), change, GemMapData::Change(change));
}

void GemToLanxManager::roundHandler() {
  if (!arena_.mode.troopsEachSecond) send();
  combos_ = 0;
}

void GemToLanxManager::tick(int milliseconds) {
  if (!arena_.mode.troopsEachSecond) return;
  sinceSent_ += milliseconds;
  if (sinceSent_ < kSecond) return;
  sinceSent_ -= kSecond;
  send();
}

void GemToLanxManager::send() {
  std::vector<int> troops;
  if (!arena_.scene().noTroops) troops = cancel3Handler();
  troops.insert(troops.end(), summonSoldierTypeArr_.begin(), summonSoldierTypeArr_.end());
  threes_ = 0;
  summonSoldierTypeArr_.clear();
  if (!troops.empty()) arena_.sendTroops(std::move(troops));
}

// The strongest first. Uncles come with three combos, supers with five, when research has got that far.
std::vector<int> GemToLanxManager::cancel3Handler() {
  if (arena_.isSuperManTime()) return std::vector<int>(std::size_t(threes_), SuperCell);
  std::vector<int> troops;
  if (threes_ > 0 && combosGiveSuper()) {
    troops.push_back(SuperCell);
    --threes_;
  }
  bool all = !arena_.mode.troopsByResearch;
  int level = all ? 0 : this->level(TechConst::TECH_INDEX_BABY_FAMILY);
  bool supers = combos_ >= 5 && (all || level >= 4), uncles = combos_ >= 3 && (all || level >= 2);
  int superBelow = supers ? 5 + level + 1 : 0;  // of 100
  int uncleBelow = supers ? 15 + 2 * (level + 1) : uncles ? 20 + 2 * (level + 1) : 0;
  for (int i = 0; i < threes_; ++i) {
    int draw = arena_.random.below(100);
    if (supers && i < 2) draw = i == 0 ? 0 : superBelow;  // one of each is certain
    if (!supers && uncles && i == 0) draw = 0;
    troops.push_back(draw < superBelow ? SuperCell : draw < uncleBelow ? Uncle : Baby);
  }
  std::ranges::sort(troops, std::greater());
  return troops;
}

// With this item of the challenge a turn of combos may send one more super soldier.
bool GemToLanxManager::combosGiveSuper() {
  constexpr int kChances[] = {0, 0, 1500, 5000, 10000};
  return arena_.isCombosSuperUsing() && combos_ < int(std::size(kChances)) && chance(kChances[combos_]);
}

}  // namespace board
