#pragma once
// Every text of the sources, in all languages.
#include <array>
#include <map>
#include <string>

#include "engine/texts/Languages.h"
#include "pack/data/SourceTable.h"

namespace pack {

using texts::kLanguageCount, texts::kLanguages, texts::languageNamed;

// What the names of folders and packs end in: LANGUAGE_TYPE_PLATFORM_SUFFIX of the configuration.
inline constexpr const char* kSuffix = "desktop";
std::string languageFolder(int language);  // "language_en_desktop"

class Texts {
 public:
  using Words = std::array<std::string, kLanguageCount>;

  explicit Texts(Package& package);

  // By key: "TEXT_GIFT_NAME", "goods 9 name" (kind, id and field of the names), or
  // "STAGE_PATIENT_NAME_INFOS/2" for the second entry of an array, whose key alone stands for the first. None
  // when there is no such text.
  const Words* find(const std::string& key) const;
  const std::string* find(const std::string& key, const std::string& language) const;
  // The same, in a language; a missing text is a mistake of this line.
  const std::string& get(const std::string& key, int language, int line) const;

  SourceTable texts, arrays, names, words, lines;  // as they stand in their files

 private:
  void put(const SourceTable::Row& row, const std::string& key);
  std::map<std::string, Words> words_;
};

}  // namespace pack
