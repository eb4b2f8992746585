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

constexpr double kSilent = 10000, kHeld = 4000, kOffered = 3000, kMute = 5000;  // ms
constexpr std::size_t kMostWaiting = 200;                                       // messages

Value recordOf(const Call& call, std::string_view field) {
  auto record = platform::parseJson(call.text(field));
  return record && record->isRecord() ? *record : Value::record();
}

// Returns a key for a player and the address of the other one, who may have many accounts there. If both have the same
// address, the key contains the other's account instead. Otherwise, players in a school couldn't meet any of the others
// there.
std::string meeting(std::int64_t account, const std::string& from, std::int64_t other, const std::string& othersFrom) {
  bool isAlone = othersFrom.empty() || othersFrom == from;
  return fmt::format("{} {}", account, isAlone ? std::to_string(other) : othersFrom);
}

// Whether the same searches find two rooms with these data.
bool isAlike(const Value& one, const Value& other) {
  auto isOpen = [](const Value& data) { return data["waitingFor"].text().empty(); };
  return one["state"] == other["state"] && one.has("level") == other.has("level") && isOpen(one) == isOpen(other);
}

}  // namespace

Rooms::Rooms(Database& data) : data_(data) {
  timer_.fired().add({scope_, [this] { look(); }});
}

// --- finding an opponent ---

Value Rooms::list(const Call& call) {
  constexpr int kMost = 100;
  Value criteria = recordOf(call, "criteria"), found = Value::list();
  int skip = call.number("offset", 0, INT32_MAX), most = call.number("limit", 0, kMost);
  // The player has a seat, but doesn't know it, since the reply to `join` was lost. Without rooms to choose from, the
  // game calls `create`, which returns the room with this seat. In another room, the player would abandon the opponent.
  const Seat* own = seatOf(call.account);
  if (own && !own->taken) return Value::record({{"rooms", found}});
  for (const Room& room : rooms_) {
    // The player who opened this room may never join it, and could open many such rooms to keep others apart.
    if (room.seats.empty()) continue;
    auto fits = [&](auto& wanted) { return room.data[wanted.first].text() == wanted.second.text(); };
    if (room.type != call.text("type") || !room.visible || !room.match.isWaiting() || !mayMeet(room, call)) continue;
    if (!std::ranges::all_of(criteria.fields(), fits) || skip-- > 0) continue;
    if (found.size() == std::size_t(most)) break;
    found.push(Value::record({{"id", room.id}, {"data", room.data}, {"online", room.seats.size()}}));
  }
  return Value::record({{"rooms", found}});
}

