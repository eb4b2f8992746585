#include "rules/versus/LanxManager_PVPHost.h"

namespace versus {

using base::Value;
using lane::Side;

static UnitRecord recordOf(const lane::ModelLanx& unit) {
  return {
      .index = unit.id,
      .type = unit.data->type,
      .isPlayer = unit.side() == Side::Left,
      .hp = std::round(unit.hp() * 10) / 10,
      .x = base::cut(unit.x()),
      .y = base::cut(unit.y()),
      .buffs = unit.buffs.buffs()};
}

void LanxManager_PVPHost::born(const lane::ModelLanx& unit) { known_[int(unit.side())][unit.id] = recordOf(unit); }

Value LanxManager_PVPHost::snapshot() {
  return Value::record({{"player", tell(Side::Left)}, {"enemy", tell(Side::Right)}});
}

Value LanxManager_PVPHost::tell(Side side) {
  auto& known = known_[int(side)];
  Value units = Value::list(), dead = Value::list();
  for (const auto& unit : lane_.units(side)) {
    born(*unit);
    units.push(write(known[unit->id], By::Device));
  }
  std::erase_if(known, [&](const auto& one) {
    if (lane_.unit(one.first)) return false;  // still alive: `units` lacks those in the air
    UnitRecord fallen = one.second;
    fallen.isDead = true;
    fallen.hp = 0;
    fallen.buffs.clear();
    dead.push(write(fallen, By::Device));
    return true;
  });
  return Value::record({{"isHost", side == Side::Right}, {"units", units}, {"deadUnits", dead}});
}

}  // namespace versus
