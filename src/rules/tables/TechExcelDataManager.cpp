#include "rules/tables/TechExcelDataManager.h"

namespace tables {
namespace {

constexpr Column<TechExcelData> kColumns[] = {
    {"type", &TechExcelData::type},
    {"name", &TechExcelData::name},
    {"description", &TechExcelData::description},
    {"logType", &TechExcelData::logType},
};

}  // namespace

ColumnNames TechExcelDataManager::columns() { return namesOf(kColumns); }

void TechExcelDataManager::readTechData(const Rows& rows) {
  recycle();
  for (TechExcelData& tech : readRows(rows, kColumns, 3, "research")) TECH_EXCEL_DATA_DICT[tech.type] = std::move(tech);
}

const TechExcelData* TechExcelDataManager::getTechExcelData(int type) {
  auto tech = TECH_EXCEL_DATA_DICT.find(type);
  return tech == TECH_EXCEL_DATA_DICT.end() ? nullptr : &tech->second;
}

}  // namespace tables
