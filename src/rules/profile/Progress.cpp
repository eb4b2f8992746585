// Stages and levels of the campaign, and which patient and challenge belongs to them.
#include <algorithm>

#include "engine/texts/Text.h"
#include "rules/profile/Player.h"

namespace profile {

using base::Value;
using texts::Text;

static bool isStage(const std::string& key) { return !key.empty() && key.find_first_not_of("0123456789") == key.npos; }

Value Player::levelInfos() { return record(modeKey(STORAGE_KEY_TYPE_LEVELINFOS)); }
bool Player::isStageOpen(int stage) { return levelInfos().has(text(stage)); }

void Player::openStage(int stage, bool toSave) {
  if (!exists() || isStageOpen(stage)) return;
  levelInfos().set(text(stage), Value::list({Value::list({0, 0})}));
  if (toSave) save(modeKey(STORAGE_KEY_TYPE_LEVELINFOS));
}

void Player::openStageLevel(int stage, int level, bool toSave) {
  if (!isStageOpen(stage)) return;
  Value levels = levelInfos()[text(stage)];
  if (level >= 0 && !levels.at(level)) levels.set(std::size_t(level), Value::list({0, 0}));
  if (toSave) save(modeKey(STORAGE_KEY_TYPE_LEVELINFOS));
}

std::optional<Player::Level> Player::getStageLevelInfo(int stage, int level) {
  Value entry = level < 0 ? Value() : levelInfos()[text(stage)].at(level);
  if (!entry.isList()) return {};
  return Level{entry.at(0).integer(), entry.at(1).integer()};
}

void Player::setStageLevel(int stage, int level, int stars, int wins, bool toSave) {
  if (!isStageOpen(stage)) return;
  Value levels = levelInfos()[text(stage)];
  if (auto best = getStageLevelInfo(stage, level))
    levels.set(std::size_t(level), Value::list({std::max(best->first, stars), std::max(best->second, wins)}));
  else if (level == int(levels.size()))
    levels.push(Value::list({stars, wins}));
  if (toSave) save(modeKey(STORAGE_KEY_TYPE_LEVELINFOS));
}

int Player::getStageOpenIndex() { return int(levelInfos()["limit"].at(1).integer()); }
void Player::setStageOpenIndex(int index, bool toSave) {
  if (!exists()) return;
  levelInfos().set("limit", Value::list({0, index}));
  if (toSave) save(modeKey(STORAGE_KEY_TYPE_LEVELINFOS));
}

bool Player::isStageGuided(const char* hint) { return levelInfos()[hint].integer() == 1; }
void Player::setStageGuided(const char* hint, bool toSave) {
  if (!exists()) return;
  levelInfos().set(hint, 1);
  if (toSave) save(modeKey(STORAGE_KEY_TYPE_LEVELINFOS));
}

int Player::getLastStageIndex() {
  int stage = 0;
  while (isStageOpen(stage + 1) && isStageOpen(stage)) ++stage;
  return stage;
}

int Player::getTotalBottleStar(const Value& levelInfos) {
  int stars = 0;
  for (const auto& [key, levels] : levelInfos.fields())
    if (isStage(key))
      for (const Value& level : levels.items()) stars += int(level.at(0).integer());
  return stars;
}

std::pair<int, int> Player::getNewestStageIndex(const Value& levelInfos) {
  if (!levelInfos) return {0, 0};
  int stages = 0, highest = -1, newest = 0;
  for (const auto& [key, levels] : levelInfos.fields()) {
    if (!isStage(key)) continue;
    ++stages;
    if (std::atoi(key.c_str()) <= highest) continue;
    highest = std::atoi(key.c_str());
    newest = -1;
    for (const Value& level : levels.items()) newest += level.isList();
  }
  return {stages - 1, std::max(newest, 0)};
}

std::string Player::getStageLevelPatientName(int stage, int patient) {
  std::size_t index = std::size_t(stage * 3 + patient);
  return index < Text::STAGE_PATIENT_NAME_INFOS.size() ? Text::STAGE_PATIENT_NAME_INFOS[index] : "";
}

template <class Test>
static const texts::VsMode* findMode(Test test) {
  const auto& modes = Text::VS_MODE_INFO_DETAILS;
  auto found = std::find_if(modes.begin(), modes.end(), test);
  return found == modes.end() ? nullptr : &*found;
}
const texts::VsMode* Player::getStageLevelVSModeInfos(int stage, int level) {
  return findMode([=](const texts::VsMode& mode) { return mode.stageLevel == stage * 10000 + level + 1; });
}
const texts::VsMode* Player::getVSModeInfosByVSMode(int number) {
  return findMode([=](const texts::VsMode& mode) { return mode.mode == number; });
}
int Player::getVsOpenMode(int stage, int level) {
  auto* opened = findMode(
      [=](const texts::VsMode& mode) { return mode.openingStage == stage + 1 && mode.openingLevel == level + 1; });
  return opened ? opened->mode : -1;
}

int Player::getStageLevelPatientIndex(int stage, int level) {
  if (stage >= 0 && stage <= 4) return stage * 3 + level / 5;
  if (stage >= 80 && stage <= 89) return 99;
  auto* mode = getStageLevelVSModeInfos(stage, level);
  return mode ? mode->patient : 0;
}

int Player::getStorageVSChallengeRankKey(int mode, bool secondSeries) {
  if (mode >= 0 && mode <= 7)
    return mode + (secondSeries ? STORAGE_KEY_VS_CHALLENG_RANK_NEW : STORAGE_KEY_VS_CHALLENG_RANK);
  return mode == STORAGE_KEY_PVP_RANK_TOTAL_SCORE || mode == STORAGE_KEY_PVP_RANK_WEEKLY_SCORE ? mode : -1;
}

}  // namespace profile
