/*
 * Turns the text of a cell or attribute into the type of the member it is read into, through
 * overloads picked by that type.
 */
#include "rules/tables/Binder.h"

#include <cmath>

#include "base/Log.h"
#include "engine/core/TimeUtil.h"

namespace tables {

void assign(int& field, const std::string& text) { field = platform::wholeNumber(text); }

void assign(double& field, const std::string& text) {
  double number = platform::realNumber(text);
  // Infinity and NaN become 0 too.
  field = std::isfinite(number) ? number : 0;
}

void assign(bool& field, const std::string& text) { field = text == "true"; }
void assign(std::string& field, const std::string& text) { field = text; }

void assign(std::vector<ItemPair>& field, const std::string& text) {
  field.clear();
  std::size_t start = 0;
  auto next = [&] {
    std::size_t comma = std::min(text.find(',', start), text.size());
    int number = platform::wholeNumber(std::string_view(text).substr(start, comma - start));
    // After the last number, this is the size plus 1, which ends the loop. "5,2,7" has 5
    // characters: after {5, 2}, reading 7 sets it to 6, so 7 is dropped.
    start = comma + 1;
    return number;
  };
  while (start < text.size()) {
    int id = next();
    if (start >= text.size()) return;
    field.push_back({id, next()});
  }
}

void assign(std::int64_t& field, const std::string& text) { field = core::TimeUtil::getDateFromString(text) / 1000; }

void logShortRow(const char* table, const Row& row) {
  base::log("{}: the row \"{}\" has only {} cells", table, row.empty() ? "" : row[0], row.size());
}

}  // namespace tables
