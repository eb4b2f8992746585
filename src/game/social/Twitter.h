#pragma once
// Speaks with this network through the game's own proxy, which signs each call.
#include "base/Scope.h"
#include "game/social/ISns.h"

namespace social {

class Twitter : public ISns {
 public:
  void login(Told told) override;
  void giveUp() override { asking_.restart(); }
  bool isLoggedIn() const override { return !token_.empty(); }
  std::string getAccessToken() const override { return token_; }
  void logout(Told told) override;
  void getProfile(Told told) override;
  void getFriends(Told told) override { getUsers(kFriendsIDs, std::move(told)); }

  // Not called by the game today.
  void getFriendsInfos(Told told) { getUsers(kFriendsInfos, std::move(told)); }
  void getFollowersIDs(Told told) { getUsers(kFollowersIDs, std::move(told)); }
  void getFollowersInfos(Told told) { getUsers(kFollowersInfos, std::move(told)); }
  // By ids or names, each with commas between them.
  void lookupUsers(const std::string& ids, const std::string& names, Told told);

  void tweet(const std::string& page, const std::string& text, Told told);

  // Messages between two. The player words one and picks who follows him; `mark` goes behind it, unseen.
  void sendDirectMessage(const std::string& content, const std::string& mark, Told told);
  void doSendDirectMessage(const std::string& content, const base::Value& receiver, Told told);  // {user_id}
  void deleteDirectMessage(const std::string& message, Told told);
  // Those that hold this text, from `since` on, in ms: the oldest first, and at most so many.
  void searchDirectMessages(const std::string& text, std::size_t count, double since, Told told);

 private:
  struct Call {
    const char *method, *resource;
    const char *invalid, *failed;     // errors: the answer made no sense; there was none, with the reason behind it
    const char* signedOut = nullptr;  // the error when nobody is signed in; none: the network says so itself
    const char* needed = nullptr;     // a field without which the answer makes no sense
  };
  static const Call kProfile, kFriendsIDs, kFriendsInfos, kFollowersIDs, kFollowersInfos, kLookup, kFollow, kMessages,
      kSend, kDelete;
  void relay(const Call& call, base::Value parameters, Told told);
  void getUsers(const Call& call, Told told);
  void exchange(const base::Value& asked, const base::Value& back, Told told);
  void follow(const std::string& name, Told told);
  void sendToEach(const base::Value& message, const std::string& mark, Told told);
  void search(const std::string& text, std::size_t count, const std::string& since, base::Value found, Told told);
  void forget();

  std::string token_, secret_, userId_;
  base::Scope asking_;  // until a page opens
};

}  // namespace social
