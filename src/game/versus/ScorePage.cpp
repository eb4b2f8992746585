/*
 * Builds either lobby page from a description: `table` supplies the pictures, statistics and
 * ranking for a kind, and `onCreate` turns them into fields, arrows, a button and the mascot. The
 * statistics hold functions instead of values, so `showStatistics` can be called again to refresh
 * the texts. `fields_` is filled in the order of the table's statistics, and the same index must
 * mean the same value in both.
 */
#include "game/versus/ScorePage.h"

#include "engine/core/TickManager.h"
#include "game/challenge/FormLeaderBoard.h"
#include "game/versus/EffectArrowUpDown.h"
#include "rules/profile/Versus.h"

namespace versus {

using profile::Versus;

namespace {

// Decides what number goes to the arrow: the battle's reward, 1, or 0 for `ArrowOnly`. `None`
// means that there is no arrow.
enum Change { None, ByReward, ByOne, ArrowOnly };

}  // namespace

struct ScorePage::Statistic {
  const char* field;
  int (*value)();
  int (*highest)() = nullptr;  // the highest value so far, which is shown in brackets
  base::Point arrow = {};      // position of the arrow on the page
  Change change = None;
  std::optional<Verdict> verdict = {};  // the arrow only appears after this verdict; empty: after any
};

struct ScorePage::Table {
  const char* state;
  std::initializer_list<const char*> pictures;
  std::span<const Statistic> statistics;
  int ranking = -1;  // the ranking that a button opens; -1: no button
};

const ScorePage::Table& ScorePage::table(Kind kind) {
  static const Statistic kScores[] = {
      {"total", Versus::getPVPScoreTotal, nullptr, {444, 48}, ByReward},
      {"fights", Versus::getPVPBattleCountTotal, nullptr, {704, 48}, ByOne},
      {"week", Versus::getPVPScoreWeek, nullptr, {444, 87}, ByReward},
      {"lastWeek", Versus::getPVPScoreLastWeek},
      {"lastRank", Versus::getPVPScoreLastWeekRank}};
  static const Statistic kRecords[] = {
      {"won", Versus::getPVPWinCountTotal, nullptr, {365, 48}, ByOne, Verdict::Won},
      {"lost", Versus::getPVPLoseCountTotal, nullptr, {530, 48}, ByOne, Verdict::Lost},
      {"drawn", Versus::getPVPDrawCountTotal, nullptr, {695, 48}, ByOne, Verdict::Drawn},
      {"winStreak",
       Versus::getPVPWinningStreakCurrent,
       Versus::getPVPWinningStreakHighest,
       {455, 102},
       ArrowOnly,
       Verdict::Won},
      {"loseStreak",
       Versus::getPVPLosingStreakCurrent,
       Versus::getPVPLosingStreakHighest,
       {720, 102},
       ArrowOnly,
       Verdict::Lost}};
  // Indexed by `Kind`, so the order must match that enum. The tables are static because each page
  // keeps a reference to its own.
  static const Table kTables[] = {
      {"score",
       {"BottomStatus", "WordJiFenDengJi", "WordZongJiFen", "WordZongChangShu", "WordZhouJiFen",
        "WordShangZhouHaoYouPaiMing"},
       kScores,
       profile::Player::STORAGE_KEY_PVP_RANK_WEEKLY_SCORE},
      {"records",
       {"BottomStatus", "WordDuiZhanJiLu", "BottomStatusRow", "WordYing", "WordShu", "WordPing", "WordLianSheng",
        "WordLianBai"},
       kRecords}};
  return kTables[kind];
}

ScorePage::ScorePage(
    const resources::Drawing& drawing, Kind kind, std::optional<Contestant> battle, std::function<void()> openCostumes)
    : drawing_(drawing.in(table(kind).state)),
      table_(table(kind)),
      battle_(std::move(battle)),
      openCostumes_(std::move(openCostumes)) {}

void ScorePage::onCreate() {
  View::onCreate();
  for (const char* picture : table_.pictures) drawing_.picture(*this, picture)->setTouchable(false);
  for (const Statistic& statistic : table_.statistics) fields_.push_back(drawing_.field(*this, statistic.field));
  // `addArrow` reads `battle_` without checking it, so it may only be called when there is a
  // battle.
  if (battle_)
    for (const Statistic& statistic : table_.statistics) addArrow(statistic);
  showStatistics();
  addMascot();
  // The records page has no ranking and stops here, so anything that both pages need must come
  // earlier.
  if (table_.ranking < 0) return;
  auto ranks = drawing_.of("weekRank").picture(*this, "BtnCheckRank");
  ranks->name = "weekRank";
  bind(ranks, [this] { challenge::FormLeaderBoard::show(table_.ranking); });
}

void ScorePage::showStatistics() {
  Versus::startWeek();  // a new week may have begun since the player logged in
  for (std::size_t i = 0; i < fields_.size(); ++i) {
    const Statistic& statistic = table_.statistics[i];
    std::string text = std::to_string(statistic.value());
    // A streak of 3 with a best of 7 becomes "3 (7)".
    if (statistic.highest) text += " (" + std::to_string(statistic.highest()) + ")";
    fields_[i]->setText(text);
  }
}

void ScorePage::addArrow(const Statistic& statistic) {
  // After a victory, "won" and "winStreak" get arrows, while "lost", "drawn" and "loseStreak"
  // don't. "total" has no verdict of its own and gets one after any battle.
  if (statistic.change == None || (statistic.verdict && *statistic.verdict != battle_->verdict)) return;
  const base::Rect& page = drawing_.at("BottomStatus").box;
  // With a reward of 15, "total" and "week" pass 15, "fights" passes 1, and a streak passes 0.
  int count = statistic.change == ByReward ? battle_->reward : statistic.change == ByOne;
  media::VexelUtil::put(
      *this, base::make<EffectArrowUpDown>(true, count), {page.x + statistic.arrow.x, page.y + statistic.arrow.y});
}

void ScorePage::addMascot() {
  constexpr std::uint32_t kMascotFigure = 10008;
  constexpr double kMixSeconds = 0.01, kScale = 0.7;
  constexpr int kInterval = 10000;  // ms
  mascot_ = base::make<common::SpineFigure>(resources::DataPatientMovieResource, kMascotFigure, kMixSeconds);
  const base::Rect& place = drawing_.at("mascot").box;
  // The figure's origin goes to the middle of the box's lower edge: a box at x 50 with a width of
  // 100 gives x 100.
  media::VexelUtil::put(*this, mascot_, {place.x + place.width / 2, place.y + place.height});
  mascot_->name = "mascot";
  mascot_->setScale(kScale);
  // The negative factor mirrors the figure without changing its size.
  mascot_->setScaleX(-kScale);
  bind(mascot_, openCostumes_, input::Press::Fade);
  // The timer keeps running while the page is still, and only the flag decides whether the extra
  // movement plays. It is bound to `scope_`, as it uses this page.
  core::TickTimerManager::add(
      {scope_,
       [this] {
         if (isAnimated_) mascot_->once("QuWei");
       }},
      kInterval);
}

void ScorePage::setAnimated(bool animated) {
  // Stores the new state and compares it with the old one, so repeating a call doesn't restart the
  // figure. The first change must come after `onCreate`, which makes the mascot.
  if (std::exchange(isAnimated_, animated) == animated) return;
  if (animated) return mascot_->play();
  mascot_->stop();
}

}  // namespace versus
