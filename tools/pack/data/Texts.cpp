/*
 * Loads the texts of all languages into one map from key to translations, and checks them on the
 * way. The constructor reads the tables first, then adds their rows. Most tables have a column for
 * each language, so a row fills a whole entry at once through `addText`, while arrays.tsv has a
 * row for each language and fills entries piece by piece. Texts that are too long or have the
 * wrong placeholders are reported but still stored. After construction the map no longer changes,
 * so the pointers that `find` returns stay valid as long as the object lives.
 */
#include "pack/data/Texts.h"

#include <fmt/format.h>

#include <algorithm>

#include "pack/ContentError.h"
#include "platform/data/Text.h"

namespace pack {
namespace {

// Tables write a line break as "\n". Replaces it with a real line break.
std::string withLineBreaks(std::string text) {
  // The search goes on after the inserted line break, which is one letter long.
  for (std::size_t at = 0; (at = text.find("\\n", at)) != text.npos; ++at) text.replace(at, 2, "\n");
  return text;
}

// A placeholder adds 2 at its "[%", and nothing more up to its "]". So "Hi [%n%]!" has 3 + 2 + 1 =
// 6 letters. Line breaks count as one letter each.
int countLetters(const std::string& text) {
  int count = 0;
  bool isInPlaceholder = false;
  // Works on code points, because in UTF-8 a Chinese letter takes several bytes.
  std::u32string letters = platform::codePoints(text);
  for (std::size_t i = 0; i < letters.size(); ++i) {
    if (letters.compare(i, 2, U"[%") == 0) {
      isInPlaceholder = true;
      count += 2;
    }
    if (!isInPlaceholder) count += letters[i] >= 0x2E80 ? 2 : 1;
    // Comes after the counting, so that the "]" itself still belongs to the placeholder.
    if (letters[i] == U']') isInPlaceholder = false;
  }
  return count;
}

// Returns the placeholders of a text, such as [%count%], which the game replaces with values.
std::vector<std::string> placeholdersIn(const std::string& text) {
  std::vector<std::string> placeholders;
  // Without a "]", `npos + 1` wraps to 0 and the length becomes huge, which `substr` cuts at the
  // end of the text.
  for (std::size_t at = 0; (at = text.find("[%", at)) != text.npos; at += 2)
    placeholders.push_back(text.substr(at, text.find(']', at) + 1 - at));  // up to the end if there is no "]"
  // Sorted because translations may use the placeholders in another order. Repeated ones are kept,
  // so their number must match as well.
  std::ranges::sort(placeholders);
  return placeholders;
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
  // These two tables are needed only during construction, so they aren't members.
  const SourceTable answers(package, package.content / "texts/answers.tsv"),  // the answers of the game service
      limits(package, package.content / "texts/room.tsv");
  // Checks a text against every limit whose "texts" begins its key and whose "field", unless it is
  // "-", ends it. A limit for "goods" and "name" applies to "goods 9 name". Several limits can
  // apply to one key.
  auto measure = [&](const SourceTable::Row& row, const std::string& key, int language) {
    for (const SourceTable::Row& limit : limits.rows)
      if (key.starts_with(limit["texts"]) && (limit.isNone("field") || key.ends_with(limit["field"])))
        checkLength(package, row, key, language, limit.number("letters"));
  };
  // If `addText` throws for a repeated key, the checks below are skipped for that row. The first
  // language is the model for the placeholders of the others.
  auto add = [&](const SourceTable::Row& row, const std::string& key) {
    addText(row, key);
    const Translations& translations = translations_[key];
    for (int language = 0; language < kLanguageCount; ++language) {
      measure(row, key, language);
      if (placeholdersIn(translations[language]) != placeholdersIn(translations[0]))
        package.reportError(
            row.table->file, row.line,
            fmt::format("{} has other placeholders in {} than in {}", key, kLanguages[language], kLanguages[0]));
    }
  };
  for (const SourceTable* table : std::initializer_list<const SourceTable*>{&texts, &words, &lines, &answers})
    table->forEach([&](const SourceTable::Row& row) { add(row, row.cells[0]); });
  names.forEach([&](const SourceTable::Row& row) { add(row, row.cells[0] + " " + row.cells[1] + " " + row.cells[2]); });
  // The entries of a row begin at its third cell and are numbered from 1: a row with KEY, a
  // language, A and B stores A as "KEY/1" and B as "KEY/2".
  arrays.forEach([&](const SourceTable::Row& row) {
    const int language = languageIndex(row.cells[1]);
    if (language < 0) throw ContentError(row.line, "unknown language " + row.cells[1]);
    for (std::size_t entry = 2; entry < row.cells.size(); ++entry) {
      const std::string key = row.cells[0] + "/" + std::to_string(entry - 1);
      // Creates the entry if this is the first language to have it. Languages with a shorter list
      // or no row keep an empty text there, which `get` treats as missing.
      std::string& text = translations_[key][std::size_t(language)];
      // `SourceTable` drops rows with empty cells, so a text that is already filled comes from an
      // earlier row.
      if (!text.empty()) throw ContentError(row.line, row.cells[0] + " has two rows for this language");
      text = withLineBreaks(row.cells[entry]);
      measure(row, key, language);
    }
  });
}

// The key must already be in the map in its full form. Unlike `find`, this doesn't try "/1", and
// `at` throws for an unknown key.
void Texts::checkLength(
    Package& package, const SourceTable::Row& row, const std::string& key, int language, int maxLetters) const {
  if (const int letters = countLetters(translations_.at(key)[std::size_t(language)]); letters > maxLetters)
    package.reportError(
        row.table->file, row.line,
        fmt::format("{} has {} letters in {}; there is room for {}", key, letters, kLanguages[language], maxLetters));
}

void Texts::addText(const SourceTable::Row& row, const std::string& key) {
  Translations translations;
  for (int language = 0; language < kLanguageCount; ++language)
    translations[language] = withLineBreaks(row[kLanguages[language]]);
  // `emplace` leaves an existing entry as it is, so the first row keeps its texts.
  if (!translations_.emplace(key, std::move(translations)).second) throw ContentError(row.line, key + " has two rows");
}

const Texts::Translations* Texts::find(const std::string& key) const {
  auto found = translations_.find(key);
  // An exact key goes before the first entry of an array with the same name.
  if (found == translations_.end()) found = translations_.find(key + "/1");
  return found == translations_.end() ? nullptr : &found->second;
}

// Returns null for an unknown language as well as for an unknown key. Unlike `get`, it may return
// an empty text.
const std::string* Texts::find(const std::string& key, const std::string& language) const {
  const int index = languageIndex(language);
  const Translations* translations = find(key);
  return translations && index >= 0 ? &(*translations)[std::size_t(index)] : nullptr;
}

// `language` is used as an index without a check, so it must be from 0 to `kLanguageCount` - 1.
const std::string& Texts::get(const std::string& key, int language, int line) const {
  const Translations* translations = find(key);
  if (!translations || (*translations)[language].empty()) throw ContentError(line, "there is no text \"" + key + "\"");
  return (*translations)[language];
}

}  // namespace pack
