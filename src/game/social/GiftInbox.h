#pragma once
// Loads and accepts friends' gifts and requests on one network. The player gets each gift only once: the profile
// remembers it until the network has deleted it.
#include "game/social/Friends.h"
#include "rules/rewards/Claims.h"

namespace social {

class GiftInbox {
 public:
  explicit GiftInbox(Network network) : network_(network), friendNetwork_(friendNetworks().at(network)) {}
  static bool isGiftRequest(const FriendsRequestInfo& request);
  // Loads gifts and requests from the network, without the gifts that the player has already taken.
  void load(std::function<void(bool good, const FriendsRequests& requests)> callback, bool waits = true) const;
  // Takes the chosen gifts, answers the chosen requests, and tells the player the results. `changed` is false if there
  // was nothing to take or answer.
  void accept(const FriendsRequests& chosen, std::function<void(bool changed)> done) const;

 private:
  rewards::Claims claims() const;
  void take(const FriendsRequests& gifts, std::function<void()> done) const;
  const Network network_;
  const base::Ref<IAppRequestHelper> friendNetwork_;
};

}  // namespace social
