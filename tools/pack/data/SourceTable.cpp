/*
 * Turns a text file of tab-separated cells into rows and gives checked access to them. The
 * constructor reports a bad row to the package and goes on, so one mistake doesn't hide the next.
 * The cell readers throw a `ContentError` instead, which `forEach` turns into a report for that
 * row. Each row points back to its table for the headings, so the table must outlive its rows and
 * stay in place.
 */
#include "pack/data/SourceTable.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/texts/Languages.h"
#include "pack/ContentError.h"
#include "platform/data/Text.h"

namespace pack {

const std::string& SourceTable::Row::operator[](std::string_view column) const {
  auto& headings = table->headings_;
  const auto heading = std::find(headings.begin(), headings.end(), column);
  if (heading == headings.end()) throw ContentError(1, "there is no column \"" + std::string(column) + "\"");
  // The index fits because the constructor drops rows with too few cells. With `lists` it doesn't
  // check this, so such rows are better read through `cells`.
  return cells[std::size_t(heading - headings.begin())];
}

int SourceTable::Row::number(std::string_view column, int least, int most) const {
  const std::string& cell = (*this)[column];
  Scanner scanner(cell, line);
  // Reads below 0 on purpose, so that `checkLimits` judges the value and can name the column and
  // the cell. Callers use this with a `least` of -1.
  const int value = scanner.readInt(-kNoLimit);
  scanner.expectEnd();
  checkLimits(line, fmt::format("{} \"{}\"", column, cell), value, least, most);
  return value;
}

const std::string& SourceTable::Row::numberText(std::string_view column, bool fractions) const {
  const std::string& cell = (*this)[column];
  if (!fractions) {
    // Called only for its checks. The text is returned exactly as written.
    number(column);
    return cell;
  }
  Scanner scanner(cell, line);
  scanner.readInt();
  if (scanner.accept(".")) scanner.readInt();
  scanner.expectEnd();
  return cell;
}

SourceTable::SourceTable(Package& package, const fs::path& file, bool lists) : file(file), package_(package) {
  const std::string text = platform::editedText(readText(file));
  if (text.empty()) package.reportError(file, 0, "this table is missing or empty");
  int line = 0;
  for (const std::string& row : split(text, '\n')) {
    // Counts empty lines too, so that reports name the line as an editor shows it.
    ++line;
    if (row.empty()) continue;
    std::vector<std::string> cells = split(row, '\t');
    if (headings_.empty()) {
      headings_ = std::move(cells);
    } else if (std::find(cells.begin(), cells.end(), "") != cells.end()) {
      // In tables of texts, "-" can't mark an empty cell, because players would see it.
      const bool isText = lists || std::ranges::count(headings_, texts::kLanguages[0]);
      package.reportError(file, line, isText ? "an empty cell" : "an empty cell; write \"-\" for none");
    } else if (!lists && cells.size() != headings_.size()) {
      package.reportError(
          file, line,
          "the row has " + std::to_string(cells.size()) + " cells, but there are " + std::to_string(headings_.size()) +
              " headings");
    } else if (headings_[0] == "id" && find(cells[0])) {
      package.reportError(file, line, cells[0] + " has two rows");
    } else {
      // Of two rows with the same ID, the first is kept.
      rows.push_back({this, line, std::move(cells)});
    }
  }
}

// An empty `second` matches whatever the second cell is. If several rows match, the first one
// wins.
const SourceTable::Row* SourceTable::find(std::string_view first, std::string_view second) const {
  for (const Row& row : rows)
    if (row.cells[0] == first && (second.empty() || row.cells[1] == second)) return &row;
  return nullptr;
}

void SourceTable::forEach(const std::function<void(const Row&)>& work) const {
  for (const Row& row : rows) runAndReport(package_, file, [&] { work(row); }, row.line);
}

}  // namespace pack
