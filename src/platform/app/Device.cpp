#include "platform/app/Device.h"

#include <SDL2/SDL.h>
#include <linux/close_range.h>
#include <malloc.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>

#include "platform/data/Text.h"
#include "platform/files/Files.h"
#include "platform/files/Request.h"

namespace platform {
namespace {
std::uint32_t memoryOverride = 0;
}

// Reads the environment variables for the language, the most important first. A value is a locale, such as
// "ko_KR.UTF-8", or a list of them, such as "zh_CN:en".
std::string Device::language() {
  std::string locale;
  for (const char* name : {"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"})
    if (const char* value = std::getenv(name); value && locale.empty()) locale = value;
  locale = locale.substr(0, locale.find_first_of(".@:"));
  std::string language = locale.substr(0, locale.find('_'));
  if (language.empty() || language == "C" || language == "POSIX") return "en";
  if (language != "zh") return language;
  const bool isTraditional = locale == "zh_TW" || locale == "zh_HK" || locale == "zh_MO";
  return isTraditional ? "zh-TW" : "zh-CN";
}

std::string Device::manufacturer() { return info(8); }

static std::string lineOf(const char* file) {
  std::ifstream in(file);
  std::string line;
  std::getline(in, line);
  return line;
}

// A hash, since the id of the machine is private. It includes the folder of the saved games, since players who share a
// machine have different folders.
static std::string deviceId() {
  std::string machine = lineOf("/etc/machine-id");
  auto saves = Files::path(Files::Place::Storage, "");
  return machine.empty() || !saves ? "" : md5("velbrook " + machine + saves->string());
}

std::string Device::info(int code) {
  switch (code) {
    case 0:
      return deviceId();
    case 8:
      return lineOf("/sys/class/dmi/id/sys_vendor");
    case 10:
      return lineOf("/sys/class/dmi/id/product_name");
    default:
      return "";
  }
}

std::uint32_t Device::totalMemory() { return memoryOverride; }
std::uint32_t Device::usedMemory() {
  std::uint32_t all = 0, resident = 0;  // pages
  std::ifstream("/proc/self/statm") >> all >> resident;
  return resident * std::uint32_t(sysconf(_SC_PAGESIZE) / 1024);
}
void Device::overrideMemory(std::uint32_t totalKilobytes) { memoryOverride = totalKilobytes; }

void Device::keepAwake(bool on) {
  if (on)
    SDL_DisableScreenSaver();
  else
    SDL_EnableScreenSaver();
}

void Device::releaseMemory() { malloc_trim(0); }

std::function<void(const std::string&)> Device::browser = [](const std::string& address) {
  // A browser that is started here must not inherit our files. It would keep connections open, and also the lock of
  // ./run, so the game service would run until the browser ends.
  ::close_range(STDERR_FILENO + 1, ~0u, CLOSE_RANGE_CLOEXEC);
  SDL_OpenURL(address.c_str());
};
void Device::browse(const std::string& address) {
  if (isWebAddress(address)) browser(address);
}

}  // namespace platform
