#pragma once
// Builds the paths of resource files from their names, with the configuration and language at the time of the call.
#include <string>
#include <vector>

namespace loading {

inline std::string language = "en";  // the current language, for files that differ between languages

std::string getRootFile(const std::string& filename);
std::string getLanguageFolder(const std::string& language);  // such as "language_en_desktop"
std::string getAssetFile(const std::string& filename, bool fromLanguage = false);
std::string getScriptFile(const std::string& filename, bool fromLanguage = false);
std::string getExcelFile(const std::string& filename, bool fromLanguage = true);
std::string getXmlFile(const std::string& filename);
std::string getMusicFile(const std::string& filename);

// Files of packs that can be updated from a server (see `Pack`).
std::string getHelpFile(const std::string& filename);
std::string getPromotionFile(const std::string& filename);

// Paths of an image and the files that belong to it, in this order: image, atlas XML, skeleton JSON. With `needFnt`
// alone: image, font description. Empty unless the file is a .png, .atf or .movie.
std::vector<std::string> getSpriteSeriesFiles(
    const std::string& file, bool needXml = true, bool needJson = false, bool needFnt = false);

struct FormFiles {
  bool isStorageFile = false;  // the name is a complete path, not relative to the assets folder
  bool isFormBase = false;     // add the layout file, which is the same in all languages
  bool needLanguage = true;    // add the overlay: an atlas with the images that contain text in the current language
  std::string layoutName = {};
};
// Paths of a screen's files, in this order: atlas image and XML, overlay image and XML, layout.
std::vector<std::string> getSpriteSeriesFilesForForm(const std::string& file, const FormFiles& options);

}  // namespace loading
