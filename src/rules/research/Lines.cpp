#include "rules/research/Lines.h"

#include <algorithm>
#include <string>
#include <utility>

#include "engine/config/ConfigDynamic.h"
#include "rules/profile/Player.h"
#include "rules/profile/Progress.h"
#include "rules/tables/DataTechLine.h"

namespace research {

using profile::Progress;

const std::vector<int>& linesOf(Kind kind) {
  static const std::vector<int> soldiers{0, 1, 2, 3, 4, 5, 6, 7, 9, 10},
      magic{10000, 10001, 10002, 10003, 10004, 10005, 10006, 10008};
  return kind == Kind::Soldiers ? soldiers : magic;
}

Kind kindOf(int line) { return std::ranges::count(linesOf(Kind::Magic), line) ? Kind::Magic : Kind::Soldiers; }

int priceOf(int line) {
  auto data = tables::DataTechLine::instance().loaded(line);
  return data ? data->priceAfter(Progress::getTechLevel(line)) : -1;
}

bool canResearch(int line) {
  const int price = priceOf(line);
  return price >= 0 && price <= profile::Player::gold();
}

// --- lessons ---

namespace {

struct Lesson {
  int level;  // of the first stage
  Kind kind;
  int upgradesBefore;  // how many upgrades the earlier lessons have made the player buy
};
constexpr Lesson kLessons[] = {
    {.level = 0, .kind = Kind::Soldiers, .upgradesBefore = 0},
    {.level = 3, .kind = Kind::Magic, .upgradesBefore = 1},
    {.level = 8, .kind = Kind::Magic, .upgradesBefore = 2},
};

std::string dueKey(int level) { return "researchOwed" + std::to_string(level); }
std::string doneKey(int level) { return "research" + std::to_string(level); }

int countUpgrades(Kind kind) {
  int count = 0;
  for (int line : linesOf(kind)) count += Progress::countUpgrades(line);
  return count;
}

// Whether the player has bought more than the earlier lessons showed, and something of this lesson's kind. Such players
// know how to buy research, and may be saving their gold for something.
bool isNeedless(const Lesson& lesson) {
  return countUpgrades(lesson.kind) > 0 &&
         countUpgrades(Kind::Soldiers) + countUpgrades(Kind::Magic) > lesson.upgradesBefore;
}

// A lesson is only due in the difficulty mode in which the player has won the gold for it.
bool isDue(const Lesson& lesson) {
  return config::ConfigDynamic::IS_NEWER_GUIDE_OPEN && Progress::hasFlag(dueKey(lesson.level)) &&
         !Progress::isKnown(doneKey(lesson.level)) && !isNeedless(lesson);
}

}  // namespace

void scheduleLesson(int stage, int level) {
  auto info = Progress::getStageLevelInfo(stage, level);
  bool isFirst = !info || info->second <= 1;
  bool hasLesson = stage == 0 && std::ranges::count(kLessons, level, &Lesson::level) > 0;
  if (isFirst && hasLesson) Progress::setFlag(dueKey(level));
}

bool isLessonDue() { return std::ranges::any_of(kLessons, isDue); }

int lineToTeach() {
  for (const Lesson& lesson : kLessons) {
    if (!isDue(lesson)) continue;
    const std::vector<int>& lines = linesOf(lesson.kind);
    if (auto line = std::ranges::find_if(lines, canResearch); line != lines.end()) return *line;
  }
  return -1;
}

// The first lesson also ends if the player was advised to research a line of the other kind instead.
void endLesson(Kind kind) {
  bool isFirst = true;
  for (const Lesson& lesson : kLessons)
    if (isDue(lesson) && (std::exchange(isFirst, false) || lesson.kind == kind))
      Progress::setFlag(doneKey(lesson.level));
}

}  // namespace research
