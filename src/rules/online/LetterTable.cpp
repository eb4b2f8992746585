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

static std::vector<std::string_view> cellsOf(std::string_view row) {
  std::vector<std::string_view> cells;
  for (std::size_t end = 0; end != row.npos;) {
    end = row.find('\t');
    cells.push_back(row.substr(0, end));
    if (cells.back().empty()) throw std::invalid_argument("a cell is empty; \"-\" stands for none");
    if (end != row.npos) row.remove_prefix(end + 1);
  }
  return cells;
}

static bool isText(const base::Value& value) { return value.isText(); }
static bool isAmount(const base::Value& value) { return base::cut(value.real()) > 0; }
static bool areItems(const base::Value& value) {
  auto isItem = [](auto& item) { return platform::realNumber(item.first) >= 0 && isAmount(item.second); };
  return value.isRecord() && std::ranges::all_of(value.fields(), isItem);
}

using Words = tables::MailAdjunctDataManager;

// A notice is nothing but the file at its address.
static void checkNotice(const base::Value& attachment) {
  if (!attachment.has(Words::MAIL_ADJUNCT_OBJECT_KEY_PUSH_RES_URL))
    throw std::invalid_argument("it has no \"resUrl\", and a notice is what lies there");
  for (auto& [word, value] : attachment.fields()) {
    if (word != Words::MAIL_ADJUNCT_OBJECT_KEY_PUSH_RES_URL && word != Words::MAIL_ADJUNCT_OBJECT_KEY_PUSH_TAG_URL)
      throw std::invalid_argument("no notice can bring \"" + word + '"');
    if (!platform::isWebAddress(value.text()))
      throw std::invalid_argument('"' + word + "\" doesn't begin with https://");
  }
}

// What the game can't read would bring nothing, or something else, and the letter counts as given.
static void checkAttachment(const std::string& text, bool isNotice, const std::set<int>& items) {
  static const std::map<std::string_view, bool (*)(const base::Value&)> kKnown = {
      {Words::MAIL_ADJUNCT_OBJECT_KEY_CP, isAmount},         {Words::MAIL_ADJUNCT_OBJECT_KEY_ELIXIR, isAmount},
      {Words::MAIL_ADJUNCT_OBJECT_KEY_ENERGY, isAmount},     {Words::MAIL_ADJUNCT_OBJECT_KEY_GIFTS, isAmount},
      {Words::MAIL_ADJUNCT_OBJECT_KEY_ITEMS, areItems},      {Words::MAIL_ADJUNCT_OBJECT_KEY_PUSH_RES_URL, isText},
      {Words::MAIL_ADJUNCT_OBJECT_KEY_PUSH_TAG_URL, isText},
  };
  auto attachment = text.empty() ? base::Value::record() : platform::parseJson(text);
  if (!attachment || !attachment->isRecord()) throw std::invalid_argument("its attachment is no whole JSON object");
  for (auto& [word, value] : attachment->fields()) {
    auto known = kKnown.find(word);
    if (known == kKnown.end()) throw std::invalid_argument("its attachment has the unknown word " + word);
    if (!known->second(value)) throw std::invalid_argument("the game can't read what \"" + word + "\" brings");
  }
  for (auto& [id, count] : (*attachment)[Words::MAIL_ADJUNCT_OBJECT_KEY_ITEMS].fields())
    if (!items.empty() && !items.contains(platform::wholeNumber(id)))
      throw std::invalid_argument("there is no item with the number " + id);
  if (isNotice) checkNotice(*attachment);
}

// The columns of topic and message in each language.
using Columns = std::map<std::string, std::pair<std::size_t, std::size_t>>;

static Columns columnsOf(const std::vector<std::string_view>& headings, const std::vector<std::string>& languages) {
  constexpr std::string_view kTopic = "topic ";
  Columns columns;
  auto placeOf = [&](const std::string& heading) {
    auto found = std::ranges::find(headings, heading);
    if (found == headings.end()) throw std::invalid_argument("there is no column \"" + heading + "\"");
    return std::size_t(found - headings.begin());
  };
  auto add = [&](const std::string& language) {
    columns[language] = {placeOf("topic " + language), placeOf("message " + language)};
  };
  for (const std::string& language : languages) add(language);
  for (std::string_view heading : headings)
    if (heading.starts_with(kTopic)) add(std::string(heading.substr(kTopic.size())));
  return columns;
}

static LetterTable::Letter letterOf(
    const std::vector<std::string_view>& cells, const Columns& columns, const std::vector<std::string>& languages,
    const std::set<int>& items) {
  constexpr std::string_view kKinds[] = {"news", "notice", "mail"};
  constexpr std::size_t kFixed = 4;  // columns before those of the languages
  if (cells.size() < kFixed) throw std::invalid_argument("cells are missing");
  auto cell = [&](std::size_t place) { return cells[place] == "-" ? "" : std::string(cells[place]); };

  LetterTable::Letter letter{.to = cell(2), .attachment = cell(3)};
  const char* end = cells[0].data() + cells[0].size();
  bool isNumber = std::from_chars(cells[0].data(), end, letter.id).ptr == end;
  if (!isNumber || letter.id < 1) throw std::invalid_argument("its number is none");
  auto kind = std::ranges::find(kKinds, cells[1]);
  if (kind == std::end(kKinds)) throw std::invalid_argument("its kind is neither news, notice nor mail");
  letter.kind = LetterTable::Kind(kind - std::begin(kKinds));
  checkAttachment(letter.attachment, letter.kind == LetterTable::Notice, items);
  for (auto& [language, column] : columns)
    if (std::max(column.first, column.second) < cells.size())
      letter.words[language] = {cell(column.first), cell(column.second)};
  for (const std::string& language : languages)
    if (!letter.words.contains(language)) throw std::invalid_argument("topic and message are missing in " + language);
  return letter;
}

std::set<int> LetterTable::numbersIn(std::string_view items) {
  std::set<int> all;
  for (std::string_view row : words(items, '\n'))
    if (int number; std::from_chars(row.data(), row.data() + row.size(), number).ec == std::errc()) all.insert(number);
  return all;
}

LetterTable::LetterTable(std::string_view file, const std::vector<std::string>& languages, const std::set<int>& items) {
  const std::string plain = platform::editedText(file);
  std::string_view text = plain;
  Columns columns;
  for (int line = 1; !text.empty(); ++line) {
    std::string_view row = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(text.size(), row.size() + 1));
    row = row.substr(0, row.find_last_not_of('\t') + 1);  // programs that edit tables put empty cells behind the last
    if (row.empty()) continue;
    try {
      std::vector<std::string_view> cells = cellsOf(row);
      if (columns.empty()) {
        columns = columnsOf(cells, languages);
        continue;
      }
      Letter letter = letterOf(cells, columns, languages, items);
      if (std::ranges::find(letters, letter.id, &Letter::id) != letters.end())
        throw std::invalid_argument("its number stands twice");
      letters.push_back(std::move(letter));
    } catch (const std::invalid_argument& mistake) {
      errors.push_back({line, mistake.what()});
      if (columns.empty()) return;  // nothing can be read without them
    }
  }
  std::ranges::sort(letters, std::greater(), &Letter::id);
}

}  // namespace online
