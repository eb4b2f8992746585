#pragma once
// Information about the device, and some of its functions. Unknown texts are empty, and unknown numbers are 0.
#include <cstdint>
#include <functional>
#include <string>

namespace platform {

class Device {
 public:
  static std::string language();  // "zh-CN", "ko", "ja"…; "en" if unknown
  static std::string manufacturer();
  static std::string info(int code);                         // 0: device id, 8: manufacturer, 10: model, others: empty
  static std::uint32_t totalMemory();                        // in kilobytes; 0 (unknown) unless overridden
  static std::uint32_t usedMemory();                         // by the game, in kilobytes
  static void overrideMemory(std::uint32_t totalKilobytes);  // to test the low-memory mode
  static void keepAwake(bool on);
  static void releaseMemory();                     // returns freed memory to the system, if possible
  static void browse(const std::string& address);  // http and https only, in the system's browser
  static std::function<void(const std::string& address)> browser;
};

}  // namespace platform
