/*
 * Turns the host's lane into snapshots for the guest, and finds deaths by comparison.
 * `knownUnits_` keeps the last record of each unit, so one that has a record but is gone from the
 * lane must have died. The death report is made from that record, without the unit itself.
 */
#include "rules/versus/LanxManager_PVPHost.h"

#include "rules/profile/Player.h"

namespace versus {

using base::Value;
using lane::Side;

// Health is rounded to one decimal, so 12.34 is sent as 12.3.
static UnitRecord recordOf(const lane::ModelLanx& unit) {
  return {
      .index = unit.id,
      .type = unit.data->type,
      .isPlayer = unit.side() == Side::Left,
      .hp = std::round(unit.hp() * 10) / 10,
      .x = base::truncate(unit.x()),
      .y = base::truncate(unit.y()),
      .buffs = unit.buffs.buffs()};
}

void LanxManager_PVPHost::registerUnit(const lane::ModelLanx& unit) {
  knownUnits_[int(unit.side())][unit.id] = recordOf(unit);
}

Value LanxManager_PVPHost::snapshot() {
  return Value::record({{"player", snapshotOf(Side::Left)}, {"enemy", snapshotOf(Side::Right)}});
}

Value LanxManager_PVPHost::snapshotOf(Side side) {
  auto& knownUnits = knownUnits_[int(side)];
  Value units = Value::list(), dead = Value::list();
  for (const auto& unit : lane_.units(side)) {
    // Refreshes the record, so that a later death report has the position from the last snapshot.
    registerUnit(*unit);
    units.push(write(knownUnits[unit->id], Sender::Device));
  }
  std::erase_if(knownUnits, [&](const auto& one) {
    if (lane_.unit(one.first)) return false;  // still alive: `units` lacks those in the air
    UnitRecord fallen = one.second;
    fallen.isDead = true;
    fallen.hp = 0;
    fallen.buffs.clear();
    dead.push(write(fallen, Sender::Device));
    // Drops the record, so that the next snapshot doesn't report this death again.
    return true;
  });
  const bool isHosts = side == Side::Right;
  const Value userID = isHosts ? Value(profile::Player::getOnlineUserID()) : Value(-1);
  return Value::record({{"isHost", isHosts}, {"userID", userID}, {"units", units}, {"deadUnits", dead}});
}

}  // namespace versus
