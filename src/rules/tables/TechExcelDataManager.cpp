/*
 * Reads the texts for research into a map by `type`, which is emptied first so that no old entry
 * survives.
 */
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
  // The minimum is one less than the number of columns, so a row may lack the last one, `logType`.
  for (TechExcelData& tech : readRows(rows, kColumns, 3, "research")) TECH_EXCEL_DATA_DICT[tech.type] = std::move(tech);
}

}  // namespace tables
