#pragma once
// The state of a versus match, from the "Fight!" button to the verdict, for lobby and battle. It owns the search for an
// opponent, blocks input while the players greet each other, takes a heart, and remembers whose connection was lost. A
// match that ends without a verdict gives the heart back.
#include "engine/forms/Input.h"
#include "game/versus/RoomSearch.h"

namespace versus {

struct PVPMatchingStatus {
  enum Status {
    STATUS_NOT_START,  // there is no opponent yet
    STATUS_OPPONENT_COME_WITHOUT_ENERGY_CONSUMED,
    STATUS_OPPONENT_COME_WITH_ENERGY_CONSUMED,
    STATUS_PREPARE_TO_BATTLE_SCENE,
    STATUS_BATTLE_START,
    STATUS_BATTLE_END  // there is a verdict
  };
};

class Matching {
 public:
  enum class Rival { Player, Robot };

  PVPMatchingStatus::Status status() const { return status_; }
  bool isSearching() const { return bool(search_); }
  bool isUnderWay() const;      // there is an opponent, but no verdict yet
  bool isMeeting() const;       // in the lobby: searching, or getting ready with an opponent
  bool isLeftToBattle() const;  // the battle is being loaded, or has begun or ended
  bool isHost() const { return isHost_; }
  bool isAgainstRobot() const { return rival_ == Rival::Robot; }

  void search(base::Ref<RoomSearch> search);
  bool meet(Rival rival, bool isHost);               // an opponent was found; false: there is one already
  const base::Life& life() const { return scope_; }  // ends with `forget`
  bool pay();                                        // one heart per match; false: the player has none
  void enterBattle();                                // the battle is being loaded, and the curtain blocks input
  void awaitOther();                                 // this player's battle is ready, and waits for the opponent's
  bool startBattle();                                // the battle begins; false: `awaitOther` wasn't called before
  bool end();                                        // there is a verdict; false: there was one already
  void giveHeartBack();
  void forget();  // ends the match, whatever its state

  enum class Lost { Nobodys, Own, Opponents };
  // If this player loses the connection during a search, the search starts again.
  void loseLine(Lost whose);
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
