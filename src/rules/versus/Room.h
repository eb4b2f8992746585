#pragma once
// The room of one match. It says who is host and when the battle begins, numbers the soldiers, carries what the host's
// lane and both players' magic do, keeps the time, and gives verdict and points. Messages that a player may not send,
// or that can't be true, are ignored. The room has no connection of its own: its owner hands it the players' messages,
// and delivers what it posts.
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

  // `isHost`: he takes the place of who was host so far.
  void join(std::int64_t account, const std::string& nickName, const base::Value& joinData, bool isHost = false);
  void leave(std::int64_t account);
  void handle(std::int64_t account, const std::string& type, const base::Value& values, double now);  // ms
  void tick(double now);
  bool isWaiting() const { return state_ == Waiting && players_.size() < 2; }  // the room waits for a second player
  bool isOver() const { return state_ == Over; }  // there is a verdict, or somebody has left
  bool knows(std::int64_t account) const;         // this player has asked for the room, without which no battle begins
  // The other waits in vain for this player: for his battle, or for an end, which only the host's lane brings.
  bool keepsWaiting(std::int64_t account) const;
  // If this player leaves now: who of the two is to blame that no battle comes of it, or none worth the name, if
  // anybody.
  std::optional<std::int64_t> spoiler(std::int64_t leaver) const;

 private:
  static constexpr double kNever = -1e9;  // ms
  enum State { Waiting = 1, Preparing = 2, Fighting = 4, Over = 8, Any = 15 };
  struct Player {
    std::int64_t account;
    JoinRecord join;
    int number;
    bool isPrepared = false;             // the player knows the room
    std::optional<double> readyAt = {};  // when his battle had been built, in ms
    int isWinner = 0, reward = 0;
    std::vector<SoldierRecord> soldiers = {};  // soldiers that the other device has not been told of yet
    double soldiersFrom = kNever;              // for `mayCome`, in ms
    std::vector<UnitRecord> units = {}, dead = {};
    std::map<int, double> magicFrom = {};  // the same for each magic
  };
  struct Row;

  // The first in the list is the host.
  bool isHost(const Player& player) const { return &player == &players_.front(); }
  base::Value info() const;
  void tell(const char* type, const base::Value& content) const;
  void endBattle(const char* type, int hostsResult);

  void answerInfo(Player& player, const base::Value& values);
  void sceneBuilt(Player& player, const base::Value& values);
  void handleSoldiers(Player& player, const base::Value& values);
  void handleProcess(Player& player, const base::Value& values);
  void handleMagic(Player& player, const base::Value& values);
  bool mayCast(Player& player, const MagicRecord& magic) const;
  void handleResult(Player& player, const base::Value& values);

  const base::Value data_;
  const Post post_;
  State state_ = Waiting;
  std::vector<Player> players_;
  int joined_ = 0, newestSoldier_ = 0;
  bool hasHostAdvanced_ = false;           // a soldier of his has stood in the other's half of the lane
  std::optional<int> hostsResult_;         // as his lane has told it
  double now_ = 0, begun_ = 0, told_ = 0;  // ms; the host told of his lane last at `told_`
  double lanesFrom_ = kNever;              // for `mayCome`, in ms
  // From the host's last message: the time on his battle's clock, and how long his messages take.
  int lanesTime_ = 0, lag_ = 0;
};

}  // namespace versus
