#include "sim/Duel.h"

#include "platform/data/Json.h"
#include "rules/online/RoomConnection.h"

namespace sim {

using arena::Side;
using base::Value;
using battle::Battle, battle::Result;

Wire::Messages Wire::tick(double now) {
  constexpr double kAround = 220;  // bytes that each request has besides its messages
  if (!waiting_.empty() && now >= free_) {
    double leaves = std::max(now, standsUntil);
    Value list = Value::list();
    for (const Message& message : waiting_) list.push(Value::list({message.type, message.values}));
    ++posts;
    bytes += kAround + double(online::packed(*platform::writeJson(list)).size());
    underWay_.push_back({leaves + delay, std::exchange(waiting_, {})});
    free_ = leaves + 2 * delay;
  }
  if (underWay_.empty() || underWay_.front().first > now) return {};
  Messages arrived = std::move(underWay_.front().second);
  underWay_.pop_front();
  return arrived;
}

bool Duelled::isSound() const {
  if (ends[0] == Cut) return ends[1] != None;
  if (ends[1] == Cut) return ends[0] != None;
  return (ends[0] == Won && ends[1] == Lost) || (ends[0] == Lost && ends[1] == Won) ||
         (ends[0] == Drawn && ends[1] == Drawn);
}

namespace {

constexpr int kStep = 16;  // ms

struct Seat {
  int number;  // 0 or 1; also the id of the player's account
  Wire up = {}, down = {};
  base::Ref<versus::Match> match = {};
  base::Ref<Battle> battle = {};
  std::unique_ptr<Player> player = {};
  bool isHost = false, isAlone = false, hasLeft = false, isCut = false;
  double builtAt = 0;

  Duelled::End end() const {
    Result result = battle ? battle->judge->result() : Result::None;
    if (result != Result::None)
      return result == Result::Won ? Duelled::Won : result == Result::Lost ? Duelled::Lost : Duelled::Drawn;
    return isCut ? Duelled::Cut : isAlone ? Duelled::Alone : Duelled::None;
  }
};

class Duel {
 public:
  Duel(const Battle::Options& options, const Skill& skill, std::uint64_t seed, const Weather& weather)
      : options_(options), skill_(skill), seed_(seed), weather_(weather), random_(seed) {
    for (Seat& seat : seats_) {
      seat.up.delay = seat.down.delay = weather.delay;
      room_.join(seat.number, "anna", Value::record());
      seat.up.say("REQ_GET_ROOM_INFO", Value::list({1, 1, 0, 10000}));
    }
  }
  ~Duel() {
    for (Seat& seat : seats_)
      if (seat.battle) seat.battle->clear();
  }
  Duelled play() {
    constexpr double kLongest = 420000;
    while (now_ < kLongest && !(seats_[0].end() && seats_[1].end())) tick();
    Seat& host = seats_[!seats_[0].isHost];
    for (const Seat* seat : {&host, &other(host)}) {
      played_.ends[seat != &host] = seat->end();
      double seconds = std::max(1., (now_ - begun_) / 1000);
      played_.posts = std::max(played_.posts, seat->up.posts / seconds);
      played_.bytes = std::max({played_.bytes, seat->up.bytes / seconds, seat->down.bytes / seconds});
    }
    played_.milliseconds = int(now_ - begun_);
    return played_;
  }

 private:
  Seat& other(const Seat& seat) { return seats_[&seat == &seats_[0]]; }

  void tick() {
    now_ += kStep;
    weather();
    for (Seat& seat : seats_) {
      for (auto& [type, values] : seat.up.tick(now_)) room_.handle(seat.number, type, values, now_);
      for (auto& [type, values] : seat.down.tick(now_)) handle(seat, type, values);
      if (seat.builtAt && now_ >= seat.builtAt) {
        seat.builtAt = 0;
        seat.up.say("NTF_CLIENT_BATTLE_SCENE_OK", Value::list({""}));
      }
      bool sleeps = weather_.sleeps == seat.number && int(now_) % 60000 > 57000;
      if (seat.battle && !seat.end() && !sleeps) {
        seat.player->tick(kStep);
        seat.battle->tick(kStep);
      }
    }
    room_.tick(now_);
    if (seats_[0].battle && seats_[1].battle) look();
  }

