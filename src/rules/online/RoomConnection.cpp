#include "rules/online/RoomConnection.h"

#include "engine/core/Base64.h"
#include "platform/data/Archive.h"
#include "platform/data/Json.h"
#include "platform/time/Clock.h"

namespace online {

using base::Value;
using platform::Clock, platform::Timers;

std::string packed(std::string_view text) {
  return core::Base64::encodeURLSafeByteArray(platform::deflateRaw(base::asBytes(text)));
}

std::string unpacked(std::string_view text) {
  constexpr std::size_t kLongest = 256 << 10;
  auto plain = platform::inflateRaw(core::Base64::decodeToByteArray(text), kLongest);
  return plain ? std::string(base::asText(*plain)) : "";
}

void RoomConnection::join(
    const base::Ref<Client>& client, const std::string& room, const Value& data, Callback callback) {
  auto handleReply = [=](int code, const Value& reply) {
    std::string seat = reply["seat"].text();
    if (code <= 0 || seat.empty()) return callback(nullptr, reply["result"].text());
    auto connection = base::make<RoomConnection>(client, seat);
    if (!callback) return connection->leave();
    callback(connection, "");
    // The service expects the player's first message within five seconds. On a very slow network, opening a new
    // connection takes longer. So a message that the callback has sent goes first, before `listen` occupies the
    // connection that is already open.
    Timers::set(connection->scope_, 0, [connection = connection.get()] { connection->listen(); });
  };
  client->ask(kRoomJoin, {room, platform::writeJson(data).value_or("{}")}, {base::Scope::program(), handleReply});
}

RoomConnection::RoomConnection(base::Ref<Client> client, std::string seat)
    : client_(std::move(client)), seat_(std::move(seat)), lastReplyAt_(Clock::now()) {}

void RoomConnection::listen() {
  auto handleReply = [this](int code, const Value& reply) {
    if (code <= 0) return retry(reply, code, &RoomConnection::listen);
    base::Ref<RoomConnection> self(this);
    lastReplyAt_ = Clock::now();
    handle(reply["messages"]);
    if (!scope_.over()) listen();
  };
  client_->ask(kRoomReceive, {seat_, lastReceived_}, {scope_, handleReply});
}

void RoomConnection::handle(const Value& messages) {
  for (const Value& message : messages.items()) {
    if (scope_.over()) return;
    if (message.at(0).integer() != lastReceived_ + 1) continue;  // already received
    ++lastReceived_;
    received_.send(message.at(1).text(), message.at(2));
  }
}

void RoomConnection::send(const std::string& type, const Value& values) {
  if (scope_.over()) return;
  outbox_.push_back(Value::list({type, values}));
  // Messages are sent in the next iteration of the main loop, so that several go out together. If others are waiting
  // for the service's answer, this one follows them.
  if (outbox_.size() == 1) Timers::set(scope_, 0, [this] { sendOutbox(); });
}

void RoomConnection::sendOutbox() {
  if (outbox_.empty()) return;
  std::string messages = packed(platform::writeJson(Value::list(outbox_)).value_or("[]"));
  auto handleReply = [this, count = outbox_.size()](int code, const Value& reply) {
    if (code <= 0) return retry(reply, code, &RoomConnection::sendOutbox);
    lastReplyAt_ = Clock::now();
    outbox_.erase(outbox_.begin(), outbox_.begin() + long(count));
    lastSent_ += std::int64_t(count);
    sendOutbox();
  };
  client_->ask(kRoomSend, {seat_, lastSent_ + 1, messages}, {scope_, handleReply});
}

void RoomConnection::retry(const Value& reply, int code, void (RoomConnection::*request)()) {
  // After the last reply that has arrived here, the service may have held another request for up to two seconds. It
  // removes the player twelve seconds after that.
  constexpr double kSeatTimeout = 14000, kRetryDelay = 250;  // ms
  bool isSeatLost = code == Client::REQUEST_RESULT_TOKEN_ERROR || reply["result"].text() == "NO_SEAT";
  if (isSeatLost || Clock::now() - lastReplyAt_ >= kSeatTimeout) return loseSeat();
  Timers::set(scope_, kRetryDelay, [this, request] { (this->*request)(); });
}

void RoomConnection::leave() {
  if (scope_.over()) return;
  client_->ask(kRoomLeave, {seat_}, {});
  scope_.end();
}

void RoomConnection::loseSeat() {
  base::Ref<RoomConnection> self(this);
  scope_.end();
  lost_.send();
}

}  // namespace online
