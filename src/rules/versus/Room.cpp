#include "rules/versus/Room.h"

#include "platform/data/Json.h"
#include "rules/lane/LanxCoord.h"
#include "rules/profile/Codes.h"

namespace versus {

using base::Value;
using lane::LanxCoord;
using profile::MagicConst;

// --- Players ---

void Room::join(std::int64_t account, const std::string& nickName, const Value& joinData, bool isHost) {
  JoinRecord join = read<JoinRecord>(joinData).value_or(JoinRecord());
  join.userID = std::to_string(account);
  join.nickName = nickName;
  players_.insert(isHost ? players_.begin() : players_.end(), {account, join, ++joinCount_});
  Value values = Value::list({join.userID, false, platform::writeJson(info()).value_or("")});
  for (const Player& player : players_)
    if (player.account != account) post_(player.account, "NTF_USER_JOINED", values);
}

// If the match is already over, the other player needn't be informed. If it is in progress, it ends, since one player
// can't continue it alone.
void Room::leave(std::int64_t account) {
  if (std::erase_if(players_, [&](const Player& player) { return player.account == account; }) == 0) return;
  if (state_ == Over) return;
  if (state_ != Waiting) state_ = Over;
  Value values = Value::list({std::to_string(account), false, platform::writeJson(info()).value_or("")});
  for (const Player& player : players_) post_(player.account, "NTF_USER_LEFT", values);
}

bool Room::hasRequestedInfo(std::int64_t account) const {
  auto own = std::ranges::find(players_, account, &Player::account);
  return own != players_.end() && own->isPrepared;
}

// A limit of 20 s is enough for both cases: slow devices load their battle in less, and a host normally sends a
// snapshot twice a second.
bool Room::keepsOpponentWaiting(std::int64_t account) const {
  constexpr double kLongestWait = 20000;  // ms
  auto waits = [&](const Player& other) {
    return other.account != account && other.readyAt && now_ - *other.readyAt >= kLongestWait;
  };
  if (state_ == Preparing) return std::ranges::any_of(players_, waits);
  return state_ == Fighting && players_.front().account == account && now_ - lastSnapshotTime_ >= kLongestWait;
}

// The shortest time in ms after which a result counts. Even the best players need twice as long to win.
constexpr double kShortestMatch = 25000;

// Usually the player who leaves is to blame, but not if the other one has kept them waiting for too long. In the state
// `Waiting`, the devices aren't loading a battle yet, so a player who has already requested the room's data can leave
// without blame.
std::optional<std::int64_t> Room::playerToBlame(std::int64_t leaver) const {
  constexpr double kLongestGap = 5000;  // ms without a snapshot from the host; usual gaps in a connection are shorter
  auto own = std::ranges::find(players_, leaver, &Player::account);
  bool isOver = state_ == Over || (state_ == Fighting && now_ - beginTime_ >= kShortestMatch);
  if (isOver || players_.size() < 2 || own == players_.end()) return {};
  if (state_ == Waiting) return own->isPrepared ? std::nullopt : std::optional(leaver);
  std::int64_t other = players_[own == players_.begin()].account;
  bool hasWaited =
      state_ == Preparing ? keepsOpponentWaiting(other) : !isHost(*own) && now_ - lastSnapshotTime_ >= kLongestGap;
  return hasWaited ? other : leaver;
}

Value Room::info() const {
  Value players = Value::list();
  for (const Player& player : players_)
    players.push(Value::record(
        {{"ID", "[" + player.join.nickName + "]_" + player.join.userID},
         {"InRoomID", player.number},
         {"IPAddress", ""},
         {"IsHost", isHost(player)},
         {"IsPrepared", player.isPrepared},
         {"IsWinner", player.isWinner},
         {"RewardScore", player.reward},
         {"JoinData", write(player.join, Sender::Room)},
         {"CancelSoldierInfos", writeAll(player.soldiers, Sender::Room)},
         {"BattleProcessUnitInfos", writeAll(player.units, Sender::Room)},
         {"BattleProcessDeadUnitInfos", writeAll(player.dead, Sender::Room)}}));
  return Value::record(
      {{"BattleState", int(state_)},
       {"TotalBattleTime", beginTime_ ? int(now_ - beginTime_) : 0},
       {"RoomData", data_},
       {"Players", players}});
}

void Room::sendToAll(const char* type, const Value& content) const {
  Value values = Value::list({false, platform::writeJson(content).value_or("")});
  for (const Player& player : players_) post_(player.account, type, values);
}

// --- Messages from the players ---

struct Room::Row {
  const char* type;
  int states;   // bits of `State`; in other states the message is ignored
  bool byHost;  // only the host can send it
  void (Room::*handler)(Player& player, const Value& values);
};

void Room::handle(std::int64_t account, const std::string& type, const Value& values, double now) {
  static constexpr Row rows[] = {
      {"REQ_GET_ROOM_INFO", Any, false, &Room::handleInfoRequest},
      {"NTF_CLIENT_BATTLE_SCENE_OK", Preparing, false, &Room::handleSceneReady},
      {"NTF_CLIENT_CANCEL_SOLDIER_INFOS", Fighting, false, &Room::handleSoldiers},
      {"NTF_BATTLE_PROCESS_INFOS", Fighting, true, &Room::handleProcess},
      {"NTF_MAGIC_USED", Fighting, false, &Room::handleMagic},
      {"NTF_BATTLE_RESULT", Fighting, true, &Room::handleResult},
  };
  tick(now);
  auto player = std::ranges::find(players_, account, &Player::account);
  if (player == players_.end()) return;
  for (const Row& row : rows)
    if (type == row.type && state_ & row.states && (!row.byHost || isHost(*player)))
      return (this->*row.handler)(*player, values);
}

// Ignores content of more than 32 kB. The fullest lanes need 8 kB, but a short compressed message could unpack to 200
// kB, which the service would keep in memory until both players have fetched it.
static Value contentOf(const Value& values) {
  constexpr std::size_t kLongest = 32 << 10;
  std::string text = textOf(values, 0);
  return text.size() > kLongest ? Value() : platform::parseJson(text).value_or(Value());
}

// The reply begins with a copy of the request's first four values. Once both players have requested the room's data,
// the devices are told to load the battle.
void Room::handleInfoRequest(Player& player, const Value& values) {
  constexpr std::size_t kCopiedValues = 4;
  player.isPrepared = true;
  Value reply = Value::list();
  for (std::size_t i = 0; i < kCopiedValues; ++i) reply.push(values.at(i).real());
  reply.push(platform::writeJson(info()).value_or(""));
  post_(player.account, "REQ_GET_ROOM_INFO", reply);
  if (state_ != Waiting || players_.size() < 2 || !std::ranges::all_of(players_, &Player::isPrepared)) return;
  state_ = Preparing;
  sendToAll("NTF_ENTER_BATTLE_PREPARE", info());
}

void Room::handleSceneReady(Player& player, const Value&) {
  if (!player.readyAt) player.readyAt = now_;
  if (!std::ranges::all_of(players_, [](const Player& one) { return one.readyAt.has_value(); })) return;
  state_ = Fighting;
  beginTime_ = lastSnapshotTime_ = now_;
  sendToAll("NTF_CLIENT_BATTLE_SCENE_OK", info());
}

// Limits how often players can send something: on average once every `interval` ms. A connection that has stalled can
// deliver everything from the last `span` ms together. Returns whether `count` more messages are allowed now, and if
// so, counts them: each moves `usedUntil`, a time in ms, forward by `interval`, and it can't pass the current time.
static bool takeAllowance(double& usedUntil, double now, std::size_t count, double interval, double span) {
  double next = std::max(usedUntil, now - span) + double(count) * interval;
  if (next > now) return false;
  usedUntil = next;
  return true;
}

// The soldiers wait for the host's next snapshot, so that both devices get them at the same time. The fastest players
// send 80 soldiers per minute.
void Room::handleSoldiers(Player& player, const Value& values) {
  constexpr double kInterval = 700, kSpan = 17500;
  Value kinds = contentOf(values);
  if (!takeAllowance(player.soldiersUsedUntil, now_, kinds.size(), kInterval, kSpan)) return;
  for (const Value& kind : kinds.items())
    if (auto soldier = read<SoldierRecord>(Value::record({{"type", kind}, {"index", lastSoldierIndex_ + 1}})))
      player.soldiers.push_back(*soldier), ++lastSoldierIndex_;
}

// The host sends a snapshot twice a second. Further ones are ignored, since they would fill the service's memory until
// both players have fetched them. A snapshot of more than 16 kB counts as two, since fetching many of them at once
// could use up the guest's limit for requests, which includes processor time.
void Room::handleProcess(Player& host, const Value& values) {
  constexpr double kInterval = 400, kSpan = 16000;
  constexpr std::size_t kLong = 16 << 10;
  constexpr int kMiddle = LanxCoord::INIT_X + LanxCoord::GRID_COUNT_X / 2;
  const std::size_t count = textOf(values, 0).size() > kLong ? 2 : 1;
  if (!takeAllowance(snapshotsUsedUntil_, now_, count, kInterval, kSpan)) return;
  Value process = contentOf(values);
  if (!process.isRecord()) return;
  lastSnapshotTime_ = now_;
  for (Player& player : players_) {
    const Value& side = process[isHost(player) ? "enemy" : "player"];
    player.units = readAll<UnitRecord>(side["units"]);
    player.dead = readAll<UnitRecord>(side["deadUnits"]);
  }
  hasHostAdvanced_ |= std::ranges::any_of(host.units, [](const UnitRecord& unit) { return unit.x < kMiddle; });
  sendToAll("NTF_BATTLE_PROCESS_INFOS", info());
  for (Player& player : players_) {
    player.soldiers.clear();
    player.units.clear();
    player.dead.clear();
  }
}

void Room::handleMagic(Player& player, const Value& values) {
  auto magic = read<MagicRecord>(contentOf(values));
  if (!magic || !acceptMagic(player, *magic)) return;
  magic->isHost = isHost(player);
  magic->userID = player.join.userID;
  sendToAll("NTF_MAGIC_USED", write(*magic, Sender::Room));
}

// Players can cast only the magics in `offers`, for their own side, and no more often than the game allows. The magics
// of special gems have no cooldown in the game, so their limit is a rate that even lucky players rarely reach. Magics
// that units cast when they die are only accepted from the host, and many of them can come together.
bool Room::acceptMagic(Player& player, const MagicRecord& magic) const {
  struct Offer {
    int magic;
    double interval;  // ms
  };
  // In ms. A connection can be silent for `kSilence`, for example when it stalls twice in a row.
  constexpr double kSilence = 15000, kUnitMagicInterval = 200;
  constexpr int kUnitMagics = 800, kUnitMagicsEnd = 900;
  static constexpr Offer offers[] = {
      {MagicConst::MAGIC_ID_ANTIBIOTIC, 30000},
      {MagicConst::MAGIC_ID_GERMS_FREEZER, 60000},
      {MagicConst::MAGIC_ID_COLORFUL_EXCHANGE_TIME_FREEZE, 10000},
      {MagicConst::MAGIC_ID_STRIPE_EXCHANGE_BUFF, 5000},
      {MagicConst::MAGIC_ID_PVP_CELL_TRUMPET, PVP_BATTLE_TIME_LIMIT}};

  auto isDue = [&](int magicId, double interval) {
    return takeAllowance(
        player.magicUsedUntil.try_emplace(magicId, kNever).first->second, now_, 1, interval, interval + kSilence);
  };
  if (magic.magicID >= kUnitMagics && magic.magicID < kUnitMagicsEnd)
    return isHost(player) && isDue(kUnitMagics, kUnitMagicInterval);
  auto offer = std::ranges::find(offers, magic.magicID, &Offer::magic);
  return offer != std::end(offers) && !magic.isUserPlayer && isDue(offer->magic, offer->interval);
}

// --- The end of the match ---

constexpr int kWon = 0, kLost = 1, kDrawn = 2;

// Soldiers can damage a base only from nearby. If the host reports a victory without ever having had a soldier in the
// opponent's half of the lane, the report is false, and the host loses. The host reports the result only once, so a
// result that comes too early is kept until it counts.
void Room::handleResult(Player&, const Value& values) {
  auto result = read<ResultRecord>(contentOf(values));
  if (result && !hostsResult_) hostsResult_ = hasHostAdvanced_ ? result->isWinner : kLost;
  tick(now_);
}

void Room::tick(double now) {
  now_ = now;
  if (state_ != Fighting) return;
  if (hostsResult_ && now - beginTime_ >= kShortestMatch) return endBattle("NTF_BATTLE_RESULT", *hostsResult_);
  if (now - beginTime_ >= PVP_BATTLE_TIME_LIMIT) endBattle("NTF_BATTLE_TIMING_LIMIT", kDrawn);
}

void Room::endBattle(const char* type, int hostsResult) {
  constexpr int kPoints[] = {15, 5, 8}, kGuestsResults[] = {kLost, kWon, kDrawn};
  state_ = Over;
  for (Player& player : players_) {
    player.isWinner = isHost(player) ? hostsResult : kGuestsResults[hostsResult];
    player.reward = kPoints[player.isWinner];
  }
  sendToAll(type, info());
}

}  // namespace versus
