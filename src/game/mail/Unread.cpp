/*
 * Refreshes both unread counts with two independent requests. Each good answer stores its own
 * total and sends the change event, so listeners may hear it twice per load; a failed one leaves
 * the old count.
 */
#include "game/mail/Unread.h"

#include "engine/core/GlobalEventManager.h"
#include "rules/online/Client.h"

namespace mail {

void Unread::load(const base::Life& life) {
  constexpr int kMaxCount = 99;
  using online::Client;
  // The callback keeps a reference to the count, so this must be given storage that outlives
  // `load`, not a local variable.
  auto storeIn = [&life](int& count) {
    return Client::Callback(life, [&count](int code, const base::Value& reply) {
      if (code <= 0) return;
      count = int(reply["message_total"].integer());
      core::GlobalEventManager::dispatchEvent(SYNC_ANNOUNCEMENT_MAIL_NEW_COUNT_CHANGED);
    });
  };
  Client& client = Client::getInstance();
  client.getBroadcastList(0, 0, 0, kMaxCount, Client::MAIL_LIST_TYPE_UNREAD, storeIn(*curAnnouncementCount_));
  client.getMailList(0, 0, 0, kMaxCount, Client::MAIL_LIST_TYPE_UNREAD, storeIn(*curMailNewCount_));
}

}  // namespace mail
