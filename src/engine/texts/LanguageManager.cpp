/*
 * Chooses the language in which the game starts, and tells whether it can switch to another. The
 * offered languages are a list in the settings, which `initLanguageType` first reduces to those in
 * `kLanguages`. A language is usable if it is on that list and its files are installed. The later
 * checks read this list and the current language, so `initLanguageType` must run before them.
 */
#include "engine/texts/LanguageManager.h"

#include <algorithm>

#include "engine/config/Config.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/texts/Languages.h"

namespace texts {
namespace {

std::vector<std::string>& offered() { return config::ConfigDynamic::LANGUAGE_TYPES; }
bool isOffered(const std::string& code) {
  return std::find(offered().begin(), offered().end(), code) != offered().end();
}

// The pack must report itself installed and its main text table must exist; either alone isn't
// enough.
bool isInstalled(const std::string& code) {
  using config::Config;
  std::string texts = loading::getLanguageFolder(code) + "/" + Config::EXCEL_PATH + "languge.xml";
  return LanguageManager::pack(code).isInstalled() &&
         platform::Files::exists(platform::Files::Place::Installation, Config::RES_ROOT + texts);
}

}  // namespace

bool LanguageManager::isLanguageKnown(const std::string& code) { return languageIndex(code) >= 0; }

loading::Pack LanguageManager::pack(const std::string& code) {
  std::string folder = loading::getLanguageFolder(code), name = folder + ".zip";
  const std::string& server = config::ConfigDynamic::LANGUAGE_PACK_URL;
  return {
      server.empty() ? "" : server + name, loading::getRootFile(name + ".md5"), config::Config::RES_ROOT, folder + "/"};
}

bool LanguageManager::isLanguagePackInstalled(const std::string& code) { return isOffered(code) && isInstalled(code); }

void LanguageManager::initLanguageType(const std::string& saved, const std::string& device) {
  // Remove packs that an older version of the game has installed: they would hide the newer files of this version.
  platform::Files::removeOutdatedFiles(config::ConfigVersion::GAME_VERSION);
  // This shortens the list in the settings itself, because `offered` returns a reference to it.
  std::erase_if(offered(), [](const std::string& code) { return !isLanguageKnown(code); });
  // Makes sure that `front()` below has an element.
  if (offered().empty()) offered() = {CURRENT_LANGUAGE_TYPE};
  static const std::pair<const char*, const char*> codes[] = {
      {"zh-CN", "cn"}, {"ko", "kr"}, {"ja", "jp"}, {"zh-TW", "tw"}};
  // A device set to "ko" looks for "kr". One set to "ja" looks for "jp", which isn't in
  // `kLanguages` and was therefore removed above.
  std::string deviceCode = device;
  for (auto& [name, code] : codes)
    if (device == name) deviceCode = code;
  for (const std::string& code : {saved, deviceCode})
    if (isLanguagePackInstalled(code)) {
      CURRENT_LANGUAGE_TYPE = code;
      return;
    }
  CURRENT_LANGUAGE_TYPE = offered().front();
}

bool LanguageManager::checkLanguagePack(
    const base::Life& life, const std::string& code, std::function<void(bool)> checked) {
  if (code == CURRENT_LANGUAGE_TYPE || !isOffered(code)) return false;
  // Without an installed pack the answer is already known, so `checked` runs before this method
  // returns.
  if (!isInstalled(code)) {
    checked(true);
    return true;
  }
  loading::checkPack(
      life, pack(code), [checked](loading::PackState state) { checked(state == loading::PackState::Stale); });
  return true;
}

}  // namespace texts
