#pragma once
// How many news and mails wait to be read, as the service last told. Kept from menu to menu.
#include "base/Scope.h"
#include "engine/core/Event.h"
#include "rules/profile/Session.h"

namespace mail {

struct Unread {
  inline static profile::OfPlayer<int> curAnnouncementCount_{0}, curMailNewCount_{0};
  // Sent by the code that changes one of the counts.
  static constexpr core::Event<> SYNC_ANNOUNCEMENT_MAIL_NEW_COUNT_CHANGED{"sync_announcement_mail_new_count_changed"};
  static void ask(const base::Life& life);
};

}  // namespace mail
