/*
 * Shows the player's awards as a list with ticks and collects the ticked ones in one step.
 * `awards_` is a copy of what `InviteCodeManager` held when the list was last built, and its order
 * is that of the rows.
 */
#include "game/social/FormGainInviteGift.h"

#include "engine/core/GlobalEventManager.h"
#include "engine/texts/Text.h"
#include "game/social/GiftTips.h"
#include "game/social/ShareButtons.h"

namespace social {

using texts::Text;

void FormGainInviteGift::build() {
  drawing_.state = "invite-gifts";
  drawing_.picture(*this, "FormFacebookBack");
  drawing_.picture(*this, "topic_invite_gift");
  list_ = base::make<TickList>(drawing_, Text::TEXT_INVITE_GIFTS_EMPTY, [this] { accept(); });
  addChild(list_);
  addChild(base::make<ShareButtons>(drawing_.at("share")));
  bind(drawing_.picture(*this, "BtnClose"), [this] { close(); });
  core::GlobalEventManager::add(
      this, InviteCodeManager::SYNC_AWARDS_CHANGED, base::handler(this, &FormGainInviteGift::handleAwardsChanged));
  refresh();
}

// Builds the list again only if the awards have changed, so that the player's ticks stay.
void FormGainInviteGift::handleAwardsChanged() {
  if (InviteCodeManager::awards() != awards_) refresh();
}

void FormGainInviteGift::refresh() {
  awards_ = InviteCodeManager::awards();
  std::vector<TickRow> rows;
  // One row for each award, in the same order, since `accept` uses the row numbers as indexes into
  // `awards_`.
  for (const InviteGiftData& award : awards_)
    rows.push_back(
        {award.type == InviteGiftData::Register ? TickRow::RegisterAward : TickRow::InviteAward, award.name});
  list_->show(rows);
}

void FormGainInviteGift::accept() {
  std::vector<InviteGiftData> chosen;
  for (std::size_t i : list_->tickedRows()) chosen.push_back(awards_[i]);
  // Captures a copy of the chosen awards, since `awards_` may be replaced before the answer comes.
  InviteCodeManager::takeAwards(chosen, [this, chosen, life = base::Life(scope_)](bool given) {
    // If the awards aren't given, the list and the ticks stay, so the player can try again.
    if (!given) return;
    std::vector<std::string> messages;
    for (const InviteGiftData& award : chosen)
      messages.push_back(
          award.type == InviteGiftData::Register
              ? Text::TEXT_GAIN_REGISTER_GIFT_RAISE_TIPS
              : texts::fill(Text::TEXT_GAIN_INVITE_GIFT_RAISE_TIPS, {{"[%name%]", award.name}}));
    showGifts(InviteCodeManager::kGiftsPerAward, messages);
    // The window may have closed in the meantime. The gifts are shown even then, but the list may
    // only be touched while the window lives.
    if (!life.over()) refresh();
  });
}

}  // namespace social
