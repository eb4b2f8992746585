#pragma once
// The account that this device makes for itself.
#include <string>

namespace online {

struct DeviceAccount {
  // The same for every start on this device, and another on every other: 32 hexadecimal digits.
  static std::string getDeviceID();

  static std::string name();
  static std::string password();  // nobody can tell it from the name, which every ranking shows
};

}  // namespace online
