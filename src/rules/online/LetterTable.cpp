/*
 * Parses a table of letters, separated by tabs, into checked records and a list of errors. The
 * first row that isn't empty gives the columns of each language, and every later one is split into
 * cells and turned into a letter. The helpers refuse bad input by throwing std::invalid_argument,
 * which the constructor catches for each row, so one bad row costs only itself, while a bad
 * heading row ends the reading. Cells are views into the constructor's copy of the text, and
 * letters copy what they keep.
 */
#include "rules/online/LetterTable.h"

#include <algorithm>
#include <charconv>
#include <iterator>
#include <stdexcept>

#include "base/Numbers.h"
#include "platform/data/Json.h"
#include "platform/data/Text.h"
#include "platform/data/Xml.h"
#include "platform/files/Request.h"
#include "rules/online/Wire.h"
#include "rules/tables/MailAdjunctDataManager.h"

namespace online {

// Splits at each tab; the last cell is the one after which no tab is found. An empty cell is
// refused, so that a forgotten value can't pass for one left out on purpose.
static std::vector<std::string_view> cellsOf(std::string_view row) {
  std::vector<std::string_view> cells;
  for (std::size_t end = 0; end != row.npos;) {
    end = row.find('\t');
    cells.push_back(row.substr(0, end));
    if (cells.back().empty()) throw std::invalid_argument("a cell is empty; write \"-\" if there is no value");
    if (end != row.npos) row.remove_prefix(end + 1);
  }
  return cells;
}

static bool isText(const base::Value& value) { return value.isText(); }
// The fraction is dropped before the test, so 1.5 passes as 1, but 0.5 becomes 0 and is refused.
static bool isAmount(const base::Value& value) { return base::truncate(value.real()) > 0; }
static bool areItems(const base::Value& value) {
  auto isItem = [](auto& item) { return platform::realNumber(item.first) >= 0 && isAmount(item.second); };
  return value.isRecord() && std::ranges::all_of(value.fields(), isItem);
}

using Keys = tables::MailAdjunctDataManager;

// A notice is an image, and optionally a page that opens on a tap. Its attachment has the addresses of both, and
// nothing else.
static void checkNotice(const base::Value& attachment) {
  if (!attachment.has(Keys::MAIL_ADJUNCT_OBJECT_KEY_PUSH_RES_URL))
    throw std::invalid_argument("a notice needs \"resUrl\", the address of its image");
  for (auto& [key, value] : attachment.fields()) {
    if (key != Keys::MAIL_ADJUNCT_OBJECT_KEY_PUSH_RES_URL && key != Keys::MAIL_ADJUNCT_OBJECT_KEY_PUSH_TAG_URL)
      throw std::invalid_argument("the attachment of a notice can't contain \"" + key + '"');
    if (!platform::isWebAddress(value.text()))
      throw std::invalid_argument('"' + key + "\" doesn't begin with https://");
  }
}

// Refuses attachments that the game can't read. Otherwise, players wouldn't get their gifts, but the letter would count
// as opened.
static void checkAttachment(const std::string& text, bool isNotice, const std::set<int>& items) {
  // Maps each permitted key to the check of its value. A key that isn't here makes the whole
  // attachment invalid, so a new kind of gift needs an entry.
  static const std::map<std::string_view, bool (*)(const base::Value&)> kKnown = {
      {Keys::MAIL_ADJUNCT_OBJECT_KEY_CP, isAmount},         {Keys::MAIL_ADJUNCT_OBJECT_KEY_ELIXIR, isAmount},
      {Keys::MAIL_ADJUNCT_OBJECT_KEY_ENERGY, isAmount},     {Keys::MAIL_ADJUNCT_OBJECT_KEY_GIFTS, isAmount},
      {Keys::MAIL_ADJUNCT_OBJECT_KEY_ITEMS, areItems},      {Keys::MAIL_ADJUNCT_OBJECT_KEY_PUSH_RES_URL, isText},
      {Keys::MAIL_ADJUNCT_OBJECT_KEY_PUSH_TAG_URL, isText},
  };
  // No text counts as an empty record, which is fine for news and mail, while a notice then fails
  // for lack of its image.
  auto attachment = text.empty() ? base::Value::record() : platform::parseJson(text);
  if (!attachment || !attachment->isRecord())
    throw std::invalid_argument("the attachment isn't a complete JSON object");
  for (auto& [key, value] : attachment->fields()) {
    auto known = kKnown.find(key);
    if (known == kKnown.end()) throw std::invalid_argument("the attachment has an unknown key: " + key);
    if (!known->second(value))
      throw std::invalid_argument("the value of \"" + key + "\" in the attachment isn't valid");
  }
  for (auto& [id, count] : (*attachment)[Keys::MAIL_ADJUNCT_OBJECT_KEY_ITEMS].fields())
    if (!items.empty() && !items.contains(platform::wholeNumber(id)))
      throw std::invalid_argument("there is no item with the number " + id);
  // Has to come after the loop over the fields, which has made sure that both addresses are text.
  if (isNotice) checkNotice(*attachment);
}

// For each language, the indices of the columns with topic and message.
using Columns = std::map<std::string, std::pair<std::size_t, std::size_t>>;

static Columns columnsOf(const std::vector<std::string_view>& headings, const std::vector<std::string>& languages) {
  constexpr std::string_view kTopic = "topic ";
  Columns columns;
  auto columnOf = [&](const std::string& heading) {
    auto found = std::ranges::find(headings, heading);
    if (found == headings.end()) throw std::invalid_argument("there is no column \"" + heading + "\"");
    return std::size_t(found - headings.begin());
  };
  auto add = [&](const std::string& language) {
    columns[language] = {columnOf("topic " + language), columnOf("message " + language)};
  };
  // The required languages come first, so that a missing one is an error. Then every heading such
  // as "topic de" adds its language too, and needs a "message de" beside it. Adding a language
  // twice only stores the same indices again.
  for (const std::string& language : languages) add(language);
  for (std::string_view heading : headings)
    if (heading.starts_with(kTopic)) add(std::string(heading.substr(kTopic.size())));
  return columns;
}

static LetterTable::Letter letterOf(
    const std::vector<std::string_view>& cells, const Columns& columns, const std::vector<std::string>& languages,
    const std::set<int>& items) {
  constexpr std::string_view kKinds[] = {"news", "notice", "mail"};
  constexpr std::size_t kFixedColumns = 4;  // columns before the first language
  if (cells.size() < kFixedColumns) throw std::invalid_argument("cells are missing");
  // A lone "-" stands for no value and becomes an empty string.
  auto cell = [&](std::size_t index) { return cells[index] == "-" ? "" : std::string(cells[index]); };

  LetterTable::Letter letter{.to = cell(2), .attachment = cell(3)};
  const char* end = cells[0].data() + cells[0].size();
  // The number must fill the whole cell: "12a" stops before the end. For 2147483648, from_chars
  // does reach the end but leaves the id at its initial 0, so the test for less than 1 refuses
  // that too.
  bool isNumber = std::from_chars(cells[0].data(), end, letter.id).ptr == end;
  if (!isNumber || letter.id < 1) throw std::invalid_argument("the id must be a number from 1 to 2147483647");
  auto kind = std::ranges::find(kKinds, cells[1]);
  if (kind == std::end(kKinds)) throw std::invalid_argument("the kind must be news, notice or mail");
  // The position in `kKinds` becomes the enum value, so both must keep the same order: "mail" is
  // at 2, as is `Mail`.
  letter.kind = LetterTable::Kind(kind - std::begin(kKinds));
  constexpr std::string_view kWeek = "week ";
  // "week 2" passes; "week 0" and "week x" don't count as weeks, and their blank then gets them
  // refused as accounts.
  bool isForWeek = letter.to.starts_with(kWeek) && platform::wholeNumber(letter.to.substr(kWeek.size())) > 0;
  if (letter.to.find(' ') != letter.to.npos && !isForWeek)  // the names of accounts have no blanks
    throw std::invalid_argument("\"" + letter.to + "\" is neither an account nor a week, such as \"week 2\"");
  checkAttachment(letter.attachment, letter.kind == LetterTable::Notice, items);
  // A row may end early, since its trailing empty cells are cut off. A language whose columns lie
  // beyond the end is left out of the letter, which is an error only for the required ones, below.
  for (auto& [language, column] : columns)
    if (std::max(column.first, column.second) < cells.size())
      letter.words[language] = {cell(column.first), cell(column.second)};
  for (const std::string& language : languages)
    if (!letter.words.contains(language))
      throw std::invalid_argument("topic and message are missing in the language " + language);
  return letter;
}

std::set<int> LetterTable::itemNumbers(std::string_view items) {
  std::set<int> all;
  // Reads the digits at the start of each row and stops at the first other character. Rows that
  // don't begin with a number, such as headings, are skipped.
  for (std::string_view row : split(items, '\n'))
    if (int number; std::from_chars(row.data(), row.data() + row.size(), number).ec == std::errc()) all.insert(number);
  return all;
}

LetterTable::LetterTable(std::string_view file, const std::vector<std::string>& languages, const std::set<int>& items) {
  // Must live until the end of the constructor, as `text`, the rows and the cells all point into
  // it.
  const std::string plain = platform::editedText(file);
  std::string_view text = plain;
  Columns columns;
  for (int line = 1; !text.empty(); ++line) {
    std::string_view row = text.substr(0, text.find('\n'));
    // The last row may have no line break after it, so one more than its size could exceed what is
    // left.
    text.remove_prefix(std::min(text.size(), row.size() + 1));
    // For a row of nothing but tabs, the search returns npos, and adding 1 wraps it to 0, so the
    // row becomes empty and is skipped. It still counts in `line`.
    row = row.substr(0, row.find_last_not_of('\t') + 1);  // spreadsheet programs add empty cells at the end
    if (row.empty()) continue;
    try {
      std::vector<std::string_view> cells = cellsOf(row);
      if (columns.empty()) {
        columns = columnsOf(cells, languages);
        continue;
      }
      Letter letter = letterOf(cells, columns, languages, items);
      // The first letter with an id stays and later ones are errors. A row that was refused before
      // doesn't occupy its id.
      if (std::ranges::find(letters, letter.id, &Letter::id) != letters.end())
        throw std::invalid_argument("another letter has the same id");
      letters.push_back(std::move(letter));
    } catch (const std::invalid_argument& error) {
      errors.push_back({line, error.what()});
      if (columns.empty()) return;  // without a valid first row, the others can't be read
    }
  }
  // Sorts by id from high to low, so a newer letter is one with a higher id, wherever its row is.
  std::ranges::sort(letters, std::greater(), &Letter::id);
}

}  // namespace online
