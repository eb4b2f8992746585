#include "pack/art/AtlasWriter.h"

#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <cstring>

#include "pack/Parallel.h"
#include "pack/data/Packs.h"
#include "platform/data/Text.h"

namespace pack {
namespace {

constexpr double kDensity = 2, kMargin = 1;
constexpr const char* kLanguageFolder = "language_{}_desktop/assets/";

// Folders in which every picture is a file of its own. With `withXml`, an XML file is written next to each picture, in
// which the picture is named Action_00_00.
struct Folder {
  const char *name, *extension;
  bool withXml;
};
constexpr Folder kFolders[] = {
    {"gemui_vexel/logo/", ".jpg", false},      {"gemui_vexel/sceneTransform/", ".png", false},
    {"gemui_vexel/dialogbox/", ".png", false}, {"gemui_vexel/uibasic/", ".png", false},
    {"gemui_vexel/help/", ".png", false},      {"character_image/", ".png", false},
    {"gemstagebackground/", ".jpg", false},    {"icons/flyicon/", ".atf", false},
    {"icons/iconPVPLv/", ".atf", false},       {"icons/iconVSName/", ".atf", true},
    {"pvpres/sceneshow/", ".atf", true},
};
constexpr std::pair<const char*, const char*> kOtherExtensions[] = {
    {"gemui_vexel/sceneTransform/loading", ".jpg"},
    {"gemui_vexel/sceneTransform/loading2", ".jpg"},
    {"particleeffect/ParticalTexture", ".png"}};

class Writer {
 public:
  Writer(Package& package, const Drawings& drawings) : package_(package), drawings_(drawings) {}

  void write(const std::string& atlas, const AtlasSource& source) {
    if (atlas.ends_with('/')) {
      for (const ScreenPicture& picture : source.pictures) writeFile(atlas, picture);
      return;
    }
    std::string extension = ".atf", folder = "assets/";
    for (auto& [name, other] : kOtherExtensions)
      if (atlas == name) extension = other;
    bool anyPlain = false, anyLettered = false;
    for (const ScreenPicture& picture : source.pictures) (picture.lettered ? anyLettered : anyPlain) = true;
    // Help pages and promotions can be downloaded separately, so each language has complete atlases of them.
    const bool help = atlas.starts_with("help/");
    if (help || atlas.starts_with("promotion/")) {
      for (int language = 0; language < kLanguageCount; ++language)
        writeAtlas(
            (help ? helpFolder(language) : promotionFolder(language)) + atlas.substr(atlas.find('/') + 1) + extension,
            source, kLanguages[language], true, true);
      return;
    }
    if (anyPlain) writeAtlas(folder + atlas + extension, source, "en", true, false);
    if (anyLettered)
      for (const char* language : kLanguages)
        writeAtlas(
            fmt::format(kLanguageFolder, language) + atlas + (anyPlain ? "Languge" : "") + extension, source, language,
            false, true);
  }

 private:
  void writeFile(const std::string& folder, const ScreenPicture& picture) {
    std::string extension = ".png";
    bool withXml = false;
    for (const Folder& row : kFolders)
      if (folder == row.name) {
        extension = row.extension;
        withXml = row.withXml;
      }
    for (auto& [name, other] : kOtherExtensions)
      if (folder + picture.name == name) extension = other;
    for (const char* language : kLanguages) {
      if (!picture.lettered && std::strcmp(language, "en") != 0) break;
      std::string path =
          (picture.lettered ? fmt::format(kLanguageFolder, language) : "assets/") + folder + picture.name + extension;
      if (withXml) {
        AtlasSource alone{{picture}, {}};
        alone.pictures[0].name = "Action_00_00";
        writeAtlas(path, alone, language, true, true);
      } else {
        std::string text = svgOf(picture, language);
        base::Bytes file;
        if (!package_.fetchCached("file 2 " + text, file)) {
          file = platform::packPicture(draw(picture, text, language), true);
          if (!hasDrawingError_) package_.storeCached("file 2 " + text, file);
        }
        package_.write(path, file);
      }
    }
  }

  std::string svgOf(const ScreenPicture& picture, const char* language) {
    return drawings_.svgOf(
        *picture.drawing, picture.element, withMargin(picture.frame), picture.lettered ? language : "en",
        picture.wholeSymbol);
  }

  static base::Rect withMargin(const base::Rect& frame) {
    return {frame.x - kMargin, frame.y - kMargin, frame.width + 2 * kMargin, frame.height + 2 * kMargin};
  }

