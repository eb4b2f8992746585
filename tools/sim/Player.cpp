/*
 * Plays a battle in the place of a person. playOut() steps the player and the battle in turn; when
 * the player's waiting time is over, tick() takes suns, tries magic and then lets move() rate the
 * possible swaps and play the best. What the player overlooks is drawn with chance() from one
 * random sequence, so adding or dropping a draw changes the decisions that follow.
 */
#include "sim/Player.h"

namespace sim {

using arena::Cell, arena::Side;
using battle::Powers;
using board::GemCoord, board::ModelGem, board::Patterns;

// The worth of a pair of special gems that the player overlooks. If nothing else can be swapped, the eye shows it.
static constexpr double kOverlooked = .01;

// After the name and the two times come fours, pairs, purpose, magic and suns: a weak player
// notices a match of four with probability .2, and a pair with .35.
const Skill Skill::beginner{"beginner", 4000, 6000, 0, 0, .3, 0, .5};
const Skill Skill::weak{"weak", 4000, 6000, .2, .35, .3, .25, .5};
const Skill Skill::average{"average", 3000, 5000, .45, .67, .5, .5, .7};
const Skill Skill::good{"good", 2000, 3200, .85, .95, .85, .9, .95};

void Player::tick(int milliseconds) {
  untilMove_ -= milliseconds;
  // The time keeps falling below 0 while the board takes no clicks, so the player acts as soon as
  // it does again.
  if (untilMove_ > 0 || !battle_.board->clickEnable() || !battle_.runs(battle::Board)) return;
  untilMove_ = skill_.quickest + random_.below(skill_.slowest - skill_.quickest);
  // A copy of the list, since taking a sun may change the original during the loop.
  auto suns = battle_.board->suns.suns();
  for (const auto& sun : suns)
    if (!sun->isTaken() && chance(skill_.suns)) battle_.board->suns.take(*sun);
  useMagic();
  move();
}

void Player::move() {
  auto& board = *battle_.board;
  types_ = board.types();
  // Drawn once for the whole move, so that all swaps are rated by the same standard.
  bool withPurpose = chance(skill_.purpose);
  Move best{};
  // Only the right and lower neighbors are tried, so each pair of cells comes up once.
  for (int row = 0; row < GemCoord::rowMax; ++row)
    for (int col = 0; col < GemCoord::colMax; ++col)
      for (Cell next : {Cell{row, col + 1}, Cell{row + 1, col}}) {
        if (!GemCoord::isCellValid(next) || battle_.isCellLocked({row, col}) || battle_.isCellLocked(next)) continue;
        Move move{board.gem({row, col}), board.gem(next)};
        if (move.gem->isGemMirage() || move.other->isGemMirage()) continue;
        move.worth = worthOf(move, withPurpose);
        // The player chooses at random among moves that are about equally good.
        if (move.worth > kOverlooked) move.worth += random_.next();
        if (move.worth > best.worth) best = move;
      }
  if (best.worth > 0) board.changeGemPos(best.gem, best.other);
}

double Player::worthOf(const Move& move, bool withPurpose) {
  if (double worth = worthOfPair(*move.gem, *move.other)) return chance(skill_.pairs) ? worth : kOverlooked;
  // These are references into types_: the swap is tried there and must be undone before returning,
  // since the next swap is rated on the same copy.
  int& from = types_[Patterns::index(move.gem->cell)];
  int& to = types_[Patterns::index(move.other->cell)];
  if (from == to) return 0;
  std::swap(from, to);
  double worth = worthOfMatch(move.other->cell, to, withPurpose);
  worth += worthOfMatch(move.gem->cell, from, withPurpose);
  std::swap(from, to);
  return worth;
}

// Rates the swap of two special gems, or of a rainbow flower and any other gem. Returns 0 for other gems.
double Player::worthOfPair(const ModelGem& gem, const ModelGem& other) {
  if (gem.isGemColorful() || other.isGemColorful()) return gem.isGemSpecial() && other.isGemSpecial() ? 9 : 4;
  if (!gem.isGemSpecial() || !other.isGemSpecial()) return 0;
  return gem.isGemStripe() && other.isGemStripe() ? 4 : 7;
}

double Player::worthOfMatch(Cell at, int color, bool withPurpose) {
  std::vector<Cell> match;
  int longest = 0, lines = 0;
  for (Cell step : {Cell{0, 1}, Cell{1, 0}}) {
    std::vector<Cell> line{at};
    for (int direction : {-1, 1})
      for (Cell next{at.row + direction * step.row, at.col + direction * step.col};
           GemCoord::isCellValid(next) && types_[Patterns::index(next)] == color;
           next.row += direction * step.row, next.col += direction * step.col)
        line.push_back(next);
    if (line.size() < 3) continue;
    ++lines;
    longest = std::max(longest, int(line.size()));
    match.insert(match.end(), line.begin(), line.end());
  }
  if (lines == 0) return 0;
  double worth = 1;
  if ((lines == 2 || longest > 3) && chance(skill_.fours)) worth = longest > 4 ? 4 : lines == 2 ? 3.5 : 3;
  // An unwanted color can make 1 - 1.5 = -.5. The floor of .1 keeps such a match playable, and
  // above kOverlooked.
  return withPurpose ? std::max(.1, worth + purposeOf(match, color)) : worth;
}

double Player::purposeOf(const std::vector<Cell>& cells, int color) {
  double worth = 0;
  for (const auto& wish : battle_.hazards->wishes.wishes())
    if (wish->color == color) worth += wish->kind == hazards::CancelRequire::Need ? 2 : -1.5;
  const auto& goals = battle_.scene().winRequirementData.appointCellTypes;
  for (const auto& goal : goals)
    if (goal.type == color && battle_.statistics.getCancelGemByType(color) < goal.countRequire) worth += 2;
  if (battle_.scene().battleType == 1 && battle_.lane->getFrontSpecialFlagUnit(color)) worth += 2;
  for (Cell cell : cells) {
    for (const auto& board : battle_.hazards->backBoards.boards()) worth += board->cell() == cell ? 1.5 : 0;
    for (const auto& affliction : battle_.hazards->afflictions.active())
      worth += affliction->targetGem->cell == cell ? 2 : 0;
    if (battle_.stars && battle_.stars->star() && battle_.stars->star()->gem->cell == cell) worth += 1.5;
  }
  return worth;
}

// Uses the freezer if many germs are near the flower, the antibiotic against a group of germs, and the catalyst if no
// germ is near.
void Player::useMagic() {
  int crowd = 0, near = 0;
  auto* front = battle_.lane->getFrontUnit(Side::Left);
  for (const auto& unit : battle_.lane->units(Side::Left)) {
    crowd += !unit->isBase() && unit->x() > front->x() - 120;
    near += !unit->isBase() && unit->x() > 420;
  }
  auto use = [&](Powers::Power power) {
    // The draw comes first, so a power that the player overlooks isn't even tried. If the answer
    // isn't Done, useMagic() goes on to the next power.
    return chance(skill_.magic) && battle_.powers.use(power) == Powers::Answer::Done;
  };
  if (near >= 5 && use(Powers::Freezer)) return;
  if (crowd >= 3 && use(Powers::Antibiotic)) return;
  if (near == 0 && battle_.lane->mana.mp() >= 60) use(Powers::Catalyzer);
}

int playOut(
    battle::Battle& battle, const Skill& skill, std::uint64_t seed, const std::function<void(int time)>& watch,
    int handsOff) {
  constexpr int kStep = 16, kLongest = 20 * 60 * 1000;  // both in ms
  Player player(battle, skill, seed);
  int time = 0;
  auto step = [&] {
    if (time < handsOff) player.tick(kStep);
    battle.tick(kStep);
  };
  battle.resume(battle::PauseReason::Start);
  // The time grows after each step, so a result in the first step gives 16. `watch` gets the time
  // at which the step began.
  for (; time < kLongest && battle.judge->result() == battle::Result::None; time += kStep) {
    step();
    if (watch) watch(time);
  }
  // `time` stays as it is here, so the extra second isn't part of the returned length.
  for (int after = 0; after < 1000; after += kStep) step();
  return time;
}

}  // namespace sim
