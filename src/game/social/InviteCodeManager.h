#pragma once
// Awards for invitations: one for having registered with a friend's invite code, and one for each friend who has
// registered with the player's code and then played on several days. The game service keeps them until they are taken.
// Each award is three gifts.
#include <functional>
#include <string>
#include <vector>

#include "engine/core/Event.h"

namespace social {

struct InviteGiftData {
  enum Type { Register, Invite } type;
  std::string id;  // of the account that has registered: the player's own, or the friend's
  std::string name = {};
  bool operator==(const InviteGiftData&) const = default;
};

class InviteCodeManager {
 public:
  static constexpr int kGiftsPerAward = 3;
  static constexpr core::Event<> SYNC_AWARDS_CHANGED{"sync_invite_awards_changed"};

  static void getInviteAndRegisterAwardInfos();   // asks the service, then sends `SYNC_AWARDS_CHANGED`
  static void saveFriendInviteInfosIntoPlayer();  // counts the invited friends for medals
  static std::vector<InviteGiftData> awards();    // those that the player hasn't taken yet
  static bool isInviteOrRegisterAwardExist() { return !awards().empty(); }
  static void takeAwards(const std::vector<InviteGiftData>& awards, std::function<void(bool given)> callback);

  // The code that the player can give to friends, or "".
  static std::string inviteCode();
};

}  // namespace social
