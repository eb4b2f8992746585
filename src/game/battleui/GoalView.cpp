/*
 * Describes what a level demands: a goal, an optional restriction, and icons with counts for
 * things to collect or break. goals() turns the level data into icon and count pairs, and both
 * goalCount() and onCreate() use it, so they agree on the number of boxes. onCreate() stores the
 * count fields in that order, and setBoxCounts() later updates them by the same index. Icons come
 * directly from the battle atlas if the view is drawn with it; otherwise they are requested one by
 * one.
 */
#include "game/battleui/GoalView.h"

#include "engine/resources/AssetTables.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "rules/battle/WinLossManager.h"
#include "rules/board/ModelGem.h"
#include "rules/tables/StageDataManager.h"

namespace battleui {
namespace {

using battle::WinLossManager;
using texts::fill, texts::Text;

constexpr int kMaxGoals = 2;

struct Goal {
  std::uint32_t icon;
  int count;
};

// Translates types into icon numbers: color 0 gets icon 1, while board type 1 gets 13. Other win
// types give an empty list.
std::vector<Goal> goals(const tables::WinRequirementData& win) {
  std::vector<Goal> all;
  if (win.type == WinLossManager::CancelCells)
    for (const auto& cell : win.appointCellTypes)
      all.push_back(
          {std::uint32_t(cell.type < board::ModelGem::kColors ? cell.type + 1 : cell.type + 12), cell.countRequire});
  if (win.type == WinLossManager::BreakBoards)
    for (const auto& board : win.appointBackBoards) all.push_back({std::uint32_t(board.type + 12), board.countRequire});
  // The boxes are numbered 0 and 1, so further requirements are dropped.
  if (all.size() > kMaxGoals) all.resize(kMaxGoals);
  return all;
}

}  // namespace

std::string GoalView::restriction(const tables::XmlLanxSceneData& scene) {
  const auto& win = scene.winRequirementData;
  // Only levels about breaking the base have a restriction, and the first match wins: a level that
  // limits both moves and time mentions the moves.
  if (win.type != WinLossManager::BreakBase) return "";
  if (scene.canHandleStep > 0)
    return fill(Text::TEXT_BATTLE_DESCRIPTION_STEP_MOVES, {{"[%count%]", scene.canHandleStep}});
  if (win.time > 0) return fill(Text::TEXT_BATTLE_DESCRIPTION_TIME_LIMIT, {{"[%time%]", win.time}});
  return scene.noTroops ? Text::TEXT_BATTLE_DESCRIPTION_SUMMON_FORBIDDEN : "";
}

int GoalView::goalCount(const tables::XmlLanxSceneData& scene) { return int(goals(scene.winRequirementData).size()); }

// The texts begin with ". ", which is replaced with a bullet point, or removed.
std::string GoalView::formatLine(std::string text) const {
  if (!text.starts_with(". ")) return text;
  return options_.bullets ? "\u2022 " + text.substr(2) : text.substr(2);
}

base::Ref<media::BitmapData> goalIcon(int number) {
  return resources::UIBattleResourceManager.picture(fmt::format("IconStatis_{:02}", number));
}

base::Ref<media::BitmapData> starBottle(int star) {
  // Stars count from 1, so they use the icons 17, 18, 19 and so on.
  constexpr int kFirst = 17;
  return goalIcon(kFirst + star - 1);
}

void GoalView::onCreate() {
  View::onCreate();
  setTouchable(false);
  const auto& win = scene_.winRequirementData;
  // A negative time becomes 0 first, since the conversion to unsigned would turn it into a huge
  // number.
  std::string goal = Text::getWinDescription(win.type, unsigned(std::max(win.time, 0)), options_.stage, options_.level);
  std::string second = restriction(scene_);
  if (options_.isVersus) {  // versus play has its own goal
    goal = Text::TEXT_BATTLE_DESCRIPTION_VERSUS;
    second = Text::TEXT_BATTLE_DESCRIPTION_TIME_MEANS_DRAW;
  }
  auto first = drawing_.field(*this, options_.goal, formatLine(goal));
  if (!second.empty())
    drawing_.field(*this, options_.restriction, formatLine(second));
  else if (!options_.bullets && !goalCount(scene_))  // centers the goal, because it is the only line
    first->setY(first->y() + (drawing_.at(options_.restriction).box.y - drawing_.at(options_.goal).box.y) / 2);
  int index = 0;
  for (const Goal& goal : goals(win)) {
    std::string number = std::to_string(index++);
    std::string count = std::to_string(goal.count);
    // A goal of 12 reads "12", "12/12" or "0/12", depending on the option.
    if (options_.counts != Counts::Required) count = (options_.counts == Counts::Full ? count : "0") + "/" + count;
    counts_.push_back(drawing_.field(*this, "goalCount" + number, count));
    // Captures the number by value, because the icon may arrive after the loop has moved on.
    auto show = [this, number](const base::Ref<media::BitmapData>& icon) {
      drawing_.put(*this, base::make<media::Bitmap>(icon), "goalIcon" + number);
    };
    if (&drawing_.atlas() == &resources::UIBattleResourceManager)
      show(goalIcon(int(goal.icon)));
    else
      resources::DataIconStatisResource.getSingleData(scope_, goal.icon, [show](const auto* icon) {
        // Without an icon, the count simply stands alone.
        if (icon) show(*icon);
      });
  }
}

void GoalView::setBoxCounts(const std::vector<std::pair<int, int>>& counts) {
  for (std::size_t i = 0; i < counts_.size() && i < counts.size(); ++i) {
    auto [count, required] = counts[i];
    // Surplus is cut off, so 14 of 12 reads "12/12".
    std::string text = fmt::format("{}/{}", std::min(count, required), required);
    // This also keeps the done mark from being added again on each call, because the capped text
    // stays the same once the goal is reached.
    if (text == counts_[i]->text()) continue;
    counts_[i]->setText(text);
    input::DisplayUtil::bounceDisplayObject(counts_[i].get());
    if (count >= required)
      drawing_.put(
          *this, base::make<media::Bitmap>(drawing_.atlas().picture("goalDone")), fmt::format("goalDone{}", i));
  }
}

void addLevelName(platform::Container& into, const resources::Drawing& drawing, int stage, int level) {
  // Stage and level count from 0 internally, so the first level is shown as "1-1".
  drawing.field(into, "title", fmt::format("{}-{}", stage + 1, level + 1));
  const auto* row = tables::StageDataManager::getStageLevelData(stage, level);
  // A level without a row gets an empty name.
  drawing.field(into, "name", row ? row->name : "")->setShrink(true);
}

}  // namespace battleui
