#pragma once
// The account that this device makes for itself.
#include <string>

namespace online {

struct DeviceAccount {
  static std::string name();      // 32 hexadecimal digits and "_device"
  static bool hasPlayed();        // otherwise signing in begins a new game
  static std::string password();  // can't be guessed from the name, which every ranking shows
};

}  // namespace online
