/*
 * Lists the research lines on offer, prices their next level from the loaded data and the player's
 * present level, and picks the lesson that follows a victory.
 */
#include "rules/research/Lines.h"

#include <algorithm>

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

// Any line that isn't in the magic list counts as one for soldiers, even an unknown one.
Kind kindOf(int line) { return std::ranges::count(linesOf(Kind::Magic), line) ? Kind::Magic : Kind::Soldiers; }

int priceOf(int line) {
  auto data = tables::DataTechLine::instance().loaded(line);
  return data ? data->priceAfter(Progress::getTechLevel(line)) : -1;
}

bool canResearch(int line) {
  // Without the first check, a price of -1 would pass as affordable.
  const int price = priceOf(line);
  return price >= 0 && price <= profile::Player::gold();
}

std::optional<Kind> lessonAfter(int stage, int level) {
  const auto info = Progress::getStageLevelInfo(stage, level);
  const bool isFirstWin = !info || info->second <= 1;
  if (!config::ConfigDynamic::IS_NEWER_GUIDE_OPEN || stage > 0 || !isFirstWin) return {};
  if (level == 0) return Kind::Soldiers;
  return level == 3 || level == 8 ? std::optional(Kind::Magic) : std::nullopt;
}

}  // namespace research
