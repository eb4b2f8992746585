/*
 * Keeps the buffs of one unit in a list, and its shield apart from them. `attachBuff` is the way
 * in for changes made by attacks, and `checkBuffOutTime` and `checkBuffDot` then compare the buffs
 * with the mission time of the lane. `shownSkill_` follows the list and is reset when buffs are
 * removed.
 */
#include "rules/lane/BuffsPacker.h"

#include "rules/lane/LanxManager.h"

namespace lane {

double BuffsPacker::ratio(int type) const {
  double increase = 0, decrease = 0;
  for (const BuffLanx& buff : buffs_) {
    if (buff.type != type) continue;
    increase = std::max(increase, buff.effect);
    decrease = std::min(decrease, buff.effect);
  }
  // Increases of 0.2 and 0.5 with a decrease of -0.3 give 1 + 0.5 - 0.3 = 1.2. Without buffs of
  // this type the factor is 1.
  return std::max(0., 1 + increase + decrease);
}

void BuffsPacker::attachBuff(const tables::BuffAtkAttached& change) {
  LanxManager* lane = unit_.manager();
  // The probability is in ten-thousandths: 2500 succeeds in a quarter of the cases. It applies to
  // removals too.
  if (!lane || lane->arena.random.below(10000) >= change.probability) return;
  switch (change.effectType) {
    case 0:
      return add(change, lane->totalMissionTime);
    case 1:
      return removeBuffByTypeAndIsDebuff(change.type, false);
    case 2:
      return removeBuffByTypeAndIsDebuff(change.type, true);
    case 3:
      return removeBuffByType(change.type);
    case 4:
      return removeBuffBySourceSkillId(change.sourceSkillId);
  }
}

void BuffsPacker::add(const tables::BuffAtkAttached& change, int now) {
  const int duration = change.durationTime;
  BuffLanx buff{change.sourceSkillId, change.type, change.isDebuff, change.effect, duration, 0, now, now + duration};
  if (change.type == BuffLanx::BUFF_SHIELD_TYPE) {
    // Shields don't add up. The new one is compared with what is left: a shield worn down to 100
    // gives way to one of 150, but not to one of 80.
    if (buff.effect > shield_.effect) shield_ = buff;
    return;
  }
  for (BuffLanx& old : buffs_)
    if (old.sourceSkillId == buff.sourceSkillId && old.type == buff.type && old.effect == buff.effect) {
      // The same buff again only lasts longer. `startTime` and `timesDone` stay, so poison keeps
      // its rhythm instead of starting over.
      old.endTime = std::max(old.endTime, buff.endTime);
      return;
    }
  buffs_.push_back(buff);
}

int BuffsPacker::takeDamageByShield(int damage) {
  if (shield_.effect > damage) {
    shield_.effect -= damage;
    return 0;
  }
  // Reached when the damage uses up the shield: 150 damage against a shield of 100 leaves 50 and
  // no shield.
  return damage - base::truncate(std::exchange(shield_, {}).effect);
}

// After a removal no effect is shown, until `checkBuffOutTime` chooses one in the next tick.
template <class Condition>
void BuffsPacker::removeIf(Condition condition) {
  if (std::erase_if(buffs_, condition) > 0) shownSkill_ = -1;
}

void BuffsPacker::removeBuffBySourceSkillId(int id) {
  removeIf([id](const BuffLanx& buff) { return buff.sourceSkillId == id; });
}

void BuffsPacker::removeBuffByType(int type) {
  removeIf([type](const BuffLanx& buff) { return type == BuffLanx::BUFF_EFFECT_ALL || buff.type == type; });
}

void BuffsPacker::removeBuffByTypeAndIsDebuff(int type, bool isDebuff) {
  removeIf([=](const BuffLanx& buff) {
    return (type == BuffLanx::BUFF_EFFECT_ALL || buff.type == type) && buff.isDebuff == isDebuff;
  });
}

void BuffsPacker::checkBuffOutTime() {
  LanxManager* lane = unit_.manager();
  if (buffs_.empty() || !lane) return;
  removeIf([now = lane->totalMissionTime](const BuffLanx& buff) { return buff.endTime <= now; });
  // Picks the newest buff, but only if none is shown, so a new buff doesn't displace the effect on
  // view.
  if (shownSkill_ == -1 && !buffs_.empty()) shownSkill_ = buffs_.back().sourceSkillId;
}

void BuffsPacker::checkBuffDot() {
  // By index, since the damage can kill the unit, which clears the list.
  for (std::size_t i = 0; i < buffs_.size(); ++i) {
    BuffLanx& buff = buffs_[i];
    if (buff.type != BuffLanx::BUFF_POISON_TYPE) continue;
    int age = unit_.manager()->totalMissionTime - buff.startTime;
    // The first damage comes when the age exceeds 2000 ms, the second after 4000 ms. A call
    // applies at most one per buff, so after a long tick the rest follow in later calls.
    if (age <= (buff.timesDone + 1) * POISON_INTERVAL_LANX) continue;
    // Must precede the damage, since `buff` may no longer exist after `bePoisonHurt`.
    ++buff.timesDone;
    unit_.bePoisonHurt(buff.effect);
  }
}

void BuffsPacker::syncBuffLanxs(std::vector<BuffLanx> buffs) {
  buffs_ = std::move(buffs);
  auto isShown = [this](const BuffLanx& buff) { return buff.sourceSkillId == shownSkill_; };
  // Keeps the shown effect if its skill is still in the new list.
  if (std::none_of(buffs_.begin(), buffs_.end(), isShown)) shownSkill_ = buffs_.empty() ? -1 : buffs_[0].sourceSkillId;
}

void BuffsPacker::clear() {
  buffs_.clear();
  shield_ = {};
  shownSkill_ = -1;
}

}  // namespace lane
