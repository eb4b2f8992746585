#pragma once
// Facts about the device. What a desktop cannot tell is empty or 0, never an error.
#include <cstdint>
#include <functional>
#include <string>

namespace platform {

class Device {
 public:
  static std::string language();  // "en", "zh-CN", "ko", "ja"…
  static std::string manufacturer();
  static std::string info(int code);                         // 0 device id, 8 manufacturer, 10 model, 13 serial
  static std::uint32_t totalMemory();                        // kilobytes; 0 = not told
  static std::uint32_t usedMemory();                         // by the game, in kilobytes
  static void overrideMemory(std::uint32_t totalKilobytes);  // to try low-memory mode
  static void keepAwake(bool on);
  static void releaseMemory();                     // a request; may do nothing
  static void browse(const std::string& address);  // http and https only, in the system's browser
  static std::function<void(const std::string& address)> browser;
};

}  // namespace platform
