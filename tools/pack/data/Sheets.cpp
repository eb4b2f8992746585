#include "pack/data/Sheets.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <chrono>
#include <map>
#include <utility>

#include "engine/core/GameKey.h"
#include "engine/core/XXTEA.h"
#include "engine/texts/Text.h"
#include "pack/ContentError.h"
#include "pack/Scanner.h"
#include "pack/data/Element.h"
#include "pack/data/Packs.h"
#include "platform/data/Archive.h"
#include "rules/rewards/AchievementManager.h"

namespace pack {
namespace {

using Row = SourceTable::Row;

struct Sources {
  explicit Sources(Package& package)
      : texts(package),
        goods(package, package.content / "data/goods.tsv"),
        items(package, package.content / "data/items.tsv"),
        achievements(package, package.content / "data/achievements.tsv"),
        daily(package, package.content / "data/daily.tsv"),
        levels(package, package.content / "data/levels.tsv"),
        techs(package, package.content / "data/techs.tsv"),
        ranks(package, package.content / "data/ranks.tsv"),
        promotions(package, package.content / "data/promotions.tsv"),
        signin(package, package.content / "data/signin.tsv"),
        config(package, package.content / "data/config.tsv") {}
  Texts texts;
  SourceTable goods, items, achievements, daily, levels, techs, ranks, promotions, signin, config;

  // Returns the key with which a file is encrypted, or an empty text if `setting` isn't true in config.tsv. The game
  // reads the same setting to find out whether the file is encrypted.
  std::string_view encryptionKeyFor(std::string_view setting) const {
    const Row* row = config.find("dynamic", setting);
    if (row && (*row)["value"] == "true") return core::GameKey;
    return {};
  }
};

// Finds the text of a cell in `words`, and returns its index. Any other text is an error.
std::string lookUp(const Row& row, const char* column, std::initializer_list<std::string_view> words) {
  const auto word = std::find(words.begin(), words.end(), row[column]);
  if (word == words.end()) throw ContentError(row.line, "unknown " + std::string(column) + " \"" + row[column] + "\"");
  return std::to_string(word - words.begin());
}

// Checks the column "items" and returns it: "id,count,id,count …", or "0" for none.
const std::string& itemsOf(const Row& row, const SourceTable& items) {
  const std::string& list = row["items"];
  if (list == "0") return list;
  Scanner scanner(list, row.line);
  do {
    const int id = scanner.readInt();
    if (!items.has(id)) throw ContentError(row.line, "there is no item " + std::to_string(id));
    scanner.expect(",");
    if (scanner.readInt() < 1) throw ContentError(row.line, list + ": the count of an item must be above 0");
  } while (scanner.accept(","));
  scanner.expectEnd();
  return list;
}

// Whether a level belongs to the campaign. Players see the names of these levels only.
bool isCampaignLevel(const Row& level) { return level.number("id") > 0 && level.number("id") < 50000; }

using std::chrono::sys_days, std::chrono::days;

// Reads a date, such as "2026-01-04".
sys_days dayOf(const Row& row, const char* column) {
  Scanner scanner(row[column], row.line);
  const int year = scanner.readInt();
  scanner.expect("-");
  const unsigned month = unsigned(scanner.readInt());
  scanner.expect("-");
  const std::chrono::year_month_day date(
      std::chrono::year(year), std::chrono::month(month), std::chrono::day(unsigned(scanner.readInt())));
  scanner.expectEnd();
  if (!date.ok() || year < 2000 || year > 2099) throw ContentError(row.line, row[column] + " is no valid date");
  return date;
}

struct OfferPeriod {
  std::string id;
  sys_days first, last;
};

// Returns the periods in which an offer runs, with all repetitions that begin before 2036. The game knows only one
// period per offer, so every repetition is written as an offer of its own, with its first day in the ID. This way the
// ID is the same in every package, and purchases during an earlier repetition don't count toward the limit of a later
// one.
std::vector<OfferPeriod> periodsOf(const Row& row) {
  constexpr sys_days kRepeatsUntil = std::chrono::year(2036) / 1 / 1, kForever = std::chrono::year(2099) / 12 / 31;
  constexpr int kHighestId = 2146;  // with six more digits for the date, it still fits into an int
  if (row.number("id") > kHighestId)
    throw ContentError(row.line, fmt::format("the id of an offer can't be above {}", kHighestId));
  const sys_days first = dayOf(row, "from");
  if (row.isNone("to")) return {{row["id"], first, kForever}};
  const days length = dayOf(row, "to") - first;
  if (length < days(0)) throw ContentError(row.line, "an offer ends before it begins");
  const days every = row.isNone("every") ? kForever - first : days(row.number("every"));
  if (every <= length) throw ContentError(row.line, "an offer can't be repeated before it has ended");
  std::vector<OfferPeriod> periods;
  for (sys_days day = first; day == first || day < kRepeatsUntil; day += every) {
    const std::chrono::year_month_day date(day);
    const int digits = int(date.year()) % 100 * 10000 + int(unsigned(date.month()) * 100 + unsigned(date.day()));
    periods.push_back({fmt::format("{}{:06}", row["id"], digits), day, day + length});
  }
  return periods;
}

std::string timeOf(sys_days day, const char* time) {
  const std::chrono::year_month_day date(day);
  return fmt::format("{},{},{},{}", int(date.year()), unsigned(date.month()), unsigned(date.day()), time);
}

// Writes the sheets of one language. Functions that return `Cells` turn a row of the source table into a row of the
// sheet.
class SheetWriter {
 public:
  SheetWriter(Package& package, const Sources& sources, int language)
      : package_(package), sources_(sources), language_(language) {}
  void write();

