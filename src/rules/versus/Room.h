#pragma once
// The room of one match. It says who is host and when the battle begins, numbers the soldiers, carries what the host's
// lane and both players' magic do, keeps the time, and gives verdict and points. Who says what he may not, or what
// can't be, isn't heard. It has no line of its own: whoever has one hands it what players say, and takes what it posts.
#include <functional>
#include <map>

#include "rules/versus/Records.h"

namespace versus {

class Room {
 public:
  static constexpr int PVP_BATTLE_TIME_LIMIT = 360000;  // ms
  using Post = std::function<void(std::int64_t account, const std::string& type, const base::Value& values)>;

  Room(base::Value data, Post post) : data_(std::move(data)), post_(std::move(post)) {}

  void join(std::int64_t account, const std::string& nickName, const base::Value& joinData);
  void leave(std::int64_t account);
  void hear(std::int64_t account, const std::string& type, const base::Value& values, double now);  // ms
  void tick(double now);
  bool isWaiting() const { return state_ == Waiting && players_.size() < 2; }  // for somebody to come

 private:
  enum State { Waiting = 1, Preparing = 2, Fighting = 4, Over = 8, Any = 15 };
  struct Player {
    std::int64_t account;
    JoinRecord join;
    int number;
    bool isPrepared = false, isReady = false;  // knows the room, has built his battle
    int isWinner = 0, reward = 0;
    std::vector<SoldierRecord> soldiers = {};  // not told yet
    std::vector<UnitRecord> units = {}, dead = {};
    std::map<int, double> magicFrom = {};  // ms: not before
  };
  struct Row;

  bool isHost(const Player& player) const { return &player == &players_.front(); }  // who was there first
  base::Value info() const;
  void tell(const char* type, const base::Value& content) const;
  void endBattle(const char* type, int hostsResult);

  void answerInfo(Player& player, const base::Value& values);
  void sceneBuilt(Player& player, const base::Value& values);
  void hearSoldiers(Player& player, const base::Value& values);
  void hearProcess(Player& player, const base::Value& values);
  void hearMagic(Player& player, const base::Value& values);
  bool mayCast(Player& player, const MagicRecord& magic) const;
  void hearResult(Player& player, const base::Value& values);

  const base::Value data_;
  const Post post_;
  State state_ = Waiting;
  std::vector<Player> players_;
  int joined_ = 0, newestSoldier_ = 0;
  double now_ = 0, begun_ = 0;   // ms
  int lanesTime_ = 0, lag_ = 0;  // of the host's last word: on his own clock, and what his line takes
};

}  // namespace versus
