#pragma once
// Searches for a room with an opponent, or opens one and waits there. It tries again after every failure, until it is
// stopped. `stop` also leaves the room that it has joined.
#include <set>

#include "game/versus/Client.h"

namespace versus {

class RoomSearch : public base::Object {
 public:
  struct Goal {
    base::Value criteria;      // fields that a room's data must have, with these values
    base::Value newRoom = {};  // data of the room to open if there is none to join; null: try the next goal
  };
  // Tries the goals in this order, again and again. `joinData` describes this player to the others. `found` is called
  // when the player is in a room, even if no opponent is there yet.
  RoomSearch(
      base::Ref<Client> client, std::string type, base::Value joinData, std::vector<Goal> goals,
      std::function<void()> found)
      : client_(std::move(client)),
        type_(std::move(type)),
        joinData_(std::move(joinData)),
        goals_(std::move(goals)),
        found_(std::move(found)) {}
  void onCreate() override;
  void begin();  // call it again to restart the search after a lost connection
  void stop();

 private:
  void tryGoal(std::size_t goal);
  void findRooms(int offset);
  bool isJoinable(const Client::Room& room) const;
  void joinClosest();
  void openRoom();
  void finishAttempt(const std::string& room, const std::string& error);

  const base::Ref<Client> client_;
  const std::string type_;
  const base::Value joinData_;
  const std::vector<Goal> goals_;
  const std::function<void()> found_;
  std::size_t goal_ = 0;
  std::vector<Client::Room> candidates_;
  std::set<std::string> failedRooms_;  // rooms that could not be joined
  base::Scope scope_;
};

}  // namespace versus
