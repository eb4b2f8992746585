#pragma once
// Names of files as paths below the configured root. Nothing is remembered: a path reflects configuration and language
// at the moment of the call.
#include <string>
#include <vector>

namespace loading {

inline std::string language = "en";  // of all files that exist in several

std::string getRootFile(const std::string& filename);
std::string getLanguageFolder(const std::string& language);  // "language_en_desktop", without a slash
std::string getAssetFile(const std::string& filename, bool fromLanguage = false);
std::string getScriptFile(const std::string& filename, bool fromLanguage = false);
std::string getExcelFile(const std::string& filename, bool fromLanguage = true);
std::string getXmlFile(const std::string& filename);
std::string getMusicFile(const std::string& filename);

// Files of packs that are kept up to date; on the web they are read below the root.
std::string getHelpFile(const std::string& filename);
std::string getPromotionFile(const std::string& filename);

// A picture with its companions, in this order: picture, atlas XML, skeleton JSON; or picture, font description.
// Empty when the file is no picture.
std::vector<std::string> getSpriteSeriesFiles(
    const std::string& file, bool needXml = true, bool needJson = false, bool needFnt = false);

struct FormFiles {
  bool isStorageFile = false;  // the name is a path of its own, not one below the assets
  bool isFormBase = false;     // with the layout file, always from the common folder
  bool needLanguage = true;    // with the language's overlay
  std::string layoutName = {};
};
// Picture and XML of a screen's atlas, then those of its overlay, then the layout.
std::vector<std::string> getSpriteSeriesFilesForForm(const std::string& file, const FormFiles& options);

}  // namespace loading
