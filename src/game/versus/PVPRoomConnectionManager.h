#pragma once
// Leads the player through a match: from "Fight!" to the room, into the battle, and back to the lobby. `matching` knows
// how far he has got.
#include "engine/core/Event.h"
#include "game/versus/Matching.h"

namespace versus {

class PVPRoomConnectionManager : public base::Object {
 public:
  static constexpr int PVP_ROBOT_PLAYER_WIN_SCORE_AWARD = 15, PVP_ROBOT_PLAYER_LOSE_SCORE_AWARD = 5,
                       PVP_ROBOT_PLAYER_DRAW_SCORE_AWARD = 8;
  static constexpr int PVP_MATCHING_TIME_PREPARE_ROBOT = 5, PVP_MATCHING_TIME_LIMIT = 15;  // s
  static constexpr int PVP_BATTLE_SCENE_OK_TIMEOUT = 30000;                                // ms

  // These events carry the room's info.
  static constexpr core::Event<const base::Value&> NOTIFY_ROOM_PLAYER_INFOS_CHANGED{"NTF_ROOM_PLAYER_INFOS_CHANGED"},
      NOTIFY_USER_LEFT{"NTF_USER_LEFT"}, NOTIFY_ENTER_BATTLE_PREPARE{"NTF_ENTER_BATTLE_PREPARE"},
      NOTIFY_BATTLE_RESULT{"NTF_BATTLE_RESULT"};
  // These carry nothing.
  static constexpr core::Event<> NOTIFY_SERVER_DISCONNECTED{"NTF_SERVER_DISCONNECTED"},
      NOTIFY_BATTLE_END_TO_FORM_PVP{"NTF_BATTLE_END_TO_FORM_PVP"};  // the lobby is seen again

  static PVPRoomConnectionManager& getInstance();
  static void destroy();
  void onCreate() override;

  // --- finding somebody ---
  base::Ref<RoomSearch> startJoinOrCreateVersusRoom(std::function<void()> found);
  // Not called by the game today.
  base::Ref<RoomSearch> versusPlayer(const std::string& rival, std::function<void()> found);  // by account id
  void leaveVersusRoom() { client->disconnect(); }

  // --- the match ---
  Matching matching;
  base::Value battleResultRoomInfo;   // of the present battle, or else the last one
  int curPVPLevelBeforeLevelUp = -1;  // set when the last battle has raised the level
  bool isSelfPVPLevelUp() const { return curPVPLevelBeforeLevelUp >= 0; }

  void forgetMatch();  // back to where no opponent has come
  // The battle is ready behind the curtain. It rises as soon as the opponent's battle is ready, too, or he has gone.
  void awaitOpponent();
  // If either player's connection was lost, gives the heart back, calls `first` and tells the player, who closes the
  // message by `answered`. Otherwise false.
  bool remindPlayerWhenOpponentDisconnected(
      const std::function<void()>& first, const std::function<void()>& answered = {});
  void setBattleResult(base::Value roomInfo);  // the first one counts
  static void goBackToFormPVP(int status);     // 1: with a result to show; -1: without

  const base::Ref<Client> client = base::make<Client>(&online::Client::getInstance());

 private:
  struct Notice;
  static const Notice kNotices[];
  void handle(const Notice& notice, const base::Value& values);
  void lineLost(Matching::Lost whose);
  void opponentReady();
  base::Ref<RoomSearch> search(
      std::vector<RoomSearch::Goal> goals, std::function<void()> found, const std::string& rival = "");

  base::Scope waiting_;  // for the opponent's battle
  base::Scope scope_;
};

}  // namespace versus