// Finds a room for a player who wants to open one. If two players search at the same time, they would otherwise wait in
// two rooms. Some players wait for a certain opponent; the room must fit that.
//
// Each room is reserved for one player for some seconds. If a hundred players search at the same time, they would
// otherwise all try to join the same one.
Rooms::Room* Rooms::waitingRoom(const std::string& type, const Value& data, const Call& call) {
  std::int64_t account = call.account;
  std::string wanted = data["waitingFor"].text(), own = std::to_string(account);
  // Whether the player has this seat without knowing it, since the reply was lost.
  auto isHis = [&](const Seat& seat) {
    return seat.account == account && !seat.taken && seat.wanted == data["waitingFor"].integer();
  };
  for (Room& room : rooms_)
    if (room.type == type && std::ranges::any_of(room.seats, isHis)) return &room;
  for (Room& room : rooms_) {
    bool taken =
        room.offered && room.offered != account && room.owner != account && Clock::now() - room.offeredAt < kOffered;
    if (room.type != type || !room.visible || !room.match.isWaiting() || taken || !mayMeet(room, call)) continue;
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
bool Rooms::mayPlay(std::int64_t account, const std::string& from) const {
  return spoilt_.has(account) && spoiltFrom_.has(from);
}

// Players who have waited in vain for an opponent meet somebody else next.
bool Rooms::mayMeet(const Room& room, const Call& call) const {
  return std::ranges::all_of(room.seats, [&](const Seat& seat) {
    if (seat.account == call.account) return true;
    return mayPlay(seat.account, seat.from) &&
           metInVain_.has(meeting(call.account, call.from, seat.account, seat.from)) &&
           metInVain_.has(meeting(seat.account, seat.from, call.account, call.from));
  });
}

// The host's device decides what happens on the lane, so players must not be able to choose to be the host, for example
// by opening rooms and waiting. The host is the player who was host less often lately. If both are equal, it is the
// first one.
bool Rooms::becomesHost(const Room& room, const Call& call) {
  if (room.seats.empty()) return false;
  const Seat& first = room.seats.front();
  auto left = [this](std::int64_t account, const std::string& from) {
    return hosted_.left(account) + hostedFrom_.left(from);
  };
  bool becomes = left(call.account, call.from) > left(first.account, first.from);
  hosted_.take(becomes ? call.account : first.account);
  if (call.from != first.from) hostedFrom_.take(becomes ? call.from : first.from);
  return becomes;
}

Value Rooms::create(const Call& call) {
  constexpr std::size_t kLongest = 512;  // in bytes; the data is sent to every player who searches
  if (call.text("data").size() > kLongest) throw kNotUnderstood;
  if (!mayPlay(call.account, call.from)) throw kTooMany;
  Value own = data_.row("select nickname from account where id = ?", {call.account}), data = Value::record();
  for (auto& [key, value] : recordOf(call, "data").fields()) data.set(key, value.text());
  data.set("userID", std::to_string(call.account));
  data.set("nickName", own.at(0));
  const std::string& type = call.text("type");
  Room* waiting = waitingRoom(type, data, call);
  if (waiting) {
    if (waiting->owner != call.account) {
      waiting->offered = call.account;
      waiting->offeredAt = Clock::now();
    }
    return Value::record({{"room", waiting->id}});
  }
  std::erase_if(rooms_, [&](const Room& room) { return room.owner == call.account && room.seats.empty(); });
  versus::Room match(data, [this](std::int64_t account, auto& type, auto& values) { post(account, type, values); });
  bool isVisible = call.text("visible") != "false";
  rooms_.push_back({online::uniqueNumber(), type, call.account, isVisible, data, Clock::now(), match});
  timer_.start();
  return Value::record({{"room", rooms_.back().id}});
}

Value Rooms::join(const Call& call) {
  constexpr Refusal kGone = refusal("BATTLE_GONE");
  if (!mayPlay(call.account, call.from)) throw kTooMany;
  auto room = std::ranges::find(rooms_, call.text("room"), &Room::id);
  if (room == rooms_.end()) throw kGone;
  auto own = std::ranges::find(room->seats, call.account, &Seat::account);
  // The player has a seat here, but the reply was lost. If messages have already come from that seat, the game was
  // restarted instead, and numbers its messages from the start. Then it needs a new seat.
  if (own != room->seats.end() && !own->taken) return Value::record({{"seat", own->id}});
  std::string awaited = room->data["waitingFor"].text();
  bool isForOthers = !awaited.empty() && awaited != std::to_string(call.account) && room->owner != call.account;
  if (!room->match.isWaiting() || isForOthers || !mayMeet(*room, call)) throw kGone;
  leave(call.account);
  if (room->offered == call.account) room->offered = 0;
  bool isHost = becomesHost(*room, call);
  Value data = recordOf(call, "data");
  room->seats.push_back({online::uniqueNumber(), call.account, call.from, data["waitingFor"].integer(), Clock::now()});
  std::string name = data_.row("select nickname from account where id = ?", {call.account}).at(0).text();
  room->match.join(call.account, name, data, isHost);
  updateOwner(*room);
  return Value::record({{"seat", room->seats.back().id}});
}

// --- messages ---

Rooms::Seat* Rooms::seatOf(std::int64_t account) {
  for (Room& room : rooms_)
    for (Seat& seat : room.seats)
      if (seat.account == account) return &seat;
  return nullptr;
}

Rooms::Seat& Rooms::seatOf(const Call& call, Room** found) {
  for (Room& room : rooms_) {
    for (Seat& seat : room.seats) {
      if (seat.id != call.text("seat") || seat.account != call.account) continue;
      if (found) *found = &room;
      return seat;
    }
  }
  throw Refusal{"NO_SEAT"};
}

Value Rooms::send(const Call& call) {
  Room* room = nullptr;
  Seat& sender = seatOf(call, &room);
  auto messages = platform::parseJson(online::unpacked(call.text("messages")));
  std::int64_t number = Value(call.text("first")).integer();
  if (!messages || number > sender.taken + 1) throw kNotUnderstood;  // a message before this one is missing
  for (const Value& message : messages->items()) {
    if (number++ <= sender.taken) continue;
    // Accept no more until the player has received the waiting messages, or has lost the seat. The game will send this
    // message again.
    if (sender.messages.size() > kMostWaiting) throw kTooMany;
    ++sender.taken;
    room->match.handle(call.account, message.at(0).text(), message.at(1), Clock::now());
  }
  return {};
}

void Rooms::receive(const Call& call, const Finish& finish) {
  Seat& seat = seatOf(call);
  std::int64_t after = Value(call.text("after")).integer();
  seat.hasAll = after >= seat.told;
  answer(seat);  // the game asks again after a lost connection, so the older request ends
  while (!seat.messages.empty() && seat.messages.front().at(0).integer() <= after) seat.messages.pop_front();
  seat.waiting = finish;
  seat.waitingSince = Clock::now();
  if (!seat.messages.empty()) answer(seat);
}

void Rooms::post(std::int64_t account, const std::string& type, const Value& values) {
  Seat* seat = seatOf(account);
  if (!seat) return;
  seat->messages.push_back(Value::list({++seat->newest, type, values}));
  if (seat->messages.size() > 1) return;
  // Messages are sent in the next iteration of the main loop, so that several go out together.
  platform::Timers::set(scope_, 0, [this, account] {
    if (Seat* seat = seatOf(account)) answer(*seat);
  });
}

void Rooms::answer(Seat& seat) {
  Finish waiting = std::exchange(seat.waiting, {});
  if (!waiting) return;
  if (seat.hasAll) seat.heard = Clock::now();
  seat.told = seat.newest;
  Value messages = Value::list({seat.messages.begin(), seat.messages.end()});
  waiting([=] { return Value::record({{"messages", messages}}); });
}

// --- leaving ---

Value Rooms::leaveSeat(const Call& call) {
  for (Room& room : rooms_) {
    auto seat = std::ranges::find(room.seats, call.text("seat"), &Seat::id);
    if (seat != room.seats.end() && seat->account == call.account) {
      end(room, seat);
      return Value();
    }
  }
  return {};  // the player was already removed from the room
}

void Rooms::leave(std::int64_t account) {
  for (Room& room : rooms_) {
    auto seat = std::ranges::find(room.seats, account, &Seat::account);
    if (seat != room.seats.end()) end(room, seat);
  }
}

void Rooms::end(Room& room, std::list<Seat>::iterator seat) {
  answer(*seat);
  std::int64_t account = seat->account;
  noteEnd(room, account);
  room.seats.erase(seat);
  room.wasLeft = room.seats.empty();
  room.match.leave(account);
  updateOwner(room);
}

// If only one player is left in a room, this player becomes the owner, and the room waits for the opponent that this
// player wants. Otherwise, somebody could open a room for one player, leave it, and so keep that player from all
// others.
void Rooms::updateOwner(Room& room) {
  if (room.seats.size() != 1 || room.seats.front().account == room.owner) return;
  const Seat& seat = room.seats.front();
  room.owner = seat.account;
  room.data.remove("waitingFor");
  if (seat.wanted) room.data.set("waitingFor", seat.wanted);
}

void Rooms::noteEnd(const Room& room, std::int64_t leaver) {
  if (room.seats.size() < 2) return;
  const Seat &first = room.seats.front(), &second = room.seats.back();
  // If both players have the same address, the match doesn't count for it. Otherwise, one player could exclude all
  // others there.
  bool isAmongThemselves = first.from == second.from;
  if (room.match.isOver() && !isAmongThemselves)
    for (const Seat& seat : room.seats) spoiltFrom_.giveBack(seat.from);
  auto spoiler = room.match.spoiler(leaver);
  if (!spoiler) return;
  const Seat &own = first.account == *spoiler ? first : second, &other = first.account == *spoiler ? second : first;
  spoilt_.take(own.account);
  // Stop counting at the limit, so that the other players at this address are excluded for a minute at most.
  if (!own.from.empty() && !isAmongThemselves && spoiltFrom_.has(own.from)) spoiltFrom_.take(own.from);
  metInVain_.take(meeting(other.account, other.from, own.account, own.from));
}

void Rooms::eachMinute() {
  spoilt_.forget();
  spoiltFrom_.forget();
  metInVain_.forget();
  hosted_.forget();
  hostedFrom_.forget();
}

void Rooms::look() {
  double now = Clock::now();
  for (Room& room : rooms_) {
    room.match.tick(now);
    for (auto seat = room.seats.begin(); seat != room.seats.end();) {
      auto one = seat++;
      if (one->waiting && now - one->waitingSince >= kHeld) answer(*one);
      bool isSilent = !one->waiting && now - one->heard >= kSilent;
      // A game that works sends its first message immediately.
      bool isMute = !room.match.knows(one->account) && now - one->since >= kMute;
      if (isSilent || isMute || room.match.keepsWaiting(one->account)) end(room, one);
    }
  }
  std::erase_if(
      rooms_, [&](const Room& room) { return room.seats.empty() && (room.wasLeft || now - room.since >= kSilent); });
  if (rooms_.empty()) timer_.stop();
}

}  // namespace service
