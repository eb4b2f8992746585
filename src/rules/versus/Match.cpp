#include "rules/versus/Match.h"

#include "platform/data/Json.h"
#include "rules/profile/Player.h"
#include "rules/versus/Room.h"

namespace versus {

using arena::Cell, arena::Side;
using base::Value;
using battle::Battle, battle::Result;
using profile::Player;

// --- From the battle to the room ---

battle::VersusHooks Match::hooks() {
  base::Ref<Match> self(this);
  return {
      .decides = isHost_,
      .sendTroops =
          [self](const std::vector<int>& kinds) {
            self->send("NTF_CLIENT_CANCEL_SOLDIER_INFOS", Value::list({kinds.begin(), kinds.end()}));
          },
      .cast = [self](const arena::CastRequest& request) { self->sendMagic(request); },
      .onBaseFell =
          [self](Side side) {
            self->send(
                "NTF_BATTLE_RESULT",
                write(ResultRecord{self->isHost_, Player::getOnlineUserID(), side == Side::Right}, Sender::Device));
          }};
}

void Match::send(const char* type, const Value& content) const {
  send_(type, Value::list({platform::writeJson(content).value_or("")}));
}

// The antibiotic is sent without a column: it hits the foremost enemy at the time when the room's message arrives.
void Match::sendMagic(const arena::CastRequest& request) const {
  MagicRecord magic{
      .isHost = isHost_,
      .userID = Player::getOnlineUserID(),
      .magicID = request.magic,
      .isUserPlayer = request.side == Side::Left};
  if (request.magic == profile::MagicConst::MAGIC_ID_ANTIBIOTIC)
    magic.magicRangeType = MagicRecord::BeforeFront;
  else if (request.target) {
    magic.targetCol = request.target->col;
    magic.targetRow = request.target->row;
  }
  send("NTF_MAGIC_USED", write(magic, Sender::Device));
}

void Match::begin(Battle& battle) {
  battle_ = &battle;
  if (!isHost_) {
    guest_.emplace(*battle.lane);
    return;
  }
  host_.emplace(*battle.lane);
  upload();
}

void Match::upload() {
  constexpr int kIntervalMs = 500;
  battle_->laneTime.after(kIntervalMs, [this] {
    if (battle_->judge->result() != Result::None) return;
    send("NTF_BATTLE_PROCESS_INFOS", host_->snapshot());
    upload();
  });
}

// --- From the room to the battle ---

void Match::handle(const std::string& type, const Value& values) {
  struct Row {
    const char* type;
    void (Match::*handler)(const Value& content);
  };
  static constexpr Row rows[] = {
      {kHandledTypes[0], &Match::handleProcess},
      {kHandledTypes[1], &Match::handleMagic},
      {kHandledTypes[2], &Match::handleVerdict},
      {kHandledTypes[3], &Match::handleVerdict}};

  base::Ref<Battle> battle = battle_.lock();
  if (!battle || battle->judge->result() != Result::None) return;
  auto content = platform::parseJson(textOf(values, 1, 0));
  if (!content) return;
  for (const Row& row : rows)
    if (type == row.type) (this->*row.handler)(*content);
}

Side Match::sideOf(const Value& player) const {
  return player["IsHost"].boolean() == isHost_ ? Side::Right : Side::Left;
}

// Sets the battle's time to the room's if they differ by more than `tolerance` ms. Small differences are normal, since
// each message takes some time to arrive.
void Match::syncTime(const Value& roomInfo, int tolerance) {
  int ahead = battle_->judge->curTimeTotal() - clampedInt(roomInfo["TotalBattleTime"], Room::PVP_BATTLE_TIME_LIMIT);
  if (std::abs(ahead) > tolerance) battle_->judge->increaseTimeRemain(ahead);
}

void Match::handleProcess(const Value& roomInfo) {
  constexpr int kToleranceMs = 1000;
  syncTime(roomInfo, kToleranceMs);
  if (guest_) followHost(roomInfo);
  for (const Value& player : roomInfo["Players"].items()) addSoldiers(player);
}

void Match::followHost(const Value& roomInfo) {
  const Value& players = roomInfo["Players"];
  for (const Value& player : players.items()) guest_->killDeadUnits(player, sideOf(player));
  for (const Value& player : players.items()) guest_->correct(player, sideOf(player));
}

// The first soldier enters immediately, and each of the others a second after the one before. Both devices do the same.
void Match::addSoldiers(const Value& player) {
  Side side = sideOf(player);
  int delay = 0;
  for (const SoldierRecord& soldier : readAll<SoldierRecord>(player["CancelSoldierInfos"])) {
    battle_->lane->later(delay, [this, side, soldier] {
      lane::LanxManager& lane = *battle_->lane;
      if (lane.unit(soldier.index) || (guest_ && guest_->isKnownDead(soldier.index))) return;
      auto* unit = side == Side::Right ? lane.summonSelfSoldier(soldier.type, {.id = soldier.index})
                                       : lane.summonEnemySoldier(soldier.type, {.id = soldier.index});
      if (unit && host_) host_->registerUnit(*unit);
    });
    delay += 1000;
  }
}

void Match::handleMagic(const Value& content) {
  auto magic = read<MagicRecord>(content);
  if (!magic) return;
  bool isOpponents = magic->isHost != isHost_;
  Side side = magic->isUserPlayer != isOpponents ? Side::Left : Side::Right;
  battle_->lane->syncMagicUsed({.magic = magic->magicID, .side = side, .target = targetOf(*magic, side, isOpponents)});
}

// Columns from the opponent's device are mirrored. Column 0 isn't, since magics that don't need a position have it.
std::optional<Cell> Match::targetOf(const MagicRecord& magic, Side side, bool isOpponents) const {
  const lane::LanxManager& lane = *battle_->lane;
  if (magic.magicRangeType == MagicRecord::BeforeFront) return Cell{0, lane.columnBeforeFront(side)};
  if (magic.magicRangeType == MagicRecord::OwnBase) return Cell{0, lane.baseOf(side)->column()};
  if (magic.targetCol < 0) return {};
  bool isMirrored = isOpponents && magic.targetCol > 0;
  return Cell{magic.targetRow, isMirrored ? lane::LanxCoord::GRID_COUNT_X - magic.targetCol : magic.targetCol};
}

void Match::handleVerdict(const Value& roomInfo) {
  syncTime(roomInfo, 0);  // both devices show the same time with the result
  for (const Value& player : roomInfo["Players"].items()) {
    if (sideOf(player) != Side::Right) continue;
    auto isWinner = player["IsWinner"].integer(-1);
    return battle_->judge->decide(isWinner == 0 ? Result::Won : isWinner == 1 ? Result::Lost : Result::Drawn);
  }
}

}  // namespace versus
