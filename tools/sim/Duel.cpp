/*
 * Plays a battle between two simulated players, each with an own copy of it, who are joined only
 * by a room and by wires with delays. `Duel` advances a common clock in fixed steps. In each step
 * it disturbs the connections, delivers messages, moves both battles on and compares them. A seat
 * has no battle until the room's message makes `build` create it, and that battle waits for the
 * start message. The result tells how each side ended, how far the copies drifted apart and how
 * much traffic it took.
 */
#include "sim/Duel.h"

#include "platform/data/Json.h"
#include "rules/online/RoomConnection.h"

namespace sim {

using arena::Side;
using base::Value;
using battle::Battle, battle::Result;

Wire::Messages Wire::tick(double now) {
  constexpr double kRequestOverhead = 220;  // bytes that each request has besides its messages
  // One request at a time: what is sent meanwhile waits and shares the next one. With a delay of
  // 50, a batch sent at 1000 arrives at 1050, and the next may leave at 1100.
  if (!waiting_.empty() && now >= nextRequestAt_) {
    // A stall holds back only batches that leave during it, not those in transit. Stalled until
    // 3000 with a delay of 50, a batch arrives at 3050.
    double sentAt = std::max(now, stalledUntil);
    Value list = Value::list();
    for (const Message& message : waiting_) list.push(Value::list({message.type, message.values}));
    ++requests;
    bytes += kRequestOverhead + double(online::packed(*platform::writeJson(list)).size());
    inTransit_.push_back({sentAt + delay, std::exchange(waiting_, {})});
    nextRequestAt_ = sentAt + 2 * delay;
  }
  // At most one batch arrives per call. The front is the oldest, so messages keep their order.
  if (inTransit_.empty() || inTransit_.front().first > now) return {};
  Messages arrived = std::move(inTransit_.front().second);
  inTransit_.pop_front();
  return arrived;
}

bool DuelResult::isConsistent() const {
  // The player who is cut off can't learn the outcome, so it is enough that the other side came to
  // some end.
  if (ends[0] == Disconnected) return ends[1] != None;
  if (ends[1] == Disconnected) return ends[0] != None;
  return (ends[0] == Won && ends[1] == Lost) || (ends[0] == Lost && ends[1] == Won) ||
         (ends[0] == Drawn && ends[1] == Drawn);
}

namespace {

constexpr int kStep = 16;  // ms

struct Seat {
  int number;  // 0 or 1; also the id of the player's account
  Wire toRoom = {}, fromRoom = {};
  base::Ref<versus::Match> match = {};
  base::Ref<Battle> battle = {};
  std::unique_ptr<Player> player = {};
  bool isHost = false, isOpponentDisconnected = false, hasLeft = false, isDisconnected = false;
  double builtAt = 0;

  DuelResult::End end() const {
    // The battle's own result comes first: a player who had won before the connection broke still
    // counts as a winner. `None` must stay zero, since callers use the end as a condition.
    Result result = battle ? battle->judge->result() : Result::None;
    if (result != Result::None)
      return result == Result::Won ? DuelResult::Won : result == Result::Lost ? DuelResult::Lost : DuelResult::Drawn;
    return isDisconnected           ? DuelResult::Disconnected
           : isOpponentDisconnected ? DuelResult::OpponentDisconnected
                                    : DuelResult::None;
  }
};

class Duel {
 public:
  Duel(const Battle::Options& options, const Skill& skill, std::uint64_t seed, const NetworkConditions& conditions)
      : options_(options), skill_(skill), seed_(seed), conditions_(conditions), random_(seed) {
    for (Seat& seat : seats_) {
      seat.toRoom.delay = seat.fromRoom.delay = conditions.delay;
      room_.join(seat.number, "anna", Value::record());
      seat.toRoom.send("REQ_GET_ROOM_INFO", Value::list({1, 1, 0, 10000}));
    }
  }
  DuelResult play() {
    constexpr double kMaxLengthMs = 420000;
    while (now_ < kMaxLengthMs && !(seats_[0].end() && seats_[1].end())) tick();
    // Picks seat 0 if it is the host, otherwise seat 1. The host's end goes into `ends[0]`, the
    // guest's into `ends[1]`.
    Seat& host = seats_[!seats_[0].isHost];
    for (const Seat* seat : {&host, &other(host)}) {
      result_.ends[seat != &host] = seat->end();
      // At least one second, so that a very short battle gives no division by zero. Of both seats,
      // the busier one counts.
      double seconds = std::max(1., (now_ - battleStart_) / 1000);
      result_.requests = std::max(result_.requests, seat->toRoom.requests / seconds);
      result_.bytes = std::max({result_.bytes, seat->toRoom.bytes / seconds, seat->fromRoom.bytes / seconds});
    }
    result_.milliseconds = int(now_ - battleStart_);
    return result_;
  }

