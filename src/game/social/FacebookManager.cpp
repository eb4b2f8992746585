/*
 * Exchanges gift requests and posts with the network through `facebook_`. Gift requests are
 * loaded, thinned out by `filterRequests`, answered together in one dialog, and deleted from the
 * network only after that dialog has succeeded. Posts are built by `resultPost` or
 * `invitationPost`, and `publish` hands them to the feed dialog. The callbacks for requests and
 * gifts take a code above 0 as success.
 */
#include "game/social/FacebookManager.h"

#include <algorithm>
#include <set>

#include "base/Join.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/social/Fetch.h"
#include "game/social/InviteCodeManager.h"
#include "game/social/Networks.h"
#include "rules/profile/Player.h"

namespace social {

using base::Value;
using config::ConfigDynamic;
using texts::Text;

FacebookManager::FacebookManager(base::Ref<Facebook> client) : SnsManager(SNS_FACEBOOK, client), facebook_(client) {}

// --- requests ---

void FacebookManager::getFriendsAppRequests(std::function<void(bool, const FriendsRequests&)> callback, bool waits) {
  // Without a login the callback runs before this function returns, and no waiting is started that
  // would have to be ended.
  if (!isLoggedIn()) return callback(false, {});
  // If `waits` is false, this is a function that does nothing, so the reply can call `endWait` in
  // both cases.
  auto endWait = waits ? startWaiting() : [] {};
  facebook_->getAppRequests([=, this](int code, const std::string&, const Value& reply) {
    endWait();
    callback(code > 0, filterRequests(reply["data"]));
  });
}

// Returns the last request of each type from each sender. All others are deleted on the network, even if they have
// nothing to do with gifts.
FriendsRequests FacebookManager::filterRequests(const Value& requests) {
  FriendsRequests found;
  std::set<std::pair<std::string, std::int64_t>> known;
  // Runs from the last request to the first, so the first one met for a sender and type is the one
  // to keep. If requests 1 and 3 come from one sender and 2 from another, all of one type, they
  // are met as 3, 2, 1: 3 and 2 are kept, 1 is deleted, and the reversal at the end gives 2, 3.
  for (std::size_t i = requests.size(); i--;) {
    const Value& one = requests.at(i);
    Value data = readJson(one["data"].text());
    const Value& from = one["from"];
    // `emplace` stands last, so only requests with a type and a sender enter `known`. Its `second`
    // is false if the pair is already there.
    if (data.has("type") && from && known.emplace(from["id"].text(), data["type"].integer()).second)
      found.push_back({one["id"].text(), one["data"].text(), {from["id"].text(), from["name"].text(), ""}});
    else if (one.has("id"))
      facebook_->deleteAppRequest(one["id"].text(), {});
  }
  std::ranges::reverse(found);
  return found;
}

void FacebookManager::deleteFriendsAppRequests(const std::string& request, std::function<void(bool)> callback) {
  if (!isLoggedIn()) return callback(false);
  facebook_->deleteAppRequest(request, [=](int code, const std::string&, const Value&) { callback(code > 0); });
}

// One dialog sends a gift to all these friends.
void FacebookManager::meetFriendsGiftRequest(const FriendsRequests& requests, Done done) {
  std::string to;
  // Puts a comma before each id but the first: "12" and "34" become "12,34".
  for (const FriendsRequestInfo& request : requests) to += (to.empty() ? "" : ",") + request.from.id;
  if (to.empty()) return done();
  FacebookExtension::Requests gifts{
      Text::TEXT_REPLY_FOR_GIFT_DESCIPTION, Text::TEXT_REQUST_CHECK_GIFT_TITLE, giftData(Gift), to};
  facebook_->showRequestDialog(gifts, [=, this](int code, const std::string&, const Value&) {
    forms::toast(code > 0 ? Text::TEXT_REPLY_FRIENDS_REQUST_SUCCESS : Text::TEXT_REPLY_FRIENDS_REQUST_FAILED);
    // Unless the dialog succeeds, the friends' requests stay on the network and can still be
    // answered later.
    if (code <= 0) return done();
    logUsage(kGiven);
    base::Join join(base::Scope::program(), "answered requests", done);
    // Each deletion answers its own part of the join, even without a login, since
    // `deleteFriendsAppRequests` then reports false at once.
    for (const FriendsRequestInfo& request : requests) deleteFriendsAppRequests(request.id, join.part(request.id));
    join.go();
  });
}

void FacebookManager::showRequestToFriendsForGift() {
  if (!isLoggedIn()) return;
  facebook_->showRequestDialog(
      {Text::TEXT_ASK_FOR_GIFT_DESCIPTION, Text::TEXT_FACEBOOK_REQUEST_POST_TITLE, giftData(Ask)},
      [=, this, endWait = startWaiting()](int code, const std::string& error, const Value&) {
        endWait();
        showRequestResult(code, error);
      });
}

// --- posts ---

static std::string withPage(const std::string& text) { return text + "  " + ConfigDynamic::DEFAULT_FACEBOOK_PAGES_URL; }

SnsManager::Post FacebookManager::resultPost(const SharedResult& result) const {
  const std::string& game = Text::gameNameByLanguage();
  Post post{
      .page = ConfigDynamic::DEFAULT_FACEBOOK_PAGES_URL,
      .picture = ConfigDynamic::DEFAULT_SOCIAL_PLATFORM_SHARE_IMAGE_URL};
  // A negative score stands for a cleared stage. A score of 0 is still posted as a challenge
  // result.
  if (result.score < 0) {
    post.name = game;
    post.text = withPage(texts::fill(Text::TEXT_FACEBOOK_SHARE_CLEAR_STAGE_TITLE, {{"[%name%]", levelName(result)}}));
  } else {
    post.name = texts::fill(Text::TEXT_FACEBOOK_SHARE_VS_CHALLENGE_NAME, {{"[%name%]", game}});
    post.text = withPage(texts::fill(
        Text::TEXT_FACEBOOK_SHARE_VS_CHALLENGE_TITLE,
        {{"[%count%]", result.score}, {"[%name%]", challengeName(result)}}));
  }
  return post;
}

// Needs `Player::onlineUserData` to be set. The post's link carries the invite code, while the
// address that `withPage` adds to the text doesn't.
SnsManager::Post FacebookManager::invitationPost() const {
  const auto& account = *profile::Player::onlineUserData;
  return {
      account.nickName() + Text::TEXT_FACEBOOK_POST_INVITE_SHARE_NAME,
      withPage(Text::TEXT_FACEBOOK_POST_INVITE_SHARE_TITLE),
      appendInviteCodeToURL(gamePage(), InviteCodeManager::inviteCode()),
      ConfigDynamic::DEFAULT_SOCIAL_PLATFORM_INVITE_IMAGE_URL};
}

// The order matters, since `Feed` is filled by position: the post's text becomes the feed's
// `title`, and its page the `link`.
void FacebookManager::publish(const Post& post, Callback callback) {
  facebook_->showFeedDialog({post.name, post.text, post.page, post.picture}, std::move(callback));
}

// `posted` may be empty. It isn't called without a login or after an error, so callers can't rely
// on it to learn that the attempt has ended.
void FacebookManager::uploadChallengeScoreToFacebook(int score, Done posted) {
  if (!isLoggedIn()) return;
  facebook_->postScore(score, [=](int code, const std::string& error, const Value&) {
    if (code < 0) return showError(code, error, "", Text::TEXT_NOT_POSTED);
    forms::toast(Text::TEXT_FACEBOOK_POST_CHALLENGE_SCORE_SUCCESS);
    if (posted) posted();
  });
}

}  // namespace social
