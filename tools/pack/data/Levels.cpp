/*
 * Turns the table of levels into XML: a scene file for each level, and a wave file for each level
 * that has waves. The opening boards are read first into a map by level id; then a short-lived
 * object per row checks the cells and fills the scene document from top to bottom. Cells are read
 * through one lookup that follows "=" to the level in "like". Content errors are thrown with the
 * line of a table row. The scene is handed to the package only after all checks of that level, but
 * its wave file goes there earlier.
 */
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/resources/AssetTables.h"
#include "pack/ContentError.h"
#include "pack/data/Definitions.h"
#include "pack/data/Element.h"
#include "pack/data/References.h"
#include "rules/hazards/All.h"
#include "rules/hazards/Specials.h"
#include "rules/lane/ModelLanx.h"
#include "rules/profile/Progress.h"

namespace pack {
namespace {

constexpr int kEntranceColumn = 40;  // column of the lane where enemies enter
// A marker inside this code, apart from -1 for "no flag". It must not reach the XML: hazards and
// floods turn it into a pair of colors, and waves refuse it.
constexpr int kAnyColor = -2;
// Used as the least value before `toMs`, where it becomes 1, so an interval that passes can't turn
// into 0.
constexpr double kShortest = 0.001;  // the shortest interval in seconds, since the game counts in ms

// Rounds to the nearest ms, since a product such as 1000.9999 would lose a whole ms if it were cut
// off. Less than half a ms becomes 0, so code that needs a positive time has to check after the
// conversion.
int toMs(double seconds) { return int(std::lround(seconds * 1000)); }

// The signs after a unit in levels.tsv, such as "11005!": how the unit appears, and its color mark.
struct Signs {
  // `kAnyColor`: a random color mark; `MODEL_LANX_LOCATION_FIXED_FLAG`: can't be knocked back; -1: neither.
  int flag = -1;
  int appear = 0;                                       // 0 walks in, 1 drops from above, 2 comes up from the ground
  int first = kEntranceColumn, last = kEntranceColumn;  // range of columns in which it appears; waves only use `first`
};

// Takes signs in any order until something else follows, which may be at once. It doesn't reset
// `signs`, so a flood can call it repeatedly for the same object. A later sign replaces an earlier
// one for the same field: "!#" leaves only the random color.
void readSigns(Scanner& scanner, Signs& signs) {
  while (true) {
    if (scanner.accept("!")) {
      signs.flag = lane::ModelLanx::MODEL_LANX_LOCATION_FIXED_FLAG;
    } else if (scanner.accept("#")) {
      signs.flag = kAnyColor;
    } else if (scanner.accept("v")) {
      signs.appear = 1;
    } else if (scanner.accept("*")) {
      signs.appear = 2;
    } else if (scanner.accept("@")) {
      // The first column is the least value for the second, so "@12-9" is an error and "@12-12"
      // means a single column.
      signs.first = scanner.readInt(0, lane::LanxCoord::GRID_COUNT_X);
      scanner.expect("-");
      signs.last = scanner.readInt(signs.first, lane::LanxCoord::GRID_COUNT_X);
    } else {
      return;
    }
  }
}

// A gem on the board at the start of the battle. Cells without one are filled at random.
struct OpeningCell {
  // `row` and `column` count from 0; `special` is 0 for a plain gem, or else a number from
  // `kSpecials`.
  int row, column, color, special;
};
using Opening = std::vector<OpeningCell>;

Opening readOpening(const SourceTable::Row& row) {
  static const std::map<std::string, int> kSpecials{{"v", 1}, {"h", 2}, {"bomb", 3}};
  std::map<std::pair<int, int>, int> specials;
  if (!row.isNone("special"))
    for (const std::string& text : split(row["special"], ' ')) {
      Scanner scanner(text, row.line);
      const int line = scanner.readInt();
      scanner.expect(",");
      const int column = scanner.readInt();
      scanner.expect(":");
      const auto special = kSpecials.find(scanner.readWord());
      if (special == kSpecials.end()) throw ContentError(row.line, "unknown special cell " + text);
      specials[{line, column}] = special->second;
    }
  Opening opening;
  const std::vector<std::string> lines = split(row["board"], ' ');
  const auto isWhole = [](const std::string& line) { return line.size() == board::GemCoord::colMax; };
  // After this check, each position in the loops below is a real cell of the board.
  if (lines.size() != board::GemCoord::rowMax || !std::ranges::all_of(lines, isWhole))
    throw ContentError(
        row.line,
        fmt::format("the board needs {} rows with {} cells each", board::GemCoord::rowMax, board::GemCoord::colMax));
  for (int line = 0; line < int(lines.size()); ++line)
    for (int column = 0; column < int(lines[line].size()); ++column) {
      const char sign = lines[line][column];
      if (sign == '.') continue;
      // '3' gives 3. Characters that aren't digits give numbers below 0 or above 9, which have to
      // pass the same check as any color.
      const int color = sign - '0';
      if (color != board::ModelGem::Colorful && (color < 0 || color >= board::ModelGem::kColors))
        throw ContentError(row.line, fmt::format("there is no color {}", sign));
      // `extract` removes the entry as well as returning it, which the check for leftovers after
      // the loop relies on. Without an entry, the result is empty and the gem is plain.
      const auto special = specials.extract({line, column});
      opening.push_back({line, column, color, special ? special.mapped() : 0});
    }
  if (!specials.empty()) {
    // The map is sorted, so the error names the topmost, leftmost cell of those left.
    const auto [line, column] = specials.begin()->first;
    throw ContentError(row.line, fmt::format("the special cell {},{} has no color on the board", line, column));
  }
  return opening;
}

using hazards::Hazard;

// Returns null for an unknown keyword; the caller reports it, since it knows the line in the
// table.
const Hazard::Kind* hazardKind(std::string_view word) {
  for (const hazards::Entry& entry : hazards::entries())
    for (const Hazard::Kind& kind : entry.kinds)
      if (kind.keyword == word) return &kind;
  return nullptr;
}

// A kind has no separate list of options: they follow from its `attributes`, words of the form
// "attribute=option" with spaces between. An option exists if some attribute takes its value from
// it. "n" and "at" belong to all hazards. The test for "most" also covers "most+", so none of the
// computed values can be written in the table.
bool hasOption(const Hazard::Kind& kind, const std::string& word) {
  if (word == "n" || word == "at") return true;
  if (word == "kind") return !kind.choices.empty();
  if (word == "foe") return hasOption(kind, "hurt");              // hazards with the option "hurt" also have "foe"
  if (word == "least" || word.starts_with("most")) return false;  // these values are computed from the option "n"
  const auto attributes = split(std::string(kind.attributes), ' ');
  return std::ranges::any_of(attributes, [&](const std::string& one) { return one.ends_with("=" + word); });
}

// One level during its conversion. It only borrows the row and the tables, so both must outlive
// it. All methods after the constructor are const: results go into XML nodes and the package, not
// into the object.
class Level {
 public:
  // Looks up the level in "like" at once, so a wrong id is an error even if no cell has "=".
  Level(const SourceTable::Row& row, const BattleTables& tables) : row_(row), tables_(tables) {
    if (row.isNone("like")) return;
    modelLevel_ = tables.levels.find(row["like"]);
    if (!modelLevel_) throw ContentError(row.line, "there is no level " + row["like"]);
  }

