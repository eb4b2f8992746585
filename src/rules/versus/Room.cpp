#include "rules/versus/Room.h"

#include "platform/data/Json.h"
#include "rules/lane/LanxCoord.h"
#include "rules/profile/Codes.h"

namespace versus {

using base::Value;
using lane::LanxCoord;
using profile::MagicConst;

// --- who is there ---

void Room::join(std::int64_t account, const std::string& nickName, const Value& joinData, bool isHost) {
  JoinRecord join = read<JoinRecord>(joinData).value_or(JoinRecord());
  join.userID = std::to_string(account);
  join.nickName = nickName;
  players_.insert(isHost ? players_.begin() : players_.end(), {account, join, ++joined_});
  Value values = Value::list({join.userID, false, platform::writeJson(info()).value_or("")});
  for (const Player& player : players_)
    if (player.account != account) post_(player.account, "NTF_USER_JOINED", values);
}

// Whoever stays after the verdict needs no word; before it, nobody's lane can decide alone.
void Room::leave(std::int64_t account) {
  if (std::erase_if(players_, [&](const Player& player) { return player.account == account; }) == 0) return;
  if (state_ == Over) return;
  if (state_ != Waiting) state_ = Over;
  Value values = Value::list({std::to_string(account), false, platform::writeJson(info()).value_or("")});
  for (const Player& player : players_) post_(player.account, "NTF_USER_LEFT", values);
}

bool Room::knows(std::int64_t account) const {
  auto own = std::ranges::find(players_, account, &Player::account);
  return own != players_.end() && own->isPrepared;
}

// A slow device builds its battle in less than 20 s. A host tells of his lane twice a second, and no line may be silent
// for more than ten.
bool Room::keepsWaiting(std::int64_t account) const {
  constexpr double kLong = 20000;  // ms
  auto waits = [&](const Player& other) {
    return other.account != account && other.readyAt && now_ - *other.readyAt >= kLong;
  };
  if (state_ == Preparing) return std::ranges::any_of(players_, waits);
  return state_ == Fighting && players_.front().account == account && now_ - told_ >= kLong;
}

constexpr double kSoonest = 25000;  // ms that a battle lasts; the best need twice as long to win

// Whoever leaves, unless the other has kept him waiting for long. While the room is still unknown to one of them,
// nobody has begun to prepare a battle: there a player may leave who has done his part.
std::optional<std::int64_t> Room::spoiler(std::int64_t leaver) const {
  constexpr double kStill = 5000;  // ms without a word of the host's lane, longer than his line's usual gaps
  auto own = std::ranges::find(players_, leaver, &Player::account);
  bool isOver = state_ == Over || (state_ == Fighting && now_ - begun_ >= kSoonest);
  if (isOver || players_.size() < 2 || own == players_.end()) return {};
  if (state_ == Waiting) return own->isPrepared ? std::nullopt : std::optional(leaver);
  std::int64_t other = players_[own == players_.begin()].account;
  bool hasWaited = state_ == Preparing ? keepsWaiting(other) : !isHost(*own) && now_ - told_ >= kStill;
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
         {"JoinData", write(player.join, By::Room)},
         {"CancelSoldierInfos", writeAll(player.soldiers, By::Room)},
         {"BattleProcessUnitInfos", writeAll(player.units, By::Room)},
         {"BattleProcessDeadUnitInfos", writeAll(player.dead, By::Room)}}));
  return Value::record(
      {{"BattleState", int(state_)},
       {"TotalBattleTime", begun_ ? int(now_ - begun_) : 0},
       {"HostBattleTime", lanesTime_},
       {"HostLag", lag_},
       {"RoomData", data_},
       {"Players", players}});
}

void Room::tell(const char* type, const Value& content) const {
  Value values = Value::list({false, platform::writeJson(content).value_or("")});
  for (const Player& player : players_) post_(player.account, type, values);
}

// --- what they say ---

struct Room::Row {
  const char* type;
  int states;  // in which it is heard
  bool byHost;
  void (Room::*heard)(Player& player, const Value& values);
};

