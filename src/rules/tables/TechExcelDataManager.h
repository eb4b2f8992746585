#pragma once
// The table with the names and descriptions of the player's research.
#include <map>

#include "rules/tables/Binder.h"

namespace tables {

struct TechExcelData {
  int type = -1;
  std::string name, description;
  int logType = 0;  // number in the usage log
};

class TechExcelDataManager {
 public:
  static const TechExcelData* getTechExcelData(int type) { return entryOf(TECH_EXCEL_DATA_DICT, type); }
  static ColumnNames columns();
  static void readTechData(const Rows& rows);  // replaces the old table
  static void recycle() { TECH_EXCEL_DATA_DICT.clear(); }

 private:
  inline static std::map<int, TechExcelData> TECH_EXCEL_DATA_DICT;
};

}  // namespace tables
