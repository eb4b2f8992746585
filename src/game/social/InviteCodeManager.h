#pragma once
// What is owed for invitations: a welcome to who came with a friend's code, thanks for each friend who came with the
// player's. The game service keeps both until they are taken; each is three gifts.
#include <functional>
#include <string>
#include <vector>

#include "engine/core/Event.h"

namespace social {

struct InviteGiftData {
  enum Type { Register, Invite } type;
  std::string id;  // of the account for whose coming it is: the player's own, or the friend's
  std::string name = {};
  bool operator==(const InviteGiftData&) const = default;
};

class InviteCodeManager {
 public:
  static constexpr int kGifts = 3;
  static constexpr core::Event<> SYNC_AWARDS_CHANGED{"sync_invite_awards_changed"};

  static void getInviteAndRegisterAwardInfos();   // asks the service; the event comes with the answer
  static void saveFriendInviteInfosIntoPlayer();  // medals count the friends who came
  static std::vector<InviteGiftData> awards();    // which the present profile has not had
  static bool isInviteOrRegisterAwardExist() { return !awards().empty(); }
  static void gain(const std::vector<InviteGiftData>& awards, std::function<void(bool given)> answer);

  // The account's own, or "".
  static std::string inviteCode();
};

}  // namespace social
