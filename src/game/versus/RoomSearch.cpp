/*
 * Finds a room by a chain of requests: it lists rooms page by page, keeps the joinable ones, and
 * joins the closest in level, or else opens a room or tries the next goal. Each chain ends in
 * `finishAttempt`, which calls `found_` or begins again after a pause. Requests and timer are
 * bound to `scope_`, so `begin` and `stop` cut off the chain before them.
 */
#include "game/versus/RoomSearch.h"

#include <algorithm>

#include "base/Log.h"

namespace versus {

using base::Value;

constexpr int kRoomsPerRequest = 100, kMaxCandidates = 100;
constexpr double kRetryDelay = 1000;  // ms before the next attempt

void RoomSearch::onCreate() {
  Object::onCreate();
  begin();
}

void RoomSearch::begin() {
  scope_.restart();
  tryGoal(0);
}

void RoomSearch::stop() {
  scope_.end();
  client_->disconnect();
}

void RoomSearch::tryGoal(std::size_t goal) {
  goal_ = goal;
  candidates_.clear();
  findRooms(0);
}

void RoomSearch::findRooms(int offset) {
  client_->listRooms(
      scope_, type_, goals_[goal_].criteria, offset, kRoomsPerRequest,
      [this, offset](const std::vector<Client::Room>* rooms) {
        if (!rooms) return finishAttempt("", "no answer");
        for (const Client::Room& room : *rooms)
          if (isJoinable(room)) candidates_.push_back(room);
        // A page of 40 rooms is the last one. A full page with 30 joinable rooms leads to another
        // request, at offset 100.
        bool isEnd = rooms->size() < std::size_t(kRoomsPerRequest) || candidates_.size() >= std::size_t(kMaxCandidates);
        if (isEnd) return joinClosest();
        findRooms(offset + kRoomsPerRequest);
      });
}

bool RoomSearch::isJoinable(const Client::Room& room) const {
  const Value& expectedPlayer = room.data["waitingFor"];
  return room.data["state"].integer() == 0 &&
         (!expectedPlayer || expectedPlayer.text() == joinData_["userID"].text()) && room.usersOnline < 2 &&
         room.data["level"] && !failedRooms_.contains(room.id);
}

// Joins the room whose player has the closest level.
void RoomSearch::joinClosest() {
  std::int64_t own = joinData_["pvpScoreLevel"].integer();
  // For an own level of 10, a room at 12 beats one at 7. Of equally distant rooms, the first
  // listed wins.
  auto levelDistance = [own](const Client::Room& room) { return std::abs(room.data["level"].integer() - own); };
  auto nearest = std::ranges::min_element(candidates_, {}, levelDistance);
  if (nearest == candidates_.end()) return openRoom();
  client_->joinRoom(
      scope_, nearest->id, joinData_, [this, id = nearest->id](auto& error) { finishAttempt(id, error); });
}

void RoomSearch::openRoom() {
  const Value& data = goals_[goal_].newRoom;
  if (data)
    return client_->createRoom(scope_, type_, data, joinData_, [this](auto& error) { finishAttempt("", error); });
  if (goal_ + 1 < goals_.size()) return tryGoal(goal_ + 1);
  finishAttempt("", "no room");
}

void RoomSearch::finishAttempt(const std::string& room, const std::string& error) {
  if (error.empty()) {
    auto found = found_;  // a copy, since the call may destroy this search
    return found();
  }
  base::log("no versus room yet: {}", error);
  // Otherwise the same closest room could be chosen again in every attempt. `begin` doesn't clear
  // this set.
  if (!room.empty()) failedRooms_.insert(room);
  platform::Timers::set(scope_, kRetryDelay, [this] { begin(); });
}

}  // namespace versus
