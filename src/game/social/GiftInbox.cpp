#include "game/social/GiftInbox.h"

#include <algorithm>
#include <set>

#include "base/Join.h"
#include "engine/forms/LoadingAction.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/social/GiftTips.h"
#include "game/social/OtherPlayers.h"
#include "platform/data/Json.h"
#include "rules/profile/Statistics.h"
#include "rules/profile/Ui.h"

namespace social {

using online::Client;
using profile::Player, profile::Statistics;
using texts::Text;

static std::string withSenderName(const std::string& text, const FriendsRequestInfo& request) {
  return texts::fill(text, {{"[%name%]", shownName(request.from.name, request.from.id)}});
}

bool GiftInbox::isGiftRequest(const FriendsRequestInfo& request) {
  auto data = platform::parseJson(request.data);
  return data && (*data)["type"].integer(1) == 0;
}

rewards::Claims GiftInbox::claims() const {
  return {
      "gift " + std::to_string(network_),
      [friendNetwork = friendNetwork_](const std::string& id, const Client::Callback& callback) {
        friendNetwork->deleteFriendsAppRequests(id, [callback](bool deleted) {
          callback(deleted ? Client::REQUEST_RESULT_SUCCESS : Client::REQUEST_RESULT_LOGIC_ERROR, {});
        });
      }};
}

void GiftInbox::load(std::function<void(bool good, const FriendsRequests& requests)> callback, bool waits) const {
  auto handleRequests = [=, claims = claims()](bool good, FriendsRequests requests) {
    std::vector<std::string> taken = claims.taken();
    std::erase_if(requests, [&](const FriendsRequestInfo& request) {
      return request.from.id.empty() || std::ranges::find(taken, request.id) != taken.end();
    });
    callback(good, requests);
  };
  // First, the network deletes gifts that were already taken. Some networks list only one gift per friend, so an old
  // one would hide a new one.
  auto wait = waits ? forms::LoadingAction::start(0) : forms::LoadingAction();
  claims().reportAll(base::Scope::program(), [=, friendNetwork = friendNetwork_] {
    friendNetwork->getFriendsAppRequests(handleRequests, waits);
    wait.end();
  });
}

void GiftInbox::accept(const FriendsRequests& chosen, std::function<void(bool changed)> done) const {
  FriendsRequests giftRequests, gifts;
  std::set<std::pair<bool, std::string>> senders;  // only one gift and one request from each friend count
  for (const FriendsRequestInfo& request : chosen) {
    bool isRequest = isGiftRequest(request), isFirst = senders.emplace(isRequest, request.from.id).second;
    if (!isRequest && (!isFirst || Statistics::isTodayAwardTaken(request.from.id)))
      forms::toast(withSenderName(Text::TEXT_GIFT_CHECK_ALREADY, request));
    else if (isFirst)
      (isRequest ? giftRequests : gifts).push_back(request);
  }
  if (giftRequests.empty() && gifts.empty()) return done(false);
  base::Join join(base::Scope::program(), "friends' gifts and requests", [=] { done(true); });
  if (!giftRequests.empty())
    friendNetwork_->meetFriendsGiftRequest(giftRequests, [end = join.part("requests")] { end(true); });
  if (!gifts.empty()) take(gifts, [end = join.part("gifts")] { end(true); });
  join.go();
}

void GiftInbox::take(const FriendsRequests& gifts, std::function<void()> done) const {
  auto change = [gifts, claims = claims()] {
    for (const FriendsRequestInfo& gift : gifts) {
      claims.note(gift.id)();
      Statistics::setTodayAwardTaken(gift.from.id);
    }
    Player::addGifts(int(gifts.size()));
  };
  Player::deal(base::Scope::program(), change, [=, claims = claims(), network = network_](bool given) {
    constexpr int kGiftReceived = 4;
    std::vector<std::string> messages;
    base::Join join(base::Scope::program(), "gifts taken", done);
    for (const FriendsRequestInfo& gift : gifts) {
      messages.push_back(
          withSenderName(given ? Text::TEXT_GIFT_RECIEVED_SUCCESS : Text::TEXT_GIFT_RECIEVED_FAILED, gift));
      if (!given) continue;
      profile::logUsage(profile::Usage::Networks, kGiftReceived, network);
      claims.report(gift.id, [end = join.part(gift.id)] { end(true); });
    }
    if (given) {
      showGifts(1, messages);
    } else {
      for (const std::string& message : messages) forms::toast(message);
    }
    join.go();
  });
}

}  // namespace social
