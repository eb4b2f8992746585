#pragma once
// Which language the game runs in, and the packs that languages come in.
#include <functional>
#include <string>

#include "engine/loading/Pack.h"
#include "engine/loading/ResourcePaths.h"

namespace texts {

class LanguageManager {
 public:
  inline static std::string& CURRENT_LANGUAGE_TYPE = loading::language;

  // At the start: the saved choice, else the device's language, each only if installed; else the first one offered.
  static void initLanguageType(const std::string& saved, const std::string& device);
  static bool isLanguageKnown(const std::string& code);  // whether the game speaks this language
  // Whether the language is offered, and installed with its texts.
  static bool isLanguagePackInstalled(const std::string& code);

  static loading::Pack pack(const std::string& code);
  // False when no switch to this language is possible; then nothing is called. `checked` hears whether the pack must
  // be downloaded; an installed one that cannot be compared is good for now.
  static bool checkLanguagePack(
      const base::Life& life, const std::string& code, std::function<void(bool download)> checked);
};

}  // namespace texts
