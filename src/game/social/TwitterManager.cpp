#include "game/social/TwitterManager.h"

#include "base/Join.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/texts/Text.h"
#include "game/social/InviteCodeManager.h"
#include "game/social/Networks.h"
#include "platform/data/Text.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Player.h"

namespace social {

using base::Value;
using config::ConfigDynamic;
using texts::Text;

TwitterManager::TwitterManager(base::Ref<Twitter> client) : SnsManager(SNS_TWITTER, client), twitter_(client) {}

// --- requests ---

static FriendsRequestInfo read(const Value& message) {
  // The text is unescaped here because `send` and `showRequestToFriendsForGift` escape it. A
  // request whose data comes out empty is dropped by the caller.
  return {
      message["id_str"].text(),
      GiftText::read(message["text"].text(), platform::unescape).data,
      {message["sender_id_str"].text(), message["sender_screen_name"].text(),
       message["sender"]["profile_image_url"].text()}};
}

// The limit applies to messages found, before unreadable ones are dropped, so fewer than five
// requests may come back. An empty list with `true` means that the search worked but brought no
// request.
void TwitterManager::getFriendsAppRequests(std::function<void(bool, const FriendsRequests&)> callback, bool waits) {
  constexpr std::size_t kMaxRequests = 5;
  if (!isLoggedIn()) return callback(false, {});
  // In milliseconds: at time 10000 with a valid period of 4000, the search starts from 6000.
  double oldest =
      double(profile::Calendar::milliseconds()) - ConfigDynamic::TWITTER_DIRECT_MESSAGE_APP_REQUEST_VALID_PERIOD;
  // Without `waits`, an empty function takes the place of the one that ends the waiting, so the
  // handler can call it in both cases.
  auto endWait = waits ? startWaiting() : [] {};
  twitter_->searchDirectMessages(
      " gift://", kMaxRequests, oldest, [=](int code, const std::string&, const Value& messages) {
        endWait();
        FriendsRequests requests;
        for (const Value& message : messages.items())
          if (FriendsRequestInfo request = read(message); !request.data.empty()) requests.push_back(std::move(request));
        callback(code > 0, requests);
      });
}

void TwitterManager::deleteFriendsAppRequests(const std::string& request, std::function<void(bool)> callback) {
  if (!isLoggedIn()) return callback(false);
  twitter_->deleteDirectMessage(request, [=](int code, const std::string&, const Value&) { callback(code > 0); });
}

// Sends the same text to each person and reports how many messages were accepted: 2 if one of
// three fails. The errors themselves aren't passed on.
void TwitterManager::send(
    GiftType type, const std::string& words, const std::vector<std::string>& people,
    std::function<void(int)> callback) {
  auto sent = std::make_shared<int>(0);
  base::Join join(base::Scope::program(), "messages with gifts", [=] { callback(*sent); });
  std::string text = GiftText::write({words, giftData(type)}, platform::escape);
  for (const std::string& id : people)
    twitter_->doSendDirectMessage(
        text, Value::record({{"user_id", Value(id).integer()}}),
        [sent, end = join.part(id)](int code, const std::string&, const Value&) {
          *sent += code > 0;
          // Called after the count is raised, since the last part lets the join report that count.
          end(code > 0);
        });
  join.go();
}

void TwitterManager::showRequestToFriendsForGift() {
  if (!isLoggedIn()) return;
  // The player can edit the title on the page, but the gift data goes along as the mark, which the
  // page doesn't show, so editing can't damage it. The waiting starts while the handler is being
  // built, thus before the page opens.
  twitter_->sendDirectMessage(
      letterText(Text::TEXT_FACEBOOK_REQUEST_POST_TITLE), GiftText::write({"", giftData(Ask)}, platform::escape),
      [=, this, endWait = startWaiting()](int code, const std::string& error, const Value&) {
        endWait();
        showRequestResult(code, error);
      });
}

// --- posts ---

SnsManager::Post TwitterManager::resultPost(const SharedResult& result) const {
  Post post{.page = ConfigDynamic::DEFAULT_FACEBOOK_PAGES_URL};
  // A negative score marks a cleared stage; 0 and above is a challenge, whose text gives the
  // points instead.
  if (result.score < 0) {
    post.text = texts::fill(Text::TEXT_TWITTER_SHARE_CLEAR_STAGE_TITLE, {{"[%name%]", levelName(result)}});
    post.successText = Text::TEXT_TWITTER_SHARE_STAGE_PASS_INFO_SUCCESS;
  } else {
    post.text = texts::fill(
        Text::TEXT_TWITTER_SHARE_VS_CHALLENGE_TITLE,
        {{"[%count%]", result.points}, {"[%name%]", challengeName(result)}});
    post.successText = Text::TEXT_TWITTER_SHARE_VS_CHALLENGE_SUCCESS;
  }
  return post;
}

SnsManager::Post TwitterManager::invitationPost() const {
  // Needs the online user data to be loaded, since the pointer is followed without a check.
  const auto& account = *profile::Player::onlineUserData;
  return {
      .text = account.nickName() + Text::TEXT_FACEBOOK_POST_INVITE_SHARE_NAME + "  " +
              Text::TEXT_TWITTER_POST_INVITE_SHARE_TITLE,
      .page = appendInviteCodeToURL(gamePage(), InviteCodeManager::inviteCode()),
      .successText = Text::TEXT_TWITTER_POST_INVITE_SHAREE_SUCCESS};
}

}  // namespace social
