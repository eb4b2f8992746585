#pragma once
// The client for Twitter. Its web API is called through the game's own proxy, which signs the requests.
#include "base/Scope.h"
#include "game/social/ISns.h"

namespace social {

class Twitter : public ISns {
 public:
  void login(Callback callback) override;
  void giveUpLogin() override { loginScope_.restart(); }
  bool isLoggedIn() const override { return !token_.empty(); }
  std::string getAccessToken() const override { return token_; }
  void logout(Callback callback) override;
  void getProfile(Callback callback) override;
  void getFriends(Callback callback) override { getUsers(kFriendsIDs, std::move(callback)); }

  // The game doesn't call the next four functions today.
  void getFriendsInfos(Callback callback) { getUsers(kFriendsInfos, std::move(callback)); }
  void getFollowersIDs(Callback callback) { getUsers(kFollowersIDs, std::move(callback)); }
  void getFollowersInfos(Callback callback) { getUsers(kFollowersInfos, std::move(callback)); }
  // Finds users by comma-separated ids or names.
  void lookupUsers(const std::string& ids, const std::string& names, Callback callback);

  void tweet(const std::string& page, const std::string& text, Callback callback);

  // Opens a page where the player edits a direct message and picks followers as receivers. `mark` is appended to the
  // text without being shown on the page.
  void sendDirectMessage(const std::string& content, const std::string& mark, Callback callback);
  // Sends a message without a page. `receiver` is {user_id} or {screen_name}.
  void doSendDirectMessage(const std::string& content, const base::Value& receiver, Callback callback);
  void deleteDirectMessage(const std::string& message, Callback callback);
  // Finds at most `count` messages that contain this text and were sent after `since` (ms since 1970). The oldest come
  // first.
  void searchDirectMessages(const std::string& text, std::size_t count, double since, Callback callback);

 private:
  struct Call {
    const char *method, *resource;
    const char *invalid, *failed;       // errors: invalid reply; no reply (the reason is appended)
    const char* notLoggedIn = nullptr;  // error if the player isn't logged in; null: not checked
    const char* neededField = nullptr;  // field that a valid reply must have
  };
  static const Call kProfile, kFriendsIDs, kFriendsInfos, kFollowersIDs, kFollowersInfos, kLookup, kFollow, kMessages,
      kSend, kDelete;
  void relay(const Call& call, base::Value parameters, Callback callback);
  void getUsers(const Call& call, Callback callback);
  void exchangeToken(const base::Value& requestToken, const base::Value& returned, Callback callback);
  void follow(const std::string& name, Callback callback);
  void sendToEach(const base::Value& message, const std::string& mark, Callback callback);
  void search(
      const std::string& text, std::size_t count, const std::string& since, base::Value found, Callback callback);
  void endSession();

  std::string token_, secret_, userId_;
  base::Scope loginScope_;  // covers a login until its page opens
};

}  // namespace social