  void write(Package& package, const Opening& opening) const;

 private:
  const SourceTable::Row& rowOf(const char* column) const;
  const std::string& cell(const char* column) const { return rowOf(column)[column]; }
  // Errors are reported at this level's own line, even if the text was copied from the level in
  // "like".
  Scanner scan(const char* column) const { return {cell(column), row_.line}; }
  // `least` is the smallest number allowed; the columns that may have no value pass -1 and use
  // that number for "none".
  int number(const char* column, int least = 0) const { return rowOf(column).number(column, least); }
  std::vector<std::string> list(const char* column, char separator) const;
  int readUnit(Scanner& scanner, const UnitKind& kind) const;
  int scriptId(Package& package, const char* column) const;

  void writeGoal(pugi::xml_node scene) const;
  struct HazardOptions;
  HazardOptions readHazard(const Hazard::Kind& kind, const std::vector<std::string>& words) const;
  void writeHazard(pugi::xml_node scene, const std::string& text) const;
  void addEnemies(pugi::xml_node hazard, const std::string& enemies) const;
  void addTechs(pugi::xml_node scene) const;
  void checkBoards(pugi::xml_node scene) const;
  void writeFlood(pugi::xml_node schedules, const std::string& text) const;
  bool writeWave(Package& package, int id) const;

