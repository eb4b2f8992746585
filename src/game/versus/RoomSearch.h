#pragma once
// Looks for an opponent until it has a seat in a room or is stopped; whatever fails on the way is tried again. Stopping
// also leaves any room that it has entered.
#include <set>

#include "game/versus/Client.h"

namespace versus {

class RoomSearch : public base::Object {
 public:
  struct Goal {
    base::Value criteria;      // what a room's data must be like
    base::Value newRoom = {};  // the data of a room to open when there is none to join; none: the next goal is tried
  };
  // Goals are tried in this order, and then anew. `joinData`: what the others read of this player.
  RoomSearch(
      base::Ref<Client> client, std::string type, base::Value joinData, std::vector<Goal> goals,
      std::function<void()> found)
      : client_(std::move(client)),
        type_(std::move(type)),
        joinData_(std::move(joinData)),
        goals_(std::move(goals)),
        found_(std::move(found)) {}
  void onCreate() override;
  void begin();  // also anew, when the seat was lost
  void stop();

 private:
  void tryGoal(std::size_t goal);
  void look(int offset);
  bool isJoinable(const Client::Room& room) const;
  void choose();
  void open();
  void joined(const std::string& room, const std::string& error);

  const base::Ref<Client> client_;
  const std::string type_;
  const base::Value joinData_;
  const std::vector<Goal> goals_;
  const std::function<void()> found_;
  std::size_t goal_ = 0;
  std::vector<Client::Room> candidates_;
  std::set<std::string> closed_;  // rooms that could not be joined
  base::Scope scope_;
};

}  // namespace versus
