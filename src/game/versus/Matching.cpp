#include "game/versus/Matching.h"

#include "rules/profile/EnergyManager.h"

namespace versus {

using Status = PVPMatchingStatus;

bool Matching::isUnderWay() const { return status_ > Status::STATUS_NOT_START && status_ < Status::STATUS_BATTLE_END; }

bool Matching::hasLeftLobby() const { return status_ >= Status::STATUS_PREPARE_TO_BATTLE_SCENE; }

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

bool Matching::takeHeart() {
  if (!profile::EnergyManager::getInstance().payForMatch()) return false;
  status_ = std::max(status_, Status::STATUS_OPPONENT_COME_WITH_ENERGY_CONSUMED);
  return true;
}

void Matching::enterBattle() {
  status_ = Status::STATUS_PREPARE_TO_BATTLE_SCENE;
  search_ = nullptr;
  inputHold_.release();
}

void Matching::setWaiting() { isWaiting_ = true; }

bool Matching::startBattle() {
  if (!std::exchange(isWaiting_, false)) return false;
  status_ = Status::STATUS_BATTLE_START;
  return true;
}

bool Matching::finish() {
  if (status_ == Status::STATUS_BATTLE_END) return false;
  status_ = Status::STATUS_BATTLE_END;
  return true;
}

void Matching::giveHeartBack() { profile::EnergyManager::getInstance().refundMatch(); }

void Matching::cancel() {
  if (auto search = std::exchange(search_, nullptr)) search->stop();
  giveHeartBack();
  inputHold_.release();
  scope_.restart();
  status_ = Status::STATUS_NOT_START;
  opponentKind_ = OpponentKind::Player;
  lostConnection_ = LostConnection::None;
  isHost_ = isWaiting_ = false;
}

void Matching::handleLostConnection(LostConnection whose) {
  if (isUnderWay())
    lostConnection_ = whose;
  else if (search_ && whose == LostConnection::Own)
    search_->begin();
}

}  // namespace versus
