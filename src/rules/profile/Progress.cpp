/*
 * Reads and changes what the player has reached: stages, levels, research, unlocked entries, help
 * pages and flags. Nothing is cached here: reads fetch the record from `Player`, and changes pass
 * `Player::change` a function that edits it. Levels, flags and research belong to the current
 * difficulty mode through `modeKey`, while `isReachedInAnyMode` and `isKnown` look at both modes.
 * Stages share their record with named fields such as "limit" and the flags, so code that walks
 * through it must skip keys that aren't numbers. A stage has to be opened before its levels can be
 * opened or get results.
 */
#include "rules/profile/Progress.h"

#include <algorithm>
#include <array>

#include "base/Numbers.h"
#include "engine/texts/Text.h"
#include "rules/profile/Codes.h"
#include "rules/profile/PlayerInitData.h"

namespace profile {

using base::Value;
using texts::Text;

static std::string text(int number) { return std::to_string(number); }

// For records that exist once for each difficulty mode.
static std::array<Value, 2> recordsOfBothModes(int key) {
  auto recordOf = [key](int mode) { return Player::record(Player::modeKey(key, mode)); };
  return {recordOf(Player::PLAYER_DIFFICULTY_MODE_BABY), recordOf(Player::PLAYER_DIFFICULTY_MODE_MUSTACHE)};
}

// --- stages and levels ---

static bool isStage(const std::string& key) { return !key.empty() && key.find_first_not_of("0123456789") == key.npos; }
static Value levels() { return Player::record(Player::modeKey(Player::STORAGE_KEY_TYPE_LEVELINFOS)); }
static void changeLevels(const std::function<void(Value&)>& alter) {
  Player::change(Player::modeKey(Player::STORAGE_KEY_TYPE_LEVELINFOS), alter);
}

Value Progress::levelInfos() { return levels(); }
bool Progress::isStageOpen(int stage) { return levels().has(text(stage)); }

void Progress::openStage(int stage) {
  // Without this check, opening a stage again would replace all its levels with a single one that
  // has no stars.
  if (isStageOpen(stage)) return;
  changeLevels([&](Value& all) { all.set(text(stage), Value::list({Value::list({0, 0})})); });
}

// Overwrites the level without looking at the old result. The callers check that the stage is open
// and keep the better numbers.
static void setLevel(int stage, int level, Progress::Level info) {
  changeLevels([&](Value& all) {
    Value levels = all[text(stage)];
    levels.set(std::size_t(level), Value::list({info.first, info.second}));
    all.set(text(stage), levels);
  });
}

void Progress::openStageLevel(int stage, int level) {
  // A negative level must be stopped here, since `setLevel` converts it to an unsigned index,
  // where -1 would become a huge number.
  if (isStageOpen(stage) && level >= 0 && !isStageLevelOpen(stage, level)) setLevel(stage, level, {0, 0});
}

std::optional<Progress::Level> Progress::getStageLevelInfo(int stage, int level) {
  const Value& entry = levels()[text(stage)].at(std::size_t(level));
  // An empty result means that the level isn't open. An open level that hasn't been won gives {0,
  // 0} instead.
  if (!entry.isList()) return {};
  return Level{std::max(0, toInt(entry.at(0))), std::max(0, toInt(entry.at(1)))};
}

bool Progress::isReachedInAnyMode(int stage, int level) {
  return std::ranges::any_of(recordsOfBothModes(Player::STORAGE_KEY_TYPE_LEVELINFOS), [&](const Value& levels) {
    return levels[text(stage)].at(std::size_t(level)).isList();
  });
}

void Progress::setStageLevel(int stage, int level, int stars, int wins) {
  if (!isStageOpen(stage)) return;
  // Stars and wins are improved separately: a best of {2, 5} and a new result of {3, 1} give {3,
  // 5}. A level that isn't open is added only directly after the last one, so with three levels
  // stored, only level 3 is accepted and no gap arises.
  if (auto best = getStageLevelInfo(stage, level))
    setLevel(stage, level, {std::max(best->first, stars), std::max(best->second, wins)});
  else if (level == int(levels()[text(stage)].items().size()))
    setLevel(stage, level, {stars, wins});
}

const Progress::StageLimit& Progress::limitOf(int stage) {
  static constexpr StageLimit kLimits[kStages] = {{0, 0, 0}, {5, 15, 60}, {15, 30, 60}, {30, 60, 60}, {50, 100, 60}};
  // The range isn't checked, so `stage` must be from 0 to kStages - 1. The table is static because
  // the caller gets a reference into it.
  return kLimits[stage];
}
int Progress::getStageOpenIndex() { return toInt(levels()["limit"].at(1)); }
void Progress::setStageOpenIndex(int index) {
  // This doesn't count as playing: the battles that opened the stage are already recorded, and if the player has paid
  // for it, this function runs in a deal.
  Player::MinorChange change;
  changeLevels([&](Value& all) { all.set("limit", Value::list({0, index})); });
}

int Progress::getLastStageIndex() {
  // Counts up to the first gap: if stages 0, 1 and 3 are open, the result is 1.
  int stage = 0;
  while (isStageOpen(stage + 1) && isStageOpen(stage)) ++stage;
  return stage;
}

int Progress::getTotalBottleStar(const Value& levelInfos) {
  int stars = 0;
  // Takes the record as an argument, so it can also count one that isn't the current profile's.
  // The sum stops at the largest integer instead of overflowing if the stored numbers are damaged.
  for (const auto& [key, levels] : levelInfos.fields())
    if (isStage(key))
      for (const Value& level : levels.items()) stars = base::addSaturating(stars, toInt(level.at(0)));
  return stars;
}

std::pair<int, int> Progress::getNewestStageIndex(const Value& levelInfos) {
  if (!levelInfos) return {0, 0};
  // Returns the number of stages minus one, and the index of the last open level in the highest
  // stage. With nine levels in stage 0 and three in stage 1, that is {1, 2}.
  int stages = 0, highest = -1, newest = 0;
  for (const auto& [key, levels] : levelInfos.fields()) {
    if (!isStage(key)) continue;
    ++stages;
    // Compares the keys as numbers, so the order of the fields doesn't matter and "10" counts as
    // higher than "2".
    if (std::atoi(key.c_str()) <= highest) continue;
    highest = std::atoi(key.c_str());
    // Starts at -1 to turn the count of open levels into the index of the last one.
    newest = -1;
    for (const Value& level : levels.items()) newest += level.isList();
  }
  return {stages - 1, std::max(newest, 0)};
}

// --- patients and challenges ---

std::string Progress::getStageLevelPatientName(int stage, int patient) {
  // A negative sum becomes a huge unsigned index, so the size check below rejects it too and the
  // name is empty.
  std::size_t index = std::size_t(stage * kPatientsPerStage + patient);
  return index < Text::STAGE_PATIENT_NAME_INFOS.size() ? Text::STAGE_PATIENT_NAME_INFOS[index] : "";
}

template <class Test>
static const texts::VsMode* findMode(Test test) {
  // The result points into the table of texts and is null if no mode matches, so callers must test
  // it.
  const auto& modes = Text::VS_MODE_INFO_DETAILS;
  auto found = std::find_if(modes.begin(), modes.end(), test);
  return found == modes.end() ? nullptr : &*found;
}
const texts::VsMode* Progress::getStageLevelVSModeInfos(int stage, int level) {
  // The table packs both numbers into one and counts levels from 1: stage 80, level 4 is 800005.
  return findMode([=](const texts::VsMode& mode) { return mode.stageLevel == stage * 10000 + level + 1; });
}
const texts::VsMode* Progress::getVSModeInfosByVSMode(int number) {
  return findMode([=](const texts::VsMode& mode) { return mode.mode == number; });
}
int Progress::getVsOpenMode(int stage, int level) {
  // The table counts both from 1, the arguments from 0: winning stage 0, level 8 matches an
  // opening stage of 1 and an opening level of 9.
  auto* opened = findMode(
      [=](const texts::VsMode& mode) { return mode.openingStage == stage + 1 && mode.openingLevel == level + 1; });
  return opened ? opened->mode : -1;
}

int Progress::getStageLevelPatientIndex(int stage, int level) {
  // The division drops the remainder, so kLevelsPerPatient successive levels share a patient.
  // Stages outside both ranges take the patient from their mode, or 0 if they have none.
  if (stage >= 0 && stage < kStages) return stage * kPatientsPerStage + level / kLevelsPerPatient;
  if (stage >= 80 && stage <= 89) return 99;
  auto* mode = getStageLevelVSModeInfos(stage, level);
  return mode ? mode->patient : 0;
}

// --- research ---

static Value techs() { return Player::record(Player::modeKey(Player::STORAGE_KEY_TYPE_TECHINFOS)); }
Value Progress::techInfos() { return techs(); }
static int levelIn(const Value& techs, int tech) {
  constexpr int kMaxLevel = 99;  // more levels than any research line has, but few enough that sums can't overflow
  // A missing entry gives -1, which means not researched, because level 0 already earns the first
  // bonus.
  return std::clamp(toInt(techs[text(tech)], -1), -1, kMaxLevel);
}
int Progress::getTechLevel(int tech) { return levelIn(techs(), tech); }
void Progress::setTechLevel(int tech, int level) {
  Player::change(Player::modeKey(Player::STORAGE_KEY_TYPE_TECHINFOS), [&](Value& all) { all.set(text(tech), level); });
}

using Init = PlayerInitData;
using BonusByLevel = int[10];
constexpr BonusByLevel kGemSteps = {5, 10, 15, 20, 25, 30, 35, 40, 45, 50},
                       kMp = {10, 20, 30, 40, 50, 60, 70, 80, 90, 100},
                       kHp = {500, 1250, 2250, 3500, 5250, 7500, 10250, 13500, 17500, 22500};

static int withResearch(int base, const BonusByLevel& bonus, int level) {
  if (!Player::exists()) return 0;
  // Level 0 gives 1000 + 500 = 1500 HP and level 9 gives 1000 + 22500 = 23500. Outside the table,
  // such as at -1, only the base remains.
  return level >= 0 && level < int(std::size(bonus)) ? base + bonus[level] : base;
}
int Progress::maxHpAt(int level) { return withResearch(Init::DEFAULT_PLAYER_INIT_MAX_HP, kHp, level); }
int Progress::maxMpAt(int level) { return withResearch(Init::DEFAULT_PLAYER_INIT_MAX_MP, kMp, level); }
int Progress::maxGemSteps() {
  return withResearch(
      Init::DEFAULT_PLAYER_INIT_MAX_GEM_STEPS, kGemSteps, getTechLevel(TechConst::TECH_INDEX_CELL_STRENGTHEN));
}

Progress::Upgrade Progress::upgradeTech(int tech, int price) {
  // A negative price marks a line that has no further level. It must be tested first, because it
  // would pass the gold check and `addGold(-price)` would then pay the player.
  if (price < 0) return TOP_LEVEL;
  if (Player::gold() < price) return GOLD_LACKING;
  // The batch lives until the return, so it spans both the payment and the new level. The first
  // upgrade goes from -1 to 0.
  platform::Store::BatchWrite batch;
  Player::addGold(-price);
  setTechLevel(tech, getTechLevel(tech) + 1);
  Player::send(Player::EVENT_TECH_UPGRADE, tech);
  return UPGRADED;
}

// --- Fun Book, help pages and lessons ---

bool Progress::isUnlocked(int key, int id) { return Player::record(key).has(text(id)); }
void Progress::unlock(int key, int id) {
  Player::MinorChange change;
  if (!isUnlocked(key, id)) Player::change(key, [&](Value& all) { all.set(text(id), id); });
}

std::vector<int> Progress::getOpenHelpArr() {
  std::vector<int> pages;
  for (const Value& page : Player::record(Player::STORAGE_KEY_TYPE_SCENE_HELP)["0"].items())
    pages.push_back(toInt(page));
  return pages;
}
bool Progress::isHelpOpen(int page) {
  auto pages = getOpenHelpArr();
  return std::ranges::find(pages, page) != pages.end();
}
void Progress::openHelp(int page) {
  // Keeps the list free of duplicates, since the page is appended without another check.
  if (isHelpOpen(page)) return;
  auto pages = getOpenHelpArr();
  pages.push_back(page);
  std::ranges::sort(pages, {}, text);  // sorts them as texts, with 10 before 2
  Player::MinorChange change;
  Player::change(Player::STORAGE_KEY_TYPE_SCENE_HELP, [&](Value& help) {
    help.set("0", Value::list({pages.begin(), pages.end()}));
  });
}

// Flags are fields of the level record, so a flag's name must not consist only of digits, or it
// would be counted as a stage. A missing flag reads as not set.
bool Progress::hasFlag(const std::string& flag) { return toInt(levels()[flag]) == 1; }
void Progress::setFlag(const std::string& flag) {
  Player::MinorChange change;
  if (!hasFlag(flag)) changeLevels([&](Value& all) { all.set(flag, 1); });
}
bool Progress::isKnown(const std::string& flag) {
  // A flag set in either mode is enough here, so a player who changes the mode still counts as
  // knowing it, although `hasFlag` may say no.
  return std::ranges::any_of(recordsOfBothModes(Player::STORAGE_KEY_TYPE_LEVELINFOS), [&](const Value& levels) {
    return toInt(levels[flag]) == 1;
  });
}

}  // namespace profile
