#pragma once
// Loads the game's spreadsheets into the tables of the other `…DataManager` classes.
#include <functional>

#include "base/Join.h"

namespace tables {

struct ExcelFileDataManager {
  // Loads the eight tables that come with the game, in the current language. Each one is a part of `join`. If a file
  // can't be read, its table doesn't change.
  static void load(base::Join& join);

  // Each of these two tables comes in a pack. If the server has a newer pack, it is installed before the table is read.
  // The old table is cleared immediately, so it is empty until then.
  static void loadExcelPromotionData(std::function<void()> done = {});
  static void loadExcelSignInAwardsData(std::function<void()> done = {});
};

}  // namespace tables
