// Lines of research: their levels, what they give the player, and how they rise.
#include "base/Numbers.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/texts/Text.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Player.h"
#include "rules/profile/PlayerInitData.h"
#include "rules/profile/Shown.h"
#include "rules/tables/DataTechLine.h"

namespace profile {

using Init = PlayerInitData;
using texts::Text;

// A line that was never researched has no entry and reads as -1, so the first purchase leads to
// level 0.
int Player::getTechLevel(int tech) { return int(techInfos()[text(tech)].integer(-1)); }
// With `toSave` false the level changes in memory and waits for a later save of the same record.
void Player::setTechLevel(int tech, int level, bool toSave) {
  if (!exists()) return;
  techInfos().set(text(tech), level);
  if (toSave) save(modeKey(STORAGE_KEY_TYPE_TECHINFOS));
}

// --- what the levels give ---

using Gains = int[10];
// Indexed by level from 0. The numbers are totals above the initial value, not steps to add up:
// level 2 of `kMp` gives 30 more, not 60.
constexpr Gains kGemSteps = {5, 10, 15, 20, 25, 30, 35, 40, 45, 50}, kMp = {10, 20, 30, 40, 50, 60, 70, 80, 90, 100},
                kHp = {500, 1250, 2250, 3500, 5250, 7500, 10250, 13500, 17500, 22500};

// Levels outside the table, -1 among them, leave the plain base. Without a player the result is 0.
static int strengthened(int base, const Gains& gains, int level) {
  if (!Player::exists()) return 0;
  return level >= 0 && level < int(std::size(gains)) ? base + gains[level] : base;
}
static int maxHpAt(int level) { return strengthened(Init::DEFAULT_PLAYER_INIT_MAX_HP, kHp, level); }

int Player::maxGemSteps() {
  return strengthened(
      Init::DEFAULT_PLAYER_INIT_MAX_GEM_STEPS, kGemSteps, getTechLevel(TechConst::TECH_INDEX_CELL_STRENGTHEN));
}
int Player::maxHp() { return maxHpAt(getTechLevel(TechConst::TECH_INDEX_ADRENALINE)); }
int Player::maxMp() {
  return strengthened(Init::DEFAULT_PLAYER_INIT_MAX_MP, kMp, getTechLevel(TechConst::TECH_INDEX_PSI_ENERGY));
}

// --- the next level ---

void Player::upgradeTech(
    int tech, const tables::TechlInfoDetail& detail, int maxLevel, const std::string& name,
    std::function<void(int result)> done) {
  // While an upgrade is being shown, another request is dropped without a message and without
  // calling `done`.
  if (!exists() || getInstance()->upgrading_) return;
  int price = detail.gold_required, level = getTechLevel(tech) + 1;
  auto refuse = [&](const std::string& why, Upgrade result) {
    shown().toast(why);
    if (done) done(result);
  };
  if (gold() < price) return refuse(Text::TEXT_GOLD_NOT_ENOUGH, GOLD_LACKING);
  // A price below 0 stands for a level that the line does not have.
  if (price < 0 || (level > 0 && level >= maxLevel)) return refuse(Text::TEXT_TECH_UPGRADE_FAILED_FOR_MAXLV, TOP_LEVEL);

  // Paid and raised in one step once the picture is over: whatever ends it sooner has changed nothing.
  getInstance()->upgrading_ = true;
  // Runs when the picture ends. The weak reference stops it if the profile has gone, and
  // `exchange` clears the flag and lets a second call do nothing, so the price is paid once.
  auto rise = [=, profile = base::Weak<Player>(getInstance())] {
    if (!profile.get() || !std::exchange(profile->upgrading_, false)) return;
    {
      // Payment and level belong together. The block closes before the event goes out, so
      // listeners already find the new level.
      platform::Store::Together together;
      setGold(gold() - price);
      setTechLevel(tech, level);
    }
    shown().flyCost(11, price);
    core::GlobalEventManager::dispatchEvent(EVENT_TECH_UPGRADE, tech);
    // The screen counts from 1: level 0 is announced as 1.
    shown().toast(texts::fill(Text::TEXT_TECH_UPGRADE_SUCCESS, {{"[%name%]", name}, {"[%level%]", level + 1}}));
    shown().sound("bgs_purchase_success");
    if (done) done(UPGRADED);
  };
  shown().techRises({tech, detail.level, maxHp(), maxHpAt(level)}, rise);
}

}  // namespace profile
