/*
 * Builds the window of daily tasks and switches it between the versus and the challenge page.
 * build() creates the parts that both pages share, and showPage() then restyles the tabs and
 * replaces the marks, the rows and the progress text. It ends in refresh(), which is also the
 * callback of the rows and brings the marks, the bar, the rows and the guiding hand up to date.
 * The page number serves as task category and as index of the per-page arrays.
 */
#include "game/rewards/FormDailyAward.h"

#include "engine/texts/Text.h"
#include "game/common/Hand.h"
#include "game/scenes/Services.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/Versus.h"
#include "rules/rewards/DailyAwardsManager.h"

namespace rewards {

using media::VexelUtil::put;
using texts::Text;

// The x positions of the marks on the progress bar, relative to the form, for each page.
static const std::vector<double> UI_TASK_VIEW_BOX_POS_ARR[] = {
    {140, 240, 350, 470, 590, 720, 850}, {140, 300, 505, 720, 850}};
// Page is the index here, in the positions above and in kTabs, so their order must follow the
// enum.
constexpr const char* kStates[] = {"versus", "challenge"};
constexpr double kRowHeight = 90;

void FormDailyAward::build() {
  drawing_.picture(*this, "bg_red");
  drawing_.picture(*this, "bg_black");
  const base::Rect& back = drawing_.at("list-back").box;
  drawing_.put(
      *this,
      base::make<platform::NineSlice>(
          art().picture("bg_black"), drawing_.at("bg_black").slice, back.width, back.height),
      "list-back");
  drawing_.picture(*this, "IconStarPS");
  drawing_.picture(*this, "bg_progress");
  fill_ = drawing_.in("pictures").picture(*this, "icon_progress");
  progress_ = drawing_.in("versus").field(*this, "progress");
  marks_ = put(*this, base::make<media::Sprite>());
  list_ = base::make<forms::DragStrip>(
      drawing_.at("list").box, forms::DragStrip::Options{.vertical = true, .overscroll = 150});
  addChild(list_);
  addTabs();
  addBattleButton();
  bind(drawing_.picture(*this, "btn_close"), [this] { close(); });
  // Comes last, as it uses the tabs, the battle button, the list and the progress parts created
  // above.
  showPage(Versus);
}

void FormDailyAward::addTabs() {
  struct Row {
    const char *place, *word;
  };
  constexpr Row kTabs[] = {{"btnSelectLight", "wordPVP"}, {"btnSelectDark", "wordChallenge"}};
  resources::Drawing drawing = drawing_.in("versus");
  for (Page page : {Versus, Challenge}) {
    auto tab = drawing.group(*this, {kTabs[page].place, kTabs[page].word});
    tab->name = kStates[page];
    // The pictures are looked up by the names passed to group(), and the casts hold only while
    // both are bitmaps.
    tabs_[page] = {
        static_cast<media::Bitmap*>(tab->childByName(kTabs[page].place)),
        static_cast<media::Bitmap*>(tab->childByName(kTabs[page].word))};
    bind(
        tab,
        [this, page] {
          if (page != dailyQuestType_) showPage(page);
        },
        input::Press::Fade);
  }
}

void FormDailyAward::addBattleButton() {
  battleButton_ = drawing_.in("versus").group(*this, {"btnGoToPage", "wordPVPPage"});
  battleButtonLabels_[Versus] = battleButton_->childByName("wordPVPPage");
  battleButtonLabels_[Challenge] = drawing_.in("challenge").picture(*battleButton_, "wordChallengePage");
  bind(battleButton_, [this] { onBtnGoToBattle(); });
}

void FormDailyAward::showPage(Page page) {
  dailyQuestType_ = page;
  for (Page each : {Versus, Challenge}) {
    tabs_[each].back->setBitmapData(art().picture(each == page ? "btnSelectLight" : "btnSelectDark"));
    media::VexelUtil::setLit(*tabs_[each].word, each == page);
    battleButtonLabels_[each]->setVisible(each == page);
  }
  auto tasks = tables::DailyAwardsDataManager::getSpecifiedCategoryDailyAwardsData(std::vector<int>{page});
  addMarks(tasks);
  addRows(tasks);
  progress_->setText(progress());
  refresh();
}

void FormDailyAward::addMarks(const std::vector<tables::DailyAwardsData>& tasks) {
  marks_->removeChildren(true);
  dailyAwardsViewArr_.clear();
  const base::Rect &form = drawing_.at("form").box, &bar = drawing_.in("pictures").at("icon_progress").box;
  const auto& places = UI_TASK_VIEW_BOX_POS_ARR[dailyQuestType_];
  // Tasks beyond the listed positions get no mark: the challenge page has room for five.
  for (std::size_t i = 0; i < std::min(tasks.size(), places.size()); ++i)
    dailyAwardsViewArr_.push_back(
        put(*marks_, base::make<DailyAwardsViewBox>(tasks[i]), {form.x + places[i], bar.y + bar.height / 2}));
}

void FormDailyAward::addRows(const std::vector<tables::DailyAwardsData>& tasks) {
  const base::Rect& list = drawing_.at("list").box;
  list_->content().removeChildren(true);
  dailyAwardsBoxArr_.clear();
  double bottom = 0;
  for (const auto& task : tasks) {
    auto row = base::make<DailyAwardsBox>(task, [this] { refresh(); });
    // The list's origin is subtracted because a row is laid out in the coordinates of the whole
    // drawing. The size, read before the row is added, is its index, so the third row is moved
    // down by 2 * 90 = 180.
    put(list_->content(), row, {-list.x, kRowHeight * double(dailyAwardsBoxArr_.size()) - list.y});
    bottom = row->bounds(&list_->content()).bottom();
    dailyAwardsBoxArr_.push_back(row);
  }
  list_->setMaxOffset(bottom - list.height);
  list_->slideTo(0, 0);
}

std::string FormDailyAward::progress() const {
  if (dailyQuestType_ == Challenge)
    return texts::fill(
        Text::TEXT_DAILY_CHALLENGE_PROGRESS, {{"[%count%]", profile::Challenge::getVSChallengeCountToday(0)}});
  return texts::fill(
      Text::TEXT_DAILY_AWARDS_PROGRESS,
      {{"[%level%]", profile::Versus::getPVPTodayBattleCount()}, {"[%count%]", profile::Versus::getPVPScoreToday()}});
}

void FormDailyAward::refresh() {
  refreshBoxesStatusView();
  guidePlayer();
}

// The progress bar is filled up to the third mark, for example, if three tasks are done.
void FormDailyAward::refreshBoxesStatusView() {
  std::size_t done = 0;
  // A finished task adds 1 whether or not its award has been claimed.
  for (auto& mark : dailyAwardsViewArr_) done += mark->refreshBoxView();
  for (auto& row : dailyAwardsBoxArr_) row->refreshBoxView();
  // With no finished task, the end is the bar's own start, which gives a fraction of 0 and avoids
  // the index -1.
  const double end = done ? dailyAwardsViewArr_[done - 1]->x() : fill_->x();
  media::VexelUtil::fillBar(*fill_, (end - fill_->x()) / fill_->ownBounds().width);
}

// A hand points at the award for the player's first versus battle. Until the player has claimed it, the list can't be
// moved, and the tabs and the button to the battles are disabled.
void FormDailyAward::guidePlayer() {
  bool isGuided = DailyAwardsManager::isGuidedToFirstAward();
  list_->isLocked = isGuided;
  battleButton_->setTouchable(!isGuided);
  for (Tab& tab : tabs_) tab.back->parent()->setTouchable(!isGuided);
  // The hand is added or removed only when the state changes, so repeated refreshes don't add a
  // second one.
  if (isGuided == bool(hand_)) return;
  if (isGuided) drawing_.in("first").put(*this, hand_ = base::make<common::Hand>(), "pointer");
  // exchange() clears hand_, so the next call sees that there's no hand, and it keeps the object
  // alive until it has been removed.
  if (!isGuided) std::exchange(hand_, nullptr)->removeFromParent(true);
}

void FormDailyAward::onBtnGoToBattle() {
  scenes::Page page = dailyQuestType_ == Versus ? scenes::Page::Versus : scenes::Page::Challenges;
  // The lambda captures the page and not the form, so it doesn't need the form to exist when it
  // runs.
  close([page] { scenes::services().openPage(page, -1); });
}

}  // namespace rewards
