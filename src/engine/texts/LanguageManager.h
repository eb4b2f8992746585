#pragma once
// The current language of the game, and the packs in which languages are installed.
#include <functional>
#include <string>

#include "engine/loading/Pack.h"
#include "engine/loading/ResourcePaths.h"

namespace texts {

class LanguageManager {
 public:
  inline static std::string& CURRENT_LANGUAGE_TYPE = loading::language;

  // Chooses the language when the game starts: the saved one or, if that isn't installed, the device's language. If
  // that isn't installed either, the first language in the settings is used.
  static void initLanguageType(const std::string& saved, const std::string& device);
  static bool isLanguageKnown(const std::string& code);  // whether the game exists in this language
  // Whether the settings offer this language, and its files are installed.
  static bool isLanguagePackInstalled(const std::string& code);

  static loading::Pack pack(const std::string& code);
  // Finds out whether a language's pack must be downloaded before the game can switch to it. If the server doesn't
  // answer, an installed pack is good enough. Returns false, without calling `checked`, if the game can't switch to
  // this language, or already uses it.
  static bool checkLanguagePack(
      const base::Life& life, const std::string& code, std::function<void(bool download)> checked);
};

}  // namespace texts