 private:
  using RowFunction = Cells (SheetWriter::*)(const Row&) const;
  using RowFilter = bool (*)(const Row&);
  // The sheet begins with a row of headings. They only help people who read the file: the game skips them.
  std::vector<Cells> rowsOf(
      const char* headings, const SourceTable& table, RowFunction line, RowFilter filter = nullptr) const;
  void write(const std::string& file, const std::vector<Cells>& rows) const;

  std::string text(
      const Row& row, const std::string& kind, const std::string& id, const char* field,
      std::initializer_list<texts::Placeholder> values = {}) const {
    const std::string key = kind + " " + id + " " + field;
    std::string filled = texts::fill(sources_.texts.get(key, language_, row.line), values);
    if (const std::size_t left = filled.find("[%"); left != filled.npos)
      throw ContentError(
          row.line,
          fmt::format(
              "the game has no value for {} in \"{}\"", filled.substr(left, filled.find(']', left) + 1 - left), key));
    return filled;
  }

  Cells shop(const Row& row) const;
  Cells itemOrShow(const Row& row) const;
  Cells achievement(const Row& row) const;
  Cells daily(const Row& row) const;
  Cells level(const Row& row) const;
  Cells tech(const Row& row) const;
  Cells versusRank(const Row& row) const;
  Cells challengeRank(const Row& row) const;
  Cells promotion(const Row& row, const OfferPeriod& period) const;
  std::vector<Cells> promotions() const;
  Cells textRow(const Row& row) const { return {row.cells[0], sources_.texts.get(row.cells[0], language_, row.line)}; }

