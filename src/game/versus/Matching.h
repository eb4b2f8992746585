#pragma once
// What a match has come to, from "Fight!" to the verdict, with all that it holds on its way: the search, the input
// while both say hello, the heart, and whose line was lost. The lobby shows it and the battle asks it. Without a
// verdict all that it has taken is given back.
#include "engine/forms/Input.h"
#include "game/versus/RoomSearch.h"

namespace versus {

struct PVPMatchingStatus {
  enum Status {
    STATUS_NOT_START,  // nobody is there yet
    STATUS_OPPENENT_COME_WITHOUT_ENERGY_CONSUMED,
    STATUS_OPPENENT_COME_WITH_ENERGY_CONSUMED,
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
  bool isUnderWay() const;      // somebody is there, and no verdict
  bool isMeeting() const;       // in the lobby: somebody is looked for, or there
  bool isLeftToBattle() const;  // which stands, or is on its way: the lobby has nothing more to do with it
  bool isHost() const { return isHost_; }
  bool isAgainstRobot() const { return rival_ == Rival::Robot; }

  void search(base::Ref<RoomSearch> search);
  bool meet(Rival rival, bool isHost);               // false: somebody is there already
  const base::Life& life() const { return scope_; }  // of the meeting, until the battle
  bool pay();                                        // one heart a match; false: there is none
  void enterBattle();                                // the curtain holds the input now
  void awaitOther();                                 // the own battle stands behind it
  bool startBattle();                                // false: nobody has waited for it
  bool end();                                        // by a verdict; false: there has been one
  void giveHeartBack();
  void forget();  // wherever it stands

  enum class Lost { Nobodys, Own, Opponents };
  void loseLine(Lost whose);  // matters only while it is under way
  Lost lostLine() const { return lost_; }

 private:
  PVPMatchingStatus::Status status_ = PVPMatchingStatus::STATUS_NOT_START;
  Rival rival_ = Rival::Player;
  Lost lost_ = Lost::Nobodys;
  bool isHost_ = false, isPaid_ = false, isAwaiting_ = false;
  base::Scope scope_;
  base::Ref<RoomSearch> search_;
  forms::InputHold hold_;
};

}  // namespace versus
