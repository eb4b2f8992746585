/*
 * Lets the player ask Google friends for gifts. The base class holds the client as a general one,
 * while this class keeps its own typed reference for the page and the mails, which `ISns` lacks.
 * The page's answer is turned into account names, and the base class sends the letters.
 */
#include "game/social/GoogleManager.h"

#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/social/Fetch.h"
#include "game/social/Networks.h"
#include "rules/profile/Player.h"

namespace social {

using base::Value;
using profile::Player, texts::Text;

GoogleManager::GoogleManager(base::Ref<Google> client) : SnsManager(SNS_GOOGLE, client), google_(client) {}

// The chosen friends get both a letter in the game and a mail, since some of them may not have the game yet.
void GoogleManager::showRequestToFriendsForGift() {
  if (!isLoggedIn()) return;
  if (!hasAccount()) return forms::toast(Text::TEXT_INVITE_CODE_NOT_EXIST);
  google_->pickFriends(
      letterText(Text::TEXT_FACEBOOK_REQUEST_POST_TITLE),
      [=, this, endWait = startWaiting()](int code, const std::string& error, const Value& message) {
        std::vector<std::string> accounts;
        for (const Value& one : readJson(message["friends_name"].text()).items()) {
          // The letter needs the game's account name for the friend, while the mail below needs
          // Google's own id.
          accounts.push_back(Player::transformSocialPlatformUserID(one.at(0).text(), SNS_GOOGLE));
          google_->mailTo(one.at(0).text(), one.at(1).text(), profile_["displayName"].text("Brasswick"));
        }
        // A page closed without a choice counts as a failure, too.
        if (code <= 0 || accounts.empty()) {
          endWait();
          return showRequestResult(-1, code <= 0 ? error : "no friend specified to send app request");
        }
        // `endWait` is handed on, since the wait goes on until the requests are done.
        sendRequests(message["content"].text(), accounts, endWait);
      });
}

}  // namespace social