  const SourceTable::Row& row_;
  const BattleTables& tables_;
  // Null if the level has nothing in "like"; a cell with "=" is then an error.
  const SourceTable::Row* modelLevel_ = nullptr;
};

// Returns the row that has the value for this column: the level's own row or, for "=", that of the level in "like".
const SourceTable::Row& Level::rowOf(const char* column) const {
  // Copying goes one step only. A "=" in the level in "like" is refused instead of followed, so
  // levels can't refer to each other in a circle.
  if (row_[column] != "=") return row_;
  if (!modelLevel_ || (*modelLevel_)[column] == "=")
    throw ContentError(row_.line, "\"=\" copies the cell of the level in \"like\", which must have a value there");
  return *modelLevel_;
}

// Splits a cell into parts without their leading spaces, so that "a; b" and "a;b" give the same
// list. "-" gives an empty list, and the callers' loops then do nothing. A part with nothing but
// spaces is an error.
std::vector<std::string> Level::list(const char* column, char separator) const {
  std::vector<std::string> parts;
  if (cell(column) == "-") return parts;
  for (const std::string& part : split(cell(column), separator)) {
    const std::size_t begin = part.find_first_not_of(' ');
    if (begin == part.npos)
      throw ContentError(row_.line, fmt::format("there is a \"{}\" too many in {}", separator, column));
    parts.push_back(part.substr(begin));
  }
  return parts;
}

// Passes the id through `requireUnit` before anyone can use it, with the kind of unit that the
// place in the table calls for.
int Level::readUnit(Scanner& scanner, const UnitKind& kind) const {
  const int id = scanner.readInt();
  tables_.requireUnit(kind, id, row_.line);
  return id;
}

// Returns the number of a guide script, or -1 for none. The name of its file has at least four
// digits: 7 becomes "guide/guide_0007.txt", and 12345 stays as it is. `max` keeps the count of
// zeros from going below 0 for such long numbers.
int Level::scriptId(Package& package, const char* column) const {
  const int id = number(column, -1);
  if (id == -1) return id;
  const std::string digits = std::to_string(id);
  const std::string name = "guide/guide_" + std::string(std::max(0, 4 - int(digits.size())), '0') + digits + ".txt";
  if (!fs::exists(package.content / name)) throw ContentError(row_.line, "there is no " + name);
  return id;
}

// Reads a goal such as "cells 1:14 3:20 90s": 14 gems of color 1, 20 of color 3, and a time of 90
// seconds. Times and counts can come in any order after the first word. Unlike most times here,
// this one is written in seconds, not ms.
void Level::writeGoal(pugi::xml_node scene) const {
  const auto words = split(cell("goal"), ' ');
  // The position of a word is the "type" in the XML, from 0 for "gate" to 3 for "boards", so the
  // order must not change.
  static constexpr std::string_view kKinds[] = {"gate", "hold", "cells", "boards"};
  const auto kind = std::find(std::begin(kKinds), std::end(kKinds), words[0]);
  if (kind == std::end(kKinds)) throw ContentError(row_.line, "unknown goal \"" + words[0] + "\"");
  auto goal = add(scene, "WinRequirementObj", {{"type", int(kind - kKinds)}});
  int time = 0;
  for (std::size_t i = 1; i < words.size(); ++i) {
    Scanner scanner(words[i], row_.line);
    const int first = scanner.readInt();
    if (scanner.accept("s")) {
      time = first;
    } else {
      scanner.expect(":");
      const int count = scanner.readInt(1);
      // The elements added so far serve as the record of what is already counted, so this test
      // must come before the new one is added.
      if (goal.find_child_by_attribute("type", std::to_string(first).c_str()))
        throw ContentError(row_.line, fmt::format("the goal counts {} twice", first));
      if (words[0] == "cells" && first >= board::ModelGem::kColors)
        throw ContentError(row_.line, "there is no color " + std::to_string(first));
      if (words[0] == "cells")
        add(goal, "AppointCellObj", {{"type", first}, {"subType", 0}, {"num", count}, {"description", ""}});
      else if (words[0] == "boards")
        add(goal, "AppointBoardObj", {{"type", first}, {"num", count}});
      else
        throw ContentError(row_.line, "the goal " + words[0] + " has only a time, nothing to count");
    }
    scanner.expectEnd();
  }
  constexpr int kMaxCounts = 2;  // the screen has no room for more
  // Each counted thing is a child of the goal, while the time is an attribute, so the number of
  // children is the number of counts.
  const auto counts = std::distance(goal.begin(), goal.end());
  if ((words[0] == "cells" || words[0] == "boards") && (counts < 1 || counts > kMaxCounts))
    throw ContentError(
        row_.line, fmt::format("the goal {} needs one or two things to count, such as {} 1:14", words[0], words[0]));
  // "hold 0s" is refused like a missing time. The other goals may go without one and then write 0.
  if (words[0] == "hold" && !time) throw ContentError(row_.line, "the goal hold needs a time, such as hold 150s");
  set(goal, {{"time", time}});
}

// The options of a hazard in the column "hazards".
struct Level::HazardOptions {
  int start = 0, interval = 0;  // in turns or ms
  // `kinds` is text because it can be a list such as "1,3". If the hazard has choices, the default
  // "0" must be one of them, or else the option kind has to be given.
  std::string kinds = "0", enemies;
  std::map<std::string, int> values{{"hp", 1}};  // all other options by name; the default is 0, but 1 for `hp`
};

// Reads the words after the keyword, each "option=value". With "n=2-4 at=5/3", `least` is 2,
// `most` 4 and "most+" 5; start and interval are 5 and 3 for a hazard that counts turns, but 5000
// and 3000 for one that counts time.
Level::HazardOptions Level::readHazard(const Hazard::Kind& kind, const std::vector<std::string>& words) const {
  HazardOptions options;
  int least = 0, most = 0;
  for (std::size_t i = 1; i < words.size(); ++i) {
    const std::string name = words[i].substr(0, words[i].find('='));
    if (!hasOption(kind, name)) throw ContentError(row_.line, words[0] + " has no option \"" + name + "\"");
    Scanner scanner(words[i], row_.line);
    // The clock of the hazard decides the unit for "at" and "for": whole turns, or seconds that
    // become ms.
    auto time = [&] { return kind.clock == Hazard::Kind::Turns ? scanner.readInt() : toMs(scanner.readDouble()); };
    if (scanner.accept("n=")) {
      least = most = scanner.readInt(1);
      if (scanner.accept("-")) most = scanner.readInt(least);
    } else if (scanner.accept("at=")) {
      options.start = time();
      scanner.expect("/");
      options.interval = time();
    } else if (scanner.accept("for=")) {
      options.values["for"] = time();
    } else if (scanner.accept("pay=")) {
      // A number that begins with 0 isn't looked up as a unit; any other must be the id of a
      // soldier.
      options.values["pay"] = scanner.isNext('0') ? scanner.readInt() : readUnit(scanner, kSoldier);
    } else if (words[i].starts_with("kind=")) {
      // The text is kept as it is, and `writeHazard` checks it against the choices. The scanner
      // hasn't moved, so `continue` has to skip the check for the end of the word; the same goes
      // for "foe", which `addEnemies` reads.
      options.kinds = words[i].substr(5);
      continue;
    } else if (words[i].starts_with("foe=")) {
      options.enemies = words[i].substr(4);
      continue;
    } else {
      scanner.expect(name + "=");
      options.values[name] = scanner.readInt();
    }
    scanner.expectEnd();
  }
  // "n" can't be less than 1, so 0 in `least` means that the option is missing. An interval of 0
  // is refused even if written out.
  if (!least || !options.interval) throw ContentError(row_.line, words[0] + " needs the options n and at");
  if (hasOption(kind, "foe") && options.enemies.empty())
    throw ContentError(row_.line, words[0] + " needs the option foe");
  // Attributes can take these values by name like any option. `insert` wouldn't replace existing
  // entries, but `hasOption` has already kept these names out.
  options.values.insert({{"least", least}, {"most", most}, {"most+", most + 1}});
  return options;
}

void Level::writeHazard(pugi::xml_node scene, const std::string& text) const {
  const auto words = split(text, ' ');
  const Hazard::Kind* kind = hazardKind(words[0]);
  if (!kind) throw ContentError(row_.line, "unknown hazard \"" + words[0] + "\"");
  // The search goes by element, not by keyword, so two keywords that share an element exclude each
  // other too. It must come before the element is added.
  if (scene.child(kind->element))
    throw ContentError(row_.line, "a level can't have two hazards of the kind " + words[0]);

  HazardOptions options = readHazard(*kind, words);
  auto hazard = add(scene, kind->element, {{"start", options.start}, {"interval", options.interval}, {"ratio", 10000}});
  // Left of "=" is the name in the XML, right of it the option with the value: "x=most+" with
  // n=2-4 writes x="5". An option that wasn't given is created here by `[]` with its default 0.
  for (const std::string& attribute : split(std::string(kind->attributes), ' ')) {
    const auto sign = attribute.find('=');
    const std::string word = attribute.substr(sign + 1);
    set(hazard,
        {{attribute.substr(0, sign).c_str(), word == "kind" ? options.kinds : std::to_string(options.values[word])}});
  }
  const auto chosen = split(options.kinds, ',');
  if (!kind->choices.empty()) {
    const auto choices = split(std::string(kind->choices), ' ');
    // Several kinds are possible only if the hazard has an entry element, since each kind then
    // gets an element of its own; otherwise there is room for just one.
    for (const std::string& one : chosen)
      if (std::find(choices.begin(), choices.end(), one) == choices.end() || (!kind->entry && chosen.size() > 1))
        throw ContentError(row_.line, words[0] + " can't have the option kind=" + options.kinds);
  }
  // The text of the option kind is compared as a whole with the kinds that need no time.
  if (hasOption(*kind, "for") && !options.values["for"] &&
      !std::ranges::count(split(std::string(kind->untimed), ' '), options.kinds))
    throw ContentError(row_.line, words[0] + " needs the option for; without it, the player has no time");
  // The list element is written even if the hazard has no entries to put in it.
  if (kind->list) {
    auto list = add(hazard, kind->list);
    if (kind->entry)
      for (const std::string& one : chosen) add(list, kind->entry, {{"type", one}});
  }
  if (!options.enemies.empty()) addEnemies(hazard, options.enemies);
}

// Reads units separated by commas, each with its signs before its weight: "10001!:3,10005" gives
// 10001 the weight 3 and no knocking back, and 10005 the weight 1.
void Level::addEnemies(pugi::xml_node hazard, const std::string& enemies) const {
  auto monsters = add(hazard, "MonsterList");
  for (const std::string& enemy : split(enemies, ',')) {
    Scanner scanner(enemy, row_.line);
    const int id = readUnit(scanner, kGerm);
    Signs signs;
    readSigns(scanner, signs);
    const int weight = scanner.accept(":") ? scanner.readInt(1) : 1;
    scanner.expectEnd();
    // A random color is written here as 0 and `kColors`, but in floods the second number is
    // `kColors - 1`. Don't share the pair between them.
    const bool colored = signs.flag == kAnyColor;
    add(monsters, "Monster",
        {{"monsterType", id},
         {"monsterName", ""},
         {"monsterRatio", weight},
         {"techType", 0},
         {"techLevel", 0},
         {"flagType", colored ? 0 : signs.flag},
         {"lowerFlagType", colored ? board::ModelGem::kColors : -1}});
  }
}

// Reads a flood, written as "from-to/every~on+off unit:weight …" with signs at the end. From second `from` to second
// `to`, one of these units appears every `every` seconds, chosen at random. With `~`, the flood alternates between `on`
// seconds with units and `off` seconds without.
void Level::writeFlood(pugi::xml_node schedules, const std::string& text) const {
  Scanner scanner(text, row_.line);
  const int from = toMs(scanner.readDouble());
  scanner.expect("-");
  const int to = toMs(scanner.readDouble());
  scanner.expect("/");
  const int every = toMs(scanner.readDouble());
  // Without "~", one period covers the whole flood, so the loop below runs exactly once.
  int on = to - from, off = 0;
  if (scanner.accept("~")) {
    on = toMs(scanner.readDouble());
    scanner.expect("+");
    off = toMs(scanner.readDouble());
  }
  std::vector<std::pair<int, int>> types;
  Signs signs;
  // After each space comes a unit, or signs that end the text. All signs go into the same object,
  // so they hold for the whole flood, not just for the unit beside them.
  while (scanner.accept(" ")) {
    readSigns(scanner, signs);
    if (scanner.isAtEnd()) break;
    const int id = readUnit(scanner, kGerm);
    types.emplace_back(id, scanner.accept(":") ? scanner.readInt(1) : 1);
  }
  // Signs that follow the last unit without a space end the loop above, and are read here.
  readSigns(scanner, signs);
  scanner.expectEnd();
  // Must come before the loop that writes the schedules: with `on` and `off` both 0, its start
  // would never move on.
  if (from >= to || every <= 0 || on <= 0 || types.empty())
    throw ContentError(row_.line, "\"" + text + "\" never sends a unit");

  // A fixed flag is written as a range whose two ends are equal, a random color as the range of
  // all colors.
  const bool colored = signs.flag == kAnyColor;
  // Each period with units becomes a schedule of its own. "30-90/5~10+20 10001" gives two, 30 to
  // 40 s and 60 to 70 s, since a third would start at 90 s, the end. `min` cuts off a last period
  // that would run past `to`. The ids go on counting from one flood to the next, as all share the
  // same parent.
  for (int start = from; start < to; start += on + off) {
    // The names of these attributes are the wrong way round: "upper" is the start of a range, "lower" its end.
    auto schedule =
        add(schedules, "RandomTimeXML",
            {{"id", int(std::distance(schedules.begin(), schedules.end()))},
             {"upperTime", start},
             {"lowerTime", std::min(start + on, to)},
             {"upperRow", 0},
             {"lowerRow", 0},
             {"appearCol", 0},
             {"interval", every},
             {"flagUpper", colored ? 0 : signs.flag},
             {"flagFloor", colored ? board::ModelGem::kColors - 1 : signs.flag},
             {"upperCol", signs.first},
             {"lowerCol", signs.last},
             {"appearType", signs.appear}});
    for (auto [id, weight] : types) add(schedule, "TypeXml", {{"type", id}, {"name", ""}, {"ratio", weight}});
  }
}

// Reads all waves of the level, and writes them to one file, sorted by time. A wave such as "60 10001x3/2 10005" starts
// at 60 s with the units 10001 and 10005; two more of 10001 follow, 2 s apart. Returns false if the level has no waves.
bool Level::writeWave(Package& package, int id) const {
  struct Entry {
    int time, unit;
    Signs signs;
  };
  std::vector<Entry> entries;
  for (const std::string& wave : list("waves", ';')) {
    Scanner scanner(wave, row_.line);
    const int start = toMs(scanner.readDouble());
    // The loop body runs at least once, so a wave with a time but no unit fails at the missing
    // space.
    do {
      scanner.expect(" ");
      // Signs start afresh for each unit, so in a wave they apply only to the unit they follow.
      Entry entry{start, readUnit(scanner, kGerm), {}};
      readSigns(scanner, entry.signs);
      if (entry.signs.flag == kAnyColor)
        throw ContentError(row_.line, "only floods and hazards can have random colors (#)");
      int count = 1, gap = 0;
      if (scanner.accept("x")) {
        count = scanner.readInt(1);
        scanner.expect("/");
        gap = toMs(scanner.readDouble());
      }
      // Stores a copy, then moves the time on: "60 10001x3/2" gives 60000, 62000 and 64000 ms.
      for (; count > 0; --count, entry.time += gap) entries.push_back(entry);
    } while (!scanner.isAtEnd());
  }
  if (entries.empty()) return false;
  // The sort is stable, so units that appear at the same time keep their order from the table. The
  // ids are given out afterwards and therefore rise with time.
  std::stable_sort(entries.begin(), entries.end(), [](auto& a, auto& b) { return a.time < b.time; });

  pugi::xml_document document;
  auto wave = add(document, "WaveXML", {{"ID", id}, {"Name", row_["name"]}, {"TipsType", -1}});
  int number = 0;
  for (const Entry& entry : entries)
    add(wave, "EnemyScheduel",
        {{"id", number++},
         {"type", entry.unit},
         {"appearTime", entry.time},
         {"appearRow", 0},
         {"appearCol", entry.signs.first},
         {"appearType", entry.signs.appear},
         {"MaxHp", 0},
         {"attackPhys", 0},
         {"attackMagic", 0},
         {"defencePhys", 0},
         {"defenceMagic", 0},
         {"sourceID", entry.unit},
         {"level", 1},
         {"deadType", -1},
         {"flagEffectID", entry.signs.flag}});
  package.write("xml/xmlfile/LanxWaveXml/Wave_" + std::to_string(id) + ".xml", textOf(document));
  return true;
}

// Returns the number of a level's music. Stages 1 to 3 have music of their own, and so do the crowned levels, which are
// every fifth. Later stages have the music of stage 3, and battles outside the campaign have that of stage 1.
int musicOf(int id) {
  // The id holds both parts, with stages counted from 0: 10003 is level 3 of the second stage and
  // gets music 1, while 10005 is crowned and gets 3.
  constexpr int kIdsPerStage = 10000, kCrownInterval = 5, kCrownMusic = 3;
  const int stage = id / kIdsPerStage, level = id % kIdsPerStage;
  // Must come before the test for crowned levels, because 0 is divisible by 5 as well.
  if (level == 0 || stage >= profile::Progress::kStages) return 0;
  if (level % kCrownInterval == 0) return kCrownMusic;
  return std::min(stage, 2);
}

// Reads pairs such as "12:3", a research and its level. Levels count from 0, hence the limit
// `kTechLevels - 1`. The list element is written even if it stays empty.
void Level::addTechs(pugi::xml_node scene) const {
  auto techs = add(scene, "EnemyTechList");
  for (const std::string& text : list("techs", ' ')) {
    Scanner tech(text, row_.line);
    const int type = tech.readInt();
    tech.expect(":");
    const int level = tech.readInt(0, kTechLevels - 1);
    tech.expectEnd();
    if (!isGermTech(type) || !tables_.techs.has(type))
      throw ContentError(row_.line, fmt::format("there is no research {} for germs", type));
    add(techs, "EnemyTechObj", {{"type", type}, {"level", level}});
  }
}

// Checks the finished XML rather than the cells, so it must run after both `writeGoal` and
// `writeHazard`. Without a hazard that brings clutter, `brought` is -1 and no goal of the kind
// "boards" can pass.
void Level::checkBoards(pugi::xml_node scene) const {
  const pugi::xml_node boards = scene.child("BackBoardObj");
  const int brought = boards.attribute("type").as_int(-1), hp = boards.attribute("hp").as_int();
  // Pictures count hp from 0: clutter 2 with hp=3 needs picture 20002.
  if (boards && !hasArt(resources::DataBackBoardResource, brought * 10000 + hp - 1))
    throw ContentError(row_.line, fmt::format("there is no picture of clutter {} with hp={}", brought, hp));
  for (pugi::xml_node goal : scene.child("WinRequirementObj").children("AppointBoardObj"))
    if (const int wanted = goal.attribute("type").as_int(); wanted != brought)
      throw ContentError(
          row_.line, fmt::format("the goal needs clutter {}, but no hazard of this level brings it", wanted));
}

// Reads and checks the simple cells first, then adds the children of the scene. Any error leaves
// by an exception before the scene is handed to the package.
void Level::write(Package& package, const Opening& opening) const {
  const int id = row_.number("id");
  Scanner stars = scan("stars");
  int turns[4];
  for (int& turn : turns) {
    turn = stars.readInt(1);
    // The address tells whether this is the last of the four numbers, which has no comma after it.
    if (&turn != &turns[3]) stars.expect(",");
  }
  stars.expectEnd();
  int sunStart = 0, sunInterval = 0;
  const bool sun = cell("sun") != "-";
  if (sun) {
    Scanner scanner = scan("sun");
    sunStart = toMs(scanner.readDouble());
    scanner.expect("/");
    sunInterval = toMs(scanner.readDouble(kShortest));
    scanner.expectEnd();
  }
  // The three words end up in two attributes: both kinds of "marks" share a battle type, and
  // "marks-alone" also sets "stopCreateZombie".
  const std::string& fight = cell("fight");
  if (fight != "troops" && fight != "marks" && fight != "marks-alone")
    throw ContentError(row_.line, "unknown fight \"" + fight + "\"");

  const int special = number("special", -1);
  if (special != -1 && !hazards::AISpecialManager::isType(special))
    throw ContentError(row_.line, fmt::format("there are no special rules {}", special));

  pugi::xml_document document;
  auto scene =
      add(document, "LanxSceneXML",
          {{"ID", id},
           {"name", row_["name"]},
           {"enemyHP", number("gate", 1)},
           {"awardCP", number("gold")},
           {"StarStartRound", turns[0]},
           {"Star1ContinueRound", turns[1]},
           {"Star2ContinueRound", turns[2]},
           {"Star3ContinueRound", turns[3]},
           {"isOpenSun", sun},
           {"openSunStartTime", sunStart},
           {"openSunIntervalTime", sunInterval},
           {"canHandleStep", number("moves")},
           {"battleType", fight == "troops" ? -1 : 1},
           {"StartscriptID", scriptId(package, "start")},
           {"WinscriptID", scriptId(package, "win")},
           {"LosescriptID", -1},
           {"stopCreateZombie", fight == "marks-alone"},
           {"sceneHelpType", cell("help") == "-" ? "" : cell("help")},
           {"sceneDescription", ""},
           {"bgMusiceID", musicOf(id)},
           {"winMusiceID", 0},
           {"loseMusicID", 0},
           {"sceneAIType", special}});

  addTechs(scene);
  auto waves = add(scene, "WaveObjList");
  // The scene refers to the wave file by its id, so the reference is added only if that file was
  // written.
  if (writeWave(package, id))
    add(waves, "WaveXML", {{"id", 0}, {"name", ""}, {"type", 0}, {"appearTime", 0}, {"tipsType", -1}, {"wave_id", id}});
  auto schedules = add(scene, "RandomTimeObjList");
  for (const std::string& flood : list("floods", ';')) writeFlood(schedules, flood);
  writeGoal(scene);
  for (const std::string& hazard : list("hazards", ';')) writeHazard(scene, hazard);
  checkBoards(scene);
  for (const OpeningCell& cell : opening)
    add(scene, "OpeningObj",
        {{"row", cell.row}, {"col", cell.column}, {"type", cell.color}, {"subType", cell.special}});
  package.write("xml/xmlfile/LanxSceneXML/LanxScene_" + std::to_string(id) + ".xml", textOf(document));
}

}  // namespace

void writeLevels(Package& package, const BattleTables& tables) {
  std::map<int, Opening> openings;
  tables.openings.forEach([&](const SourceTable::Row& row) {
    // Without this check, an opening with a mistyped id would be ignored without notice, as
    // nothing would ever ask for it.
    if (!tables.levels.has(row.number("id"))) throw ContentError(row.line, "there is no level " + row["id"]);
    openings[row.number("id")] = readOpening(row);
  });
  // For a level without an opening, `[]` creates an empty one, and its scene gets no opening
  // cells.
  tables.levels.forEach(
      [&](const SourceTable::Row& row) { Level(row, tables).write(package, openings[row.number("id")]); });
}

}  // namespace pack
