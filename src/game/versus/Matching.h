#pragma once
// How far a match has got, from "Fight!" to the verdict, and what it holds on the way: the search, the input while both
// say hello, the heart that was paid, and whose connection was lost. Lobby and battle both ask it. If there is no
// verdict, it gives everything back.
#include "engine/forms/Input.h"
#include "game/versus/RoomSearch.h"

namespace versus {

struct PVPMatchingStatus {
  enum Status {
    STATUS_NOT_START,  // nobody is there yet
    STATUS_OPPONENT_COME_WITHOUT_ENERGY_CONSUMED,
    STATUS_OPPONENT_COME_WITH_ENERGY_CONSUMED,
    STATUS_PREPARE_TO_BATTLE_SCENE,
    STATUS_BATTLE_START,
    STATUS_BATTLE_END  // from the verdict on
  };
};

class Matching {
 public:
  enum class Rival { Player, Robot };

  PVPMatchingStatus::Status status() const { return status_; }
  bool isSearching() const { return bool(search_); }
  bool isUnderWay() const;      // an opponent has come, and there is no verdict yet
  bool isMeeting() const;       // in the lobby: an opponent is looked for, or has come
  bool isLeftToBattle() const;  // the battle has begun to load: the lobby's part is over
  bool isHost() const { return isHost_; }
  bool isAgainstRobot() const { return rival_ == Rival::Robot; }

  void search(base::Ref<RoomSearch> search);
  bool meet(Rival rival, bool isHost);               // false: another one has come before
  const base::Life& life() const { return scope_; }  // ends when the match is forgotten
  bool pay();                                        // one heart for each match; false: the player has none
  void enterBattle();                                // the curtain holds the input now
  void awaitOther();                                 // this player's battle is ready behind the curtain
  bool startBattle();                                // false: `awaitOther` wasn't called before
  bool end();                                        // with a verdict; false: there has been one before
  void giveHeartBack();
  void forget();  // however far it has got

  enum class Lost { Nobodys, Own, Opponents };
  void loseLine(Lost whose);  // who still searches begins anew
  Lost lostLine() const { return lost_; }

 private:
  PVPMatchingStatus::Status status_ = PVPMatchingStatus::STATUS_NOT_START;
  Rival rival_ = Rival::Player;
  Lost lost_ = Lost::Nobodys;
  bool isHost_ = false, isAwaiting_ = false;
  base::Scope scope_;
  base::Ref<RoomSearch> search_;
  forms::InputHold hold_;
};

}  // namespace versus
