#pragma once
// The client for Google. Login, mail, and the page for choosing friends use the game's own web services. Gift requests
// aren't sent here: see `FriendLetters`.
#include "base/Scope.h"
#include "game/social/ISns.h"

namespace social {

class Google : public ISns {
 public:
  void login(Callback callback) override;
  void giveUpLogin() override { loginScope_.restart(); }
  bool isLoggedIn() const override { return !token_.empty(); }
  std::string getAccessToken() const override { return token_; }
  void logout(Callback callback) override;
  void getProfile(Callback callback) override;
  void getFriends(Callback callback) override;

  // Opens a page where the player edits the message and picks friends. The callback gets {content, friends_name},
  // where `friends_name` is text: "[[id, name for mails], …]".
  void pickFriends(const std::string& content, Callback callback);
  // Sends a mail to each address that the player's contacts have for this friend. Errors only go to the log.
  void mailTo(const std::string& id, const std::string& name, const std::string& sender);

 private:
  void authorize(std::string address, Callback callback);
  void exchangeCode(const std::string& code, Callback callback);
  void sendMail(const std::string& address, const std::string& name, const std::string& sender);

  std::string code_, token_;
  base::Scope scope_, loginScope_;  // `loginScope_` covers a login until its page opens
};

}  // namespace social
