#pragma once
// The fonts of the game by their role. A text field takes a role's name when it is made; some change with the language.
#include <functional>
#include <map>
#include <string>

#include "base/Scope.h"

namespace media {

class FontManager {
 public:
  inline static std::string BITMAP_FONT_BASIC_TXT = "StageTxtFnt", BITMAP_FONT_TIPS_TXT = "StageTxtFnt",
                            BITMAP_FONT_SCRIPT_DIALOG_TXT = "black bold";
  inline static const std::string BITMAP_FONT_STAGE_TXT = "StageTxtFnt", BITMAP_FONT_IMPACT_TXT = "Impact",
                                  BITMAP_FONT_SMUDGER_LET_TXT = "Smudger LET",
                                  BITMAP_FONT_BLACK_BOLD_TXT = "black bold";

  static const std::map<std::string, const std::string*>& roles();  // what drawings call them, "basic", "script"…
  static const std::string& byKey(const std::string& layoutKey);    // the basic one for an unknown key

  // Each makes sure its fonts are registered and answers once, also when a file cannot be read. At once when all are.
  static void initFont(std::function<void()> done);  // sets the roles for the current language, too
  static void registerStageTopicFont(std::function<void()> done);
  static void registerCombosFont(std::function<void()> done);
  static void unregisterBasicFont();  // while the old language is still the current one
};

}  // namespace media
