#include "pack/data/Texts.h"

#include <fmt/format.h>

#include <algorithm>

#include "pack/ContentError.h"
#include "platform/data/Text.h"

namespace pack {
namespace {

// Replaces each "\n" that is written in a cell with a real line break.
std::string withLineBreaks(std::string text) {
  for (std::size_t at = 0; (at = text.find("\\n", at)) != text.npos; ++at) text.replace(at, 2, "\n");
  return text;
}

// Counts letters for the limits in room.tsv. Chinese and Korean ones count as two, and so does each placeholder.
int countLetters(const std::string& text) {
  int count = 0;
  bool isMark = false;
  std::u32string letters = platform::codePoints(text);
  for (std::size_t i = 0; i < letters.size(); ++i) {
    if (letters.compare(i, 2, U"[%") == 0) {
      isMark = true;
      count += 2;
    }
    if (!isMark) count += letters[i] >= 0x2E80 ? 2 : 1;
    if (letters[i] == U']') isMark = false;
  }
  return count;
}

// Returns the placeholders of a text, such as [%count%], which the game replaces with values.
std::vector<std::string> placeholdersIn(const std::string& text) {
  std::vector<std::string> marks;
  for (std::size_t at = 0; (at = text.find("[%", at)) != text.npos; at += 2)
    marks.push_back(text.substr(at, text.find(']', at) - at));
  std::ranges::sort(marks);
  return marks;
}

}  // namespace

std::string languageFolder(int language) {
  return std::string("language_") + kLanguages[language] + "_" + kPlatformSuffix;
}

Texts::Texts(Package& package)
    : texts(package, package.content / "texts/texts.tsv"),
      arrays(package, package.content / "texts/arrays.tsv", true),
      names(package, package.content / "texts/names.tsv"),
      words(package, package.content / "texts/words.tsv"),
      lines(package, package.content / "guide/lines.tsv") {
  const SourceTable answers(package, package.content / "texts/answers.tsv"),  // also compiled into the service
      roomTable(package, package.content / "texts/room.tsv");
  auto measure = [&](const SourceTable::Row& row, const std::string& key, int language, const std::string& text) {
    for (const SourceTable::Row& place : roomTable.rows) {
      if (!key.starts_with(place["texts"]) || !(place.isNone("field") || key.ends_with(place["field"]))) continue;
      if (const int letters = countLetters(text), room = place.number("letters"); letters > room)
        package.reportError(
            row.table->file, row.line,
            fmt::format(
                "\"{}\" has {} letters in {}; there is room for {}", text, letters, kLanguages[language], room));
    }
  };
  auto add = [&](const SourceTable::Row& row, const std::string& key) {
    addText(row, key);
    const Translations& words = translations_[key];
    for (int language = 0; language < kLanguageCount; ++language) {
      measure(row, key, language, words[language]);
      if (placeholdersIn(words[language]) != placeholdersIn(words[0]))
        package.reportError(
            row.table->file, row.line,
            fmt::format("{} has other placeholders in {} than in {}", key, kLanguages[language], kLanguages[0]));
    }
  };
  for (const SourceTable* table : std::initializer_list<const SourceTable*>{&texts, &words, &lines, &answers})
    table->forEach([&](const SourceTable::Row& row) { add(row, row.cells[0]); });
  names.forEach([&](const SourceTable::Row& row) { add(row, row.cells[0] + " " + row.cells[1] + " " + row.cells[2]); });
  arrays.forEach([&](const SourceTable::Row& row) {
    const int language = languageIndex(row.cells[1]);
    if (language < 0) throw ContentError(row.line, "unknown language " + row.cells[1]);
    for (std::size_t entry = 2; entry < row.cells.size(); ++entry) {
      std::string& word = translations_[row.cells[0] + "/" + std::to_string(entry - 1)][std::size_t(language)];
      if (!word.empty()) throw ContentError(row.line, row.cells[0] + " has two rows for this language");
      word = withLineBreaks(row.cells[entry]);
      measure(row, row.cells[0], language, word);
    }
  });
}

void Texts::addText(const SourceTable::Row& row, const std::string& key) {
  Translations words;
  for (int language = 0; language < kLanguageCount; ++language)
    words[language] = withLineBreaks(row[kLanguages[language]]);
  if (!translations_.emplace(key, std::move(words)).second) throw ContentError(row.line, key + " has two rows");
}

const Texts::Translations* Texts::find(const std::string& key) const {
  auto found = translations_.find(key);
  if (found == translations_.end()) found = translations_.find(key + "/1");
  return found == translations_.end() ? nullptr : &found->second;
}

const std::string* Texts::find(const std::string& key, const std::string& language) const {
  const int place = languageIndex(language);
  const Translations* words = find(key);
  return words && place >= 0 ? &(*words)[std::size_t(place)] : nullptr;
}

const std::string& Texts::get(const std::string& key, int language, int line) const {
  const Translations* words = find(key);
  if (!words || (*words)[language].empty()) throw ContentError(line, "there is no text \"" + key + "\"");
  return (*words)[language];
}

}  // namespace pack
