#include "pack/data/References.h"

#include <fmt/format.h>

#include <algorithm>
#include <pugixml.hpp>
#include <set>

#include "engine/resources/AssetTables.h"
#include "pack/ContentError.h"
#include "pack/Scanner.h"
#include "pack/data/SourceTable.h"

namespace pack {
namespace {

using Row = SourceTable::Row;

// Numbered pictures that screens use. `name` is the format of their names, and `count` is how many there must be.
constexpr int kDailyIcons = 12;
const struct {
  const char *atlas, *name;
  int count;
} kSeries[] = {
    {"gemui_vexel/uibattle/UIBattle", "IconStatis_{:02}", 24},
    {"gemui_vexel/uibattle/UIBattle", "IconSoldierSpecial_{:02}", 12},
    {"gemui_vexel/uibattle/UIBattle", "IconDigit_{:02}", 11},
    {"gemui_vexel/formdailytaskaward/FormDailyTaskAward", "icon_head_{:02}", kDailyIcons}};

// Columns that refer to pictures in `art`. If `filter` names another column, only rows with `value` in it are checked.
const struct {
  const char *table, *filter, *value, *column;
  const resources::AssetTable& art;
} kColumns[] = {
    {"goods", "", "", "icon", resources::DataIconShopResource},
    {"achievements", "", "", "icon", resources::DataIconAchievementResource},
    {"ranks", "board", "versus", "icon", resources::DataIconPVPLvResource},
    {"items", "type", "item", "icon", resources::DataIconItemSmallResource},
    {"items", "use", "scene", "icon", resources::DataPVPSceneShowResource},
    {"items", "use", "character", "icon", resources::DataPVPCharacterShowMovieResource},
    {"items", "use", "base", "icon", resources::DataPVPFlowerShowMovieResource},
};

const std::set<std::string> kTextKeys = {
#define TEXT(name) #name,
#include "names.inc"
#undef TEXT
};

}  // namespace

void checkReferences(Package& package) {
  SourceTable(package, package.content / "texts/texts.tsv").forEach([&](const Row& row) {
    if (!kTextKeys.contains(row.cells[0]))
      throw ContentError(row.line, "the game doesn't know " + row.cells[0] + " yet: build it first");
  });
  auto table = [&](const std::string& name) { return package.content / "data" / (name + ".tsv"); };
  SourceTable(package, table("levels")).forEach([&](const Row& row) {
    if (row.isNone("help") || row["help"] == "=") return;
    for (const std::string& type : split(row["help"], ','))
      if (Scanner(type, row.line).readInt() >= int(resources::DataIconHelpResource.keys().size()))
        throw ContentError(row.line, "there is no help page " + type);
  });
  SourceTable(package, table("daily")).forEach([&](const Row& row) {
    if (row.number("icon") >= kDailyIcons) throw ContentError(row.line, "there is no daily icon " + row["icon"]);
  });
  for (auto& column : kColumns)
    SourceTable(package, table(column.table)).forEach([&](const Row& row) {
      if (*column.filter && row[column.filter] != column.value) return;
      auto& keys = column.art.keys();
      // A cell such as "12_118" means a picture with another one drawn over it.
      for (const std::string& part : split(row[column.column], '_')) {
        Scanner scanner(part, row.line);
        const auto key = std::uint32_t(scanner.readInt());
        if (!scanner.isAtEnd() || std::ranges::find(keys, key) == keys.end())
          throw ContentError(row.line, fmt::format("there is no {} {}", column.column, part));
      }
    });
  for (auto& series : kSeries) {
    pugi::xml_document atlas;
    atlas.load_file((package.target / "assets" / (std::string(series.atlas) + ".xml")).c_str());
    for (int number = 0; number < series.count; ++number)
      if (const std::string name = fmt::format(fmt::runtime(series.name), number);
          !atlas.first_child().find_child_by_attribute("name", name.c_str()))
        package.reportError(package.content / "art", 0, fmt::format("{} has no picture {}", series.atlas, name));
  }
}

}  // namespace pack
