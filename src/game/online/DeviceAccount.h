#pragma once
// The account that "Quick start" creates and logs in to. It belongs to this device, and the player types no name or
// password.
#include <string>

namespace online {

struct DeviceAccount {
  static std::string name();      // 32 hexadecimal digits and "_device"
  static bool hasPlayed();        // whether the account's profile is stored on this device
  static std::string password();  // can't be derived from the name, which is public in the rankings
};

}  // namespace online
