#pragma once
// The interface through which the gift pages and the rankings use a social network: it lists friends, and exchanges
// gifts and gift requests with them. `friendNetworks()` holds the networks that are set up, by their numbers.
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "base/Object.h"
#include "engine/core/Event.h"
#include "rules/profile/Networks.h"

namespace social {

using profile::Network, profile::kNetworkCount;
using enum profile::Network;

struct FriendsRequestInfo {
  struct Person {
    // `photo` is the address of a picture, or "". It comes from the network, never from the sender of a request.
    std::string id, name, photo;
  };
  std::string id;
  std::string data;  // {"type":0} asks for a gift; any other type is a gift
  Person from;
};
using FriendsRequests = std::vector<FriendsRequestInfo>;

// Implementations show their own loading wheel and messages. They call each `callback` exactly once, during the call or
// later, even if the connection fails or the player has logged out meanwhile. `login` and `logout` call `done` only if
// they succeed.
class IAppRequestHelper : public base::Object {
 public:
  using Done = std::function<void()>;
  // Login to the network only. The game account stays as it is.
  virtual bool isLoggedIn() const = 0;
  virtual void login(Done done) = 0;
  virtual void logout(Done done) = 0;
  struct Events {
    core::Event<> loggedIn, loggedOut;  // sent by `login` and `logout`
  };
  virtual Events events() const = 0;

  // `waits`: input is blocked until the answer comes.
  virtual void getFriendsAppRequests(
      std::function<void(bool good, const FriendsRequests& requests)> callback, bool waits = true) = 0;
  virtual void deleteFriendsAppRequests(const std::string& request, std::function<void(bool deleted)> callback) = 0;
  // Sends a gift to each friend who asked, and deletes the requests that were answered.
  virtual void meetFriendsGiftRequest(const FriendsRequests& requests, Done done) = 0;
  virtual void showRequestToFriendsForGift() = 0;  // asks friends for a gift; on some networks, the player chooses them

  // Gets the player's friends. Some networks only list those who have the game. Null if the list can't be loaded. Names
  // can be empty.
  using People = std::vector<FriendsRequestInfo::Person>;
  virtual void getFriendsList(std::function<void(const People* friends)> callback) { callback(nullptr); }
  virtual std::string photo() const { return ""; }  // address of the player's own photo, or ""
};

inline std::map<Network, base::Ref<IAppRequestHelper>>& friendNetworks() {
  static std::map<Network, base::Ref<IAppRequestHelper>> all;
  return all;
}

// Networks on which the player can post an invitation with an invite code, in the order of the buttons for it.
struct InvitationNetwork {
  Network network;
  std::function<void()> post;
};
inline std::vector<InvitationNetwork>& invitationNetworks() {
  static std::vector<InvitationNetwork> all;
  return all;
}

}  // namespace social
