#include "pack/data/LayoutNumbers.h"

#include <algorithm>
#include <map>
#include <optional>

#include "engine/core/GameKey.h"
#include "pack/Mistake.h"
#include "pack/Scanner.h"
#include "pack/data/Sheets.h"

namespace pack {
namespace {

struct Place {
  double x = 0, y = 0, width = 0, height = 0, size = 0;
};

// Where a picture or field of a drawing stands: in the first state that shows it.
class Places {
 public:
  explicit Places(const Package& package) : folder_(package.target / "assets/places") {}

  Place find(const SourceTable::Row& row, const std::string& name) {
    const std::string& drawing = row["drawing"];
    auto [lines, isNew] = drawings_.try_emplace(drawing);
    if (isNew)
      for (const std::string& line : split(readText(folder_ / (drawing + ".txt")), '\n'))
        lines->second.push_back(split(line, '\t'));
    for (const Cells& cells : lines->second) {
      if (cells.size() < 8 || (cells[1] != name && !cells[1].ends_with("/" + name))) continue;
      auto number = [&](std::size_t cell) { return Scanner(cells[cell], row.line).real(); };
      return {number(2), number(3), number(4), number(5), cells.size() > 9 ? number(9) : 0};
    }
    throw Mistake(row.line, "there is no " + name + " in the drawing " + drawing);
  }

 private:
  const fs::path folder_;
  std::map<std::string, std::vector<Cells>> drawings_;
};

// A name in the drawing, or a point of the stage as "810,330".
Place origin(const SourceTable::Row& row, Places& places) {
  if (row.none("from")) return {};
  if (row["from"].find(',') == std::string::npos) return places.find(row, row["from"]);
  Scanner point(row["from"], row.line);
  Place place{point.real()};
  point.expect(",");
  place.y = point.real();
  return place;
}

}  // namespace

void writeLayoutNumbers(Package& package) {
  const SourceTable table(package, package.content / "art/layout.tsv");
  Places places(package);
  std::vector<Cells> rows;
  table.each([&](const SourceTable::Row& row) {
    auto put = [&](const char* end, double value) {
      rows.push_back({row["number"] + end, std::to_string(int(value))});
    };
    Place place = places.find(row, row["of"]);
    const Place from = origin(row, places);
    const std::string& value = row["value"];
    if (value == "centre") place.x += place.width / 2, place.y += place.height / 2;
    if (value == "width")
      put("", place.width);
    else if (value == "size")
      put("", place.size);
    else if (value != "place" && value != "centre" && value != "x" && value != "y")
      throw Mistake(row.line, "unknown value \"" + value + "\"");
    else {
      if (value != "y") put("_X", place.x - from.x);
      if (value != "x") put("_Y", place.y - from.y);
    }
  });

  for (const char* name : {
#define NUMBER(name, value) #name,
#include "engine/texts/LayoutNumbers.inc"
#undef NUMBER
       })
    if (std::none_of(rows.begin(), rows.end(), [&](const Cells& cells) { return cells[0] == name; }))
      package.fault(table.file, 0, std::string("the game asks for ") + name + ", which no row gives");
  for (int language = 0; language < kLanguageCount; ++language)
    package.write(languageFolder(language) + "/xml/excelfile/layoutArg.xml", sheetOf(rows, core::GameKey));
}

}  // namespace pack
