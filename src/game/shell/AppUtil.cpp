/*
 * Reduces what the platform reports about the device to an MD5 digest, and falls back on a stored
 * random number where the report can't tell two devices apart.
 */
#include "game/shell/AppUtil.h"

#include <random>

#include "platform/app/Device.h"
#include "platform/data/Text.h"
#include "platform/files/Store.h"
#include "rules/profile/Player.h"

namespace shell {

std::string AppUtil::getDeviceID() {
  constexpr int kDeviceId = 0, kManufacturer = 8, kModel = 10, kSerial = 13;
  std::string facts;
  // Empty facts are skipped: maker "A", model "B" and serial "7" give "A,B,7". Another order or
  // separator would change the digest of devices with several facts.
  for (int code : {kDeviceId, kManufacturer, kModel, kSerial})
    if (std::string fact = platform::Device::info(code); !fact.empty()) facts += (facts.empty() ? "" : ",") + fact;
  // Maker and model alone are shared by many: then a number drawn once stands for the device.
  if (platform::Device::info(kDeviceId).empty() && platform::Device::info(kSerial).empty()) {
    constexpr const char* kKey = "deviceID";
    auto store = platform::Store::open(profile::Player::DEFAULT_SYSTEM_CACHE_NAME);
    if (!store->get(kKey)) {
      std::random_device source;
      std::string drawn;
      for (int i = 0; i < 4; ++i) drawn += std::to_string(source()) + ".";
      store->set(kKey, drawn);
    }
    facts = store->get(kKey).text();
  }
  return platform::md5(facts);
}

}  // namespace shell
