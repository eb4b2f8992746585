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

// Folders in which every picture is a file of its own. If `withXml` is set, each file also gets an XML, in which the
// picture is named Action_00_00.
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
      for (const ScreenPicture& piece : source.pictures) writeFile(atlas, piece);
      return;
    }
    std::string extension = ".atf", folder = "assets/";
    for (auto& [name, other] : kOtherExtensions)
      if (atlas == name) extension = other;
    bool anyPlain = false, anyLettered = false;
    for (const ScreenPicture& piece : source.pictures) (piece.lettered ? anyLettered : anyPlain) = true;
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
  void writeFile(const std::string& folder, const ScreenPicture& piece) {
    std::string extension = ".png";
    bool withXml = false;
    for (const Folder& one : kFolders)
      if (folder == one.name) {
        extension = one.extension;
        withXml = one.withXml;
      }
    for (auto& [name, other] : kOtherExtensions)
      if (folder + piece.name == name) extension = other;
    for (const char* language : kLanguages) {
      if (!piece.lettered && std::strcmp(language, "en") != 0) break;
      std::string path =
          (piece.lettered ? fmt::format(kLanguageFolder, language) : "assets/") + folder + piece.name + extension;
      if (withXml) {
        AtlasSource alone{{piece}, {}};
        alone.pictures[0].name = "Action_00_00";
        writeAtlas(path, alone, language, true, true);
      } else {
        std::string text = svgOf(piece, language);
        base::Bytes picture;
        if (!package_.fetchCached("file 2 " + text, picture)) {
          picture = platform::packPicture(draw(piece, text, language), true);
          if (!hasCutDrawing_) package_.storeCached("file 2 " + text, picture);
        }
        package_.write(path, picture);
      }
    }
  }

  std::string svgOf(const ScreenPicture& piece, const char* language) {
    return drawings_.piece(
        *piece.drawing, piece.element, withMargin(piece.frame), piece.lettered ? language : "en", piece.wholeSymbol);
  }

  static base::Rect withMargin(const base::Rect& frame) {
    return {frame.x - kMargin, frame.y - kMargin, frame.width + 2 * kMargin, frame.height + 2 * kMargin};
  }

  // Draws a picture and cuts it at its frame. A drawing that is larger than its frame is an error, unless the frame
  // ends at the edge of the stage.
  platform::Picture draw(const ScreenPicture& piece, const std::string& text, const char* language) {
    constexpr std::uint32_t kVisible = 0x40000000;
    constexpr int kCut = int(kMargin * kDensity);
    platform::Picture wide = drawings_.draw(text, withMargin(piece.frame), kDensity);
    platform::Picture picture =
        crop(wide, kCut, kCut, std::max(1, wide.width - 2 * kCut), std::max(1, wide.height - 2 * kCut));
    picture.density = kDensity;
    auto pixel = [&](int x, int y) { return wide.pixels[std::size_t(y) * std::size_t(wide.width) + std::size_t(x)]; };
    const base::Rect& frame = piece.frame;
    bool crossed = false;
    for (int x = kCut; x < wide.width - kCut; ++x)
      crossed |= (frame.y > 0 && pixel(x, 0) > kVisible) ||
                 (frame.y + frame.height < 640 && pixel(x, wide.height - 1) > kVisible);
    for (int y = kCut; y < wide.height - kCut; ++y)
      crossed |= (frame.x > 0 && pixel(0, y) > kVisible) ||
                 (frame.x + frame.width < 960 && pixel(wide.width - 1, y) > kVisible);
    if (crossed) {
      std::string what = piece.name + " is cut off by its frame";
      if (piece.lettered) what += std::string(" in ") + language;
      for (auto word : piece.element.select_nodes(".//text/@data-text"))
        what += fmt::format(" (text {})", word.attribute().value());
      package_.reportError(
          package_.content / "art" / piece.drawing->file, drawings_.lineOf(*piece.drawing, piece.element), what);
      hasCutDrawing_ = true;
    }
    return picture;
  }

  void writeAtlas(const std::string& path, const AtlasSource& source, const char* language, bool plain, bool lettered) {
    std::vector<const ScreenPicture*> wanted;
    for (const ScreenPicture& piece : source.pictures)
      if (piece.lettered ? lettered : plain) wanted.push_back(&piece);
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
      if (!hasCutDrawing_) {  // don't cache a drawing with cut-off parts, so that the next run reports it again
        package_.storeCached(key, texture);
        package_.storeCached(key + "xml", xml);
      }
    }
    package_.write(path, texture);
    package_.write(path.substr(0, path.rfind('.')) + ".xml", xml);
  }

  Package& package_;
  const Drawings& drawings_;
  std::atomic<bool> hasCutDrawing_ = false;
};

}  // namespace

void writeAtlases(Package& package, const Drawings& drawings, const Atlases& atlases) {
  Writer writer(package, drawings);
  std::vector<const Atlases::value_type*> all;
  for (auto& atlas : atlases) all.push_back(&atlas);
  parallelFor(all.size(), [&](std::size_t i) { writer.write(all[i]->first, all[i]->second); });
}

}  // namespace pack
