#include "game/online/DeviceAccount.h"

#include <random>

#include "platform/app/Device.h"
#include "platform/data/Text.h"
#include "platform/files/Store.h"
#include "rules/profile/Player.h"

namespace online {

using profile::Player;

static std::string facts() {
  constexpr int kDeviceId = 0, kManufacturer = 8, kModel = 10, kSerial = 13;
  std::string known;
  for (int code : {kDeviceId, kManufacturer, kModel, kSerial})
    if (std::string fact = platform::Device::info(code); !fact.empty()) known += (known.empty() ? "" : ",") + fact;
  // Many devices share their maker and model. When nothing else is known, a random number that was drawn once stands
  // for the device.
  if (!platform::Device::info(kDeviceId).empty() || !platform::Device::info(kSerial).empty()) return known;
  constexpr const char* kKey = "deviceID";
  auto store = platform::Store::open(Player::DEFAULT_SYSTEM_CACHE_NAME);
  if (!store->get(kKey)) {
    std::random_device source;
    std::string drawn;
    for (int i = 0; i < 4; ++i) drawn += std::to_string(source()) + ".";
    store->set(kKey, drawn);
  }
  return store->get(kKey).text();
}

std::string DeviceAccount::getDeviceID() { return platform::md5(facts()); }

std::string DeviceAccount::name() {
  constexpr int kDevice = 100;
  return Player::transformSocialPlatformUserID(getDeviceID(), kDevice);
}
std::string DeviceAccount::password() { return platform::md5("password of " + facts()); }

}  // namespace online
