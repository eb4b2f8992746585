#pragma once
// Connects the battle on one device with the room of an online versus match. It sends the player's actions to the room,
// and applies the room's messages to the battle.
//
//   auto match = base::make<Match>(isHost, [=](auto& type, auto& values) { client->send(type, values); });
//   Battle::prepare(life, stage, level, Mode::Online, [=](base::Ref<Battle> battle) { match->begin(*battle); … },
//                   match->hooks());
//   match->handle(type, values);  // for each message from the room whose type is in `kHandledTypes`
//
// The battle's hooks keep the `Match` alive, and its timers run in battle time, so it ends with the battle. When the
// room sends the result, the battle ends. The caller then has to write the result to the profile.
#include "rules/battle/Battle.h"
#include "rules/versus/LanxManager_PVPGuest.h"
#include "rules/versus/LanxManager_PVPHost.h"

namespace versus {

class Match : public base::Object {
 public:
  using Send = std::function<void(const std::string& type, const base::Value& values)>;
  static constexpr const char* kHandledTypes[] = {
      "NTF_BATTLE_PROCESS_INFOS", "NTF_MAGIC_USED", "NTF_BATTLE_RESULT", "NTF_BATTLE_TIMING_LIMIT"};

  Match(bool isHost, Send send) : isHost_(isHost), send_(std::move(send)) {}

  battle::VersusHooks hooks();
  void begin(battle::Battle& battle);  // call it before the battle's first tick
  void handle(const std::string& type, const base::Value& values);

 private:
  void send(const char* type, const base::Value& content) const;
  void sendMagic(const arena::CastRequest& request) const;
  void upload();

  void handleProcess(const base::Value& roomInfo);
  void handleMagic(const base::Value& magic);
  std::optional<arena::Cell> targetOf(const MagicRecord& magic, arena::Side side, bool isOpponents) const;
  void handleVerdict(const base::Value& roomInfo);
  arena::Side sideOf(const base::Value& player) const;
  void syncTime(const base::Value& roomInfo, int tolerance);
  void followHost(const base::Value& roomInfo);
  void addSoldiers(const base::Value& player);

  const bool isHost_;
  const Send send_;
  base::Weak<battle::Battle> battle_;
  std::optional<LanxManager_PVPHost> host_;    // only on the host's device
  std::optional<LanxManager_PVPGuest> guest_;  // only on the guest's device
};

}  // namespace versus
