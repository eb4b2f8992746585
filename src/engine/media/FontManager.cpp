/*
 * Picks a font name for each text role by language, and loads font files on demand. `initFont` has
 * to run after the language is set, since it assigns names that `byKey` hands out. It loads the
 * stage font and the language's own font; the impact and combo fonts wait for their own register
 * functions.
 */
#include "engine/media/FontManager.h"

#include "base/Join.h"
#include "engine/loading/FileLoader.h"
#include "engine/loading/ResourcePaths.h"
#include "engine/texts/LanguageManager.h"
#include "platform/display/TextField.h"

namespace media {
namespace {

const std::string& language() { return texts::LanguageManager::CURRENT_LANGUAGE_TYPE; }
std::string languageFont() { return "BitmapFont_" + language(); }

void load(const std::string& name, const std::string& file, bool fromLanguage, std::function<void(bool)> done) {
  // A font that is already registered isn't loaded again, and `done` then runs before `load`
  // returns.
  if (platform::Font::find(name)) return done(true);
  loading::load(
      base::Scope::program(), loading::getAssetFile("bitmapfont/" + file + ".fnt", fromLanguage), loading::Kind::Xml,
      [done = std::move(done)](const loading::Content& content) {
        // The images of the letters are in the folder for all languages, since languages share them.
        done(content.good && platform::Font::registerFont(content.xml, loading::getAssetFile("bitmapfont/")));
      });
}

}  // namespace

// The map holds pointers, so names that `initFont` assigns later are seen without rebuilding it.
const std::map<std::string, const std::string*>& FontManager::roles() {
  static const std::map<std::string, const std::string*> roles = {
      {"basic", &BITMAP_FONT_BASIC_TXT},          {"tips", &BITMAP_FONT_TIPS_TXT},
      {"script", &BITMAP_FONT_SCRIPT_DIALOG_TXT}, {"stage", &BITMAP_FONT_STAGE_TXT},
      {"impact", &BITMAP_FONT_IMPACT_TXT},        {"let", &BITMAP_FONT_SMUDGER_LET_TXT},
      {"black", &BITMAP_FONT_BLACK_BOLD_TXT},     {"combo", &BITMAP_FONT_SMUDGER_LET_TXT}};
  return roles;
}

const std::string& FontManager::byKey(const std::string& layoutKey) {
  auto role = roles().find(layoutKey);
  return role == roles().end() ? BITMAP_FONT_BASIC_TXT : *role->second;
}

void FontManager::initFont(std::function<void()> done) {
  // In English, basic and tips texts share the stage font. Other languages use their own, such as
  // "BitmapFont_cn" for "cn", which still takes the bold black font for dialogs.
  if (language() == "en") {
    BITMAP_FONT_BASIC_TXT = BITMAP_FONT_TIPS_TXT = BITMAP_FONT_STAGE_TXT;
    BITMAP_FONT_SCRIPT_DIALOG_TXT = BITMAP_FONT_BLACK_BOLD_TXT;
  } else {
    BITMAP_FONT_BASIC_TXT = BITMAP_FONT_TIPS_TXT = languageFont();
    BITMAP_FONT_SCRIPT_DIALOG_TXT = language() == "cn" ? BITMAP_FONT_BLACK_BOLD_TXT : languageFont();
  }
  base::Join join(base::Scope::program(), "fonts", std::move(done));
  load(BITMAP_FONT_STAGE_TXT, "StageTxtFnt", false, join.part("StageTxtFnt"));
  load(languageFont(), languageFont(), true, join.part(languageFont()));
  join.go();
}

void FontManager::registerStageTopicFont(std::function<void()> done) {
  // The file's name really is misspelled.
  load(BITMAP_FONT_IMPACT_TXT, "IMAPCT", false, [done = std::move(done)](bool) { done(); });
}

// `done` runs even if loading fails, so it must not be empty.
void FontManager::registerCombosFont(std::function<void()> done) {
  load(BITMAP_FONT_SMUDGER_LET_TXT, "Smudger LET", false, [done = std::move(done)](bool) { done(); });
}

// The name comes from the current language, so this has to be called before the language changes.
void FontManager::unregisterBasicFont() { platform::Font::unregister(languageFont()); }

}  // namespace media
