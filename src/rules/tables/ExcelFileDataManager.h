#pragma once
// Loads the game's spreadsheets into their tables. If a file can't be read, its table doesn't change.
#include <functional>

#include "base/Join.h"

namespace tables {

struct ExcelFileDataManager {
  // Loads the eight tables that come with the game, in the current language. Each one is a part of `join`.
  static void load(base::Join& join);

  // These two tables come in packs, which are first updated from the server. The tables are empty until they are
  // loaded.
  static void loadExcelPromotionData(std::function<void()> done = {});
  static void loadExcelSignInAwardsData(std::function<void()> done = {});
};

}  // namespace tables
