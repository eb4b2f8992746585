#pragma once
// Friends' gifts, each taken once: the network hears of it until it has deleted the request.
#include "game/social/Friends.h"
#include "rules/rewards/Claims.h"

namespace social {

class GiftPost {
 public:
  explicit GiftPost(int network) : network_(network), friends_(friends().at(network)) {}
  static bool isAsk(const FriendsRequestInfo& request);
  // Asks the network for the requests, and leaves out gifts that the player has taken already.
  void load(std::function<void(bool good, const FriendsRequests& requests)> answer, bool waits = true) const;
  // Takes the gifts, answers the asks, tells the player of both. `changed`: there was any to take or to answer.
  void accept(const FriendsRequests& chosen, std::function<void(bool changed)> done) const;

 private:
  rewards::Claims claims() const;
  void take(const FriendsRequests& gifts, std::function<void()> done) const;
  const int network_;
  const base::Ref<IAppRequestHelper> friends_;
};

}  // namespace social
