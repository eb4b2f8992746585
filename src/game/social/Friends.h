#pragma once
// What the gift pages need of a network: what friends ask for and send, and an answer to them. A network that is set up
// hands itself in, in `friends()` under its number; how its requests travel is its own matter.
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "base/Object.h"
#include "engine/core/Event.h"

namespace social {

struct FriendsRequestInfo {
  struct Person {
    std::string id, name, photo;  // the address of a picture, or "": who sends a request doesn't choose it
  };
  std::string id;
  std::string data;  // {"type":0} asks for a gift; anything else is one
  Person from;
};
using FriendsRequests = std::vector<FriendsRequestInfo>;

// Covers, time limits and toasts are the network's. Every answer comes exactly once, here or later, also when the line
// breaks or the player has signed out meanwhile; `Done` of signing in and out only when that was done.
class IAppRequestHelper : public base::Object {
 public:
  using Done = std::function<void()>;
  // Without touching the game's account.
  virtual bool isLoggedIn() const = 0;
  virtual void login(Done done) = 0;
  virtual void logout(Done done) = 0;
  struct Events {
    core::Event<> loggedIn, loggedOut;  // sent by whoever signs in or out
  };
  virtual Events events() const = 0;

  // `waits`: with input off.
  virtual void getFriendsAppRequests(
      std::function<void(bool good, const FriendsRequests& requests)> answer, bool waits = true) = 0;
  virtual void deleteFriendsAppRequests(const std::string& request, std::function<void(bool deleted)> answer) = 0;
  // Sends a gift to each who asked, and deletes the asks that were answered.
  virtual void meetFriendsGiftRequest(const FriendsRequests& asks, Done answered) = 0;
  virtual void showRequestToFriendsForGift() = 0;  // the player chooses whom to ask

  // Those of his friends who play, for the ranks; none when the network doesn't tell. Some have no name there.
  using People = std::vector<FriendsRequestInfo::Person>;
  virtual void getFriendsList(std::function<void(const People* friends)> answer) { answer(nullptr); }
  virtual std::string photo() const { return ""; }  // the player's own
};

inline std::map<int, base::Ref<IAppRequestHelper>>& friends() {
  static std::map<int, base::Ref<IAppRequestHelper>> all;
  return all;
}

// Networks on which an invitation with the player's code can be posted, in the order of their buttons.
struct Inviter {
  int network;
  std::function<void()> post;
};
inline std::vector<Inviter>& inviters() {
  static std::vector<Inviter> all;
  return all;
}

}  // namespace social