  void weather() {
    constexpr double kForEver = 1e9, kSeatTaken = 10000, kNoticed = 21000;
    constexpr int kLongestStall = 3000;
    for (Seat& seat : seats_) {
      if (random_.next() < weather_.stalls * kStep / 60000)
        seat.up.standsUntil = seat.down.standsUntil =
            std::max(seat.up.standsUntil, now_ + random_.below(kLongestStall));
      if (weather_.breaks != seat.number || now_ < weather_.at) continue;
      seat.up.standsUntil = seat.down.standsUntil = kForEver;
      if (now_ >= weather_.at + kSeatTaken && !std::exchange(seat.hasLeft, true)) room_.leave(seat.number);
      seat.isCut = now_ >= weather_.at + kNoticed;
    }
  }

  void handle(Seat& seat, const std::string& type, const Value& values) {
    if (type == "NTF_ENTER_BATTLE_PREPARE") return build(seat, *platform::parseJson(values.at(1).text()));
    if (type == "NTF_USER_LEFT") {
      seat.isAlone = true;
      return;
    }
    if (type == "NTF_CLIENT_BATTLE_SCENE_OK") {
      begun_ = now_;
      return seat.battle->resume(battle::PauseReason::Start);
    }
    if (!seat.match) return;
    seat.match->handle(type, values);
    if (!seat.isHost && type == "NTF_BATTLE_PROCESS_INFOS")
      compareBases(seat, *platform::parseJson(values.at(1).text()));
  }

  void build(Seat& seat, const Value& roomInfo) {
    constexpr int kQuickest = 1000, kSlowest = 4000;
    seat.isHost = roomInfo["Players"].at(std::size_t(seat.number))["IsHost"].boolean();
    seat.match =
        base::make<versus::Match>(seat.isHost, [&seat](auto& type, auto& values) { seat.up.say(type, values); });
    Battle::Options options = options_;
    options.seed = seed_ * 2 + std::uint64_t(seat.number);
    options.hooks = seat.match->hooks();
    seat.battle = base::make<Battle>(std::move(options));
    seat.match->begin(*seat.battle);
    seat.player = std::make_unique<Player>(*seat.battle, skill_, seed_ * 3 + std::uint64_t(seat.number));
    seat.builtAt = now_ + kQuickest + random_.below(kSlowest - kQuickest);
  }

  void compareBases(const Seat& seat, const Value& roomInfo) {
    for (const Value& player : roomInfo["Players"].items())
      for (const Value& unit : player["BattleProcessUnitInfos"].items())
        if (auto* own = seat.battle->lane->unit(int(unit["Index"].integer())); own && own->isBase())
          played_.basesOff += own->hp() != unit["Hp"].real();
  }

  // Compares both lanes at the same moment.
  void look() {
    constexpr int kBoth = 724, kNear = 12;
    Seat &host = seats_[!seats_[0].isHost], &guest = other(host);
    if (host.end() || guest.end()) return;
    for (int id : std::exchange(there_, {}))
      if (!guest.battle->lane->unit(id) && host.battle->lane->unit(id)) ++played_.fellTooEarly;
    bool isSecond = int(now_) / 1000 != int(now_ - kStep) / 1000;
    for (Side side : {Side::Left, Side::Right})
      for (const auto& unit : guest.battle->lane->getForceAllUnits(side)) {
        there_.push_back(unit->id);
        auto* same = host.battle->lane->unit(unit->id);
        if (!isSecond || !same) continue;
        ++played_.looks;
        played_.near += std::abs(kBoth - same->x() - unit->x()) <= kNear;
      }
  }

  const Battle::Options& options_;
  const Skill& skill_;
  const std::uint64_t seed_;
  const Weather& weather_;
  base::Random random_;
  double now_ = 0, begun_ = 0;
  Seat seats_[2] = {{0}, {1}};
  versus::Room room_{Value::record(), [this](auto account, auto&... words) { seats_[account].down.say(words...); }};
  std::vector<int> there_;  // ids of the units that were on the guest's lane at the last comparison
  Duelled played_;
};

}  // namespace

Duelled duel(const Battle::Options& options, const Skill& skill, std::uint64_t seed, const Weather& weather) {
  return Duel(options, skill, seed, weather).play();
}

}  // namespace sim