 private:
  Seat& other(const Seat& seat) { return seats_[&seat == &seats_[0]]; }

  void tick() {
    now_ += kStep;
    disturbConnections();
    for (Seat& seat : seats_) {
      for (auto& [type, values] : seat.toRoom.tick(now_)) room_.handle(seat.number, type, values, now_);
      for (auto& [type, values] : seat.fromRoom.tick(now_)) handle(seat, type, values);
      // 0 means that nothing is being built. It is reset so that the room is told only once.
      if (seat.builtAt && now_ >= seat.builtAt) {
        seat.builtAt = 0;
        seat.toRoom.send("NTF_CLIENT_BATTLE_SCENE_OK", Value::list({""}));
      }
      // Stops this player's battle for about the last three seconds of each minute, while its
      // messages still come and go.
      bool isPaused = conditions_.pausedPlayer == seat.number && int(now_) % 60000 > 57000;
      if (seat.battle && !seat.end() && !isPaused) {
        seat.player->tick(kStep);
        seat.battle->tick(kStep);
      }
    }
    room_.tick(now_);
    // Only after both seats have moved, or one lane would be a step ahead of the other.
    if (seats_[0].battle && seats_[1].battle) compareLanes();
  }

  void disturbConnections() {
    constexpr double kForever = 1e9, kSeatTimeoutMs = 12000, kNoticeDelayMs = 21000;
    constexpr int kLongestStall = 3000;
    for (Seat& seat : seats_) {
      // The chance per step that gives the wanted rate on average: 6 stalls per minute make 6 * 16
      // / 60000 = 0.0016, in 3750 steps. The `max` keeps a new stall from shortening one that
      // still lasts.
      if (random_.next() < conditions_.stallsPerMinute * kStep / 60000)
        seat.toRoom.stalledUntil = seat.fromRoom.stalledUntil =
            std::max(seat.toRoom.stalledUntil, now_ + random_.below(kLongestStall));
      if (conditions_.brokenPlayer != seat.number || now_ < conditions_.breakTimeMs) continue;
      // Far beyond the longest duel, so nothing sent from now on arrives.
      seat.toRoom.stalledUntil = seat.fromRoom.stalledUntil = kForever;
      // With a break at 60000, the room drops the player at 72000, and the player notices at
      // 81000. `exchange` makes sure that `leave` is called once only.
      if (now_ >= conditions_.breakTimeMs + kSeatTimeoutMs && !std::exchange(seat.hasLeft, true))
        room_.leave(seat.number);
      seat.isDisconnected = now_ >= conditions_.breakTimeMs + kNoticeDelayMs;
    }
  }

  void handle(Seat& seat, const std::string& type, const Value& values) {
    if (type == "NTF_ENTER_BATTLE_PREPARE") return build(seat, *platform::parseJson(values.at(1).text()));
    if (type == "NTF_USER_LEFT") {
      seat.isOpponentDisconnected = true;
      return;
    }
    if (type == "NTF_CLIENT_BATTLE_SCENE_OK") {
      // Each seat sets this when its own message arrives, so lengths count from the later start.
      battleStart_ = now_;
      return seat.battle->resume(battle::PauseReason::Start);
    }
    // Until `build` has made the match, other messages are dropped.
    if (!seat.match) return;
    seat.match->handle(type, values);
    // Only the guest compares, and only after its match has handled the message, so what still
    // differs then is counted.
    if (!seat.isHost && type == "NTF_BATTLE_PROCESS_INFOS")
      compareBases(seat, *platform::parseJson(values.at(1).text()));
  }

