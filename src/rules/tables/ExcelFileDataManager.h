#pragma once
// Loads the spreadsheets into their tables. What cannot be read leaves its table as it was.
#include <functional>

#include "base/Join.h"

namespace tables {

struct ExcelFileDataManager {
  // The eight tables of the present language, as parts of a start or of a change of language.
  static void load(base::Join& join);

  // These two come in packs, which are first brought up to date. Until their rows are there the tables are
  // empty.
  static void loadExcelPromotionData(std::function<void()> done = {});
  static void loadExcelSignInAwardsData(std::function<void()> done = {});
};

}  // namespace tables
