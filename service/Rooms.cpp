#include "service/Rooms.h"

#include <fmt/format.h>

#include <algorithm>

#include "platform/data/Json.h"
#include "platform/time/Clock.h"
#include "rules/online/RoomConnection.h"

namespace service {

using base::Value;
using platform::Clock;

namespace {

constexpr double kMaxSilence = 12000, kMaxReplyDelay = 2000, kReservation = 3000, kMaxSilenceAtStart = 5000;  // ms
constexpr std::size_t kMaxWaiting = 200;  // messages

Value recordOf(const Call& call, std::string_view field) {
  auto record = platform::parseJson(call.text(field));
  return record && record->isRecord() ? *record : Value::record();
}

// Returns the key under which `waitedInVain_` counts that `account` has waited for `other`. It contains the address of
// `other`, since somebody may have many accounts there. If both players have the same address, for example in a school,
// the key contains the account of `other` instead. Otherwise, one bad opponent would keep the player from everybody
// there.
std::string opponentKey(
    std::int64_t account, const std::string& from, std::int64_t other, const std::string& othersFrom) {
  bool usesAccount = othersFrom.empty() || othersFrom == from;
  return fmt::format("{} {}", account, usesAccount ? std::to_string(other) : othersFrom);
}

// Whether a search that finds a room with the data `one` also finds one with the data `other`. If both rooms are
// reserved for a certain opponent, this may be a different one.
bool isAlike(const Value& one, const Value& other) {
  auto isOpen = [](const Value& data) { return data["waitingFor"].text().empty(); };
  return one["state"] == other["state"] && one.has("level") == other.has("level") && isOpen(one) == isOpen(other);
}

}  // namespace

Rooms::Rooms(Database& data) : data_(data) {
  timer_.fired().add({scope_, [this] { checkSeats(); }});
}

// --- finding an opponent ---

Value Rooms::list(const Call& call) {
  constexpr int kMaxCount = 100;
  Value criteria = recordOf(call, "criteria"), found = Value::list();
  int skip = call.number("offset", 0, INT32_MAX), most = call.number("limit", 0, kMaxCount);
  // If an opponent is waiting in the forgotten room, return no rooms. The game will call `create`, which returns that
  // room. If the player joined another one instead, the opponent would be left alone.
  const Place own = placeOf(call.account);
  if (own.isForgotten() && own.room->seats.size() > 1) return Value::record({{"rooms", found}});
  for (const Room& room : rooms_) {
    // Skip rooms in which nobody else is waiting. The player who opened the room may never join it. With many such
    // rooms, somebody could keep other players from meeting.
    if (std::ranges::all_of(room.seats, [&](const Seat& seat) { return seat.account == call.account; })) continue;
    auto fits = [&](auto& wanted) { return room.data[wanted.first].text() == wanted.second.text(); };
    if (room.type != call.text("type") || !room.visible || !room.match.isWaiting() || !canMeet(room, call)) continue;
    if (!std::ranges::all_of(criteria.fields(), fits) || skip-- > 0) continue;
    if (found.size() == std::size_t(most)) break;
    found.push(Value::record({{"id", room.id}, {"data", room.data}, {"online", room.seats.size()}}));
  }
  return Value::record({{"rooms", found}});
}

// Finds an existing room for a player who wants to open one. Otherwise, two players who search at the same time would
// wait for each other in two rooms. If one of them waits for a certain opponent, the other must be that opponent.
//
// `create` reserves the room for this player for some seconds. Otherwise, if a hundred players searched at the same
// time, all of them would try to join the same room.
Rooms::Room* Rooms::findWaitingRoom(const std::string& type, const Value& data, const Call& call) {
  std::int64_t account = call.account;
  std::string wanted = data["waitingFor"].text(), own = std::to_string(account);
  for (Room& room : rooms_) {
    bool isReserved = room.reservedFor && room.reservedFor != account && room.owner != account &&
                      Clock::now() - room.reservedAt < kReservation;
    if (room.type != type || !room.visible || !room.match.isWaiting() || isReserved || !canMeet(room, call)) continue;
    if (room.seats.empty() && (room.wasLeft || !isAlike(room.data, data))) continue;  // the owner may never join
    std::string awaited = room.data["waitingFor"].text();
    bool fits = awaited == own && std::to_string(room.owner) == wanted;
    if (wanted.empty()) fits = awaited.empty() || awaited == own;
    if (room.owner == account) fits = awaited == wanted;
    if (fits) return &room;
  }
  return nullptr;
}

// Players who have spoiled several matches can't play for a while.
bool Rooms::canPlay(std::int64_t account, const std::string& from) const {
  return spoiledMatches_.has(account) && spoiledMatchesFrom_.has(from);
}

// Returns false if one of these players has waited in vain for the other twice lately, or if the player in the room has
// spoiled too many matches.
bool Rooms::canMeet(const Room& room, const Call& call) const {
  return std::ranges::all_of(room.seats, [&](const Seat& seat) {
    if (seat.account == call.account) return true;
    return canPlay(seat.account, seat.from) &&
           waitedInVain_.has(opponentKey(call.account, call.from, seat.account, seat.from)) &&
           waitedInVain_.has(opponentKey(seat.account, seat.from, call.account, call.from));
  });
}

// The host's device decides what happens on the lane. So nobody must be able to choose to be the host, for example by
// opening rooms and waiting. The host is the player who has hosted fewer matches lately. If both have hosted equally
// many, it is the player who came first.
bool Rooms::chooseHost(const Room& room, const Call& call) {
  if (room.seats.empty()) return false;
  const Seat& first = room.seats.front();
  auto left = [this](std::int64_t account, const std::string& from) {
    return hosted_.left(account) + hostedFrom_.left(from);
  };
  bool isHost = left(call.account, call.from) > left(first.account, first.from);
  hosted_.take(isHost ? call.account : first.account);
  if (call.from != first.from) hostedFrom_.take(isHost ? call.from : first.from);
  return isHost;
}

Value Rooms::create(const Call& call) {
  constexpr std::size_t kLongest = 512;  // in bytes; the data is sent to every player who searches
  if (call.text("data").size() > kLongest) throw kNotUnderstood;
  if (!canPlay(call.account, call.from)) throw kTooManyRequests;
  Value data = Value::record();
  for (auto& [key, value] : recordOf(call, "data").fields()) data.set(key, value.text());
  data.set("userID", std::to_string(call.account));
  data.set("nickName", data_.row("select nickname from account where id = ?", {call.account}).at(0));
  const std::string& type = call.text("type");
  const Place own = placeOf(call.account);
  // A game in a room always keeps a `receive` open. Without one, this player has left the room while offline, and an
  // opponent who finds the seat there would wait in vain.
  bool hasLeft = own.seat && !own.isForgotten() && !own.seat->openReceive;
  // The player now wants another opponent, so nobody must join the forgotten room.
  bool wantsAnother = own.isForgotten() && (own.room->type != type || own.seat->wanted != data["waitingFor"].integer());
  Room* waiting = own.isForgotten() && !wantsAnother ? own.room : nullptr;
  if (hasLeft || wantsAnother) removePlayer(call.account);
  if (!waiting) waiting = findWaitingRoom(type, data, call);
  if (waiting) {
    if (waiting->owner != call.account) {
      waiting->reservedFor = call.account;
      waiting->reservedAt = Clock::now();
    }
    return Value::record({{"room", waiting->id}});
  }
  std::erase_if(rooms_, [&](const Room& room) { return room.owner == call.account && room.seats.empty(); });
  versus::Room match(
      data, [this](std::int64_t account, auto& type, auto& values) { queueMessage(account, type, values); });
  bool isVisible = call.text("visible") != "false";
  rooms_.push_back({online::randomId(), type, call.account, isVisible, data, Clock::now(), match});
  timer_.start();
  return Value::record({{"room", rooms_.back().id}});
}

Value Rooms::join(const Call& call) {
  constexpr Refusal kGone = refusal("BATTLE_GONE");
  if (!canPlay(call.account, call.from)) throw kTooManyRequests;
  auto room = std::ranges::find(rooms_, call.text("room"), &Room::id);
  if (room == rooms_.end()) throw kGone;
  // If the player has a seat here and knows about it, the game was restarted. It then numbers its messages from the
  // start, and needs a new seat.
  const Place own = placeOf(call.account);
  if (own.room == &*room && own.isForgotten()) return Value::record({{"seat", own.seat->id}});
  std::string awaited = room->data["waitingFor"].text();
  bool isForOthers = !awaited.empty() && awaited != std::to_string(call.account) && room->owner != call.account;
  if (!room->match.isWaiting() || isForOthers || !canMeet(*room, call)) throw kGone;
  removePlayer(call.account);
  if (room->reservedFor == call.account) room->reservedFor = 0;
  bool isHost = chooseHost(*room, call);
  Value data = recordOf(call, "data");
  room->seats.push_back({online::randomId(), call.account, call.from, data["waitingFor"].integer(), Clock::now()});
  std::string name = data_.row("select nickname from account where id = ?", {call.account}).at(0).text();
  room->match.join(call.account, name, data, isHost);
  updateOwner(*room);
  return Value::record({{"seat", room->seats.back().id}});
}

// --- messages ---

Rooms::Place Rooms::placeOf(std::int64_t account) {
  for (Room& room : rooms_)
    for (Seat& seat : room.seats)
      if (seat.account == account) return {&room, &seat};
  return {};
}

Rooms::Place Rooms::placeOf(const Call& call) {
  const Place own = placeOf(call.account);
  if (!own.seat || own.seat->id != call.text("seat")) throw Refusal{"NO_SEAT"};
  return own;
}

Value Rooms::send(const Call& call) {
  auto [room, sender] = placeOf(call);
  auto messages = platform::parseJson(online::unpacked(call.text("messages")));
  std::int64_t number = Value(call.text("first")).integer();
  if (!messages || number > sender->lastFromPlayer + 1) throw kNotUnderstood;  // a message before this one is missing
  for (const Value& message : messages->items()) {
    if (number++ <= sender->lastFromPlayer) continue;
    // Accept no more messages until the player has received the waiting messages, or has lost the seat. The game will
    // send this message again.
    if (sender->messages.size() > kMaxWaiting) throw kTooManyRequests;
    ++sender->lastFromPlayer;
    room->match.handle(call.account, message.at(0).text(), message.at(1), Clock::now());
  }
  return {};
}

void Rooms::receive(const Call& call, const Finish& finish) {
  Seat& seat = *placeOf(call).seat;
  std::int64_t after = Value(call.text("after")).integer();
  // Unconfirmed messages mean that the last reply was lost. This request shows that the player is back online, so it
  // counts as a reply that has arrived. It only does so once, since a player who never confirms anything must go.
  const bool hasConfirmed = after >= seat.lastSent;
  if (seat.hasConfirmed && !hasConfirmed) seat.lastReceivedAt = Clock::now();
  seat.hasConfirmed = hasConfirmed;
  deliver(seat);  // ends an older request; the game has asked again, probably because that connection was lost
  while (!seat.messages.empty() && seat.messages.front().at(0).integer() <= after) seat.messages.pop_front();
  seat.openReceive = finish;
  seat.waitingSince = Clock::now();
  if (!seat.messages.empty()) deliver(seat);
}

void Rooms::queueMessage(std::int64_t account, const std::string& type, const Value& values) {
  Seat* seat = placeOf(account).seat;
  if (!seat) return;
  seat->messages.push_back(Value::list({++seat->lastForPlayer, type, values}));
  if (seat->messages.size() > 1) return;
  // Don't send the message immediately, so that several go out together.
  platform::Timers::set(scope_, 0, [this, account] {
    if (Seat* seat = placeOf(account).seat) deliver(*seat);
  });
}

void Rooms::deliver(Seat& seat) {
  Finish reply = std::exchange(seat.openReceive, {});
  if (!reply) return;
  if (seat.hasConfirmed) seat.lastReceivedAt = Clock::now();
  seat.lastSent = seat.lastForPlayer;
  Value messages = Value::list({seat.messages.begin(), seat.messages.end()});
  reply([=] { return Value::record({{"messages", messages}}); });
}

// --- leaving ---

Value Rooms::leave(const Call& call) {
  const Place own = placeOf(call.account);  // the player may already have lost this seat, or have another one
  if (own.seat && own.seat->id == call.text("seat")) removeSeat(*own.room, *own.seat);
  return {};
}

void Rooms::removePlayer(std::int64_t account) {
  if (const Place own = placeOf(account); own.seat) removeSeat(*own.room, *own.seat);
}

void Rooms::removeSeat(Room& room, Seat& seat) {
  deliver(seat);
  const std::int64_t account = seat.account;
  countSpoiledMatch(room, account);
  std::erase_if(room.seats, [=](const Seat& one) { return one.account == account; });
  room.wasLeft = room.seats.empty();
  room.match.leave(account);
  updateOwner(room);
}

// If only one player is left in a room, this player becomes the owner, and the room then waits for the opponent that
// this player wants. Otherwise, somebody could open a room for a certain player and leave it, and no other opponent
// could join that player.
void Rooms::updateOwner(Room& room) {
  if (room.seats.size() != 1 || room.seats.front().account == room.owner) return;
  const Seat& seat = room.seats.front();
  room.owner = seat.account;
  room.data.remove("waitingFor");
  if (seat.wanted) room.data.set("waitingFor", seat.wanted);
}

void Rooms::countSpoiledMatch(const Room& room, std::int64_t leaver) {
  if (room.seats.size() < 2) return;
  const Seat &first = room.seats.front(), &second = room.seats.back();
  // If both players have the same address, the match doesn't count for that address. Otherwise, one player could use up
  // the limit of all players there.
  bool haveSameAddress = first.from == second.from;
  if (room.match.isOver() && !haveSameAddress)
    for (const Seat& seat : room.seats) spoiledMatchesFrom_.giveBack(seat.from);
  auto playerToBlame = room.match.playerToBlame(leaver);
  if (!playerToBlame) return;
  const Seat &blamed = first.account == *playerToBlame ? first : second,
             &other = first.account == *playerToBlame ? second : first;
  spoiledMatches_.take(blamed.account);
  // Stop counting at the limit, so that the other players at this address are excluded for a minute at most.
  if (!blamed.from.empty() && !haveSameAddress && spoiledMatchesFrom_.has(blamed.from))
    spoiledMatchesFrom_.take(blamed.from);
  waitedInVain_.take(opponentKey(other.account, other.from, blamed.account, blamed.from));
}

void Rooms::eachMinute() {
  spoiledMatches_.removeFull();
  spoiledMatchesFrom_.removeFull();
  waitedInVain_.removeFull();
  hosted_.removeFull();
  hostedFrom_.removeFull();
}

void Rooms::checkSeats() {
  double now = Clock::now();
  for (Room& room : rooms_) {
    room.match.tick(now);
    for (auto seat = room.seats.begin(); seat != room.seats.end();) {
      auto one = seat++;
      if (one->openReceive && now - one->waitingSince >= kMaxReplyDelay) deliver(*one);
      bool isSilent = !one->openReceive && now - one->lastReceivedAt >= kMaxSilence;
      // A game that works sends its first message immediately.
      bool isMute = !room.match.hasRequestedInfo(one->account) && now - one->joinedAt >= kMaxSilenceAtStart;
      if (isSilent || isMute || room.match.keepsOpponentWaiting(one->account)) removeSeat(room, *one);
    }
  }
  std::erase_if(rooms_, [&](const Room& room) {
    return room.seats.empty() && (room.wasLeft || now - room.openedAt >= kMaxSilence);
  });
  if (rooms_.empty()) timer_.stop();
}

}  // namespace service
