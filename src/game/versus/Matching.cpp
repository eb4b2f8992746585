/*
 * Tracks one match by a status that advances from not started through opponent found, heart taken
 * and entering the scene to the battle and its end. The lobby calls the steps in this order, and
 * cancel() returns to the start from any of them. The comparisons rely on the order of the status
 * values.
 */
#include "game/versus/Matching.h"

#include "rules/profile/EnergyManager.h"
#include "rules/profile/Player.h"

namespace versus {

using profile::EnergyManager, profile::Player;
using Status = PVPMatchingStatus;

bool Matching::isUnderWay() const { return status_ > Status::STATUS_NOT_START && status_ < Status::STATUS_BATTLE_END; }

bool Matching::hasLeftLobby() const { return status_ >= Status::STATUS_PREPARE_TO_BATTLE_SCENE; }

bool Matching::isPreparing() const { return !hasLeftLobby() && (search_ || isUnderWay()); }

void Matching::search(base::Ref<RoomSearch> search) {
  cancel();
  search_ = std::move(search);
}

bool Matching::setOpponent(OpponentKind kind) {
  if (status_ != Status::STATUS_NOT_START) return false;
  status_ = Status::STATUS_OPPONENT_COME_WITHOUT_ENERGY_CONSUMED;
  opponentKind_ = kind;
  inputHold_ = forms::InputHold::take();
  return true;
}

// This is a minor change, since the match may still fail.
bool Matching::takeHeart() {
  Player::MinorChange match;
  EnergyManager& energy = EnergyManager::getInstance();
  // A repeated call finds the later status and returns true without taking a second heart.
  if (status_ == Status::STATUS_OPPONENT_COME_WITHOUT_ENERGY_CONSUMED) {
    heartsBefore_ = energy.getEnergyPoints();
    if (energy.reduceEnergyPoints()) status_ = Status::STATUS_OPPONENT_COME_WITH_ENERGY_CONSUMED;
  }
  return status_ == Status::STATUS_OPPONENT_COME_WITH_ENERGY_CONSUMED;
}

void Matching::enterBattle() {
  status_ = Status::STATUS_PREPARE_TO_BATTLE_SCENE;
  search_ = nullptr;
  inputHold_.release();
}

void Matching::startBattle() { status_ = Status::STATUS_BATTLE_START; }

// True only for the call that ends the match; a repeated one returns false.
bool Matching::finish() { return std::exchange(status_, Status::STATUS_BATTLE_END) != Status::STATUS_BATTLE_END; }

void Matching::cancel() {
  bool isHeartTaken = isUnderWay() && status_ >= Status::STATUS_OPPONENT_COME_WITH_ENERGY_CONSUMED;
  // With 6 hearts before and 5 now, 5 < 6 lifts the limit and restores 6. If a sixth has arrived
  // meanwhile, the limit applies.
  if (isHeartTaken && (status_ < Status::STATUS_BATTLE_START || lostConnection_ != LostConnection::None)) {
    Player::MinorChange match;
    EnergyManager& energy = EnergyManager::getInstance();
    energy.addEnergyPoints(1, energy.getEnergyPoints() < heartsBefore_);  // no limit up to what the player had before
  }
  if (auto search = std::exchange(search_, nullptr)) search->stop();
  inputHold_.release();
  scope_.restart();
  status_ = Status::STATUS_NOT_START;
  lostConnection_ = LostConnection::None;
}

void Matching::handleLostConnection(LostConnection whose) {
  // During a match the loss is only recorded. During a search, losing the own connection starts
  // the search again.
  if (isUnderWay())
    lostConnection_ = whose;
  else if (search_ && whose == LostConnection::Own)
    search_->begin();
}

}  // namespace versus
