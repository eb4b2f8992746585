#pragma once
#include <string>

namespace shell {

struct AppUtil {
  // The same for every start on this device, and another on every other: 32 hexadecimal digits.
  static std::string getDeviceID();
};

}  // namespace shell
