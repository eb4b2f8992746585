#include "pack/art/AtlasWriter.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <atomic>
#include <cstring>

#include "pack/Parallel.h"
#include "pack/data/Element.h"
#include "pack/data/Packs.h"
#include "platform/data/Text.h"

namespace pack {
namespace {

constexpr double kDensity = 2;
// How far around its frame a picture is drawn, to find parts that are cut off. The margin of words is wider, since
// there can be a gap between the frame and what is missing, such as an accent, or the last word.
constexpr double kMargin = 1, kWordMargin = 30;
constexpr std::uint32_t kVisible = 0x40000000;
constexpr const char* kLanguageFolder = "language_{}_desktop/assets/";

// The formats of folders in which each picture is a file of its own. In other folders, pictures are .png files without
// XML. With `withXml`, an XML file next to each picture gives it the name Action_00_00.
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

  std::string svgOf(const ScreenPicture& picture, const char* language, double margin = kMargin) {
    return drawings_.svgOf(
        *picture.drawing, picture.element, withMargin(picture.frame, margin), picture.lettered ? language : "en",
        picture.wholeSymbol);
  }

  static base::Rect withMargin(const base::Rect& frame, double margin = kMargin) {
    return {frame.x - margin, frame.y - margin, frame.width + 2 * margin, frame.height + 2 * margin};
  }

  // Returns the sides at which a picture is cut off by its frame, such as "top, left". `uncut` is the picture drawn
  // with `margin` around the frame. Sides at the edge of the stage don't count.
  static std::string cutSides(const base::Rect& frame, const platform::Picture& uncut, double margin) {
    const int cut = int(margin * kDensity), right = uncut.width - cut, bottom = uncut.height - cut;
    const int outside = cut - 1;  // ignores the first pixel beyond the frame, which belongs to smooth edges
    auto isVisible = [&](int left, int top, int width, int height) {
      for (int y = top; y < top + height; ++y)
        for (int x = left; x < left + width; ++x)
          if (uncut.pixels[std::size_t(y) * std::size_t(uncut.width) + std::size_t(x)] > kVisible) return true;
      return false;
    };
    std::vector<std::string> sides;
    if (frame.y > 0 && isVisible(cut, 0, right - cut, outside)) sides.emplace_back("top");
    if (frame.y + frame.height < 640 && isVisible(cut, bottom + 1, right - cut, outside)) sides.emplace_back("bottom");
    if (frame.x > 0 && isVisible(0, cut, outside, bottom - cut)) sides.emplace_back("left");
    if (frame.x + frame.width < 960 && isVisible(right + 1, cut, outside, bottom - cut)) sides.emplace_back("right");
    return fmt::format("{}", fmt::join(sides, ", "));
  }

  // Returns the sides at which words are cut off. They need a wider margin, so they are drawn again.
  std::string cutSidesOfWords(const base::Rect& frame, const std::string& svg) {
    return cutSides(frame, drawings_.draw(svg, withMargin(frame, kWordMargin), kDensity), kWordMargin);
  }

  // Names the texts of a picture that is cut off at these sides. If it is too wide, also says how long a text is and
  // how many of its letters fit.
  std::string describeTexts(const ScreenPicture& picture, const std::string& svg, const std::string& sides) {
    const bool isTooWide = sides.ends_with("left") || sides.ends_with("right");
    pugi::xml_document document;
    document.load_string(svg.c_str(), pugi::parse_default | pugi::parse_ws_pcdata);
    std::string description;
    for (auto found : document.select_nodes("//text[@data-text]")) {
      description += fmt::format(" (text {}", found.node().attribute("data-text").value());
      pugi::xml_node line = found.node().last_child();  // the letters, or the last of several lines
      if (line.first_child()) line = line.first_child();
      const std::u32string whole = platform::codePoints(line.value());
      for (std::u32string part = whole; isTooWide && part.size() > 1;) {
        part.pop_back();
        line.set_value(platform::utf8(part).c_str());
        if (!cutSidesOfWords(picture.frame, textOf(document)).empty()) continue;
        description += fmt::format(": {} letters, {} fit", whole.size(), part.size());
        break;
      }
      line.set_value(platform::utf8(whole).c_str());
      description += ")";
    }
    return description;
  }

  // Reports a drawing that is larger than its frame. `uncut` has the margin `kMargin`.
  void checkFrame(const ScreenPicture& picture, const platform::Picture& uncut, const char* language) {
    std::string sides = cutSides(picture.frame, uncut, kMargin), texts;
    if (picture.lettered) {
      const std::string svg = svgOf(picture, language, kWordMargin);
      sides = cutSidesOfWords(picture.frame, svg);
      if (!sides.empty()) texts = describeTexts(picture, svg, sides);
    }
    if (sides.empty()) return;
    package_.reportError(
        package_.content / "art" / picture.drawing->file, drawings_.lineOf(*picture.drawing, picture.element),
        fmt::format(
            "{} is cut off by its frame{}: {}{}", picture.name, picture.lettered ? std::string(" in ") + language : "",
            sides, texts));
    hasDrawingError_ = true;
  }

  // Draws a picture and cuts it at its frame.
  platform::Picture draw(const ScreenPicture& picture, const std::string& text, const char* language) {
    constexpr int kCut = int(kMargin * kDensity);
    platform::Picture uncut = drawings_.draw(text, withMargin(picture.frame), kDensity);
    platform::Picture result =
        crop(uncut, kCut, kCut, std::max(1, uncut.width - 2 * kCut), std::max(1, uncut.height - 2 * kCut));
    result.density = kDensity;
    checkFrame(picture, uncut, language);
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
    std::optional<Atlas::Files> files = fetchAtlas(package_, key);
    if (!files) {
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
      files = atlas.make();
      // After an error, the next run would take the atlas from the cache, and report nothing.
      if (files && !hasDrawingError_) storeAtlas(package_, key, *files);
    }
    pack::writeAtlas(package_, path, files);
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
