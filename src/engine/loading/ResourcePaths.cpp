/*
 * Joins configured folders, the current `language` and the platform suffix into paths, without
 * checking whether the files exist. Most functions go through `resourcePath`, which puts the
 * language folder between the root and the resource folder when asked to. The functions for
 * sprites and screens derive the companions of an image by replacing its extension.
 */
#include "engine/loading/ResourcePaths.h"

#include "engine/config/Config.h"
#include "engine/config/ConfigDynamic.h"

namespace loading {
namespace {

using config::Config;

const std::string& suffix() { return config::ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX; }
bool isWeb() { return suffix() == "web"; }

std::string resourcePath(const std::string& folder, const std::string& filename, bool fromLanguage) {
  return Config::RES_ROOT + (fromLanguage ? getLanguageFolder(language) + "/" : "") + folder + filename;
}

struct SplitName {
  std::string base, extension;  // both are empty if `split` doesn't know the extension
};
// Cuts at the last occurrence of the extension and drops what follows: "a.png?v=1" gives "a" and
// ".png". The extensions are tried in the listed order, so ".png" wins if a name contains several.
SplitName split(const std::string& file) {
  for (const char* extension : {".png", ".atf", ".movie"})
    if (std::size_t position = file.rfind(extension); position != file.npos)
      return {file.substr(0, position), extension};
  return {};
}

}  // namespace

std::string getRootFile(const std::string& filename) { return Config::RES_ROOT + filename; }

std::string getLanguageFolder(const std::string& language) {
  return Config::LANGUAGE_PREFIX + "_" + language + "_" + suffix();
}

std::string getAssetFile(const std::string& filename, bool fromLanguage) {
  return resourcePath(Config::ASSETS_PATH, filename, fromLanguage);
}

std::string getScriptFile(const std::string& filename, bool fromLanguage) {
  // In iOS mode the path has neither the resource root nor a language folder, and `fromLanguage`
  // has no effect.
  return Config::IOS_MODE ? Config::SCRIPT_PATH + filename : resourcePath(Config::SCRIPT_PATH, filename, fromLanguage);
}

std::string getExcelFile(const std::string& filename, bool fromLanguage) {
  return resourcePath(Config::EXCEL_PATH, filename, fromLanguage);
}

std::string getXmlFile(const std::string& filename) { return resourcePath(Config::XML_PATH, filename, false); }
std::string getMusicFile(const std::string& filename) { return resourcePath(Config::MUSIC_PATH, filename, false); }

// With the suffix "desktop" and language "en", "a.html" gives "help/help_desktop_en/a.html". For
// the web, the resource root replaces the leading "help/". The suffix comes before the language
// here, unlike in the promotion folder.
std::string getHelpFile(const std::string& filename) {
  std::string file = "help_" + suffix() + "_" + language + "/" + filename;
  return isWeb() ? getRootFile(file) : "help/" + file;
}

std::string getPromotionFile(const std::string& filename) {
  const std::string &type = config::ConfigDynamic::PROMOTION_PLATFORM_TYPE,
                    folder = "promotion_" + language + "_" + suffix();
  if (isWeb()) return getRootFile(folder + "/" + filename);
  // Only this path includes the promotion type: type "x" gives
  // "shop_promotion/promotion_en_desktop_x/" for English on "desktop", and an empty type adds no
  // underscore.
  return "shop_promotion/" + folder + (type.empty() ? "" : "_" + type) + "/" + filename;
}

std::vector<std::string> getSpriteSeriesFiles(const std::string& file, bool needXml, bool needJson, bool needFnt) {
  SplitName name = split(file);
  if (name.extension.empty()) return {};
  std::vector<std::string> files{file};
  if (needXml) files.push_back(name.base + ".xml");
  if (needJson) files.push_back(name.base + ".json");
  // The font description is added only if neither the XML nor the JSON was requested.
  if (needFnt && !needXml && !needJson) files.push_back(name.base + ".fnt");
  return files;
}

// For "shop.png" with `isFormBase`, the names are shop.png, shop.xml, shopLanguge.png,
// shopLanguge.xml and shop_LayoutInfo.xml. The overlay comes from the language folder, the rest
// from the common assets. An unknown extension gives an empty list, without overlay or layout.
std::vector<std::string> getSpriteSeriesFilesForForm(const std::string& file, const FormFiles& options) {
  std::vector<std::string> files = getSpriteSeriesFiles(options.isStorageFile ? file : getAssetFile(file));
  if (files.empty()) return files;
  SplitName name = split(file);
  if (options.needLanguage)
    for (const std::string& overlay : {name.base + "Languge" + name.extension, name.base + "Languge.xml"})
      files.push_back(options.isStorageFile ? overlay : getAssetFile(overlay, true));
  if (options.isFormBase)
    files.push_back(getAssetFile((options.layoutName.empty() ? name.base : options.layoutName) + "_LayoutInfo.xml"));
  return files;
}

}  // namespace loading
