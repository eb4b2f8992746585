#include "game/online/DeviceAccount.h"

#include "platform/app/Device.h"
#include "platform/data/Text.h"
#include "platform/files/Store.h"
#include "rules/online/Wire.h"
#include "rules/profile/Player.h"

namespace online {

using profile::Player;

static std::string nameFrom(const std::string& secret) {
  return Player::transformSocialPlatformUserID(platform::md5(secret), profile::SNS_AUTO_LOGIN);
}

static bool hasGameFrom(const std::string& secret) {
  return !secret.empty() && Player::accountStore(nameFrom(secret))->storedSize() > 0;
}

// Earlier versions derived the account's name and password from these facts about the device. Other users of the
// machine can read them, too, so new accounts use a random number instead.
static std::string earlierSecret(platform::Store& store) {
  constexpr int kDeviceId = 0, kManufacturer = 8, kModel = 10;
  std::string secret = platform::Device::info(kDeviceId);
  if (secret.empty()) return store.get("deviceID").text();
  for (int code : {kManufacturer, kModel})
    if (std::string fact = platform::Device::info(code); !fact.empty()) secret += "," + fact;
  return secret;
}

// The random number from which name and password are derived. It is stored in the player's folder, so the account moves
// with that folder. If an earlier version has created an account here, its secret is kept instead.
static std::string secret() {
  constexpr const char* kKey = "device secret";
  auto store = platform::Store::open(Player::DEFAULT_SYSTEM_CACHE_NAME);
  std::string stored = store->get(kKey).text();
  if (hasGameFrom(stored)) return stored;
  std::string earlier = earlierSecret(*store);
  if (!hasGameFrom(earlier) && !stored.empty()) return stored;
  store->set(kKey, hasGameFrom(earlier) ? earlier : randomId());
  return store->get(kKey).text();
}

std::string DeviceAccount::name() { return nameFrom(secret()); }
bool DeviceAccount::hasPlayed() { return hasGameFrom(secret()); }
std::string DeviceAccount::password() { return platform::md5("password of " + secret()); }

}  // namespace online
