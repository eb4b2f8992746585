#pragma once
// The account that this device makes for itself.
#include <string>

namespace online {

struct DeviceAccount {
  // 32 hexadecimal digits that stay the same on this device and differ on every other one.
  static std::string getDeviceID();

  static std::string name();
  static std::string password();  // can't be guessed from the name, which every ranking shows
};

}  // namespace online
