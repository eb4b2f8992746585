/*
 * Presents a finished challenge run: the score counts up from zero, and the experience bar fills
 * one level at a time. build() lays the parts out from back to front, so its order decides what
 * covers what. The form works on its own copy of the run and changes only what it displays:
 * doProgressAction() moves points from expLeft_ to exp_ and calls itself again after each level
 * gained. Both buttons close the window first and change the scene afterwards.
 */
#include "game/battleui/FormChallengeResult.h"

#include <cmath>

#include "engine/core/Util.h"
#include "engine/texts/Text.h"
#include "game/battleui/ShareBlock.h"
#include "game/common/ModeName.h"
#include "game/effects/Confetti.h"
#include "game/scenes/Scenes.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/Progress.h"
#include "rules/research/Lines.h"
#include "rules/tables/ChallengeLevelDataManager.h"

namespace battleui {

using base::Ref;
using platform::Tween;
using profile::Challenge;
using tables::ChallengeLevelDataManager;
using texts::Text;
namespace ease = platform::ease;

namespace {

// A counted object rather than a local number, because the tween writes to it long after countTo()
// has returned.
struct Count : base::Object {
  double value = 0;
};

void countTo(const base::Life& life, const Ref<platform::TextField>& field, double from, double to, double seconds) {
  auto count = base::make<Count>();
  count->value = from;
  // Holds a plain pointer. The counted reference in `completed` keeps the number alive as long as
  // the tween keeps its callbacks.
  auto show = [field, count = count.get()] { field->setText(std::to_string(int(count->value))); };
  show();
  Tween::to(
      count.get(), seconds, {{platform::member<&Count::value>, to}}, ease::quadOut,
      {.life = life, .updated = show, .completed = [count, show] { show(); }});
}

}  // namespace

// The bar starts from the state before the run, with the whole gain still to be added.
FormChallengeResult::FormChallengeResult(const battle::RunResult& run)
    : Window("formChallengeResault", {.slide = 500, .seconds = 0.6, .silent = true}),
      run_(run),
      level_(run.levelBefore),
      exp_(run.expBefore),
      expLeft_(run.expGained) {}

void FormChallengeResult::build() {
  drawing_.picture(*this, "bg");
  buildScore();
  buildExperience();
  bind(drawing_.group(*this, {"next", "upgrade_Zi"}), [this] { upgrade(); });
  bind(drawing_.group(*this, {"winOneMore", "next_Zi"}), [this] { next(); });
  ShareBlock::addTo(
      *this, drawing_, {.stage = run_.stage, .level = run_.level, .score = run_.score, .points = run_.points});
}

void FormChallengeResult::buildScore() {
  // Newer challenges have mode numbers from 30000 on, but their best scores are stored under numbers from 0 on.
  constexpr int kNewSeries = 30000;
  const texts::VsMode* mode = profile::Progress::getStageLevelVSModeInfos(run_.stage, run_.level);
  // For example, mode 30002 reads the score stored under 2, while mode 5 keeps its number.
  int best = mode ? Challenge::getVSChallengeScoreHighest(mode->mode % kNewSeries) : 0;
  // The run is already saved, so a new record equals the stored best; a plain "greater than" would
  // miss it. Equalling an older record counts too.
  bool isBest = mode && run_.score >= best;
  constexpr double kCountMs = 2000;
  if (isBest) {
    constexpr int kConfetti = 40;
    // Added before the panel and the score, so the confetti falls behind them.
    addChild(make<effects::Confetti>(drawing_.at("sky").box, kConfetti, kCountMs));
  }
  drawing_.picture(*this, "blueBG");
  drawing_.picture(*this, "iconPoint");
  countTo(scope_, drawing_.field(*this, "score"), 0, run_.score, kCountMs / 1000);
  // Without a mode there is neither a stored best score nor a name to show.
  if (!mode) return;
  auto history = drawing_.field(*this, "historyBest", Text::TEXT_CHALLENGE_BEST_HISTORY_TOPIC + std::to_string(best));
  if (isBest) showBest(history, kCountMs);
  common::addModeName(scope_, *this, drawing_, "modeName", mode->mode);
}

// `history` names the new score, so it also appears only once the score has been counted up.
void FormChallengeResult::showBest(const Ref<platform::TextField>& history, double delayMs) {
  auto best = drawing_.picture(*this, "highest");
  // Makes the later bounce scale the picture around its center instead of a corner.
  media::VexelUtil::pivotInMiddle(*best);
  best->setVisible(false);
  history->setVisible(false);
  core::Util::callFunctionDelay(scope_, delayMs, [best, history] {
    best->setVisible(true);
    history->setVisible(true);
    input::DisplayUtil::bounceDisplayObject(best.get());
  });
}

void FormChallengeResult::buildExperience() {
  drawing_.picture(*this, "XingBiao");
  drawing_.picture(*this, "dengJi_Zi");
  levelText_ = drawing_.field(*this, "level");
  showLevel();
  // Rounding matters: 0.29 * 100 is slightly less than 29 in floating point and would otherwise be
  // cut to 28.
  if (const auto* row = ChallengeLevelDataManager::getLevelData(level_))
    drawing_.field(*this, "levelBonus", fmt::format("+{}%", std::lround(row->scoreGainRatio * 100)));
  drawing_.picture(*this, "JingYanTiaoDi");
  bar_ = drawing_.picture(*this, "JingYanTiao");
  percentage_ = base::make<platform::Container>();
  addChild(percentage_);
  percentText_ = drawing_.field(*percentage_, "expRate");
  drawing_.field(*percentage_, "expRateSign", "%");
  drawing_.field(*this, "expGain", fmt::format("+{}", run_.expGained));
  // Comes last, because it needs the bar and both percentage objects.
  doProgressAction();
}

void FormChallengeResult::showLevel() { levelText_->setText(fmt::format("Lv.{}", level_ + 1)); }

// Fills the bar up to the next level, then continues with the rest from there. At the highest level, the bar is full
// and shows no percentage.
void FormChallengeResult::doProgressAction() {
  const auto *row = ChallengeLevelDataManager::getLevelData(level_),
             *next = ChallengeLevelDataManager::getLevelData(level_ + 1);
  percentage_->setVisible(row && next);
  if (!row || !next) return media::VexelUtil::fillBar(*bar_, 1);
  // needExperience is a running total, not the size of a level. With thresholds 100 and 300, exp_
  // 250 and expLeft_ 120, this step takes 50 and fills the bar from 75% to 100%; the next level
  // starts with the remaining 70.
  int begin = row->needExperience, needed = next->needExperience, gained = std::min(expLeft_, needed - exp_);
  auto share = [&](int exp) { return double(exp - begin) / std::max(needed - begin, 1); };
  double from = share(exp_), to = share(exp_ + gained);
  // Booked before the animation runs, so `filled` already compares the final value.
  exp_ += gained;
  expLeft_ -= gained;
  media::VexelUtil::fillBar(*bar_, from);
  countTo(scope_, percentText_, from * 100, base::truncate(to * 100), 1);
  auto filled = [this, needed] {
    if (exp_ < needed) return;
    ++level_;
    showLevel();
    doProgressAction();
  };
  Tween::to(bar_.get(), 1, {{media::VexelUtil::filled, to}}, ease::quadOut, {.life = scope_, .completed = filled});
}

void FormChallengeResult::onLoadFailed() { scenes::returnFromBattle(run_.stage); }

// No connection is needed to leave.
void FormChallengeResult::next() {
  // Copies the stage, so the callback doesn't depend on the form still existing.
  close([stage = run_.stage] { scenes::returnFromBattle(stage); });
}

void FormChallengeResult::upgrade() {
  close([] { scenes::gotoHudMenuMain({.page = scenes::Page::Techs, .detail = int(research::Kind::Magic)}); });
}

}  // namespace battleui
