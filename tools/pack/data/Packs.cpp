/*
 * Packs parts of a finished package into zip archives, and writes an MD5 marker for each. One list
 * says which folders go into which archive, and the archives are then made in parallel. The
 * markers of the language folders are also put into the package itself; both come from the same
 * function, so equal files give equal markers.
 */
#include "pack/data/Packs.h"

#include <fmt/format.h>
#include <zip.h>

#include <algorithm>
#include <fstream>
#include <stdexcept>

#include "pack/Parallel.h"
#include "pack/data/Texts.h"
#include "platform/data/Text.h"

namespace pack {
namespace {

struct Pack {
  std::string folder;           // in the package; "" is the whole package
  std::string name;             // file name of the archive, without its extension
  std::string prefix = {};      // all paths in the archive begin with it
  std::string pathFilter = {};  // if set, only files with this text in their path are packed
};

// The archive of a language keeps the folder's name in its paths, while those for help and
// promotions hold paths relative to their own folder. The names must differ, since each becomes a
// file in the same target folder.
std::vector<Pack> packs() {
  std::vector<Pack> all{{"signInAwards/", "signInAwards"}, {"", "notice", "", "/formpushnotification/"}};
  for (int language = 0; language < kLanguageCount; ++language) {
    const std::string folder = languageFolder(language);
    all.push_back({folder + "/", folder, folder + "/"});
    for (const std::string& other : {helpFolder(language), promotionFolder(language)})
      all.push_back({other, fs::path(other).parent_path().filename().string()});
  }
  return all;
}

// Sorted because a directory is listed in no fixed order, and the markers depend on the order. A
// missing folder gives an empty list, and an empty filter matches all files.
std::vector<fs::path> filesBelow(const fs::path& folder, const std::string& pathFilter = "") {
  std::vector<fs::path> files;
  if (fs::exists(folder))
    for (auto& entry : fs::recursive_directory_iterator(folder))
      if (entry.is_regular_file() && entry.path().generic_string().find(pathFilter) != std::string::npos)
        files.push_back(entry.path());
  std::sort(files.begin(), files.end());
  return files;
}

// Returns a hash of all paths and contents. It doesn't depend on when and where the package was built.
std::string markerOf(const fs::path& folder, const std::string& pathFilter = "") {
  std::string sums;
  for (const fs::path& file : filesBelow(folder, pathFilter))
    sums += file.lexically_relative(folder).generic_string() + " " + platform::md5(readText(file)) + "\n";
  return platform::md5(sums);
}

void writeArchive(const Pack& pack, const fs::path& package, const fs::path& target) {
  const auto files = filesBelow(package / pack.folder, pack.pathFilter);
  // No archive is made for an empty folder; `writeDownloads` then leaves out the marker.
  if (files.empty()) return;
  zip_t* zip = zip_open(target.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);  // `zip_close` replaces an older archive
  if (!zip) throw std::runtime_error("cannot write " + target.string());
  for (const fs::path& file : files) {
    const std::string name = pack.prefix + file.lexically_relative(package / pack.folder).generic_string();
    // libzip reads the file only in `zip_close`, so it must stay in place until then.
    zip_source_t* source = zip_source_file(zip, file.c_str(), 0, -1);
    if (!source || zip_file_add(zip, name.c_str(), source, ZIP_FL_ENC_UTF_8) < 0) {
      // A source belongs to the archive only once it has been added, so after a failure it has to
      // be freed here.
      zip_source_free(source);
      zip_discard(zip);
      throw std::runtime_error("cannot pack " + file.string());
    }
  }
  if (zip_close(zip) < 0) {
    // A failed `zip_close` leaves the archive open, so it still has to be discarded.
    zip_discard(zip);
    throw std::runtime_error("cannot write " + target.string());
  }
}

}  // namespace

// The slash at the end matters: `packs` takes the parent path to drop it, and uses what remains as
// the archive's name.
std::string helpFolder(int language) { return fmt::format("help/help_{}_{}/", kPlatformSuffix, kLanguages[language]); }

std::string promotionFolder(int language) {
  return fmt::format("shop_promotion/promotion_{}_{}/", kLanguages[language], kPlatformSuffix);
}

void writeMarkers(Package& package) {
  for (int language = 0; language < kLanguageCount; ++language)
    package.write(languageFolder(language) + ".zip.md5", markerOf(package.target / languageFolder(language)));
}

void writeDownloads(const fs::path& package, const fs::path& folder) {
  fs::create_directories(folder);
  const std::vector<Pack> all = packs();
  parallelFor(all.size(), [&](std::size_t i) {
    const fs::path archive = folder / (all[i].name + ".zip");
    writeArchive(all[i], package, archive);
    if (fs::exists(archive))
      std::ofstream(archive.string() + ".md5") << markerOf(package / all[i].folder, all[i].pathFilter);
  });
}

}  // namespace pack
