#include "game/effects/AwardShow.h"

#include "engine/core/Util.h"
#include "engine/forms/Input.h"
#include "engine/forms/Sound.h"
#include "engine/forms/Toast.h"
#include "game/effects/FlyItem.h"
#include "game/effects/PopOutShow.h"
#include "rules/profile/Player.h"

namespace effects {
namespace {

constexpr double kIntervalMs = 350;

void showPiece(const rewards::ShownAward::Piece& piece) {
  if (piece.icon == FlyItem::DiamondsSpent) return flyCost(piece.icon, piece.count);
  flyGain(piece.item < 0 ? piece.icon : FlyItem::getItemType(piece.item), piece.count);
}

void finish(const rewards::ShownAward& award) {
  if (!award.tip.empty()) forms::toast(award.tip);
  PopOutShow::setShowView(award.costumes);
}

}  // namespace

void AwardShow::show(const rewards::ShownAward& award, std::function<void()> over) {
  std::size_t steps = std::max<std::size_t>(award.pieces.size(), !award.costumes.empty());
  if (steps == 0) return over();
  forms::playSound("bgs_purchase_success");
  // Guests can't tap anything until the last icon flies, except in their mail. Players with an account have already
  // waited for the service, so they aren't blocked again.
  auto hold = award.isMail || profile::Player::isOnlineUser() ? forms::InputHold() : forms::InputHold::take();
  for (std::size_t i = 0; i < steps; ++i)
    core::Util::callFunctionDelay(base::Scope::program(), kIntervalMs * double(i + 1), [=] {
      if (i < award.pieces.size()) showPiece(award.pieces[i]);
      if (i + 1 < steps) return;
      hold.release();
      finish(award);
      over();
    });
}

}  // namespace effects
