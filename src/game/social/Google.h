#pragma once
// Speaks with this network through the game's own services for sign-ins, pages and mail. Requests between friends are
// letters of the game service.
#include "base/Scope.h"
#include "game/social/ISns.h"

namespace social {

class Google : public ISns {
 public:
  void login(Callback callback) override;
  void giveUp() override { asking_.restart(); }
  bool isLoggedIn() const override { return !token_.empty(); }
  std::string getAccessToken() const override { return token_; }
  void logout(Callback callback) override;
  void getProfile(Callback callback) override;
  void getFriends(Callback callback) override;

  // The player words the message and picks friends: {content, friends_name: "[[id, name for mails], …]"}.
  void pickFriends(const std::string& content, Callback callback);
  // A notice to each address that the player's contacts hold of a friend. How it went stands in the log.
  void mailTo(const std::string& id, const std::string& name, const std::string& sender);

 private:
  void authorize(std::string address, Callback callback);
  void verify(const std::string& code, Callback callback);
  void sendMail(const std::string& address, const std::string& name, const std::string& sender);

  std::string code_, token_;
  base::Scope scope_, asking_;  // the second until a page opens
};

}  // namespace social
