#include "game/versus/Matching.h"

#include "rules/profile/EnergyManager.h"

namespace versus {

using Status = PVPMatchingStatus;

bool Matching::isUnderWay() const { return status_ > Status::STATUS_NOT_START && status_ < Status::STATUS_BATTLE_END; }

bool Matching::isLeftToBattle() const { return status_ >= Status::STATUS_PREPARE_TO_BATTLE_SCENE; }

bool Matching::isMeeting() const { return !isLeftToBattle() && (search_ || isUnderWay()); }

void Matching::search(base::Ref<RoomSearch> search) {
  forget();
  search_ = std::move(search);
}

bool Matching::meet(Rival rival, bool isHost) {
  if (status_ != Status::STATUS_NOT_START) return false;
  status_ = Status::STATUS_OPPONENT_COME_WITHOUT_ENERGY_CONSUMED;
  rival_ = rival;
  isHost_ = isHost;
  hold_ = forms::InputHold::take();
  return true;
}

bool Matching::pay() {
  if (!profile::EnergyManager::getInstance().payMatch()) return false;
  status_ = std::max(status_, Status::STATUS_OPPONENT_COME_WITH_ENERGY_CONSUMED);
  return true;
}

void Matching::enterBattle() {
  status_ = Status::STATUS_PREPARE_TO_BATTLE_SCENE;
  search_ = nullptr;
  hold_.release();
}

void Matching::awaitOther() { isAwaiting_ = true; }

bool Matching::startBattle() {
  if (!std::exchange(isAwaiting_, false)) return false;
  status_ = Status::STATUS_BATTLE_START;
  return true;
}

bool Matching::end() {
  if (status_ == Status::STATUS_BATTLE_END) return false;
  status_ = Status::STATUS_BATTLE_END;
  return true;
}

void Matching::giveHeartBack() { profile::EnergyManager::getInstance().giveMatchBack(); }

void Matching::forget() {
  if (auto search = std::exchange(search_, nullptr)) search->stop();
  giveHeartBack();
  hold_.release();
  scope_.restart();
  status_ = Status::STATUS_NOT_START;
  rival_ = Rival::Player;
  lost_ = Lost::Nobodys;
  isHost_ = isAwaiting_ = false;
}

void Matching::loseLine(Lost whose) {
  if (isUnderWay())
    lost_ = whose;
  else if (search_ && whose == Lost::Own)
    search_->begin();
}

}  // namespace versus
