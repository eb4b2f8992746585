#include "rules/battle/Advice.h"

#include <algorithm>
#include <array>
#include <set>

#include "engine/texts/Text.h"
#include "rules/profile/Items.h"
#include "rules/profile/Player.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Session.h"
#include "rules/research/Lines.h"

namespace battle {

using profile::Player, profile::Progress, profile::TechConst;
using texts::Text;

// Without moves, the flower only wilts later, or the time runs out. So missing moves are the cause, whatever came last.
Cause causeOfDefeat(const Battle& battle) {
  if (!battle.board->steps.canMove()) return Cause::NoMoves;
  return battle.lane->baseOf(arena::Side::Right)->hp() <= 0 ? Cause::FlowerWilted : Cause::TimeUp;
}

namespace {

constexpr int kFlower = TechConst::TECH_INDEX_ADRENALINE, kSoldiers = TechConst::TECH_INDEX_BABY_FAMILY,
              kAntibiotic = TechConst::TECH_INDEX_MAGIC_ANTIBIOTIC;

bool hasWilted(const Battle& battle) { return causeOfDefeat(battle) == Cause::FlowerWilted; }

// Whether stronger soldiers would have helped. If the flower hasn't wilted, they only have to destroy the portal.
bool needsSoldiers(const Battle& battle) {
  return !battle.scene().noTroops && (hasWilted(battle) || battle.isEnemyBaseGoal());
}

bool hasUsedMagic(const Battle& battle) {
  return std::ranges::any_of(std::array{Powers::Freezer, Powers::Catalyzer, Powers::Antibiotic}, [&](auto magic) {
    return battle.powers.isUsed(magic);
  });
}

// Returns the lines of research that would have helped, the most useful one first, without those at their top level.
std::vector<int> usefulResearch(const Battle& battle) {
  std::vector<int> lines;
  if (hasWilted(battle)) lines.push_back(kFlower);
  if (needsSoldiers(battle)) lines.push_back(kSoldiers);
  if (Progress::getTechLevel(kFlower) > Progress::getTechLevel(kSoldiers)) std::ranges::reverse(lines);
  // This magic is cheap to research, but only helps those who use magic.
  if (!lines.empty() && battle.powers.isOpen(Powers::Antibiotic) && hasUsedMagic(battle)) lines.push_back(kAntibiotic);
  std::erase_if(lines, [](int line) { return research::priceOf(line) < 0; });
  return lines;
}

// Whether this line is the most useful one that the player can pay for.
template <int line>
bool isBestResearch(const Battle& battle) {
  const std::vector<int> lines = usefulResearch(battle);
  const auto best = std::ranges::find_if(lines, research::canResearch);
  return best != lines.end() && *best == line;
}

// Whether the player could have used the freezer when the battle ended.
bool couldFreeze(const Battle& battle) {
  const Powers& powers = battle.powers;
  return hasWilted(battle) && powers.isOpen(Powers::Freezer) && powers.coolDownLeft(Powers::Freezer) == 0 &&
         battle.lane->mana.mp() >= powers.cost(Powers::Freezer);
}

// Whether the player lacks gold for useful research, and can earn some in another level. Only the first three wins of a
// level bring much.
bool canEarnGold(const Battle& battle) {
  constexpr int kPaidWins = 3;
  if (usefulResearch(battle).empty()) return false;
  for (int stage = 0; stage < Progress::kPlayableStages; ++stage)
    for (int level = 0; level < Progress::kLevelsPerStage; ++level) {
      auto info = Progress::getStageLevelInfo(stage, level);
      bool isThis = stage == battle.options.stage && level == battle.options.level;
      if (info && info->second > 0 && info->second < kPaidWins && !isThis) return true;
    }
  return false;
}

// Whether the player has an item that works in this level.
bool hasItems(const Battle& battle) {
  auto has = [&](auto power) { return profile::Items::getItemCount(battle.powers.itemOf(power)) > 0; };
  return has(Powers::CellGenerator) || has(Powers::KnockHammer) || (has(Powers::SuperTime) && !battle.scene().noTroops);
}

// Whether more matches of four would have brought stronger soldiers.
bool madeFewSpecials(const Battle& battle) {
  int special = 0;
  for (auto [cell, count] : battle.statistics.created) special += count;
  return needsSoldiers(battle) && special * 4 <= battle.board->totalTurnCount();
}

// Whether the player lost because each move took more than 8 s: about 1 s in which gems fell, and the rest for
// thinking.
bool wasTooSlow(const Battle& battle) {
  constexpr int kSlowMs = 7000;
  const StatisticsManager& counted = battle.statistics;
  return causeOfDefeat(battle) != Cause::NoMoves && counted.thinkingTime > kSlowMs * std::max(counted.turns, 1);
}

// While an account is logged in, the title screen offers the choice only for that account, and not for guests.
bool needsBabyMode(const Battle& battle) {
  const bool canChoose = Player::canChooseDifficulty() && !(Player::isGuest() && Player::onlineUserData);
  return wasTooSlow(battle) && canChoose && Player::curDifficultyMode() == Player::PLAYER_DIFFICULTY_MODE_MUSTACHE;
}

struct Row {
  const std::string& text;
  bool (*applies)(const Battle&);
  bool repeats = false;  // comes after each defeat to which it applies
};
const Row kAdvice[] = {
    {Text::TEXT_LOSE_ADVICE_EYE, wasTooSlow},
    {Text::TEXT_LOSE_ADVICE_FLOWER, isBestResearch<kFlower>, true},
    {Text::TEXT_LOSE_ADVICE_RESEARCH, isBestResearch<kSoldiers>, true},
    {Text::TEXT_LOSE_ADVICE_ANTIBIOTIC, isBestResearch<kAntibiotic>, true},
    {Text::TEXT_LOSE_ADVICE_BABY, needsBabyMode},
    {Text::TEXT_LOSE_ADVICE_MAGIC, couldFreeze},
    {Text::TEXT_LOSE_ADVICE_GOLD, canEarnGold},
    {Text::TEXT_LOSE_ADVICE_ITEMS, hasItems},
    {Text::TEXT_LOSE_ADVICE_FOURS, madeFewSpecials},
    {Text::TEXT_LOSE_ADVICE_PAIRS, [](const Battle&) { return true; }},
};
profile::PerPlayer<std::set<const Row*>> shown{{}};

}  // namespace

const std::string& adviseAfter(const Battle& battle) {
  auto isNew = [&](const Row& row) { return !shown->contains(&row) && row.applies(battle); };
  const Row* next = std::ranges::find_if(kAdvice, isNew);
  if (next == std::end(kAdvice)) {
    shown->clear();
    next = std::ranges::find_if(kAdvice, isNew);
  }
  if (!next->repeats) shown->insert(next);
  return next->text;
}

}  // namespace battle
