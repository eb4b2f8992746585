#pragma once
// The one way into an account and the one way out, for forms, this device's own account, networks, settings and lost
// lines. The player waits under a cover and hears why something failed; who asked is answered once.
//
//   online::SignIn::enter({.name = "anna", .password = typed}, [this](int signIns) { … });   // 0: he is not in
#include <functional>
#include <string>

namespace online {

struct Visitor {
  enum Kind { Known, New, Either };  // either: the account is made when there is none
  Kind kind = Known;
  std::string name, password;
  std::string inviteCode = {}, nickname = {};
  bool keepsName = false;  // an account that has another nickname takes this one
  int network = -1;
  bool byHand = true;
};

class SignIn {
 public:
  static void begin();  // with the game; everything ends with it

  using Entered = std::function<void(int signIns)>;  // of this account so far, with this one
  static void enter(const Visitor& visitor, Entered answer);
  static void enterByDevice(const std::string& inviteCode, Entered answer);
  // The last player came by this device's account and hasn't logged out: he has no password to type.
  static bool isDeviceKnown();
  static void enterAutomatically();  // as the last time, once the title screen stands

  static void leave(std::function<void()> left);  // the player wishes to; not called when he stays
  // Networks that have an end of their own hand it in. It runs first, and `next` unless the player stays.

  static void rename(const std::string& nickname, std::function<void(bool done)> answer);
  // What is not on the service yet, for three seconds at most.
  static void saveAll(std::function<void()> done);
};

}  // namespace online
