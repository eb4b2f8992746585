/*
 * Translates between the codes of networks in the settings, the `Network` numbers and the icons,
 * and handles invite codes in links. The numbers are positions in `kNetworkNames`, and an icon's
 * index is the base for its style plus that number.
 */
#include "game/social/Networks.h"

#include <algorithm>

#include "engine/config/ConfigDynamic.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "game/social/Friends.h"
#include "platform/app/App.h"
#include "platform/data/Text.h"
#include "rules/profile/Player.h"

namespace social {

using config::ConfigDynamic;

Network getSnsTypeByName(const std::string& code) {
  auto found = std::ranges::find(profile::kNetworkNames, code, &profile::NetworkNames::code);
  // An unknown or empty code gives `SNS_LOCAL`, so callers must expect it for a mistyped setting.
  return code.empty() || found == std::end(profile::kNetworkNames) ? SNS_LOCAL
                                                                   : Network(found - profile::kNetworkNames);
}

std::vector<Network> offeredNetworks() {
  std::vector<Network> networks;
  // The order of the setting is kept, and codes without a usable network are skipped.
  for (const std::string& code : ConfigDynamic::SNS_TYPES)
    if (Network network = getSnsTypeByName(code); friendNetworks().contains(network)) networks.push_back(network);
  return networks;
}

bool canSeeFriends() { return profile::Player::account() || !ConfigDynamic::INVISIBLE_SNS_BTNS_WHEN_GUEST; }

int getSnsTypeIndex(Network network) {
  const auto& types = ConfigDynamic::SNS_TYPES;
  auto found = std::find_if(
      types.begin(), types.end(), [&](const std::string& code) { return getSnsTypeByName(code) == network; });
  // `SNS_LOCAL` needs its own test: unknown codes in the setting turn into it as well, so the
  // search could find one of them.
  return network == SNS_LOCAL || found == types.end() ? -1 : int(found - types.begin());
}

static base::Ref<media::BitmapData> icon(int index) {
  return resources::BasicUIResourceManager::getIconSNSTexture(index);
}
base::Ref<media::BitmapData> getSnsIcon(Network network) { return icon(ConfigDynamic::SNS_ICON_INDEX_BASE + network); }
base::Ref<media::BitmapData> getSnsBigIcon(Network network) {
  return icon(ConfigDynamic::SNS_BIG_ICON_INDEX_BASE + network);
}
base::Ref<media::BitmapData> getSnsShareIcon(Network network) {
  return icon(ConfigDynamic::SNS_SHARE_ICON_INDEX_BASE + network);
}
base::Ref<media::BitmapData> getSnsFramedIcon(Network network) {
  return icon(ConfigDynamic::SNS_FRAMED_ICON_INDEX_BASE + network);
}
base::Ref<media::BitmapData> getSnsIconFrame(Network network) {
  return icon(ConfigDynamic::SNS_ICON_FRAME_INDEX_BASE + network);
}
base::Ref<media::BitmapData> getSnsUserPic() { return icon(ConfigDynamic::SNS_USER_PIC_INDEX); }

std::string getFromInviteCode() { return platform::App::launchParameter("invite"); }

std::string appendInviteCodeToURL(const std::string& address, const std::string& code) {
  if (address.empty() || code.empty()) return address;
  // "page" becomes "page?invite=AB", "page?" becomes "page?invite=AB", and "page?x=1" becomes
  // "page?x=1&invite=AB". `back` needs the test for an empty address above.
  const char* separator = address.back() == '?' ? "" : address.find('?') == address.npos ? "?" : "&";
  return address + separator + "invite=" + platform::escape(code);
}

}  // namespace social
