#include "game/social/InviteCodeManager.h"

#include <algorithm>

#include "engine/core/GlobalEventManager.h"
#include "game/social/OtherPlayers.h"
#include "rules/profile/Session.h"
#include "rules/profile/Statistics.h"
#include "rules/rewards/AchievementManager.h"
#include "rules/rewards/Claims.h"

namespace social {

using base::Value;
using online::Client;
using profile::Player, profile::Statistics;

namespace {

profile::PerPlayer<std::vector<InviteGiftData>> listedAwards{{}};  // awards in the service's latest answer

// The id of each claim lists the accounts whose awards were taken together, such as "8,9,12".
rewards::Claims claims() {
  return {
      "invite " + std::to_string(Client::getInstance().accountID()),
      [](const std::string& ids, const Client::Callback& callback) {
        Client::getInstance().gainInviteAwards(ids, callback);
      }};
}

bool isTaken(const InviteGiftData& award) {
  return std::ranges::any_of(claims().taken(), [&](const std::string& ids) {
    return ("," + ids + ",").find("," + award.id + ",") != ids.npos;
  });
}

void read(const Value& reply) {
  listedAwards->clear();
  if (std::string own = reply["regist_awards"].text("0"); own != "0")
    listedAwards->push_back({InviteGiftData::Register, own});
  for (const Value& row : reply["invite_awards"].items())
    listedAwards->push_back({InviteGiftData::Invite, row.at(0).text(), shownName(row.at(2).text(), row.at(1).text())});
  core::GlobalEventManager::dispatchEvent(InviteCodeManager::SYNC_AWARDS_CHANGED);
}

std::string listOf(const std::vector<InviteGiftData>& awards, InviteGiftData::Type type) {
  std::string ids;
  for (const InviteGiftData& award : awards)
    if (award.type == type) ids += (ids.empty() ? "" : ",") + award.id;
  return ids;
}

}  // namespace

// First reports the awards that were taken, since the service may not know of them yet, and then asks which are left.
void InviteCodeManager::getInviteAndRegisterAwardInfos() {
  Client& client = Client::getInstance();
  if (!Player::account() || !client.isLogin()) return;  // a guest must not take the awards of the account
  auto handleReply = [asker = base::Weak<Player>(Player::getInstance())](int code, const Value& reply) {
    if (code <= 0 || !asker) return;
    read(reply);
    saveFriendInviteInfosIntoPlayer();
  };
  claims().reportAll(base::Scope::program(), [handleReply] {
    Client::getInstance().getInviteAwardsInfo({base::Scope::program(), handleReply});
  });
}

void InviteCodeManager::saveFriendInviteInfosIntoPlayer() {
  if (!Player::exists()) return;
  Player::MinorChange change;
  bool hasInvited = false;
  for (const InviteGiftData& award : *listedAwards)
    if (award.type == InviteGiftData::Invite) {
      Statistics::addInvitedFriend(int(Value(award.id).integer()));
      hasInvited = true;
    }
  if (hasInvited) rewards::AchievementManager::checkAchievementAfterFriendsInvite();
}

std::vector<InviteGiftData> InviteCodeManager::awards() {
  std::vector<InviteGiftData> left = *listedAwards;
  std::erase_if(left, isTaken);
  return left;
}

// The service accepts at most a hundred awards per list. There can be a hundred for friends, so the player's own award
// is sent in a separate list.
void InviteCodeManager::takeAwards(
    const std::vector<InviteGiftData>& awards, std::function<void(bool given)> callback) {
  std::vector<std::string> lists = {listOf(awards, InviteGiftData::Register), listOf(awards, InviteGiftData::Invite)};
  std::erase(lists, "");
  auto take = [lists, gifts = kGiftsPerAward * int(awards.size())] {
    for (const std::string& ids : lists) claims().note(ids)();
    Player::addGifts(gifts);
  };
  Player::deal(base::Scope::program(), take, [=](bool given) {
    callback(given);
    if (!given) return;
    getInviteAndRegisterAwardInfos();  // there may be more: the service lists a hundred at most
  });
}

std::string InviteCodeManager::inviteCode() {
  constexpr const char* kNoCode = "-2147483648";
  std::string code = Player::onlineUserData ? Player::onlineUserData->inviteCode() : "";
  return code == kNoCode ? "" : code;
}

}  // namespace social
