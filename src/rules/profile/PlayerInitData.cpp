#include "rules/profile/PlayerInitData.h"

#include "engine/config/ConfigDynamic.h"
#include "rules/profile/Calendar.h"

namespace profile {

using base::Value;

static bool rich() { return config::ConfigDynamic::PLAYER_INIT_MODE == 1; }

int PlayerInitData::initDefaultDiamond(bool online) {
  return (rich() ? 100 : 10) + (online ? ONLINE_USER_REGISTER_BONUS_DIAMOND : 0);
}

Value PlayerInitData::initDefaultLevelInfos() {
  return Value::record(
      {{"0", Value::list({Value::list({0, 0})})},
       {"limit", Value::list({0, 0})},
       {"hpGuide", 0},
       {"mpGuide", 0},
       {"itemGuide", 0},
       {"soldierGuide", 0}});
}

Value PlayerInitData::initDefaultItems() {
  if (!rich()) return Value::record({{"0", 1}, {"1", 1}, {"2", 1}});
  return Value::record(
      {{"0", 5}, {"1", 3}, {"2", 2}, {"3", 20}, {"4", 20}, {"5", 20}, {"6", 20}, {"7", 20}, {"8", 20}});
}

Value PlayerInitData::initDefaultHelpInfos() { return Value::record({{"0", Value::list({0})}}); }

Value PlayerInitData::initDefaultTodayShareInfos() {
  std::string today = Calendar::dateText();
  return Value::record(
      {{"0", Value::list({0, today})}, {"1", Value::list({0, today})}, {"2", Value::list({0, today})}});
}

Value PlayerInitData::initDefaultPVPInfos() { return Value::record({{"17", 6}, {"18", Calendar::getServerTime()}}); }

}  // namespace profile
