#include "game/social/GiftPost.h"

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

static std::string told(const std::string& text, const FriendsRequestInfo& request) {
  return texts::fill(text, {{"[%name%]", shownName(request.from.name, request.from.id)}});
}

bool GiftPost::isAsk(const FriendsRequestInfo& request) {
  auto data = platform::parseJson(request.data);
  return data && (*data)["type"].integer(1) == 0;
}

rewards::Claims GiftPost::claims() const {
  return {
      "gift " + std::to_string(network_), [friends = friends_](const std::string& id, const Client::Callback& answer) {
        friends->deleteFriendsAppRequests(id, [answer](bool deleted) {
          answer(deleted ? Client::REQUEST_RESULT_SUCCESS : Client::REQUEST_RESULT_LOGIC_ERROR, {});
        });
      }};
}

void GiftPost::load(std::function<void(bool good, const FriendsRequests& requests)> answer, bool waits) const {
  auto received = [=, claims = claims()](bool good, FriendsRequests requests) {
    std::vector<std::string> taken = claims.taken();
    std::erase_if(requests, [&](const FriendsRequestInfo& request) {
      return request.from.id.empty() || std::ranges::find(taken, request.id) != taken.end();
    });
    answer(good, requests);
  };
  // First, the network deletes gifts that were already taken. Some networks list only one gift per friend, so an old
  // one would hide a new one.
  auto wait = waits ? forms::LoadingAction::start(0) : forms::LoadingAction();
  claims().reportAll(base::Scope::program(), [=, friends = friends_] {
    friends->getFriendsAppRequests(received, waits);
    wait.end();
  });
}

void GiftPost::accept(const FriendsRequests& chosen, std::function<void(bool changed)> done) const {
  constexpr int kTold = 3;
  int early = 0;  // gifts that the player can't take, since only one per friend and day is allowed
  FriendsRequests asks, gifts;
  std::set<std::pair<bool, std::string>> senders;  // only one gift and one request from each friend count
  for (const FriendsRequestInfo& request : chosen) {
    bool asked = isAsk(request), first = senders.emplace(asked, request.from.id).second;
    if (!asked && (!first || Statistics::isTodayAwardTaken(request.from.id))) {
      if (++early <= kTold) forms::toast(told(Text::TEXT_GIFT_CHECK_ALREADY, request));
    } else if (first)
      (asked ? asks : gifts).push_back(request);
  }
  if (asks.empty() && gifts.empty()) return done(false);
  base::Join join(base::Scope::program(), "friends' gifts and requests", [=] { done(true); });
  if (!asks.empty()) friends_->meetFriendsGiftRequest(asks, [end = join.part("requests")] { end(true); });
  if (!gifts.empty()) take(gifts, [end = join.part("gifts")] { end(true); });
  join.go();
}

void GiftPost::take(const FriendsRequests& gifts, std::function<void()> done) const {
  auto change = [gifts, claims = claims()] {
    for (const FriendsRequestInfo& gift : gifts) {
      claims.note(gift.id)();
      Statistics::setTodayAwardTaken(gift.from.id);
    }
    Player::addGifts(int(gifts.size()));
  };
  Player::deal(base::Scope::program(), change, [=, claims = claims(), network = network_](bool given) {
    constexpr int kReceived = 4;
    std::vector<std::string> words;
    base::Join join(base::Scope::program(), "gifts taken", done);
    for (const FriendsRequestInfo& gift : gifts) {
      words.push_back(told(given ? Text::TEXT_GIFT_RECIEVED_SUCCESS : Text::TEXT_GIFT_RECIEVED_FAILED, gift));
      if (!given) continue;
      profile::logUsage(profile::Usage::Networks, kReceived, network);
      claims.report(gift.id, [end = join.part(gift.id)] { end(true); });
    }
    if (given) {
      showGifts(int(gifts.size()), words);
    } else {
      forms::toast(words[0]);
    }
    join.go();
  });
}

}  // namespace social
