#pragma once
// Controls a versus match: finds an opponent, starts both battles at the same time, and leads back to the lobby.
// `matching` holds the match's current state.
#include "engine/core/Event.h"
#include "game/versus/Matching.h"

namespace versus {

class PVPRoomConnectionManager : public base::Object {
 public:
  static constexpr int PVP_ROBOT_PLAYER_WIN_SCORE_AWARD = 15, PVP_ROBOT_PLAYER_LOSE_SCORE_AWARD = 5,
                       PVP_ROBOT_PLAYER_DRAW_SCORE_AWARD = 8;
  static constexpr int PVP_MATCHING_TIME_PREPARE_ROBOT = 5, PVP_MATCHING_TIME_LIMIT = 15;  // seconds
  static constexpr int PVP_BATTLE_SCENE_OK_TIMEOUT = 30000;                                // ms

  // These events carry the room's info.
  static constexpr core::Event<const base::Value&> NOTIFY_ROOM_PLAYER_INFOS_CHANGED{"NTF_ROOM_PLAYER_INFOS_CHANGED"},
      NOTIFY_USER_LEFT{"NTF_USER_LEFT"}, NOTIFY_ENTER_BATTLE_PREPARE{"NTF_ENTER_BATTLE_PREPARE"};
  // These carry nothing.
  static constexpr core::Event<> NOTIFY_SERVER_DISCONNECTED{"NTF_SERVER_DISCONNECTED"},
      NOTIFY_BATTLE_END_TO_FORM_PVP{"NTF_BATTLE_END_TO_FORM_PVP"};  // the lobby is visible after a battle

  static PVPRoomConnectionManager& getInstance();
  static void destroy();
  void onCreate() override;

  // --- finding an opponent ---
  base::Ref<RoomSearch> startJoinOrCreateVersusRoom(std::function<void()> found);
  // Not called by the game today.
  base::Ref<RoomSearch> versusPlayer(const std::string& opponentID, std::function<void()> found);
  void leaveVersusRoom() { client->disconnect(); }

  // --- the match ---
  Matching matching;
  base::Value battleResultRoomInfo;   // set when a battle ends; against a robot, already before it
  int curPVPLevelBeforeLevelUp = -1;  // the old level if the last battle has raised it, otherwise -1
  bool isSelfPVPLevelUp() const { return curPVPLevelBeforeLevelUp >= 0; }

  // Called when this player's battle is ready behind the curtain. The curtain opens when both battles are ready, or
  // when a connection is lost.
  void awaitOpponent();
  // If a player's connection was lost during the match, cancels it, leaves the room, calls `beforeMessage`, and shows a
  // message, which calls `closed` when it closes. Otherwise, only returns false.
  bool remindPlayerWhenOpponentDisconnected(
      const std::function<void()>& beforeMessage, const std::function<void()>& closed = {});
  void setBattleResult(base::Value roomInfo);  // later calls for the same match are ignored
  static void goBackToFormPVP(int status);     // 1: shows the result there; -1: doesn't

  const base::Ref<Client> client = base::make<Client>(&online::Client::getInstance());

 private:
  struct RoomMessage;
  static const RoomMessage kRoomMessages[];
  void handle(const RoomMessage& message, const base::Value& values);
  void handleLostConnection(Matching::LostConnection whose);
  void openCurtain();
  base::Ref<RoomSearch> makeSearch(
      std::vector<RoomSearch::Goal> goals, std::function<void()> found, const std::string& opponentID = "");

  std::uint32_t waitTimer_ = 0;  // limits the wait for the opponent's battle
  base::Scope scope_;
};

}  // namespace versus
