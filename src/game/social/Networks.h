#pragma once
// The social networks by their numbers: which are set up and in which order, their icons, and invitations in addresses.
#include <string>
#include <vector>

#include "engine/media/BitmapDataAtlas.h"
#include "rules/profile/Networks.h"

namespace social {

using profile::Network, profile::kNetworks;
using enum profile::Network;

Network getSnsTypeByName(const std::string& code);
std::vector<Network> offered();    // of those configured, which are set up
int getSnsTypeIndex(int network);  // its place among all configured codes, or -1; not called by the game today

base::Ref<media::BitmapData> getSnsIcon(int network);
base::Ref<media::BitmapData> getSnsBigIcon(int network);
base::Ref<media::BitmapData> getSnsShareIcon(int network);
base::Ref<media::BitmapData> getSnsFramedIcon(int network);
base::Ref<media::BitmapData> getSnsIconFrame(int network);
base::Ref<media::BitmapData> getSnsUserPic();  // of a player without a picture

std::string getFromInviteCode();  // the code that the program was started with, or ""
std::string appendInviteCodeToURL(const std::string& address, const std::string& code);

}  // namespace social
