#include "game/versus/RoomSearch.h"

#include <algorithm>

#include "base/Log.h"

namespace versus {

using base::Value;

constexpr int kPage = 100, kEnough = 100;
constexpr double kPause = 1000;  // ms before the next attempt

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
  look(0);
}

void RoomSearch::look(int offset) {
  client_->listRooms(
      scope_, type_, goals_[goal_].criteria, offset, kPage, [this, offset](const std::vector<Client::Room>* rooms) {
        if (!rooms) return joined("", "no answer");
        for (const Client::Room& room : *rooms)
          if (isJoinable(room)) candidates_.push_back(room);
        bool isEnd = rooms->size() < std::size_t(kPage) || candidates_.size() >= std::size_t(kEnough);
        if (isEnd) return choose();
        look(offset + kPage);
      });
}

bool RoomSearch::isJoinable(const Client::Room& room) const {
  const Value& awaited = room.data["waitingFor"];
  return room.data["state"].integer() == 0 && (!awaited || awaited.text() == joinData_["userID"].text()) &&
         room.usersOnline < 2 && room.data["level"] && !closed_.contains(room.id);
}

// Joins the room whose player has the closest level.
void RoomSearch::choose() {
  std::int64_t own = joinData_["pvpScoreLevel"].integer();
  auto apart = [own](const Client::Room& room) { return std::abs(room.data["level"].integer() - own); };
  auto nearest = std::ranges::min_element(candidates_, {}, apart);
  if (nearest == candidates_.end()) return open();
  client_->joinRoom(scope_, nearest->id, joinData_, [this, id = nearest->id](auto& error) { joined(id, error); });
}

void RoomSearch::open() {
  const Value& data = goals_[goal_].newRoom;
  if (data) return client_->createRoom(scope_, type_, data, joinData_, [this](auto& error) { joined("", error); });
  if (goal_ + 1 < goals_.size()) return tryGoal(goal_ + 1);
  joined("", "no room");
}

void RoomSearch::joined(const std::string& room, const std::string& error) {
  if (error.empty()) {
    auto found = found_;  // a copy, since the call may destroy this search
    return found();
  }
  base::log("no versus room yet: {}", error);
  if (!room.empty()) closed_.insert(room);
  platform::Timers::set(scope_, kPause, [this] { begin(); });
}

}  // namespace versus
