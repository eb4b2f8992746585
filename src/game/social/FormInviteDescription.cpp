#include "game/social/FormInviteDescription.h"

#include "engine/texts/Text.h"
#include "game/social/Friends.h"
#include "game/social/InviteCodeManager.h"
#include "game/social/OtherPlayers.h"
#include "game/social/ShareButtons.h"
#include "rules/profile/Player.h"

namespace social {

using profile::Player;
using texts::Text;

void FormInviteDescription::build() {
  auto frame = drawing_.picture(*this, "Kuang");
  drawing_.picture(*this, "ShuRuKuang");
  drawing_.picture(*this, "BiaoTi");
  std::string code = InviteCodeManager::inviteCode();
  std::string owner =
      Player::onlineUserData ? shownName(Player::getOnlineNickName(), Player::onlineUserData->accountName()) : "";
  drawing_.field(
      *this, "code",
      owner.empty() ? Text::TEXT_INVITE_CODE_NOT_EXIST
                    : texts::fill(Text::TEXT_INVITE_CODE_EXIST, {{"[%name%]", owner}}));
  drawing_.field(*this, "inviteCode", code.empty() ? "????????" : code);
  drawing_.field(*this, "line1", Text::TEXT_INVITE_FRIENDS_DESCRIPTION_1);
  if (invitationNetworks().empty())  // the second text is about posting the invite link, which needs a network
    frame->setHeight(frame->height() - drawing_.at("line2").box.height);
  else
    drawing_.field(*this, "line2", Text::TEXT_INVITE_FRIENDS_DESCRIPTION_2);
  addChild(base::make<ShareButtons>(drawing_.at("share")));
  bind(drawing_.picture(*this, "GuanBi"), [this] { close(); });
}

}  // namespace social
