/*
 * Puts the ranking page together around a RankList, which owns the Ranking and shows its rows,
 * while the page supplies the look of a row, the choice of week and the countdown. Taps on the
 * week and "all" buttons only ask the ranking for another list. The buttons are lit afterwards in
 * updateButtons(), which the list calls through `changed`. So the countdown and the week buttons
 * have to exist before the list begins.
 */
#include "game/challenge/PageVSRank.h"

#include "engine/core/TimeUtil.h"
#include "engine/core/Util.h"
#include "engine/forms/Input.h"
#include "engine/media/BitmapMovie.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/challenge/ChallengeForms.h"
#include "game/common/ModeName.h"
#include "game/social/FormGifts.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/Progress.h"

namespace challenge {

using profile::Challenge;
using texts::Text;
namespace Calendar = profile::Calendar;

namespace {

constexpr int kMode = 0;  // the only mode of the challenge so far

// The week ends at midnight after Saturday, and the count includes the unit that is running, so it
// doesn't reach 0. Friday (5) gives 2 days, Saturday at 20:15 gives 4 hours, and Saturday at 23:45
// gives 15 minutes.
std::string timeLeft() {
  constexpr int kSaturday = 6, kLastHour = 23;
  auto now = core::TimeUtil::localDate(Calendar::milliseconds());
  auto fill = [](const std::string& text, int count) { return texts::fill(text, {{"[%count%]", count}}); };
  if (now.weekday < kSaturday) return fill(Text::TEXT_WORD_DAYS_RESET_RANKING, 7 - now.weekday);
  if (now.hour < kLastHour) return fill(Text::TEXT_WORD_HOURS_RESET_RANKING, 24 - now.hour);
  return fill(Text::TEXT_WORD_MINUTES_RESET_RANKING, 60 - now.minute);
}

}  // namespace

// --- a row ---

void VSRankBox::onCreate() {
  constexpr std::uint32_t kGray = 0x808080, kMagenta = 0xFF00FF;
  RankRow::onCreate();
  picture(info_.isOwn ? "ImageBoxBack2" : kBack);
  addRank({"iconCupGold", "iconCupSilver", "iconCupCopper", "iconCupDefault"}, {60, 56, 51, 47});
  addHead("IconHeadFrame");
  addName();
  // `duration` counts from 0, the level on the screen from 1.
  field("level", std::to_string(info_.duration + 1));
  picture("WordLastWeekTop");
  // In last week's list this is the score that matters, so it stands out and the current score is
  // left out.
  field("lastWeek", std::to_string(info_.lastWeekScore))->setColor(lastWeek_ ? kMagenta : kGray);
  if (!lastWeek_) field("score", std::to_string(info_.score));
  if (info_.isOwn) {
    picture("IconMe");
    // The player's own row ends here, without the gift button.
    return;
  }
  if (RankList::hasNetworks())
    bind(picture("BtnAskForEnergy"), [] { social::FormGifts::getInstance({.network = RankList::firstNetwork()}); });
}

// --- the page ---

PageVSRank::PageVSRank(std::function<void()> start)
    : drawing_(resources::FormVSRankResourceManager, "FormVSRank"), start_(std::move(start)) {}

void PageVSRank::onCreate() {
  View::onCreate();
  name = "FormVSRank";
  for (const char* part : {"ImageFormBack", "IconKing"}) drawing_.picture(*this, part);
  common::addModeName(scope_, *this, drawing_, "title", Ranking::kChallenges + kMode);
  bind(drawing_.picture(*this, "BtnAsk"), [] { FormVSHelp::show(); });
  bind(drawing_.group(*this, {"BtnStartGame", "WordStartGame"}), start_);
  countdown_ = media::VexelUtil::put(*this, base::make<platform::Container>());
  drawing_.picture(*countdown_, "ImagePaper");
  drawing_.field(*countdown_, "reset", Text::TEXT_RANK_REFRESH_INTERVAL_TIPS + " " + timeLeft());
  Challenge::startWeek();
  addList();
  addWeeks();
  // Comes last because the list's `changed` leads to updateButtons(), which uses thisWeek_,
  // lastWeek_ and countdown_ without a null check.
  list_->begin();

  // The help opens by itself only while the challenge is open and the player hasn't yet played it.
  bool isNew = Challenge::getVSChallengeIsOpen(kMode) && Challenge::getVSChallengeCountTotal(kMode) == 0;
  if (!isNew || !profile::Progress::isReachedInAnyMode(0, 10)) return;
  constexpr double kHelpDelayMs = 500;
  // The hold is taken now and travels inside the delayed call, so input is held for the half
  // second until the help opens.
  core::Util::callFunctionDelay(scope_, kHelpDelayMs, [hold = forms::InputHold::take()] {
    hold.release();
    FormVSHelp::show();
  });
}

void PageVSRank::addList() {
  // Runs when rows are drawn, by which time list_ is set. It asks for the week each time, so new
  // rows fit the list then shown.
  auto row = [this](int rankLevel, const OnlineScoreObject& info) {
    return base::make<VSRankBox>(drawing_, list_->ranking.isLastWeek(), rankLevel, info);
  };
  list_ = base::make<RankList>(
      drawing_, Ranking::kChallenges + kMode,
      RankList::Layout{
          5, VSRankBox::kBack, VSRankBox::kRowDistance, {"BtnFirstPage", "BtnPrev", "BtnNext", "BtnLastPage"}, row});
  addChild(list_);
  list_->changed = [this] { updateButtons(); };
  // Without networks there is nothing to choose between, and all_ stays null, which
  // updateButtons() checks.
  if (!RankList::hasNetworks()) return;
  for (const char* part : {"ImageAllBtnsBack", "WordAll", "ImageFriendsBtnsBack", "WordFriends"})
    drawing_.picture(*this, part);
  all_ = drawing_.picture(*this, "BtnAll");
  bind(all_, [this] {
    // A tap on the list already shown does nothing, unless it is empty; then the tap asks for it
    // again. showWeek() follows the same rule.
    if (list_->ranking.network() != profile::SNS_LOCAL || list_->ranking.isEmpty()) list_->ranking.showEverybody();
  });
  list_->addNetworks(*this, drawing_);
}

void PageVSRank::addWeeks() {
  drawing_.picture(*this, "bgBtnWeek");
  thisWeek_ = drawing_.picture(*this, "btnThisWeek");
  lastWeek_ = drawing_.picture(*this, "btnLastWeek");
  bind(thisWeek_, [this] { showWeek(false); });
  bind(lastWeek_, [this] { showWeek(true); });
  if (!Challenge::getVSChallengeIsWeekNew(kMode)) return;
  auto flame = base::make<media::BitmapMovie_Timer>(100, drawing_.atlas().movie("Action_00"));
  drawing_.put(*this, flame, "Action_00");
  // Lets taps pass through the flame to what lies beneath it.
  flame->setTouchable(false);
  flame->gotoAndPlay(1);
}

// Once the player has seen last week's ranking, the next visit shows no flame.
void PageVSRank::showWeek(bool last) {
  if (last && Challenge::getVSChallengeIsWeekNew(kMode)) {
    profile::Player::MinorChange change;
    Challenge::setVSChallengeIsWeekNew(kMode, 0);
  }
  if (last != list_->ranking.isLastWeek() || list_->ranking.isEmpty()) list_->ranking.showWeek(last);
}

void PageVSRank::updateButtons() {
  bool last = list_->ranking.isLastWeek();
  media::VexelUtil::setLit(*thisWeek_, !last);
  media::VexelUtil::setLit(*lastWeek_, last);
  countdown_->setVisible(!list_->needsLogin());
  // SNS_LOCAL stands for the list of all players here, as it names no social network.
  if (all_) media::VexelUtil::setLit(*all_, list_->ranking.network() == profile::SNS_LOCAL);
}

}  // namespace challenge
