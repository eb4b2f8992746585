/*
 * Plays the movie for an upgrade and closes itself. play either opens the window or, if there is
 * nothing to show, calls `over` at once; otherwise `over` runs when the window closes. build
 * chooses between two scenes, each a chain of timers and tweens that ends in closeAfter. These are
 * tied to scope_.
 */
#include "game/research/TechUpgradeMovie.h"

#include <algorithm>

#include "engine/core/Util.h"
#include "game/common/HeartFlowerViewSpine.h"
#include "game/research/CellLevelUpBoard.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Progress.h"

namespace research {
namespace {

using media::VexelUtil::put;
using profile::Progress;
using enum profile::Soldier::Kind;

// The soldiers to show for each line of research.
constexpr int kNobody = 0;
// Indexed by the line of research. Short rows are filled up with 0, which is kNobody, so soldiers
// must stand at the front of their row.
constexpr int kSoldiers[][3] = {
    {Baby, Uncle, SuperCell},
    {MittBoxer, Champion},
    {ShowerSinger, RockStar},
    {FizzChemist, Professor},
    {PillowFighter, GoodKnight},
    {Tickler, CarnivalQueen},
    {BubbleHealer, BathQueen},
    {BigEater},
    {},
    {QueenBee},
    {BirthdayBomb}};
constexpr double kPlaces[][3] = {{}, {380}, {290, 530}, {200, 380, 560}};  // x of one, two or three soldiers
constexpr double kGround = 530, kLift = 13, kSize = 1.2;

constexpr std::uint32_t kLight = 10014;
constexpr double kDelayBeforeMs = 1000, kDelayAfterMs = 2000;  // ms before the level rises, and after

}  // namespace

void TechUpgradeMovie::play(int tech, int level, const Done& over) {
  bool hasMovie = tech < int(std::size(kSoldiers)) || tech == profile::TechConst::TECH_INDEX_ADRENALINE;
  // A second movie is never opened over a running one, but its caller still gets the answer.
  if (!hasMovie || getExistInstance()) return over();
  show(tech, level, over);
}

TechUpgradeMovie::TechUpgradeMovie(int tech, int level, Done over)
    : Window("techUpgradeRes", {.slide = 0, .seconds = 0, .silent = true, .onClosed = std::move(over)}),
      tech_(tech),
      level_(level),
      hp_(Progress::maxHpAt(level)) {}

void TechUpgradeMovie::build() {
  if (tech_ == profile::TechConst::TECH_INDEX_ADRENALINE) {
    buildFlower();
  } else {
    buildSoldiers();
  }
}

void TechUpgradeMovie::addLight(base::Point position) {
  put(*this, base::make<resources::Figure>(kLight), position)->play("animation", false);
}

void TechUpgradeMovie::closeAfter(double delay) {
  core::Util::callFunctionDelay(scope_, delay, [this] { close(); });
}

// --- soldiers ---

void TechUpgradeMovie::buildSoldiers() {
  const auto& units = kSoldiers[tech_];
  // Counts the soldiers by leaving out the fillers: {BigEater} has two of them, so 3 - 2 = 1, and
  // the soldier stands at x 380.
  auto count = std::size(units) - std::size_t(std::ranges::count(units, kNobody));
  for (std::size_t i = 0; i < count; ++i) {
    double x = kPlaces[count][i];
    // Added before the soldier, so that the light lies behind the figure.
    addLight({x, kGround});
    soldiers_.push_back(put(*this, base::make<common::UnitFigure>(units[i]), {x, kGround - kLift}));
    soldiers_.back()->setScale(kSize);
  }
  auto board = put(*this, base::make<CellLevelUpBoard>(drawing_.in("cells")));
  // The board begins with the old level, so that the new one can be seen to arrive.
  board->setCurrentLevelView(level_);
  auto landed = [this] {
    attack();
    closeAfter(kDelayAfterMs);
  };
  // The soldiers attack after 1 second, when the slot starts to fall, and again when it lands half
  // a second later. The window closes 2 seconds after that, 3.5 seconds in all. If the board has
  // no slot for the new level, it calls `landed` at once, so the movie still ends.
  core::Util::callFunctionDelay(scope_, kDelayBeforeMs, [this, board, landed] {
    attack();
    board->doLevelUpHandle(level_ + 1, landed);
  });
}

void TechUpgradeMovie::attack() {
  for (const auto& soldier : soldiers_) soldier->toAttackAction();
}

// --- the flower ---

void TechUpgradeMovie::buildFlower() {
  constexpr base::Point kMiddle{480, 420}, kFlower{496, 405};
  constexpr double kStretched = 1.1, kLampSeconds = 0.6;  // the numbers wait until the lamp is on
  addLight(kMiddle);
  put(*this, base::make<common::HeartFlowerViewSpine>(), kFlower);
  resources::Drawing drawing = drawing_.in("base");
  drawing.picture(*this, "HpBarUpBack");
  auto bar = drawing.picture(*this, "HpBarUp");
  txtPlayerHp_ = drawing.field(*this, "hp");
  txtPlayerMaxHp_ = drawing.field(*this, "hp-max");
  // Fills in the old health for the time before the tween starts. Both text fields must exist by
  // now.
  showHp();
  // Lets the tween change the field hp_ itself, and `updated` copies each value to the texts.
  static constexpr const platform::Member& hp = platform::member<&TechUpgradeMovie::hp_>;
  platform::Tween::to(
      bar.get(), 1, {{platform::prop::scaleX, kStretched}}, platform::ease::quadOut,
      {.life = scope_, .delay = kLampSeconds});
  // Runs in step with the bar: 0.6 seconds of delay, 1 second of counting, then 1 more second
  // before the window closes.
  platform::Tween::to(
      this, 1, {{hp, double(Progress::maxHpAt(level_ + 1))}}, platform::ease::quadOut,
      {.life = scope_,
       .delay = kLampSeconds,
       .updated = [this] { showHp(); },
       .completed = [this] { closeAfter(kDelayBeforeMs); }});
}

void TechUpgradeMovie::showHp() {
  // Both texts show the same number, since the flower is at full health. Fractions that arise
  // while counting are cut off, so 105.7 appears as 105.
  txtPlayerHp_->setText(std::to_string(int(hp_)) + "/");
  txtPlayerMaxHp_->setText(std::to_string(int(hp_)));
}

}  // namespace research
