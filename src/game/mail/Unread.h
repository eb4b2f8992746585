#pragma once
// The numbers of unread news and mails. They are kept while no menu is open.
#include "base/Scope.h"
#include "engine/core/Event.h"
#include "rules/profile/Session.h"

namespace mail {

struct Unread {
  inline static profile::PerPlayer<int> curAnnouncementCount_{0}, curMailNewCount_{0};
  // Code that changes one of the counts has to send this event.
  static constexpr core::Event<> SYNC_ANNOUNCEMENT_MAIL_NEW_COUNT_CHANGED{"sync_announcement_mail_new_count_changed"};
  static void load(const base::Life& life);
};

}  // namespace mail
