#include "pack/data/LayoutNumbers.h"

#include <algorithm>
#include <map>
#include <optional>

#include "engine/core/GameKey.h"
#include "engine/core/StringUtil.h"
#include "pack/ContentError.h"
#include "pack/Scanner.h"
#include "pack/data/Sheets.h"

namespace pack {
namespace {

struct PartPosition {
  double x = 0, y = 0, width = 0, height = 0, size = 0;
};

// The positions of pictures and text fields in the drawings. If a part appears in several states, its position in the
// first one counts.
class PartPositions {
 public:
  explicit PartPositions(const Package& package) : folder_(package.target / "assets/places") {}

  PartPosition find(const SourceTable::Row& row, const std::string& name) {
    for (const Cells& cells : linesOf(row["drawing"])) {
      if (cells[1] != name && !cells[1].ends_with("/" + name)) continue;
      auto number = [&](std::size_t cell) { return Scanner(cells[cell], row.line).readDouble(-kNoLimit); };
      return {number(2), number(3), number(4), number(5), cells.size() > 9 ? number(9) : 0};
    }
    throw ContentError(row.line, "the drawing " + row["drawing"] + " has no part " + name);
  }

  // Adds a line to the positions of a drawing. It says which of them is replaced by which number in layoutArg.xml.
  void add(const SourceTable::Row& row, const Cells& cells) { drawings_[row["drawing"]].push_back(cells); }
  void write(Package& package) const {
    for (const auto& [drawing, lines] : drawings_) {
      if (lines.empty()) continue;
      std::string text;
      for (const Cells& cells : lines) text += core::StringUtil::arrayToString(cells, "\t") + '\n';
      package.write("assets/places/" + drawing + ".txt", text);
    }
  }

 private:
  std::vector<Cells>& linesOf(const std::string& drawing) {
    constexpr std::size_t kAddedCells = 5;  // lines with only 5 cells are from an earlier run of this step; drop them
    auto [lines, isNew] = drawings_.try_emplace(drawing);
    if (isNew)
      for (const std::string& line : split(readText(folder_ / (drawing + ".txt")), '\n'))
        if (Cells cells = split(line, '\t'); cells.size() > kAddedCells) lines->second.push_back(cells);
    return lines->second;
  }

  const fs::path folder_;
  std::map<std::string, std::vector<Cells>> drawings_;
};

// Reads the column "from": the name of a part of the drawing, or a point of the stage such as "810,330".
PartPosition origin(const SourceTable::Row& row, PartPositions& positions) {
  if (row.isNone("from")) return {};
  if (row["from"].find(',') == std::string::npos) return positions.find(row, row["from"]);
  Scanner point(row["from"], row.line);
  PartPosition position{point.readDouble(-kNoLimit)};
  point.expect(",");
  position.y = point.readDouble(-kNoLimit);
  return position;
}

}  // namespace

void writeLayoutNumbers(Package& package) {
  const SourceTable table(package, package.content / "art/layout.tsv");
  PartPositions positions(package);
  std::vector<Cells> rows;
  table.forEach([&](const SourceTable::Row& row) {
    auto addNumber = [&](const char* suffix, const char* kind, double value) {
      const Cells number{row["number"] + suffix, std::to_string(int(value))};
      auto known = std::ranges::find(rows, number[0], [](const Cells& cells) { return cells[0]; });
      if (known == rows.end())
        rows.push_back(number);
      else if (*known != number)
        throw ContentError(row.line, number[0] + " is " + number[1] + " here, but " + (*known)[1] + " further above");
      positions.add(row, {number[0], row["of"], row["from"], kind, number[1]});
    };
    PartPosition position = positions.find(row, row["of"]);
    const PartPosition from = origin(row, positions);
    const std::string& value = row["value"];
    if (value == "centre") {
      position.x += position.width / 2;
      position.y += position.height / 2;
    }
    if (value == "width")
      addNumber("", "width", position.width);
    else if (value == "size")
      addNumber("", "size", position.size);
    else if (value != "place" && value != "centre" && value != "x" && value != "y")
      throw ContentError(row.line, "unknown value \"" + value + "\"");
    else {
      if (value != "y") addNumber("_X", "x", position.x - from.x);
      if (value != "x") addNumber("_Y", "y", position.y - from.y);
    }
  });

  positions.write(package);
  for (int language = 0; language < kLanguageCount; ++language)
    package.write(languageFolder(language) + "/xml/excelfile/layoutArg.xml", sheetOf(rows, core::GameKey));
}

}  // namespace pack
