#include "game/online/DeviceAccount.h"

#include "platform/app/Device.h"
#include "platform/data/Text.h"
#include "platform/files/Store.h"
#include "rules/online/Wire.h"
#include "rules/profile/Player.h"

namespace online {

using profile::Player;

static std::string nameFrom(const std::string& secret) {
  constexpr int kDevice = 100;
  return Player::transformSocialPlatformUserID(platform::md5(secret), kDevice);
}

static bool hasPlayedBy(const std::string& secret) {
  return !secret.empty() && Player::accountStore(nameFrom(secret))->storedSize() > 0;
}

// By which earlier versions knew the device. Whoever shares the machine can find it out, so it makes no new accounts.
static std::string earlierSecret(platform::Store& store) {
  constexpr int kDeviceId = 0, kManufacturer = 8, kModel = 10;
  std::string secret = platform::Device::info(kDeviceId);
  if (secret.empty()) return store.get("deviceID").text();
  for (int code : {kManufacturer, kModel})
    if (std::string fact = platform::Device::info(code); !fact.empty()) secret += "," + fact;
  return secret;
}

// Name and password come from a random number in the player's folder, and go with it wherever it is moved.
// An account from an earlier version stays as it was.
static std::string secret() {
  constexpr const char* kKey = "device secret";
  auto store = platform::Store::open(Player::DEFAULT_SYSTEM_CACHE_NAME);
  std::string kept = store->get(kKey).text();
  if (hasPlayedBy(kept)) return kept;
  std::string earlier = earlierSecret(*store);
  if (!hasPlayedBy(earlier) && !kept.empty()) return kept;
  store->set(kKey, hasPlayedBy(earlier) ? earlier : uniqueNumber());
  return store->get(kKey).text();
}

std::string DeviceAccount::name() { return nameFrom(secret()); }
bool DeviceAccount::hasPlayed() { return hasPlayedBy(secret()); }
std::string DeviceAccount::password() { return platform::md5("password of " + secret()); }

}  // namespace online
