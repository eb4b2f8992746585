/*
 * Shows the sum of unread announcements and mails on a button, and refreshes it whenever a change
 * of the counts is announced.
 */
#include "game/menu/HudMailBtn.h"

#include <fmt/format.h>

#include "engine/core/GlobalEventManager.h"
#include "game/mail/FormAnnouncement.h"
#include "game/mail/Unread.h"

namespace menu {

using mail::Unread;

void HudMailBtn::onCreate() {
  View::onCreate();
  bind(drawing_.picture(*this, "BtnMail"), &mail::FormAnnouncement::show);
  count_ = drawing_.field(*this, "mailCount");
  count_->setTouchable(false);
  core::GlobalEventManager::add(
      this, Unread::SYNC_ANNOUNCEMENT_MAIL_NEW_COUNT_CHANGED, base::handler(this, &HudMailBtn::updateCount));
  // Shows the counts known so far. The handler is registered before `load` starts, so a change
  // that loading announces isn't missed.
  updateCount();
  Unread::load(scope_);
}

void HudMailBtn::updateCount() {
  int unread = *Unread::curAnnouncementCount_ + *Unread::curMailNewCount_;
  count_->setText(unread > 0 ? fmt::format("({})", unread) : "");
}

}  // namespace menu