  Package& package_;
  const Sources& sources_;
  const int language_;
};

}  // namespace

base::Bytes sheetOf(const std::vector<Cells>& rows, std::string_view key) {
  pugi::xml_document document;
  auto table =
      add(add(add(document, "Workbook", {{"xmlns", "urn:schemas-microsoft-com:office:spreadsheet"}}), "Worksheet"),
          "Table");
  for (const Cells& cells : rows) {
    auto row = add(table, "Row");
    for (const std::string& cell : cells) {
      auto data = add(add(row, "Cell"), "Data");
      if (cell.find_first_of(" \n") == 0 || cell.find_last_of(" \n") + 1 == cell.size())
        set(data, {{"xml:space", "preserve"}});
      data.text() = cell.c_str();
    }
  }
  base::Bytes plain = base::asBytes(textOf(document));
  return key.empty() ? plain : core::XXTEA::encrypt(platform::deflateZlib(plain), key);
}

namespace {

Cells SheetWriter::shop(const Row& row) const {
  if (row.number("row") != row.line - 2)
    throw ContentError(row.line, "the numbers of goods must count up from 0 without a gap");
  if (row["item"] != "-1" && !sources_.items.has(row.number("item")))
    throw ContentError(row.line, "there is no item " + row["item"]);
  const texts::Placeholder count("[%count%]", row.number("count"));
  return {
      row["item"],
      row["icon"],
      "0",
      row.numberText("once"),
      lookUp(row, "money", {"gold", "diamonds", "store"}),
      row.numberText("price", row["money"] == "store"),
      text(row, "goods", row["row"], "name", {count}),
      text(row, "goods", row["row"], "description", {count}),
      row.numberText("count"),
      row["product"],
      row.numberText("type"),
      row.numberText("log")};
}

Cells SheetWriter::itemOrShow(const Row& row) const {
  const bool show = lookUp(row, "type", {"item", "show"}) == "1";
  row.numberText("price");  // the game doesn't read this price, but it must be a valid number
  const std::string kind = show ? "show" : "item", use = show ? lookUp(row, "use", {"scene", "character", "base"})
                                                              : lookUp(row, "use", {"plain", "helps", "hurts"});
  return {
      row["id"],
      row["icon"],
      text(row, kind, row["id"], "name"),
      text(row, kind, row["id"], "description"),
      show ? "10" : "0",
      use,
      "0",
      row.numberText("sell")};
}

Cells SheetWriter::achievement(const Row& row) const {
  using Medals = rewards::AchievementManager;
  const int level = row.number("level"), condition = row.number("condition");
  const int first = row.number("p1"), second = row.number("p2"), third = row.number("p3");
  const Row* before = &row == sources_.achievements.rows.data() ? nullptr : &row - 1;
  const bool follows = before && (*before)["type"] == row["type"];
  if (sources_.achievements.find(row["type"], row["level"]) != &row)
    throw ContentError(row.line, fmt::format("the medal {},{} has two rows", row["type"], row["level"]));
  if (level != (follows ? before->number("level") + 1 : 0))
    throw ContentError(row.line, "levels must count up from 0 without a gap");
  if (!Medals::canBeMet(condition)) throw ContentError(row.line, "medals can't have the condition " + row["condition"]);
  if (row.number("gifts") < 1) throw ContentError(row.line, "without a gift a medal can never be claimed");

  // The placeholders in the description mean something different for each kind of condition, such as a level to win or
  // research to reach.
  std::string name;
  int count = first, reached = level;
  if (condition == Medals::ACHIEVEMENT_CONDITION_TYPE_STAGE_CLEAR) {
    name = std::to_string(first + 1) + "-" + std::to_string(second + 1);
    count = third;
  } else if (condition == Medals::ACHIEVEMENT_CONDITION_TYPE_TECH_RESEARCH) {
    name = sources_.texts.get("tech " + row["p1"] + " name", language_, row.line);
    reached = second;
  } else if (condition == Medals::ACHIEVEMENT_CONDITION_TYPE_ACHIEVEMENT_COMPLETE) {
    const auto medals = split(row["list"], ',');
    for (std::size_t i = 0; i + 1 < medals.size(); i += 2)
      if (!sources_.achievements.find(medals[i], medals[i + 1]))
        throw ContentError(row.line, "there is no medal " + medals[i] + "," + medals[i + 1]);
  } else if (condition == Medals::ACHIEVEMENT_CONDITION_TYPE_VS_SCORE) {
    count = second;
  } else if (condition == Medals::ACHIEVEMENT_CONDITION_TYPE_PVP_LEVEL) {
    reached = first;
  }
  return {
      "0",
      row["type"],
      row["level"],
      row["icon"],
      text(row, "achievement", row["type"], "name"),
      text(
          row, "achievement", row["type"], "description",
          {{"[%name%]", name}, {"[%count%]", count}, {"[%level%]", reached + 1}}),
      row.numberText("gifts"),
      row["condition"],
      row["p1"],
      row["p2"],
      row["p3"],
      "0",
      row["list"]};
}

Cells SheetWriter::daily(const Row& row) const {
  const std::string page = lookUp(row, "page", {"versus", "challenge"});
  const int battles = row.number("battles"), score = row.number("score");
  int award = 0;
  for (const char* column : {"gold", "diamonds", "energy", "gifts"}) award = std::max(award, row.number(column));
  if (itemsOf(row, sources_.items) != "0") award = std::stoi(row["items"].substr(row["items"].find(',') + 1));
  return {
      row["id"],
      page,
      row["icon"],
      text(row, "daily", row["id"], "name"),
      text(row, "daily", row["id"], "description", {{"[%count%]", battles ? battles : score}}),
      text(row, "daily", row["id"], "award", {{"[%count%]", award}}),
      page == "0" ? "1" : "2",
      row["battles"],
      row["score"],
      "0",
      "0",
      "0",
      row.numberText("gold"),
      row.numberText("diamonds"),
      row.numberText("energy"),
      row.numberText("gifts"),
      row["items"]};
}

Cells SheetWriter::level(const Row& row) const {
  return {row["id"], text(row, "level", row["id"], "name"), text(row, "level", row["id"], "description"), "1"};
}

Cells SheetWriter::tech(const Row& row) const {
  return {
      row["id"], text(row, "tech", row["id"], "name"), text(row, "tech", row["id"], "description"),
      row.numberText("log")};
}

Cells SheetWriter::versusRank(const Row& row) const {
  return {
      row["level"],
      row["icon"],
      text(row, "rank", row["level"], "name"),
      text(row, "rank", row["level"], "description"),
      row["need"],
      text(row, "rank", row["level"], "award"),
      row.numberText("gold"),
      row.numberText("diamonds"),
      row.numberText("energy"),
      "0",
      "0"};
}

Cells SheetWriter::challengeRank(const Row& row) const {
  return {
      row["level"],
      row["icon"],
      text(row, "challenge", row["level"], "name"),
      text(row, "challenge", row["level"], "description"),
      row["need"],
      row.numberText("score", true),
      row.numberText("time"),
      row.numberText("strength", true),
      text(row, "challenge", row["level"], "award"),
      row.numberText("gold"),
      row.numberText("diamonds"),
      row.numberText("energy"),
      "0",
      "0",
      row.numberText("run")};
}

Cells SheetWriter::promotion(const Row& row, const OfferPeriod& period) const {
  return {
      period.id,
      row.numberText("type"),
      row.numberText("icon"),
      text(row, "promotion", row["id"], "name"),
      text(row, "promotion", row["id"], "description", {{"[%count%]", row.number("old")}}),
      row.numberText("old"),
      row.numberText("price"),
      row.numberText("gold"),
      "0",
      "0",
      row.numberText("gifts"),
      itemsOf(row, sources_.items),
      timeOf(period.first, "0,0,0,0"),
      timeOf(period.last, "23,59,59,0"),
      std::to_string(row.number("group")),
      row.numberText("limit")};
}

std::vector<Cells> SheetWriter::promotions() const {
  std::vector<Cells> rows{split(
      "ID type icon name description oldPrice currentPrice CP elixir energy gifts items start end exclusion limit",
      ' ')};
  sources_.promotions.forEach([&](const Row& row) {
    for (const OfferPeriod& period : periodsOf(row)) rows.push_back(promotion(row, period));
  });
  return rows;
}

std::vector<Cells> SheetWriter::rowsOf(
    const char* headings, const SourceTable& table, RowFunction line, RowFilter filter) const {
  std::vector<Cells> rows{split(headings, ' ')};
  table.forEach([&](const Row& row) {
    if (!filter || filter(row)) rows.push_back((this->*line)(row));
  });
  return rows;
}

void SheetWriter::write(const std::string& file, const std::vector<Cells>& rows) const {
  package_.write(languageFolder(language_) + "/xml/excelfile/" + file, sheetOf(rows, core::GameKey));
}

void SheetWriter::write() {
  write(
      "shop.xml",
      rowsOf(
          "item icon - once money price name description count product type log", sources_.goods, &SheetWriter::shop));
  write(
      "itemandshow.xml",
      rowsOf("ID icon name description type subType flag sellFlag", sources_.items, &SheetWriter::itemOrShow));
  write(
      "acheivement.xml", rowsOf(
                             "category type level icon name description awardsGifts condition p1 p2 p3 p4 list",
                             sources_.achievements, &SheetWriter::achievement));
  write(
      "DailyAwards.xml", rowsOf(
                             "ID category icon name need award condition p1 p2 p3 p4 list CP elixir energy gifts items",
                             sources_.daily, &SheetWriter::daily));
  write(
      "stagedata.xml",
      rowsOf("ID name description difficultyRatio", sources_.levels, &SheetWriter::level, isCampaignLevel));
  write("techdata.xml", rowsOf("type name description logType", sources_.techs, &SheetWriter::tech, [](const Row& row) {
          return row.number("id") < 20000;
        }));
  write(
      "pvpstagelevel.xml",
      rowsOf(
          "level icon name description needExperience award CP elixir energy gifts items", sources_.ranks,
          &SheetWriter::versusRank, [](const Row& row) { return row["board"] == "versus"; }));
  write(
      "challengelevel.xml",
      rowsOf(
          "level icon name description needExperience score time strength award "
          "CP elixir energy gifts items run",
          sources_.ranks, &SheetWriter::challengeRank, [](const Row& row) { return row["board"] == "challenge"; }));

  write("languge.xml", rowsOf("key text", sources_.texts.texts, &SheetWriter::textRow));
  std::vector<Cells> arrays;
  for (const Row& row : sources_.texts.arrays.rows) {
    if (row.cells[1] != kLanguages[language_]) continue;
    arrays.push_back({row.cells[0]});
    for (std::size_t entry = 1; entry + 1 < row.cells.size(); ++entry)
      arrays.back().push_back(sources_.texts.get(row.cells[0] + "/" + std::to_string(entry), language_, row.line));
  }
  write("langugeArr.xml", arrays);

  package_.write(
      promotionFolder(language_) + "promotion.xml",
      sheetOf(promotions(), sources_.encryptionKeyFor("IS_PROMOTION_ENCRYPT")));
}

// Reports missing entries in lists of texts. The game would replace them with its built-in English texts, whatever the
// language.
void checkLists(Package& package, const Texts& texts) {
  using texts::Text;
  auto requireEntry = [&](const std::string& key, std::size_t entry) {
    const Texts::Translations* translations = texts.find(fmt::format("{}/{}", key, entry));
    std::vector<std::string> without;
    for (int language = 0; language < kLanguageCount; ++language)
      if (!translations || (*translations)[language].empty()) without.push_back(kLanguages[language]);
    if (!without.empty())
      package.reportError(
          texts.arrays.file, 0, fmt::format("{} has no entry {} in {}", key, entry, fmt::join(without, ", ")));
  };
  struct List {
    const char* key;
    std::size_t size, entries;  // number of rows, and least number of entries in each row
  };
  for (const List& list :
       {List{"VS_MODE_INFO_DETAILS", Text::VS_MODE_INFO_DETAILS.size(), 2},
        {"CREDITS_STR_ARR", Text::CREDITS_STR_ARR.size(), 2},
        {"FUNBOOK_UNIT_INFO_ARR", Text::FUNBOOK_UNIT_INFO_ARR.size(), 3},
        {"FUNBOOK_PATIENT_INFO_ARR", Text::FUNBOOK_PATIENT_INFO_ARR.size(), 2},
        {"Scene_TransForm_TIPS", Text::Scene_TransForm_TIPS.size(), 1},
        {"ITEM_TIPS_DESCRIPTION", Text::ITEM_TIPS_DESCRIPTION.size(), 2},
        {"MAGIC_TIPS_DESCRIPTION", Text::MAGIC_TIPS_DESCRIPTION.size(), 2}})
    for (std::size_t i = 0; i < list.size; ++i) requireEntry(fmt::format("{}_{}", list.key, i), list.entries);
  requireEntry("STAGE_PATIENT_NAME_INFOS", Text::STAGE_PATIENT_NAME_INFOS.size());
}

// Checks that concern several rows, several tables, or the texts that the code uses.
void checkTables(Package& package, const Sources& sources) {
  for (const std::string& name : texts::Text::names())
    if (!sources.texts.find(name)) package.reportError(sources.texts.texts.file, 0, "the game needs a row for " + name);

  checkLists(package, sources.texts);

  std::map<std::string, std::string> levels;  // ID by name
  sources.levels.forEach([&](const Row& row) {
    for (int language = 0; language < kLanguageCount && isCampaignLevel(row); ++language) {
      const std::string& name = sources.texts.get("level " + row["id"] + " name", language, row.line);
      if (const auto [other, isNew] = levels.emplace(name, row["id"]); !isNew && other->second != row["id"])
        throw ContentError(row.line, fmt::format("level {} is also called \"{}\"", other->second, name));
    }
  });

  const Row* last = nullptr;
  sources.ranks.forEach([&](const Row& row) {
    const Row* before = std::exchange(last, &row);
    const bool follows = before && (*before)["board"] == row["board"];
    if (row.number("level") != (follows ? before->number("level") + 1 : 0))
      throw ContentError(row.line, "levels must count up from 0 without a gap");
    if (follows && row.number("need") <= before->number("need"))
      throw ContentError(row.line, "need must be higher than in the level before");
  });
  std::vector<int> days, gifts;
  sources.signin.forEach([&](const Row& row) { (row["kind"] == "day" ? days : gifts).push_back(row.number("day")); });
  if (days.size() != 31 || gifts != std::vector{7, 15, 30})
    package.reportError(sources.signin.file, 0, "the table needs 31 days, and gifts for the days 7, 15 and 30");
}

}  // namespace

void writeSheets(Package& package) {
  const int before = package.errors();
  const Sources sources(package);
  if (package.errors() > before) return;  // skipped rows would cause many more errors
  checkTables(package, sources);
  for (int language = 0; language < kLanguageCount; ++language) SheetWriter(package, sources, language).write();

  std::vector<Cells> days{split("ID type day CP elixir energy gifts items", ' ')};
  sources.signin.forEach([&](const Row& row) {
    days.push_back(
        {row.numberText("id"), lookUp(row, "kind", {"day", "gift"}), row["day"], row.numberText("gold"),
         row.numberText("diamonds"), row.numberText("energy"), row.numberText("gifts"), itemsOf(row, sources.items)});
  });
  package.write("signInAwards/signInAwards.xml", sheetOf(days, sources.encryptionKeyFor("IS_SIGN_IN_ENCRYPT")));
}

}  // namespace pack
