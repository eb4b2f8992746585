#pragma once
// Loads the game's spreadsheets into the tables of the other `…DataManager` classes.
#include <functional>
#include <span>
#include <string_view>

#include "base/Join.h"
#include "rules/tables/Binder.h"

namespace tables {

struct GameTable {
  std::string_view file;
  ColumnNames (*columns)();  // the columns that the packer must write
  void (*read)(const Rows&);
};

struct ExcelFileDataManager {
  static std::span<const GameTable> tables();

  // Loads the tables that come with the game, in the current language. Each one is a part of `join`. If a file
  // can't be read, its table doesn't change.
  static void load(base::Join& join);

  // Each of these two tables comes in a pack. If the server has a newer pack, it is installed before the table is read.
  // The old table is cleared immediately, so it is empty until then.
  static void loadExcelPromotionData(std::function<void()> done = {});
  static void loadExcelSignInAwardsData(std::function<void()> done = {});
};

}  // namespace tables
