/*
 * Fetches a notice in two steps: the list of unread notices gives an id, and a second request
 * gives that notice's attachment, which fills the popup. `NEED_GET_PUSH_INFO` ties this together:
 * an announcement from the service sets it, and only a shown popup clears it. A failed request or
 * an unreadable attachment therefore leaves it set, and the next call tries again.
 */
#include "game/mail/PlacardAndPushListener.h"

#include "game/mail/FormPushNotification.h"
#include "rules/online/Client.h"
#include "rules/profile/Statistics.h"

namespace mail {

using base::Value;
using online::Client;
using profile::Player, profile::Statistics;

static void showNotice(int id, const std::string& attachment) {
  auto notice = tables::MailAdjunctDataManager::transformJsonObjToAdjunctData(attachment);
  if (!notice) return;
  FormPushNotification::show(id, *notice);
  *PlacardAndPushListener::NEED_GET_PUSH_INFO = false;
}

void PlacardAndPushListener::addPushEventListener() {
  Client::getInstance().noticeCame().add({base::Scope::program(), [] { *NEED_GET_PUSH_INFO = true; }});
}

void PlacardAndPushListener::getClientPushInfos() {
  constexpr int kNotices = 1;
  Client& client = Client::getInstance();
  if (!Player::isOnlineUser() || !client.isLogin() || !*NEED_GET_PUSH_INFO) return;
  // By the time an answer arrives, the player may have left, or another request may have loaded the notice.
  auto isWanted = [player = base::Weak(Player::getInstance())] { return player && *NEED_GET_PUSH_INFO; };
  // Defined before `handleList`, which copies it, so it is still there when the second request is
  // sent.
  auto handleNotice = [=](int code, const Value& reply) {
    const Value& notice = reply["message"];
    if (code > 0 && isWanted()) showNotice(int(notice["id"].integer()), notice["adjunct"].text());
  };
  auto handleList = [=](int code, const Value& reply) {
    const Value& notice = reply["message_list"].at(0);
    int id = int(notice["id"].integer());
    // The check for a hidden notice comes before the second request, so such a notice costs only
    // the list request. The flag stays set in that case.
    if (code <= 0 || !notice || !isWanted() || Statistics::isNoticeHidden(id)) return;
    Client::getInstance().getBroadcastInfo(std::uint32_t(id), {base::Scope::program(), handleNotice});
  };
  client.getBroadcastList(kNotices, 0, 0, 1, Client::MAIL_LIST_TYPE_UNREAD, {base::Scope::program(), handleList});
}

}  // namespace mail