void Room::handle(std::int64_t account, const std::string& type, const Value& values, double now) {
  static constexpr Row rows[] = {
      {"REQ_GET_ROOM_INFO", Any, false, &Room::answerInfo},
      {"NTF_CLIENT_BATTLE_SCENE_OK", Preparing, false, &Room::sceneBuilt},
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
      return (this->*row.heard)(*player, values);
}

// What is too long is nothing. The fullest lanes take 7 kB, while a short word may unpack to 200, and waits for both
// players.
static Value contentOf(const Value& values) {
  constexpr std::size_t kLongest = 32 << 10;
  std::string text = textOf(values, 0);
  return text.size() > kLongest ? Value() : platform::parseJson(text).value_or(Value());
}

// The answer repeats the request's own marks. Once both know the room, they get ready.
void Room::answerInfo(Player& player, const Value& values) {
  constexpr std::size_t kMarks = 4;
  player.isPrepared = true;
  Value answer = Value::list();
  for (std::size_t i = 0; i < kMarks; ++i) answer.push(values.at(i).real());
  answer.push(platform::writeJson(info()).value_or(""));
  post_(player.account, "REQ_GET_ROOM_INFO", answer);
  if (state_ != Waiting || players_.size() < 2 || !std::ranges::all_of(players_, &Player::isPrepared)) return;
  state_ = Preparing;
  tell("NTF_ENTER_BATTLE_PREPARE", info());
}

void Room::sceneBuilt(Player& player, const Value&) {
  if (!player.readyAt) player.readyAt = now_;
  if (!std::ranges::all_of(players_, [](const Player& one) { return one.readyAt.has_value(); })) return;
  state_ = Fighting;
  begun_ = told_ = now_;
  tell("NTF_CLIENT_BATTLE_SCENE_OK", info());
}

// Whether so many may come now, when one is due every `each` ms, and a line that was silent brings together what was
// due in the last `span` ms. `from`: up to this time all that were due have been used up, in ms.
static bool mayCome(double& from, double now, std::size_t count, double each, double span) {
  double next = std::max(from, now - span) + double(count) * each;
  if (next > now) return false;
  from = next;
  return true;
}

// They go with the host's next word, so that both lanes get them at once. The quickest hands bring eighty a minute.
void Room::handleSoldiers(Player& player, const Value& values) {
  constexpr double kEach = 700, kSpan = 17500;
  Value kinds = contentOf(values);
  if (!mayCome(player.soldiersFrom, now_, kinds.size(), kEach, kSpan)) return;
  for (const Value& kind : kinds.items())
    if (auto soldier = read<SoldierRecord>(Value::record({{"type", kind}, {"index", newestSoldier_ + 1}})))
      player.soldiers.push_back(*soldier), ++newestSoldier_;
}

// Twice a second. More would fill the memory: each waits for both players.
void Room::handleProcess(Player& host, const Value& values) {
  constexpr double kEach = 400, kSpan = 16000;
  constexpr int kMiddle = LanxCoord::INIT_X + LanxCoord::GRID_COUNT_X / 2;
  if (!mayCome(lanesFrom_, now_, 1, kEach, kSpan)) return;
  Value process = contentOf(values);
  if (!process.isRecord()) return;
  told_ = now_;
  lanesTime_ = within(process["time"], PVP_BATTLE_TIME_LIMIT);
  lag_ = within(process["lag"], PVP_BATTLE_TIME_LIMIT);
  for (Player& player : players_) {
    const Value& side = process[isHost(player) ? "enemy" : "player"];
    player.units = readAll<UnitRecord>(side["units"]);
    player.dead = readAll<UnitRecord>(side["deadUnits"]);
  }
  hasHostAdvanced_ |= std::ranges::any_of(host.units, [](const UnitRecord& unit) { return unit.x < kMiddle; });
  tell("NTF_BATTLE_PROCESS_INFOS", info());
  for (Player& player : players_) {
    player.soldiers.clear();
    player.units.clear();
    player.dead.clear();
  }
}

void Room::handleMagic(Player& player, const Value& values) {
  auto magic = read<MagicRecord>(contentOf(values));
  if (!magic || !mayCast(player, *magic)) return;
  magic->isHost = isHost(player);
  magic->userID = player.join.userID;
  tell("NTF_MAGIC_USED", write(*magic, By::Room));
}

// What the game offers each for his own side, no more often than it can be had there. What two special cells bring is
// seen all over the other's board, and the luckiest hands rarely have it so often. Of the dying units, which may be
// many at once, the host speaks.
bool Room::mayCast(Player& player, const MagicRecord& magic) const {
  struct Offer {
    int magic;
    double each;  // ms
  };
  constexpr double kSilence = 15000, kByDeath = 200;  // a line may stand twice in a row
  constexpr int kOfUnits = 800, kOfUnitsEnd = 900;
  static constexpr Offer offers[] = {
      {MagicConst::MAGIC_ID_ANTIBIOTIC, 30000},
      {MagicConst::MAGIC_ID_GERMS_FREEZER, 60000},
      {MagicConst::MAGIC_ID_COLORFUL_EXCHANGE_TIME_FREEZE, 10000},
      {MagicConst::MAGIC_ID_STRIPE_EXCHANGE_BUFF, 5000},
      {MagicConst::MAGIC_ID_PVP_CELL_TRUMPET, PVP_BATTLE_TIME_LIMIT}};

  auto isDue = [&](int whose, double each) {
    return mayCome(player.magicFrom.try_emplace(whose, kNever).first->second, now_, 1, each, each + kSilence);
  };
  if (magic.magicID >= kOfUnits && magic.magicID < kOfUnitsEnd) return isHost(player) && isDue(kOfUnits, kByDeath);
  auto offer = std::ranges::find(offers, magic.magicID, &Offer::magic);
  return offer != std::end(offers) && !magic.isUserPlayer && isDue(offer->magic, offer->each);
}

// --- how it ends ---

constexpr int kWon = 0, kLost = 1, kDrawn = 2;

// Only soldiers who stand near a base can hurt it. A player who says that he has won, and never had one there, has made
// it up. A base falls once, so what comes too soon waits.
void Room::handleResult(Player&, const Value& values) {
  auto result = read<ResultRecord>(contentOf(values));
  if (result && !hostsResult_) hostsResult_ = hasHostAdvanced_ ? result->isWinner : kLost;
  tick(now_);
}

void Room::tick(double now) {
  now_ = now;
  if (state_ != Fighting) return;
  if (hostsResult_ && now - begun_ >= kSoonest) return endBattle("NTF_BATTLE_RESULT", *hostsResult_);
  if (now - begun_ >= PVP_BATTLE_TIME_LIMIT) endBattle("NTF_BATTLE_TIMING_LIMIT", kDrawn);
}

void Room::endBattle(const char* type, int hostsResult) {
  constexpr int kPoints[] = {15, 5, 8}, kOthers[] = {kLost, kWon, kDrawn};
  state_ = Over;
  for (Player& player : players_) {
    player.isWinner = isHost(player) ? hostsResult : kOthers[hostsResult];
    player.reward = kPoints[player.isWinner];
  }
  tell(type, info());
}

}  // namespace versus
