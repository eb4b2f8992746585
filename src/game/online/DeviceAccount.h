#pragma once
// The account that "Quick start" creates and logs in to. The player types no name or password for it. It belongs to the
// player's folder, so a machine with two such folders has two of these accounts.
#include <string>

namespace online {

struct DeviceAccount {
  static std::string name();      // 32 hexadecimal digits and "_device"
  static bool hasPlayed();        // whether the account's profile is stored on this device
  static std::string password();  // can't be derived from the name, which is public in the rankings
};

}  // namespace online
