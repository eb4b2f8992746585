#include "rules/battle/Advice.h"

#include <algorithm>
#include <array>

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
  constexpr int kFlower = TechConst::TECH_INDEX_ADRENALINE, kSoldiers = TechConst::TECH_INDEX_BABY_FAMILY;
  std::vector<int> lines;
  if (hasWilted(battle)) lines.push_back(kFlower);
  if (needsSoldiers(battle)) lines.push_back(kSoldiers);
  if (Progress::getTechLevel(kFlower) > Progress::getTechLevel(kSoldiers)) std::ranges::reverse(lines);
  // This magic is cheap to research, but only helps those who use magic.
  if (!lines.empty() && battle.powers.isOpen(Powers::Antibiotic) && hasUsedMagic(battle))
    lines.push_back(TechConst::TECH_INDEX_MAGIC_ANTIBIOTIC);
  std::erase_if(lines, [](int line) { return research::priceOf(line) < 0; });
  return lines;
}

const std::string& textAbout(int line) {
  if (line == TechConst::TECH_INDEX_ADRENALINE) return Text::TEXT_LOSE_ADVICE_FLOWER;
  if (line == TechConst::TECH_INDEX_MAGIC_ANTIBIOTIC) return Text::TEXT_LOSE_ADVICE_ANTIBIOTIC;
  return Text::TEXT_LOSE_ADVICE_RESEARCH;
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

struct General {
  const std::string* text;
  bool (*applies)(const Battle&);
};
// Advice that comes even before research. Each row is shown once, and then moves to the end of the general advice.
profile::PerPlayer<std::vector<General>> urgent{
    {{&Text::TEXT_LOSE_ADVICE_EYE, wasTooSlow}, {&Text::TEXT_LOSE_ADVICE_BABY, needsBabyMode}}};
// At first, the most useful advice comes first. What has been shown moves to the end.
profile::PerPlayer<std::vector<General>> general{
    {{&Text::TEXT_LOSE_ADVICE_MAGIC, couldFreeze},
     {&Text::TEXT_LOSE_ADVICE_GOLD, canEarnGold},
     {&Text::TEXT_LOSE_ADVICE_ITEMS, hasItems},
     {&Text::TEXT_LOSE_ADVICE_FOURS, madeFewSpecials},
     {&Text::TEXT_LOSE_ADVICE_PAIRS, [](const Battle&) { return true; }}}};
profile::PerPlayer<const std::string*> lastShown{nullptr};

// Returns null if none applies.
const std::string* nextUrgent(const Battle& battle) {
  auto next = std::ranges::find_if(*urgent, [&](const General& row) { return row.applies(battle); });
  if (next == urgent->end()) return nullptr;
  general->push_back(*next);
  urgent->erase(next);
  return *lastShown = general->back().text;
}

// Returns null if only the advice that was shown last applies.
const std::string* nextGeneral(const Battle& battle) {
  auto next =
      std::ranges::find_if(*general, [&](const General& row) { return row.text != *lastShown && row.applies(battle); });
  *lastShown = next == general->end() ? nullptr : next->text;
  if (*lastShown) std::rotate(next, next + 1, general->end());
  return *lastShown;
}

}  // namespace

Advice adviseAfter(const Battle& battle) {
  if (const std::string* text = nextUrgent(battle)) return {*text};
  const std::vector<int> lines = usefulResearch(battle);
  if (auto line = std::ranges::find_if(lines, research::canResearch); line != lines.end())
    return {textAbout(*line), *line};
  const std::string* text = nextGeneral(battle);
  if (!text) return {};
  return {*text, text == &Text::TEXT_LOSE_ADVICE_GOLD ? lines.front() : -1};
}

}  // namespace battle