  void build(Seat& seat, const Value& roomInfo) {
    constexpr int kMinBuildMs = 1000, kMaxBuildMs = 4000;
    seat.isHost = roomInfo["Players"].at(std::size_t(seat.number))["IsHost"].boolean();
    // The match keeps a reference to the seat, which is valid because the seats stay in place as
    // long as the duel.
    seat.match =
        base::make<versus::Match>(seat.isHost, [&seat](auto& type, auto& values) { seat.toRoom.send(type, values); });
    Battle::Options options = options_;
    // Gives each side its own chance, and no two duels the same: seed 7 makes battles 14 and 15,
    // and players 21 and 22.
    options.seed = seed_ * 2 + std::uint64_t(seat.number);
    // The hooks must be in the options before the battle is made, while `begin` needs the finished
    // battle.
    options.hooks = seat.match->hooks();
    seat.battle = base::make<Battle>(std::move(options));
    seat.match->begin(*seat.battle);
    seat.player = std::make_unique<Player>(*seat.battle, skill_, seed_ * 3 + std::uint64_t(seat.number));
    seat.builtAt = now_ + kMinBuildMs + random_.below(kMaxBuildMs - kMinBuildMs);
  }

  void compareBases(const Seat& seat, const Value& roomInfo) {
    for (const Value& player : roomInfo["Players"].items())
      for (const Value& unit : player["BattleProcessUnitInfos"].items())
        if (auto* own = seat.battle->lane->unit(int(unit["Index"].integer())); own && own->isBase())
          result_.wrongBases += own->hp() != unit["Hp"].real();
  }

  // Compares the units on both lanes. The guest's lane is mirrored: the positions of a unit add up to `kMirrorSum`.
  void compareLanes() {
    constexpr int kMirrorSum = 724, kNear = 20;
    Seat &host = seats_[!seats_[0].isHost], &guest = other(host);
    if (host.end() || guest.end()) return;
    // Looks at units that the guest had a step ago. One that is gone there but still on the host's
    // lane died too early. It is counted once, as the list is then filled anew.
    for (int id : std::exchange(guestUnits_, {}))
      if (!guest.battle->lane->unit(id) && host.battle->lane->unit(id)) ++result_.diedTooEarly;
    // True in the one step that enters a new second, such as from 992 to 1008.
    bool isSecond = int(now_) / 1000 != int(now_ - kStep) / 1000;
    for (Side side : {Side::Left, Side::Right})
      for (const auto& unit : guest.battle->lane->getForceAllUnits(side)) {
        // Noted in every step, before the check for a full second, because the search for early
        // deaths needs it each time.
        guestUnits_.push_back(unit->id);
        auto* same = host.battle->lane->unit(unit->id);
        if (!isSecond || !same) continue;
        ++result_.comparisons;
        // A unit at 200 for the host and 510 for the guest is 724 - 200 - 510 = 14 off, which is
        // close.
        result_.closeComparisons += std::abs(kMirrorSum - same->x() - unit->x()) <= kNear;
      }
  }

  const Battle::Options& options_;
  const Skill& skill_;
  const std::uint64_t seed_;
  const NetworkConditions& conditions_;
  base::Random random_;
  double now_ = 0, battleStart_ = 0;
  Seat seats_[2] = {{0}, {1}};
  // Declared after the seats, since its callback writes to them. The account id serves as index,
  // so the ids must be 0 and 1.
  versus::Room room_{
      Value::record(), [this](auto account, auto&... words) { seats_[account].fromRoom.send(words...); }};
  std::vector<int> guestUnits_;  // ids of the units that were on the guest's lane at the last comparison
  DuelResult result_;
};

}  // namespace

DuelResult duel(
    const Battle::Options& options, const Skill& skill, std::uint64_t seed, const NetworkConditions& conditions) {
  return Duel(options, skill, seed, conditions).play();
}

}  // namespace sim
