#pragma once
// The one way into an account and the one way out of it, for forms, this device's own account, networks, settings and
// lost connections. The player waits under a cover and hears why something failed. Each call is answered once.
//
//   online::SignIn::enter({.name = "anna", .password = typed}, [this](int signIns) { … });   // 0: he is not in
#include <functional>
#include <string>

namespace online {

struct LoginRequest {
  enum Kind { Known, New, Either };  // either: the account is made when there is none
  Kind kind = Known;
  std::string name, password;
  std::string inviteCode = {}, nickname = {};
  bool keepsName = false;  // an account that has another nickname takes this one
  int network = -1;
  bool byHand = true;
  std::function<void()> refused = {};  // the service doesn't take this password
};

class Login {
 public:
  static void begin();  // called when the game starts; all of this ends with the game

  // How often this account has signed in, this time included; 0 when it failed.
  using Callback = std::function<void(int signIns)>;
  static void login(const LoginRequest& request, Callback answer);
  static void loginByDevice(const std::string& inviteCode, Callback answer);
  // The last player used this device's own account and hasn't logged out. He has no password that he could type.
  static bool isDeviceKnown();
  // Whether the game of the player who came last is online, not in the local slot. Then a start shows him that one,
  // also without a line: beside it a sister's game may stand.
  static bool isLastGameOnline();
  // The password that the player needn't type, unless the service has refused it since the game started.
  static std::string keptPassword();
  static void loginAutomatically();  // signs the player in as he did the last time, once the title screen stands

  // The player wants to log out; `left` isn't called when he changes his mind.
  static void logout(std::function<void()> left);
  // The next start knows again who is signed in now. A player who couldn't be logged out, and plays on, stays.
  static void stay();
  // Answers with the service's code. Without an answer the player keeps the old name.
  static void rename(const std::string& nickname, std::function<void(int code)> answer);
  // Sends the service what it doesn't have yet, and waits three seconds at most.
  static void saveAll(std::function<void()> done);
};

}  // namespace online
