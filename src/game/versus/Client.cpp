/*
 * Finds, creates and joins rooms through the online service, then exchanges messages over the
 * connection of one room at a time. Joining ends in enterRoom, which replaces the old connection
 * and asks for the room's info before it reports success with an empty text. Requests wait in
 * requests_ under their number until a reply, a timeout or the loss of the room removes them;
 * other messages go to the listeners of their type.
 */
#include "game/versus/Client.h"

#include "platform/data/Json.h"
#include "platform/time/Clock.h"
#include "rules/versus/Records.h"

namespace versus {

using base::Life, base::Ref, base::Value;
using online::RoomConnection;

static std::string toJson(const Value& data) { return platform::writeJson(data).value_or("{}"); }

void Client::listRooms(
    const Life& life, const std::string& type, const Value& criteria, int offset, int limit, RoomsCallback callback) {
  auto handleReply = [callback = std::move(callback)](int code, const Value& reply) {
    std::vector<Room> rooms;
    for (const Value& room : reply["rooms"].items())
      rooms.push_back({room["id"].text(), room["data"], int(room["online"].integer())});
    // The list lives only during this call, so a callback that needs it later must copy it. Null
    // means failure, an empty list means no rooms.
    callback(code > 0 ? &rooms : nullptr);
  };
  // The service takes the limit before the offset, the reverse of this method's parameters.
  service_->ask(online::kRoomList, {type, toJson(criteria), limit, offset}, {life, handleReply});
}

void Client::createRoom(
    const Life& life, const std::string& type, const Value& roomData, const Value& joinData, Callback callback,
    bool visible) {
  auto joinCreated = [=, self = Ref<Client>(this)](int code, const Value& reply) {
    if (code <= 0) return callback(reply["result"].text("no answer"));
    self->joinRoom(life, reply["room"].text(), joinData, callback);
  };
  service_->ask(online::kRoomCreate, {"", type, visible ? "true" : "false", toJson(roomData)}, {life, joinCreated});
}

void Client::joinRoom(const Life& life, const std::string& room, const Value& joinData, Callback callback) {
  auto handleJoin = [=, self = Ref<Client>(this)](const Ref<RoomConnection>& connection, const std::string& error) {
    auto report = [=](const std::string& why) {
      // The room's info may arrive after the caller's life has ended, so this is checked again
      // here.
      if (!life.over()) callback(why);
    };
    if (connection) return self->enterRoom(connection, room, report);
    report(error.empty() ? "no answer" : error);
  };
  RoomConnection::join(service_, room, joinData, {life, handleJoin});
}

void Client::enterRoom(const Ref<RoomConnection>& connection, const std::string& room, const Callback& callback) {
  constexpr int kTimeout = 10000;  // ms
  // Must precede the assignment below, or it would leave the new room instead of the old one.
  disconnect();
  connection_ = connection;
  roomID_ = room;
  connection->received().add(base::handler(this, &Client::handle));
  connection->lost().add(base::handler(this, &Client::handleLostConnection));
  sendRequest(REQUEST_GET_ROOM_INFO, kTimeout, [=, this](const Value& reply) {
    auto info = platform::parseJson(reply.text());
    if (!info || !info->isRecord()) {
      // The room is left before the error is reported, so a failed join doesn't keep a connection.
      disconnect();
      return callback(reply ? "room info can't be read" : "timeout to get room info");
    }
    roomInfo = *info;
    callback("");
  });
}

void Client::disconnect() {
  // connection_ is already null when the pending replies run, so a reply that calls disconnect
  // again does no harm. Listeners aren't notified, unlike after a lost connection.
  if (auto connection = std::exchange(connection_, nullptr)) connection->leave();
  forgetRoom();
}

void Client::handleLostConnection() {
  connection_ = nullptr;
  forgetRoom();
  listeners_[NOTIFY_SERVER_DISCONNECTED].send({});
}

void Client::forgetRoom() {
  // The map is emptied first, because a reply may send a new request while this loop runs.
  for (auto& [id, reply] : std::exchange(requests_, {})) reply({});
}

// --- messages ---

void Client::send(const std::string& type, const Value& values) {
  if (connection_) connection_->send(type, values);
}

void Client::sendRequest(
    const std::string& type, int timeout, ReplyCallback reply, const std::vector<Value>& arguments) {
  if (!connection_) return reply({});
  // Number 0 is skipped when the counter wraps around.
  if (++lastRequest_ == 0) ++lastRequest_;
  std::vector<Value> values{MESSAGE_MAGIC_WORD, lastRequest_, platform::Clock::wall(), timeout};
  values.insert(values.end(), arguments.begin(), arguments.end());
  requests_[lastRequest_] = std::move(reply);
  // The timer isn't cancelled by a reply; it then finds no request under its number and does
  // nothing.
  platform::Timers::set(scope_, timeout, [this, request = lastRequest_] { finishRequest(request, {}); });
  send(type, Value::list(values));
}

void Client::finishRequest(std::uint32_t request, const Value& reply) {
  auto pending = requests_.extract(request);  // empty if the reply came too late
  if (pending) pending.mapped()(reply);
}

void Client::handle(const std::string& type, const Value& values) {
  // Keeps the client alive if a reply or listener drops the last other reference to it.
  Ref<Client> self(this);
  const Value& magicWord = values.at(MESSAGE_MAGIC_WORD_INDEX);
  if (magicWord.isNumber() && magicWord.integer() == MESSAGE_MAGIC_WORD)
    return finishRequest(
        std::uint32_t(values.at(MESSAGE_REQUEST_ID_INDEX).integer()), values.at(MESSAGE_USER_DATA_INDEX));
  if (auto found = listeners_.find(type); found != listeners_.end()) found->second.send(values);
}

std::string Client::getStringFromMessage(const Value& values, std::size_t index, int flagIndex) {
  return textOf(values, index, flagIndex);
}

void Client::clear() {
  disconnect();
  listeners_.clear();
}

}  // namespace versus
