#include "game/versus/Client.h"

#include "platform/data/Json.h"
#include "platform/time/Clock.h"
#include "rules/versus/Records.h"

namespace versus {

using base::Life, base::Ref, base::Value;
using online::RoomConnection;

static std::string written(const Value& data) { return platform::writeJson(data).value_or("{}"); }

void Client::listRooms(
    const Life& life, const std::string& type, const Value& criteria, int offset, int limit, Listed listed) {
  auto answered = [listed = std::move(listed)](int code, const Value& reply) {
    std::vector<Room> rooms;
    for (const Value& room : reply["rooms"].items())
      rooms.push_back({room["id"].text(), room["data"], int(room["online"].integer())});
    listed(code > 0 ? &rooms : nullptr);
  };
  service_->ask(online::kRoomList, {type, written(criteria), limit, offset}, {life, answered});
}

void Client::createRoom(
    const Life& life, const std::string& type, const Value& roomData, const Value& joinData, Callback joined,
    bool visible) {
  auto made = [=, self = Ref<Client>(this)](int code, const Value& reply) {
    if (code <= 0) return joined(reply["result"].text("no answer"));
    self->joinRoom(life, reply["room"].text(), joinData, joined);
  };
  service_->ask(online::kRoomCreate, {"", type, visible ? "true" : "false", written(roomData)}, {life, made});
}

void Client::joinRoom(const Life& life, const std::string& room, const Value& joinData, Callback joined) {
  auto seated = [=, self = Ref<Client>(this)](const Ref<RoomConnection>& seat, const std::string& error) {
    auto told = [=](const std::string& why) {
      if (!life.over()) joined(why);
    };
    if (seat) return self->enter(seat, room, told);
    told(error.empty() ? "no answer" : error);
  };
  RoomConnection::join(service_, room, joinData, {life, seated});
}

void Client::enter(const Ref<RoomConnection>& seat, const std::string& room, const Callback& joined) {
  constexpr int kPatience = 10000;  // ms
  disconnect();
  connection_ = seat;
  roomID_ = room;
  seat->received().add(base::handler(this, &Client::handle));
  seat->lost().add(base::handler(this, &Client::lost));
  sendRequest(REQUEST_GET_ROOM_INFO, kPatience, [=, this](const Value& reply) {
    auto info = platform::parseJson(reply.text());
    if (!info || !info->isRecord()) {
      disconnect();
      return joined(reply ? "room info can't be read" : "timeout to get room info");
    }
    roomInfo = *info;
    joined("");
  });
}

void Client::disconnect() {
  if (auto seat = std::exchange(connection_, nullptr)) seat->leave();
  forgetRoom();
}

void Client::lost() {
  connection_ = nullptr;
  forgetRoom();
  listeners_[NOTIFY_SERVER_DISCONNECTED].send({});
}

void Client::forgetRoom() {
  room_.restart();
  for (auto& [id, reply] : std::exchange(requests_, {})) reply({});
}

// --- messages ---

void Client::send(const std::string& type, const Value& values) {
  if (connection_) connection_->send(type, values);
}

void Client::sendRequest(const std::string& type, int patience, Reply reply, const std::vector<Value>& arguments) {
  if (!connection_) return reply({});
  if (++lastRequest_ == 0) ++lastRequest_;
  std::vector<Value> values{MESSAGE_MAGIC_WORD, lastRequest_, platform::Clock::wall(), patience};
  values.insert(values.end(), arguments.begin(), arguments.end());
  requests_[lastRequest_] = std::move(reply);
  platform::Timers::set(room_, patience, [this, request = lastRequest_] { answer(request, {}); });
  send(type, Value::list(values));
}

void Client::answer(std::uint32_t request, const Value& reply) {
  auto waiting = requests_.extract(request);  // empty if the reply came too late
  if (waiting) waiting.mapped()(reply);
}

void Client::handle(const std::string& type, const Value& values) {
  Ref<Client> self(this);
  const Value& mark = values.at(MESSAGE_MAGIC_WORD_INDEX);
  if (mark.isNumber() && mark.integer() == MESSAGE_MAGIC_WORD)
    return answer(std::uint32_t(values.at(MESSAGE_REQUEST_ID_INDEX).integer()), values.at(MESSAGE_USER_DATA_INDEX));
  if (auto heard = listeners_.find(type); heard != listeners_.end()) heard->second.send(values);
}

std::string Client::getStringFromMessage(const Value& values, std::size_t index, int flagIndex) {
  return textOf(values, index, flagIndex);
}

void Client::clear() {
  disconnect();
  listeners_.clear();
}

}  // namespace versus
