#include "pack/data/References.h"

#include <fmt/format.h>

#include <map>
#include <pugixml.hpp>
#include <set>

#include "pack/Mistake.h"
#include "pack/Scanner.h"
#include "pack/data/Packs.h"
#include "pack/data/Ranges.h"
#include "pack/data/SourceTable.h"
#include "pack/data/Texts.h"

namespace pack {
namespace {

using Row = SourceTable::Row;

// Pictures that the program asks for by number: in an atlas, or as files of a folder.
struct Series {
  const char *place, *name;
  std::vector<Range> numbers;
};
const Series kSeries[] = {
    {"icons/IconStatis", "IconStatis_{}", {{0, 23}}},
    {"icons/IconBattle", "IconBattle_{}", {{0, 6}}},
    {"icons/IconTech", "IconTech_{}", {{0, 10}, {10000, 10008}}},
    {"icons/IconShop", "IconShop_{}", {{0, 13}, {101, 125}}},
    {"icons/IconAchievement", "IconAchievement_{}", {{0, 5}, {100, 105}, {200, 205}}},
    {"icons/IconVS", "IconVS_{}", {{0, 7}, {1000, 1003}}},
    {"icons/IconSNS", "IconSNS_{}", {{0, 2}, {100, 102}, {200, 202}, {300, 302}, {399, 402}, {999, 999}}},
    {"gemui_vexel/uibattle/UIBattle", "IconStatis_{:02}", {{0, 23}}},
    {"gemui_vexel/uibattle/UIBattle", "IconSoldierSpecial_{:02}", {{0, 11}}},
    {"gemui_vexel/uibattle/UIBattle", "IconDigit_{:02}", {{0, 10}}},
    {"icons/flyicon/", "flyIcon_{}.atf", {{0, 15}, {17, 28}}},
    {"character_image/", "CharacterImage_{}.png", {{0, 10}}},
    {"pvpres/sceneshow/", "IconPVPSceneShow_{}.atf", {{10000, 10007}}},
    {"gemstagebackground/", "StageBackground_{}.jpg", {{0, 2}}},
};

// Columns that name pictures, for rows with a certain word in another column.
const struct {
  const char *table, *filter, *word, *column, *place, *name;
} kColumns[] = {
    {"goods", "", "", "icon", "icons/IconShop", "IconShop_{}"},
    {"achievements", "", "", "icon", "icons/IconAchievement", "IconAchievement_{}"},
    {"daily", "", "", "icon", "gemui_vexel/formdailytaskaward/FormDailyTaskAward", "icon_head_{:02}"},
    {"ranks", "board", "versus", "icon", "icons/iconPVPLv/", "IconPVPLv_{}.atf"},
    {"items", "type", "item", "icon", "icons/flyicon/", "flyIcon_{}.atf"},
    {"items", "use", "scene", "icon", "pvpres/sceneshow/", "IconPVPSceneShow_{}.atf"},
    {"items", "use", "character", "icon", "pvpres/charactershowmovie/", "CharacterShowMovie_{}.atf"},
    {"items", "use", "base", "icon", "pvpres/flowershowmovie/", "FlowerShowMovie_{}.atf"},
};

// Pages of the help, by type.
constexpr const char* kHelpPages[] = {
    "Match-3", "Match-4",      "Match-Special", "MATCH-EXCHANGE", "Limited-Move", "Bomb-Defense",
    "Magic-1", "Magic-2",      "Magic-3",       "Influenza",      "Neet",         "Princess",
    "Mafia",   "Lovesickness", "Transvestite",  "Paranoia",       "Obsession",    "Shop-1",
    "Shop-2",  "Shop-3",       "Shop-Cell"};

class Pictures {
 public:
  explicit Pictures(const fs::path& package) : package_(package) {}

  // `place` is an atlas, or a folder that ends in a slash; both below `root`.
  bool have(const std::string& root, const std::string& place, const std::string& name) {
    if (place.ends_with('/')) return fs::exists(package_ / (root + place + name));
    auto [atlas, isNew] = atlases_.try_emplace(root + place);
    if (isNew) {
      pugi::xml_document document;
      document.load_file((package_ / (root + place + ".xml")).c_str());
      for (auto found : document.select_nodes("//SubTexture"))
        atlas->second.insert(found.node().attribute("name").value());
    }
    return atlas->second.count(name);
  }

  // In the overlay of a language, or in an atlas that stands there alone.
  bool haveLettered(int language, const std::string& atlas, const std::string& name) {
    const std::string root = languageFolder(language) + "/assets/";
    return have(root, atlas + "Languge", name) || have(root, atlas, name);
  }

 private:
  const fs::path package_;
  std::map<std::string, std::set<std::string>> atlases_;
};

void checkAtlases(Package& package, Pictures& pictures) {
  SourceTable(package, package.content / "art/atlases.tsv").each([&](const Row& row) {
    const std::string& atlas = row.cells[0];
    for (std::string name : split(row.cells[1], ',')) {
      name.erase(0, name.find_first_not_of(' '));
      const bool lettered = name.ends_with('*');
      if (lettered) name.pop_back();
      for (int language = 0; language < kLanguageCount; ++language) {
        const bool found =
            atlas.starts_with("promotion/")
                ? pictures.have(promotionFolder(language), atlas.substr(atlas.find('/') + 1), name)
            : lettered ? pictures.haveLettered(language, atlas, name)
                       : pictures.have("assets/", atlas, name);
        if (!found)
          package.fault(row.table->file, row.line,
                        fmt::format("{} has no picture {}{}", atlas, name,
                                    lettered ? std::string(" in ") + kLanguages[language] : ""));
      }
    }
  });
}

}  // namespace

void checkReferences(Package& package) {
  Pictures pictures(package.target);
  checkAtlases(package, pictures);
  for (int language = 0; language < kLanguageCount; ++language)
    for (const char* page : kHelpPages)
      if (!pictures.have(helpFolder(language), page, page))
        package.fault(package.content / "art", 0,
                      fmt::format("no help page {} in {}", page, kLanguages[language]));
  SourceTable(package, package.content / "data/levels.tsv").each([&](const Row& row) {
    if (row.none("help") || row["help"] == "=") return;
    for (const std::string& type : split(row["help"], ','))
      if (Scanner(type, row.line).whole() >= int(std::size(kHelpPages)))
        throw Mistake(row.line, "there is no help page " + type);
  });
  for (const Series& series : kSeries)
    for (const Range& range : series.numbers)
      for (int number = range.first; number <= range.last; ++number)
        if (const std::string name = fmt::format(fmt::runtime(series.name), number);
            !pictures.have("assets/", series.place, name))
          package.fault(package.content / "art", 0, fmt::format("{} has no picture {}", series.place, name));
  for (auto& column : kColumns)
    SourceTable(package, package.content / "data" / (std::string(column.table) + ".tsv"))
        .each([&](const Row& row) {
          if (*column.filter && row[column.filter] != column.word) return;
          for (const std::string& part : split(row[column.column], '_')) {  // a picture, and one laid over it
            const std::string name = fmt::format(fmt::runtime(column.name), Scanner(part, row.line).whole());
            if (!pictures.have("assets/", column.place, name))
              throw Mistake(row.line, fmt::format("{} has no picture {}", column.place, name));
          }
        });
}

}  // namespace pack
