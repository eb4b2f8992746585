#include "game/versus/Matching.h"

#include "rules/profile/EnergyManager.h"
#include "rules/profile/Player.h"

namespace versus {

using profile::EnergyManager, profile::Player;
using Status = PVPMatchingStatus;

bool Matching::isUnderWay() const { return status_ > Status::STATUS_NOT_START && status_ < Status::STATUS_BATTLE_END; }

bool Matching::hasLeftLobby() const { return status_ >= Status::STATUS_PREPARE_TO_BATTLE_SCENE; }

bool Matching::hasBegun() const { return status_ >= Status::STATUS_BATTLE_START; }

bool Matching::isPreparing() const { return !hasLeftLobby() && (search_ || isUnderWay()); }

void Matching::search(base::Ref<RoomSearch> search) {
  cancel();
  search_ = std::move(search);
}

bool Matching::setOpponent(OpponentKind kind, bool isHost) {
  if (status_ != Status::STATUS_NOT_START) return false;
  status_ = Status::STATUS_OPPONENT_COME_WITHOUT_ENERGY_CONSUMED;
  opponentKind_ = kind;
  isHost_ = isHost;
  inputHold_ = forms::InputHold::take();
  return true;
}

// This is a minor change, since the match may still fail.
bool Matching::takeHeart() {
  Player::MinorChange match;
  isHeartTaken_ = isHeartTaken_ || EnergyManager::getInstance().reduceEnergyPoints();
  if (!isHeartTaken_) return false;
  status_ = std::max(status_, Status::STATUS_OPPONENT_COME_WITH_ENERGY_CONSUMED);
  return true;
}

void Matching::enterBattle() {
  status_ = Status::STATUS_PREPARE_TO_BATTLE_SCENE;
  search_ = nullptr;
  inputHold_.release();
}

void Matching::setWaiting() { isWaiting_ = true; }

bool Matching::stopWaiting() { return std::exchange(isWaiting_, false); }

void Matching::startBattle() { status_ = Status::STATUS_BATTLE_START; }

bool Matching::finish() {
  if (status_ == Status::STATUS_BATTLE_END) return false;
  status_ = Status::STATUS_BATTLE_END;
  isHeartTaken_ = false;
  return true;
}

void Matching::giveHeartBack() {
  constexpr bool kAboveLimit = true;  // the player had this heart before, so the limit doesn't apply
  Player::MinorChange match;
  if (std::exchange(isHeartTaken_, false)) EnergyManager::getInstance().addEnergyPoints(1, kAboveLimit);
}

void Matching::cancel() {
  if (auto search = std::exchange(search_, nullptr)) search->stop();
  if (!hasBegun()) giveHeartBack();
  inputHold_.release();
  scope_.restart();
  status_ = Status::STATUS_NOT_START;
  opponentKind_ = OpponentKind::Player;
  lostConnection_ = LostConnection::None;
  isHost_ = isWaiting_ = isHeartTaken_ = false;
}

void Matching::handleLostConnection(LostConnection whose) {
  if (isUnderWay())
    lostConnection_ = whose;
  else if (search_ && whose == LostConnection::Own)
    search_->begin();
}

}  // namespace versus
