#pragma once
// All texts of the game, in all languages.
#include <array>
#include <map>
#include <string>

#include "engine/texts/Languages.h"
#include "pack/data/SourceTable.h"

namespace pack {

using texts::kLanguageCount, texts::kLanguages, texts::languageIndex;

// Part of the names of language folders and packs. Must be the same as the setting `LANGUAGE_TYPE_PLATFORM_SUFFIX`.
inline constexpr const char* kPlatformSuffix = "desktop";
std::string languageFolder(int language);  // "language_en_desktop"

class Texts {
 public:
  using Translations = std::array<std::string, kLanguageCount>;

  explicit Texts(Package& package);

  // Returns a text in all languages, or null. Most keys are in the first column of their table, such as
  // "TEXT_GIFT_NAME". For names.tsv, the key consists of kind, id and field, such as "goods 9 name". For arrays.tsv, it
  // ends with the number of an entry, such as "STAGE_PATIENT_NAME_INFOS/2"; without a number it means the first entry.
  const Translations* find(const std::string& key) const;
  const std::string* find(const std::string& key, const std::string& language) const;
  // Returns a text in one language. Throws a `ContentError` for `line` if it is missing.
  const std::string& get(const std::string& key, int language, int line) const;

  // Reports a text of this row if it has more than `maxLetters` letters. Chinese and Korean letters count as two, and
  // so does each placeholder.
  void checkLength(
      Package& package, const SourceTable::Row& row, const std::string& key, int language, int maxLetters) const;

  SourceTable texts, arrays, names, words, lines;  // the tables from which the texts come

 private:
  void addText(const SourceTable::Row& row, const std::string& key);
  std::map<std::string, Translations> translations_;
};

}  // namespace pack
