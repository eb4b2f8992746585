#pragma once
// The fonts of the game, by role. Some roles have another font in each language, so read the name of the font when you
// create a text field, and don't keep it.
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

  static const std::map<std::string, const std::string*>& roles();  // key: name in drawings, such as "basic"
  static const std::string& byKey(const std::string& layoutKey);    // the basic font if the key is unknown

  // These three functions load fonts, unless they are already loaded. Then they call `done`, even if a file is missing.
  static void initFont(std::function<void()> done);  // also sets the roles for the current language
  static void registerStageTopicFont(std::function<void()> done);
  static void registerCombosFont(std::function<void()> done);
  static void unregisterBasicFont();  // call it before the language changes
};

}  // namespace media
