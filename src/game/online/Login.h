#pragma once
// Logs players in to their accounts and out again. The login form, "Quick start", the social networks and the settings
// all call these functions. A cover blocks the screen meanwhile, and a message tells the player if something fails.
//
//   online::Login::login({.name = "anna", .password = typed}, [this](int logins) { … });  // 0 logins: it has failed
#include <functional>
#include <string>

#include "rules/profile/Networks.h"

namespace online {

struct LoginRequest {
  // `ExistingOrNew` registers the account if it doesn't exist yet.
  enum Kind { Existing, New, ExistingOrNew };
  Kind kind = Existing;
  std::string name, password;
  std::string inviteCode = {}, nickname = {};
  bool updatesNickname = false;                   // replaces the account's nickname with `nickname`
  profile::Network network = profile::SNS_LOCAL;  // the account's social network
  bool showsSuccess = true;                       // tells the player that the login has succeeded
};

class Login {
 public:
  static void begin();  // called once, when the game starts

  // `logins`: how often this account has logged in, including this time; 0 if the login has failed.
  using Callback = std::function<void(int logins)>;
  static void login(const LoginRequest& request, Callback callback);
  static void loginByDevice(const std::string& inviteCode, Callback callback);
  // Whether the last login here was to the device's own account, and the player hasn't logged out since.
  static bool isDeviceAccountRemembered();
  // Whether an account has been used on this device, even if the player has logged out since.
  static bool isAnyAccountKnown();
  // The stored password of the last account. Empty if there is none, or if the service has just refused it.
  static std::string storedPassword();
  // Called when the title screen appears. Logs in to the last account, or opens the login form if a password is needed.
  static void loginAutomatically();

  // `loggedOut` isn't called if logging out fails, or if the player decides to stay.
  static void logout(std::function<void()> loggedOut);
  // Stores the current account as the one to log in to at the next start. `logout` undoes that first, so this is needed
  // if logging out fails and the player goes on playing.
  static void rememberAccount();
  // Changes the nickname. `callback` gets the service's result code; unless it is positive, the old name stays.
  static void rename(const std::string& nickname, std::function<void(int code)> callback);
  // Uploads all pending changes, then calls `done`, but after three seconds at the latest.
  static void saveAll(std::function<void()> done);
};

}  // namespace online
