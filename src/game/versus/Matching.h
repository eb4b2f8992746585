#pragma once
// The state of a versus match, from the "Fight!" button to the verdict, for lobby and battle. It owns the search for an
// opponent, blocks input while the players greet each other, takes a heart, and remembers whose connection was lost.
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
  enum class OpponentKind { Player, Robot };

  bool isSearching() const { return bool(search_); }
  bool isUnderWay() const;    // there is an opponent, but no verdict yet
  bool isPreparing() const;   // in the lobby: searching, or getting ready with an opponent
  bool hasLeftLobby() const;  // the battle is being loaded, or has begun or ended
  bool isAgainstRobot() const { return opponentKind_ == OpponentKind::Robot; }

  // With these functions, the lobby and the battle report the steps of the match, in this order.
  void search(base::Ref<RoomSearch> search);
  bool setOpponent(OpponentKind kind);               // an opponent was found; false: there is one already
  const base::Life& life() const { return scope_; }  // ends with `cancel`
  bool takeHeart();                                  // one heart per match; false: the player has none
  void enterBattle();                                // the battle is being loaded, and the curtain blocks input
  void startBattle();                                // the battle begins
  bool finish();                                     // there is a verdict; false: there was one already
  // Ends the match, whatever its state. The player gets the heart back if the battle hasn't begun, or if a connection
  // was lost.
  void cancel();

  enum class LostConnection { None, Own, Opponent };
  // If this player loses the connection during a search, the search starts again.
  void handleLostConnection(LostConnection whose);
  LostConnection lostConnection() const { return lostConnection_; }

 private:
  PVPMatchingStatus::Status status_ = PVPMatchingStatus::STATUS_NOT_START;
  OpponentKind opponentKind_ = OpponentKind::Player;
  LostConnection lostConnection_ = LostConnection::None;
  int heartsBefore_ = 0;  // before one was taken for the match
  base::Scope scope_;
  base::Ref<RoomSearch> search_;
  forms::InputHold inputHold_;
};

}  // namespace versus