  // Draws a picture and cuts it at its frame. A drawing that is larger than its frame is an error, unless the frame
  // ends at the edge of the stage.
  platform::Picture draw(const ScreenPicture& picture, const std::string& text, const char* language) {
    constexpr std::uint32_t kVisible = 0x40000000;
    constexpr int kCut = int(kMargin * kDensity);
    platform::Picture uncut = drawings_.draw(text, withMargin(picture.frame), kDensity);
    platform::Picture result =
        crop(uncut, kCut, kCut, std::max(1, uncut.width - 2 * kCut), std::max(1, uncut.height - 2 * kCut));
    result.density = kDensity;
    auto pixel = [&](int x, int y) { return uncut.pixels[std::size_t(y) * std::size_t(uncut.width) + std::size_t(x)]; };
    const base::Rect& frame = picture.frame;
    bool isCut = false;
    for (int x = kCut; x < uncut.width - kCut; ++x)
      isCut |= (frame.y > 0 && pixel(x, 0) > kVisible) ||
               (frame.y + frame.height < 640 && pixel(x, uncut.height - 1) > kVisible);
    for (int y = kCut; y < uncut.height - kCut; ++y)
      isCut |= (frame.x > 0 && pixel(0, y) > kVisible) ||
               (frame.x + frame.width < 960 && pixel(uncut.width - 1, y) > kVisible);
    if (isCut) {
      std::string what = picture.name + " is cut off by its frame";
      if (picture.lettered) what += std::string(" in ") + language;
      for (auto word : picture.element.select_nodes(".//text/@data-text"))
        what += fmt::format(" (text {})", word.attribute().value());
      package_.reportError(
          package_.content / "art" / picture.drawing->file, drawings_.lineOf(*picture.drawing, picture.element), what);
      hasDrawingError_ = true;
    }
    return result;
  }

  void writeAtlas(const std::string& path, const AtlasSource& source, const char* language, bool plain, bool lettered) {
    std::vector<const ScreenPicture*> wanted;
    for (const ScreenPicture& picture : source.pictures)
      if (picture.lettered ? lettered : plain) wanted.push_back(&picture);
    // The cache key includes the SVG text of each picture and the frame delay of each movie, so the atlas is drawn
    // again if one of them has changed.
    std::vector<std::string> texts(wanted.size());
    parallelFor(wanted.size(), [&](std::size_t i) { texts[i] = svgOf(*wanted[i], language); });
    std::string key = "atlas 2 ";
    for (std::size_t i = 0; i < wanted.size(); ++i) key += wanted[i]->name + platform::md5(texts[i]);
    if (plain)
      for (auto& [name, movie] : source.movies) key += fmt::format(" {} {}", name, movie.delay);
    base::Bytes texture, xml;
    if (!package_.fetchCached(key, texture) || !package_.fetchCached(key + "xml", xml)) {
      std::vector<platform::Picture> pictures(wanted.size());
      parallelFor(wanted.size(), [&](std::size_t i) {
        try {
          pictures[i] = draw(*wanted[i], texts[i], language);
        } catch (const fs::filesystem_error&) {
          throw;
        } catch (const std::exception& error) {
          package_.reportError(
              package_.content / "art" / wanted[i]->drawing->file,
              drawings_.lineOf(*wanted[i]->drawing, wanted[i]->element), wanted[i]->name + ": " + error.what());
          hasDrawingError_ = true;
          pictures[i] = platform::Picture(2, 2);
          pictures[i].density = kDensity;
        }
      });
      Atlas atlas;
      for (std::size_t i = 0; i < wanted.size(); ++i) atlas.add(wanted[i]->name, pictures[i]);
      if (plain)
        for (auto& [name, movie] : source.movies) atlas.addMovie(name, movie);
      auto files = atlas.make();
      if (!files) {
        package_.reportError(package_.content / "art", 0, path + ": the pictures don't fit on one texture");
        return;
      }
      texture = std::move(files->texture);
      xml = base::asBytes(files->xml);
      if (!hasDrawingError_) {  // otherwise the next run would take the atlas from the cache, and report no error
        package_.storeCached(key, texture);
        package_.storeCached(key + "xml", xml);
      }
    }
    package_.write(path, texture);
    package_.write(path.substr(0, path.rfind('.')) + ".xml", xml);
  }

  Package& package_;
  const Drawings& drawings_;
  std::atomic<bool> hasDrawingError_ = false;
};

}  // namespace

void writeAtlases(Package& package, const Drawings& drawings, const Atlases& atlases) {
  Writer writer(package, drawings);
  std::vector<const Atlases::value_type*> all;
  for (auto& atlas : atlases) all.push_back(&atlas);
  parallelFor(all.size(), [&](std::size_t i) { writer.write(all[i]->first, all[i]->second); });
}

}  // namespace pack
