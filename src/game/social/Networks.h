#pragma once
// Lists the social networks that the game offers, and has their icons. Also reads and writes invite codes in links to
// the game.
#include <string>
#include <vector>

#include "engine/media/BitmapDataAtlas.h"
#include "game/social/Friends.h"

namespace social {

Network getSnsTypeByName(const std::string& code);
std::vector<Network> offeredNetworks();  // the networks in the setting `SNS_TYPES` that are set up
bool canSeeFriends();  // false for guests if `INVISIBLE_SNS_BTNS_WHEN_GUEST` hides networks and friends from them
int getSnsTypeIndex(Network network);  // index in `SNS_TYPES`, or -1; not called by the game today

base::Ref<media::BitmapData> getSnsIcon(Network network);
base::Ref<media::BitmapData> getSnsBigIcon(Network network);
base::Ref<media::BitmapData> getSnsShareIcon(Network network);
base::Ref<media::BitmapData> getSnsFramedIcon(Network network);
base::Ref<media::BitmapData> getSnsIconFrame(Network network);
base::Ref<media::BitmapData> getSnsUserPic();  // for players without a picture

std::string getFromInviteCode();  // the friend's code with which the game was started, or ""
std::string appendInviteCodeToURL(const std::string& address, const std::string& code);

}  // namespace social
