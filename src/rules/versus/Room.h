#pragma once
// The room of one online versus match, which runs in the game service. It decides when the battle begins, numbers the
// soldiers, forwards the host's snapshots and both players' magics, keeps the time, and decides about the result and
// the points. It ignores messages that a player isn't allowed to send, or that can't be true. The room has no network
// connection: its owner passes the players' messages to `handle`, and delivers the room's messages, which it gets
// through `Post`.
#include <functional>
#include <map>
#include <optional>

#include "rules/versus/Records.h"

namespace versus {

class Room {
 public:
  static constexpr int PVP_BATTLE_TIME_LIMIT = 360000;  // ms
  using Post = std::function<void(std::int64_t account, const std::string& type, const base::Value& values)>;

  Room(base::Value data, Post post) : data_(std::move(data)), post_(std::move(post)) {}

  // With `isHost`, the player becomes the host, even if there already is one.
  void join(std::int64_t account, const std::string& nickName, const base::Value& joinData, bool isHost = false);
  void leave(std::int64_t account);
  void handle(std::int64_t account, const std::string& type, const base::Value& values, double now);  // `now` in ms
  void tick(double now);
  bool isWaiting() const { return state_ == Waiting && players_.size() < 2; }  // the room waits for a second player
  bool isOver() const { return state_ == Over; }      // there is a result, or a player has left a match in progress
  bool hasRequestedInfo(std::int64_t account) const;  // this player has sent `REQ_GET_ROOM_INFO`
  // Whether the other player has waited too long for this one: either for this player's battle to load or, if this
  // player is the host, for the next snapshot.
  bool keepsOpponentWaiting(std::int64_t account) const;
  // The player who is to blame if `leaver` leaves now, before the match has begun or has lasted long enough to count.
  // Empty if no player is to blame.
  std::optional<std::int64_t> playerToBlame(std::int64_t leaver) const;

 private:
  static constexpr double kNever = -1e9;  // ms
  enum State { Waiting = 1, Preparing = 2, Fighting = 4, Over = 8, Any = 15 };
  struct Player {
    std::int64_t account;
    JoinRecord join;
    int number;
    bool isPrepared = false;             // the player has sent `REQ_GET_ROOM_INFO`
    std::optional<double> readyAt = {};  // when the player's battle was loaded, in ms
    int isWinner = 0, reward = 0;
    std::vector<SoldierRecord> soldiers = {};  // soldiers that wait for the host's next snapshot
    double soldiersUsedUntil = kNever;         // limits how often soldiers can be sent, see `takeAllowance`
    std::vector<UnitRecord> units = {}, dead = {};
    std::map<int, double> magicUsedUntil = {};  // limits each magic in the same way, by its ID
  };
  struct Row;

  // The first in the list is the host.
  bool isHost(const Player& player) const { return &player == &players_.front(); }
  base::Value info() const;
  void sendToAll(const char* type, const base::Value& content) const;
  void endBattle(const char* type, int hostsResult);

  void handleInfoRequest(Player& player, const base::Value& values);
  void handleSceneReady(Player& player, const base::Value& values);
  void handleSoldiers(Player& player, const base::Value& values);
  void handleProcess(Player& player, const base::Value& values);
  void handleMagic(Player& player, const base::Value& values);
  bool acceptMagic(Player& player, const MagicRecord& magic) const;
  void handleResult(Player& player, const base::Value& values);

  const base::Value data_;
  const Post post_;
  State state_ = Waiting;
  std::vector<Player> players_;
  int joinCount_ = 0, lastSoldierIndex_ = 0;
  bool hasHostAdvanced_ = false;    // a soldier of the host has been in the opponent's half of the lane
  std::optional<int> hostsResult_;  // as reported by the host
  // In ms: the current time, the beginning of the battle, and the time of the host's last snapshot.
  double now_ = 0, beginTime_ = 0, lastSnapshotTime_ = 0;
  double snapshotsUsedUntil_ = kNever;  // limits how often the host can send snapshots, see `takeAllowance`
};

}  // namespace versus
