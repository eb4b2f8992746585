#pragma once
// The `FacebookExtension` for computers. Login and dialogs open in the player's browser; all other requests go to the
// network's web API.
#include "game/social/FacebookExtension.h"
#include "game/social/ISns.h"
#include "rules/online/Wire.h"

namespace social {

class FacebookPages : public FacebookExtension {
 public:
  explicit FacebookPages(std::string application) : application_(std::move(application)) {}

  bool isLoggedIn() const override { return !token_.empty(); }
  bool remembersLogin() const override { return false; }
  std::string accessToken() const override { return token_; }
  void authenticate(const std::string& permissions) override;
  void askPermissions(bool publish, const std::string& permissions) override;
  void logOut() override;
  // Ignores `publishPermissions`: the player must have granted them in `askPermissions`.
  void callGraph(
      const std::string& path, const std::string& method, const base::Value& parameters,
      const std::string& publishPermissions) override;
  // Always fails: only a device's library can post photos.
  void postPhoto(const std::string& message, const platform::Picture& picture) override;
  void openFeedDialog(const Feed& feed) override;
  void openRequestDialog(const Requests& requests) override;

 private:
  struct LoginEvents {
    Kind good, canceled, failed;
  };
  void sendEvent(const Event& event) const {
    if (eventHandler) eventHandler(event);
  }
  void openLoginPage(const std::string& permissions, const LoginEvents& events);
  void exchangeCode(const std::string& code, const LoginEvents& events);
  void openDialog(const std::string& name, online::Fields query, const char* successParameter);
  void show(const std::string& name, const online::Fields& query, const std::string& state, Callback callback) const;

  const std::string application_;
  std::string token_;
};

}  // namespace social
