/*
 * Holds the texts of the game in static strings and arrays, and replaces them when a language is
 * loaded. During static initialization they get English contents from tables compiled into the
 * program. `loadLanguageXML` then collects three tables of the current language and applies them
 * together: numbers, single texts and arrays. Each step overwrites only what its table supplies,
 * so a missing row or cell leaves the earlier text in place.
 */
#include "engine/texts/Text.h"

#include "base/Join.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/StringUtil.h"
#include "engine/loading/FileLoader.h"
#include "engine/loading/ResourcePaths.h"
#include "engine/texts/FormLayoutArg.h"
#include "engine/texts/Languages.h"

namespace texts {
namespace {

#include "engine/texts/Arrays.inc"

// Pairs the name of a text with the address of its static string, so that a table can replace it
// by key.
struct Entry {
  const char* name;
  std::string* text;
};
const Entry kReplaceable[] = {
#define TEXT(name) {#name, &Text::name},
#include "names.inc"
#undef TEXT
};

using Row = Text::Row;
using Rows = std::map<std::string, Row>;  // by the first cell of the row

// Reads the English rows of arrays.tsv, which the build includes in the program.
Rows englishRows() {
  constexpr std::string_view kTable =
#include "arrays.inc"
      ;
  Rows rows;
  for (const std::string& line : core::StringUtil::splitString(kTable, "\n")) {
    // The table is split into lines first, so that a written \n in a cell becomes a line break
    // without ending the row.
    Row row = core::StringUtil::splitString(core::StringUtil::replaceString(line, "\\n", "\n"), "\t");
    if (row.size() < 2 || row[1] != kLanguages[0]) continue;
    // Without the language cell, the row has the layout that `read` expects: the key in cell 0 and
    // the texts from cell 1.
    row.erase(row.begin() + 1);
    rows[row[0]] = row;
  }
  return rows;
}

// A cell that the row lacks leaves the field alone: a row of two cells gives a tooltip a new
// title, but keeps its text.
void put(std::string& field, const Row& row, std::size_t cell) {
  if (cell < row.size()) field = row[cell];
}

void read(VsMode& mode, const Row& row) {
  put(mode.name, row, 1);
  put(mode.description, row, 2);
}
// The section doesn't store the key, so it needs one element fewer than the row: a row of 5 cells
// grows a section of 3 to 4. It never shrinks, so after a shorter row the remaining elements stay.
// The row must at least contain its key, or `begin() + 1` would be out of range.
void read(Row& creditsSection, const Row& row) {
  if (creditsSection.size() + 1 < row.size()) creditsSection.resize(row.size() - 1);
  std::copy(row.begin() + 1, row.end(), creditsSection.begin());
}
void read(FunBookUnit& unit, const Row& row) {
  put(unit.name, row, 1);
  put(unit.description, row, 2);
  put(unit.feature, row, 3);
}
void read(FunBookPatient& patient, const Row& row) {
  put(patient.name, row, 1);
  put(patient.description, row, 2);
}
void read(std::string& text, const Row& row) { put(text, row, 1); }
void read(Tooltip& tip, const Row& row) {
  put(tip.title, row, 1);
  put(tip.text, row, 2);
}

// Updates the elements of an array from the rows "KEY_0", "KEY_1" and so on, up to the first missing row.
template <class Element>
void applyRows(const Rows& rows, const std::string& key, std::vector<Element>& array) {
  // The array keeps its length, so rows numbered beyond its last element aren't read.
  for (std::size_t i = 0; i < array.size(); ++i) {
    auto row = rows.find(key + "_" + std::to_string(i));
    if (row == rows.end()) return;
    read(array[i], row->second);
  }
}

// Does the same for an array that has only one row, with an element in each cell.
void applyRow(const Rows& rows, const std::string& key, std::vector<std::string>& array) {
  auto row = rows.find(key);
  // For an array of 30 names the row needs 31 cells, including the key. With any other number all
  // old names stay, because names are found by their index.
  if (row != rows.end() && row->second.size() == array.size() + 1)
    array.assign(row->second.begin() + 1, row->second.end());
}

}  // namespace

#define TEXT(name, english) std::string Text::name = english;
#include "english.inc"
#undef TEXT
const std::string Text::TEXT_CP_NAME = "CP";
const std::string Text::TEXT_RANK_NAVER_USER_NAME = "NaverUser";
const std::string Text::TEXT_RANK_ONEMOBILE_USER_NAME = "OneMobileUser";
const std::string Text::TEXT_FORM_LEADER_NOT_TANGO_ACCOUNT_TIPS = "Login with Tango Account! VS with your Friends!!";
const std::string Text::TEXT_FORM_LEADER_NOT_NAVER_ACCOUNT_TIPS = "Login with Naver Account! VS with your Friends!!";

// No later step adds elements to these arrays or removes any, so the lengths set here limit what a
// table can fill.
std::vector<std::string> Text::STAGE_PATIENT_NAME_INFOS(kPatients);
std::vector<VsMode> Text::VS_MODE_INFO_DETAILS = kVsModes;
std::vector<std::vector<std::string>> Text::CREDITS_STR_ARR(kCredits);
std::vector<FunBookUnit> Text::FUNBOOK_UNIT_INFO_ARR = kFunBookUnits;
std::vector<FunBookPatient> Text::FUNBOOK_PATIENT_INFO_ARR = kFunBookPatients;
std::vector<std::string> Text::Scene_TransForm_TIPS(kTips);
std::vector<Tooltip> Text::ITEM_TIPS_DESCRIPTION(kItemTips);
std::vector<Tooltip> Text::MAGIC_TIPS_DESCRIPTION(kMagicTips);
// Static variables of one source file are initialized from top to bottom, so this must stay below
// the strings and arrays that it changes. `BuiltIn.inc` is applied last and thus wins over
// `english.inc`.
[[maybe_unused]] static const bool isBuiltIn = [] {
  Text::applyArrays(englishRows());
#define TEXT(name, text) Text::name = text;
#include "engine/texts/BuiltIn.inc"
#undef TEXT
  return true;
}();
bool Text::isLanguageLoaded = false;

void Text::applyTexts(const std::map<std::string, std::string>& texts) {
  for (const Entry& entry : kReplaceable)
    if (auto found = texts.find(entry.name); found != texts.end()) *entry.text = found->second;
}

void Text::applyArrays(const Rows& rows) {
  applyRow(rows, "STAGE_PATIENT_NAME_INFOS", STAGE_PATIENT_NAME_INFOS);
  applyRows(rows, "VS_MODE_INFO_DETAILS", VS_MODE_INFO_DETAILS);
  applyRows(rows, "CREDITS_STR_ARR", CREDITS_STR_ARR);
  applyRows(rows, "FUNBOOK_UNIT_INFO_ARR", FUNBOOK_UNIT_INFO_ARR);
  applyRows(rows, "FUNBOOK_PATIENT_INFO_ARR", FUNBOOK_PATIENT_INFO_ARR);
  applyRows(rows, "Scene_TransForm_TIPS", Scene_TransForm_TIPS);
  applyRows(rows, "ITEM_TIPS_DESCRIPTION", ITEM_TIPS_DESCRIPTION);
  applyRows(rows, "MAGIC_TIPS_DESCRIPTION", MAGIC_TIPS_DESCRIPTION);
}

void Text::loadLanguageXML(std::function<void(bool)> done) {
  struct Tables {
    std::vector<Row> texts, arrays, numbers;
  };
  // Shared by the loading callbacks and the join, since this function may return before they run.
  auto tables = std::make_shared<Tables>();
  base::Join join(base::Scope::program(), "texts", [tables, done = std::move(done)] {
    std::map<std::string, int> numbers;
    // A row with a name but no second cell counts as 0, not as missing.
    for (const Row& row : tables->numbers)
      if (!row.empty()) numbers[row[0]] = row.size() > 1 ? platform::wholeNumber(row[1]) : 0;
    FormLayoutArg::readNumbers(numbers);

    std::map<std::string, std::string> texts;
    for (std::size_t i = 1; i < tables->texts.size(); ++i)  // skips the header
      if (tables->texts[i].size() > 1) texts[tables->texts[i][0]] = tables->texts[i][1];
    applyTexts(texts);

    std::map<std::string, Row> arrays;
    // `row[0]` is read before the assignment empties the row. If a key occurs twice, the last row
    // counts.
    for (Row& row : tables->arrays)
      if (!row.empty()) arrays[row[0]] = std::move(row);
    applyArrays(arrays);
    isLanguageLoaded = true;
    done(!texts.empty());
  });
  for (auto [file, rows] :
       {std::pair("languge.xml", &Tables::texts), std::pair("langugeArr.xml", &Tables::arrays),
        std::pair("layoutArg.xml", &Tables::numbers)})
    loading::load(
        base::Scope::program(), loading::getExcelFile(file), loading::Kind::EncryptedTable,
        [tables, rows = rows, ended = join.part(file)](const loading::Content& content) {
          (*tables).*rows = content.rows;
          ended(content.good);
        });
  join.go();
}

namespace {
int nameVersion() {
  // A setting outside 0 to 2 counts as 0, so that the index fits the three names in both functions
  // below.
  int version = config::ConfigDynamic::GAME_NAME_VERSION;
  return version >= 0 && version <= 2 ? version : 0;
}
}  // namespace

const std::string& Text::gameNameByLanguage() {
  const std::string* names[] = {&TEXT_GAME_NAME_VERSION_0, &TEXT_GAME_NAME_VERSION_1, &TEXT_GAME_NAME_VERSION_2};
  return *names[nameVersion()];
}

std::string Text::gameNameByEnglish() {
  static const char* const names[] = {"Velbrook", "Dr.Quillon", "Velbrook's Puzzle"};
  return names[nameVersion()];
}

std::string Text::getWinDescription(int type, unsigned second, int stageIndex, int levelIndex) {
  constexpr int kFirstChallengeStage = 90;
  if (stageIndex >= kFirstChallengeStage) {
    // For stage 91 and level 4 this looks for 910005. If no mode has that number, the description
    // is empty.
    for (const VsMode& mode : VS_MODE_INFO_DETAILS)
      if (mode.stageLevel == stageIndex * 10000 + levelIndex + 1) return ". " + mode.name;
    return "";
  }
  // For types 2 and 3, `second` only tells whether there is a time limit. Its value appears only
  // in the text of type 1.
  switch (type) {
    case 0:
      return TXT_WIN_DESCRIPTION_DESTROY_PORTAL;
    case 1:
      return TXT_WIN_DESCRIPTION_SURVIVE_IN + std::to_string(second) + TXT_WIN_DESCRIPTION_SECOND;
    case 2:
      return second ? TXT_WIN_DESCRIPTION_GET_CELLS_IN_TIME : TXT_WIN_DESCRIPTION_GET_CELLS;
    case 3:
      return second ? TXT_WIN_DESCRIPTION_GET_BOARDS_IN_TIME : TXT_WIN_DESCRIPTION_GET_BOARDS;
    default:
      return "";
  }
}

std::vector<std::string> Text::names() {
  std::vector<std::string> names;
  for (const Entry& entry : kReplaceable) names.emplace_back(entry.name);
  return names;
}

Placeholder::Placeholder(const char* marker, long long content) : placeholder(marker), value(std::to_string(content)) {}

// Works on its own copy of the text, so the stored one keeps its placeholders. Each search starts
// at the beginning of the text as filled so far, so the order matters if a value contains a later
// marker. A marker that doesn't occur is skipped.
std::string fill(std::string text, std::initializer_list<Placeholder> placeholders) {
  for (const Placeholder& placeholder : placeholders)
    if (std::size_t position = text.find(placeholder.placeholder); position != text.npos)
      text.replace(position, std::char_traits<char>::length(placeholder.placeholder), placeholder.value);
  return text;
}

}  // namespace texts
