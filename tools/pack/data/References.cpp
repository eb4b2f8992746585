#include "pack/data/References.h"

#include <fmt/format.h>

#include <pugixml.hpp>

#include "engine/resources/AssetTables.h"
#include "engine/texts/Text.h"
#include "pack/ContentError.h"
#include "pack/data/SourceTable.h"
#include "rules/profile/Networks.h"

namespace pack {
namespace {

using Row = SourceTable::Row;

// Numbered pictures that screens use. `name` is the format of their names, and `count` is how many there must be.
constexpr int kDailyIcons = 12, kOfferIcons = 11;
const struct {
  const char *atlas, *name;
  int count;
} kSeries[] = {
    {"assets/gemui_vexel/uibattle/UIBattle", "IconStatis_{:02}", 24},
    {"assets/gemui_vexel/uibattle/UIBattle", "IconSoldierSpecial_{:02}", 12},
    {"assets/gemui_vexel/uibattle/UIBattle", "IconDigit_{:02}", 11},
    {"assets/gemui_vexel/formdailytaskaward/FormDailyTaskAward", "icon_head_{:02}", kDailyIcons},
    {"shop_promotion/promotion_en_desktop/FormPromotion", "iconPromotion_{}", kOfferIcons}};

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

// The numbers of the first network's icons: small, big, for sharing, framed, and the frame of players' photos.
constexpr int kNetworkIcons[] = {0, 100, 200, 300, 400};

void requirePicture(Package& package, const std::string& atlas, const std::string& name) {
  pugi::xml_document document;
  document.load_file((package.target / (atlas + ".xml")).c_str());
  if (!document.first_child().find_child_by_attribute("name", name.c_str()))
    package.reportError(package.content / "art", 0, fmt::format("{} has no picture {}", atlas, name));
}

}  // namespace

void checkReferences(Package& package) {
  const std::vector<std::string> names = texts::Text::names();
  SourceTable(package, package.content / "texts/texts.tsv").forEach([&](const Row& row) {
    if (!std::ranges::count(names, row.cells[0]))
      throw ContentError(row.line, "the packer doesn't know " + row.cells[0] + " yet: build it first");
  });
  auto table = [&](const std::string& name) { return package.content / "data" / (name + ".tsv"); };
  SourceTable(package, table("levels")).forEach([&](const Row& row) {
    if (row.isNone("help") || row["help"] == "=") return;
    for (const std::string& type : split(row["help"], ','))
      if (Scanner(type, row.line).readInt() >= int(resources::DataIconHelpResource.keys().size()))
        throw ContentError(row.line, "there is no help page " + type);
  });
  for (auto [name, icons] : {std::pair{"daily", kDailyIcons}, {"promotions", kOfferIcons}})
    SourceTable(package, table(name)).forEach([&, count = icons](const Row& row) { row.number("icon", 0, count - 1); });
  for (auto& column : kColumns)
    SourceTable(package, table(column.table)).forEach([&](const Row& row) {
      if (*column.filter && row[column.filter] != column.value) return;
      // A cell such as "12_118" means a picture with another one drawn over it.
      for (const std::string& part : split(row[column.column], '_')) {
        Scanner scanner(part, row.line);
        const int key = scanner.readInt();
        if (!scanner.isAtEnd() || !hasArt(column.art, key))
          throw ContentError(row.line, fmt::format("there is no {} {}", column.column, part));
      }
    });
  for (auto& series : kSeries)
    for (int number = 0; number < series.count; ++number)
      requirePicture(package, series.atlas, fmt::format(fmt::runtime(series.name), number));
  SourceTable(package, table("config")).forEach([&](const Row& row) {
    if (row["key"] != "SNS_TYPES") return;
    for (const std::string& code : split(row["value"], ',')) {
      const auto network = std::ranges::find(profile::kNetworkNames, code, &profile::NetworkNames::code);
      if (network == std::end(profile::kNetworkNames)) throw ContentError(row.line, "there is no network " + code);
      for (int kind : kNetworkIcons)
        requirePicture(
            package, "assets/icons/IconSNS", fmt::format("IconSNS_{}", kind + (network - profile::kNetworkNames)));
    }
  });
}

}  // namespace pack
