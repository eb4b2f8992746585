/*
 * Runs the notebook window, in which a tab picks the kind of letters and the space below shows
 * either the list or one opened letter. The two pages hand control to each other through callbacks
 * set in `initForm`: the list passes a chosen letter to the content page, whose return brings back
 * the refreshed list. The unread counts follow a global event and the clock follows a timer.
 */
#include "game/mail/FormAnnouncement.h"

#include <fmt/format.h>

#include "engine/core/GlobalEventManager.h"
#include "engine/core/TimeUtil.h"
#include "engine/texts/Text.h"
#include "game/mail/Unread.h"
#include "rules/profile/Calendar.h"

namespace mail {

namespace {

struct Tab {
  const char *button, *count;
} constexpr kTabs[] = {{"btnTabAnnouncement", "txtAnnouncementNewCount"}, {"btnTabMail", "txtMailNewCount"}};
constexpr Letters::Kind kKinds[] = {Letters::News, Letters::Mail};

}  // namespace

void FormAnnouncement::show() {
  if (auto form = create()) form->load();
}

FormAnnouncement::FormAnnouncement() : Single("gemui_vexel/formannouncement/FormAnnouncement.atf", {}) {
  name = "FormAnnouncement";
}

void FormAnnouncement::initForm() {
  // `onDisposed` ends the loading action as well, which covers a form that goes away before this
  // point.
  loading_.end();
  // The layout contains one box for an attachment as a sample. `PageMailContent` creates the boxes that it needs.
  child("adjunctBox")->removeFromParent(true);
  for (Letters::Kind kind : kKinds) {
    child(kTabs[kind].count)->setTouchable(false);
    bind(base::Ref(child(kTabs[kind].button)), [this, kind] { setTabView(kind); });
    Letters::of(kind).reportClaims();
  }
  bind(base::Ref(child("btnClose")), [this] { close(); });
  pageMailContent_.emplace(*this, [this] { onBtnReturnFromContentToList(); });
  pageMailBoxList_.emplace(*this, [this](const base::Ref<Letter>& letter) {
    pageMailBoxList_->setVisible(false);
    pageMailContent_->show(letter);
  });
  // Both pages must exist by now, since switching tabs uses them. `curTab_` is still empty, so the
  // first call isn't taken for a repeat.
  setTabView(Letters::News);
  timerServerTime_.fired().add(base::handler(this, &FormAnnouncement::setServerTimeView));
  timerServerTime_.start();
  setServerTimeView();
  core::GlobalEventManager::add(
      this, Unread::SYNC_ANNOUNCEMENT_MAIL_NEW_COUNT_CHANGED,
      base::handler(this, &FormAnnouncement::syncNewAnnouncementAndMailCountView));
  syncNewAnnouncementAndMailCountView();
}

void FormAnnouncement::setTabView(Letters::Kind kind) {
  constexpr int kSelected = 1, kNotSelected = 2;
  // A tap on the current tab changes nothing, so an opened letter stays open.
  if (curTab_ == kind) return;
  // Set before the pages are called, because `tab()` may only be read once there is a value.
  curTab_ = kind;
  for (Letters::Kind each : kKinds)
    part<media::MovieClip>(kTabs[each].button)->gotoAndStop(each == kind ? kSelected : kNotSelected);
  onBtnReturnFromContentToList();
  pageMailBoxList_->openTab();
}

void FormAnnouncement::onBtnReturnFromContentToList() {
  pageMailContent_->hide();
  pageMailBoxList_->setVisible(true);
  pageMailBoxList_->refreshBoxesView();
}

void FormAnnouncement::back() {
  if (pageMailContent_->isShown()) {
    pageMailContent_->onBtnReturn();
  } else {
    close();
  }
}

void FormAnnouncement::syncNewAnnouncementAndMailCountView() {
  for (Letters::Kind kind : kKinds) {
    auto* count = part<platform::TextField>(kTabs[kind].count);
    count->setText(fmt::format("({})", Letters::of(kind).unread()));
    // With 3 unread letters the tab shows "(3)". With 0 the text becomes "(0)" but is hidden.
    count->setVisible(Letters::of(kind).unread() > 0);
  }
}

void FormAnnouncement::setServerTimeView() {
  part<platform::TextField>("txtServerTime")
      ->setText(
          texts::Text::TEXT_SERVER_TIME_TOPIC + "\n" +
          core::TimeUtil::formatDateString(profile::Calendar::milliseconds()));
}

void FormAnnouncement::onDisposed() {
  loading_.end();
  timerServerTime_.stop();
  // The pages are missing if `initForm` never ran.
  if (pageMailBoxList_) pageMailBoxList_->clear();
  if (pageMailContent_) pageMailContent_->clear();
  Single::onDisposed();
}

}  // namespace mail
