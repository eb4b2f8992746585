#pragma once
// Speaks with this network through the game's own proxy, which signs each call.
#include "base/Scope.h"
#include "game/social/ISns.h"

namespace social {

class Twitter : public ISns {
 public:
  void login(Callback callback) override;
  void giveUp() override { asking_.restart(); }
  bool isLoggedIn() const override { return !token_.empty(); }
  std::string getAccessToken() const override { return token_; }
  void logout(Callback callback) override;
  void getProfile(Callback callback) override;
  void getFriends(Callback callback) override { getUsers(kFriendsIDs, std::move(callback)); }

  // Not called by the game today.
  void getFriendsInfos(Callback callback) { getUsers(kFriendsInfos, std::move(callback)); }
  void getFollowersIDs(Callback callback) { getUsers(kFollowersIDs, std::move(callback)); }
  void getFollowersInfos(Callback callback) { getUsers(kFollowersInfos, std::move(callback)); }
  // By ids or names, each with commas between them.
  void lookupUsers(const std::string& ids, const std::string& names, Callback callback);

  void tweet(const std::string& page, const std::string& text, Callback callback);

  // Messages between two. The player words one and picks who follows him; `mark` goes behind it, unseen.
  void sendDirectMessage(const std::string& content, const std::string& mark, Callback callback);
  void doSendDirectMessage(const std::string& content, const base::Value& receiver, Callback callback);  // {user_id}
  void deleteDirectMessage(const std::string& message, Callback callback);
  // Those that hold this text, from `since` on, in ms: the oldest first, and at most so many.
  void searchDirectMessages(const std::string& text, std::size_t count, double since, Callback callback);

 private:
  struct Call {
    const char *method, *resource;
    const char *invalid, *failed;     // errors: the answer made no sense; there was none, with the reason behind it
    const char* signedOut = nullptr;  // the error when nobody is signed in; none: the network says so itself
    const char* needed = nullptr;     // a field without which the answer makes no sense
  };
  static const Call kProfile, kFriendsIDs, kFriendsInfos, kFollowersIDs, kFollowersInfos, kLookup, kFollow, kMessages,
      kSend, kDelete;
  void relay(const Call& call, base::Value parameters, Callback callback);
  void getUsers(const Call& call, Callback callback);
  void exchange(const base::Value& asked, const base::Value& back, Callback callback);
  void follow(const std::string& name, Callback callback);
  void sendToEach(const base::Value& message, const std::string& mark, Callback callback);
  void search(
      const std::string& text, std::size_t count, const std::string& since, base::Value found, Callback callback);
  void forget();

  std::string token_, secret_, userId_;
  base::Scope asking_;  // until a page opens
};

}  // namespace social
