#include "pack/art/Screens.h"

#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstring>
#include <set>

#include "engine/resources/ScreenAtlases.h"
#include "pack/Parallel.h"
#include "pack/art/Atlas.h"
#include "pack/art/Checks.h"
#include "pack/art/Drawings.h"
#include "pack/art/LayoutFile.h"
#include "pack/data/Packs.h"
#include "platform/data/Text.h"

namespace pack {
namespace {

constexpr double kDensity = 2, kRim = 1;
constexpr const char* kLanguageFolder = "language_{}_desktop/assets/";

// Folders where every picture is a file of its own. With an XML the picture is named Action_00_00 in it.
struct Folder {
  const char *name, *extension;
  bool withXml;
};
constexpr Folder kFolders[] = {
    {"gemui_vexel/logo/", ".jpg", false},       {"gemui_vexel/sceneTransform/", ".png", false},
    {"gemui_vexel/dialogbox/", ".png", false},  {"gemui_vexel/uibasic/", ".png", false},
    {"gemui_vexel/help/", ".png", false},       {"character_image/", ".png", false},
    {"gemstagebackground/", ".jpg", false},     {"icons/flyicon/", ".atf", false},
    {"icons/iconPVPLv/", ".atf", false},        {"icons/iconVSName/", ".atf", true},
    {"pvpres/sceneshow/", ".atf", true},
};
constexpr std::pair<const char*, const char*> kOtherNames[] = {{"gemui_vexel/sceneTransform/loading", ".jpg"},
                                                               {"gemui_vexel/sceneTransform/loading2", ".jpg"},
                                                               {"particleeffect/ParticalTexture", ".png"}};

struct Piece {
  const Drawings::Drawing* drawing;  // none: nobody has drawn it yet
  pugi::xml_node element;
  std::string name;
  base::Rect frame;
  bool lettered, wholeSymbol;
  int number = 0;  // of its tile
};
struct AtlasSource {
  std::vector<Piece> pieces;
  std::vector<std::pair<std::string, Atlas::Movie>> movies;
};

struct Around {  // what the groups around an element say
  std::string atlas, state;
  base::Matrix matrix;
  bool lettered = false, sample = false;
};

class Screen {
 public:
  Screen(const Drawings& drawings, const Drawings::Drawing& drawing, std::map<std::string, AtlasSource>& atlases)
      : drawings_(drawings), drawing_(drawing), atlases_(atlases) {}

  std::string read() {
    Around around;
    around.atlas = drawing_.root().attribute("data-atlas").value();
    for (pugi::xml_node child : drawing_.root().children()) visit(child, around);
    return places_;
  }

 private:
  void visit(pugi::xml_node node, Around around) {
    if (node.type() != pugi::node_element || !std::strcmp(node.name(), "defs") || !std::strcmp(node.name(), "symbol")) return;
    if (auto atlas = node.attribute("data-atlas")) around.atlas = atlas.value();
    if (auto state = node.attribute("data-state")) around.state = state.value();
    std::string kind = node.attribute("class").value();
    around.sample |= kind == "sample";
    around.lettered |= kind == "lettered";
    around.matrix = around.matrix * transformOf(node.attribute("transform").value());

    if (auto place = node.attribute("data-place")) tell(place.value(), around, drawings_.frameOf(drawing_, node));
    if (around.sample) return;
    if (auto field = node.attribute("data-field")) {
      tellField(field.value(), around, node);
    } else if (auto series = node.attribute("data-frames"); series && *series.value()) {
      readSeries(series.value(), around, node);
      return;
    } else if (auto id = node.attribute("id")) {
      readPicture(id.value(), around, node);
      return;
    } else if (!std::strcmp(node.name(), "use") && node.attribute("href").value()[0] == '#') {
      // A picture of this drawing once more, at another place.
      auto [origin, shown] = drawings_.target(drawing_, node);
      std::string name = node.attribute("data-child") ? node.attribute("data-child").value() : shown.attribute("id").value();
      if (shown && std::strcmp(shown.name(), "symbol") != 0) tell(name, around, drawings_.frameOf(drawing_, node));
      return;
    }
    for (pugi::xml_node child : node.children()) visit(child, around);
  }

  void readPicture(const std::string& name, const Around& around, pugi::xml_node node) {
    base::Rect frame = drawings_.frameOf(drawing_, node);
    tell(node.attribute("data-child") ? node.attribute("data-child").value() : name, around, frame);
    bool whole = node.attribute("data-slice") && !std::strcmp(node.name(), "use");
    if (whole) {
      auto box = numbersIn(drawings_.target(drawing_, node).second.attribute("viewBox").value());
      box.resize(4);
      frame = {0, 0, box[2], box[3]};
    }
    if (!around.atlas.empty()) atlases_[around.atlas].pieces.push_back({&drawing_, node, name, frame, around.lettered, whole});
  }

  void readSeries(const std::string& name, const Around& around, pugi::xml_node node) {
    int count = 0;
    base::Rect first;
    for (pugi::xml_node frame : node.children()) {
      if (frame.type() != pugi::node_element) continue;
      base::Rect area = drawings_.frameOf(drawing_, frame);
      if (!count) first = area;
      atlases_[around.atlas].pieces.push_back(
          {&drawing_, frame, fmt::format("{}_{:02}", name, count++), area, around.lettered, false});
    }
    atlases_[around.atlas].movies.emplace_back(name, Atlas::Movie{.delay = node.attribute("data-delay").as_double(40)});
    tell(name, around, first);
  }

  void tell(const std::string& name, const Around& around, const base::Rect& own) {
    const base::Matrix& m = around.matrix;
    base::Rect box = m.bounds(own);
    places_ += fmt::format("{}\t{}\t{:g}\t{:g}\t{:g}\t{:g}\t{:g}\t{:g}\n", around.state, name, box.x, box.y, own.width, own.height,
                           std::hypot(m.a, m.b), std::hypot(m.c, m.d));
  }

  void tellField(const std::string& name, const Around& around, pugi::xml_node node) {
    auto box = numbersIn(node.attribute("data-box").value());
    box.resize(4);
    tell(name, around, {box[0], box[1], box[2], box[3]});
    places_.pop_back();
    places_ += fmt::format("\t{}\t{}\t{}\t{}\n", node.attribute("data-font").value(), node.attribute("data-size").value(),
                           node.attribute("data-align").value(), node.attribute("fill").value());
  }

  const Drawings& drawings_;
  const Drawings::Drawing& drawing_;
  std::map<std::string, AtlasSource>& atlases_;
  std::string places_;
};

// What the program asks for in each atlas, against what is drawn.
class Wishes {
 public:
  Wishes(Package& package, const Drawings& drawings, std::map<std::string, AtlasSource>& atlases)
      : package_(package), drawings_(drawings), atlases_(atlases) {}

  void check() {
    for (const resources::ScreenAtlas* screen : resources::ScreenAtlas::all()) {
      int number = 0;
      for (const auto& slot : screen->slots())
        ask(slot.mark == '+' ? screen->second() : screen->file(), slot.name, slot.mark == '*', number++);
    }
    for (auto& [atlas, source] : atlases_) {
      std::set<std::string> names;
      for (const Piece& piece : source.pieces)
        if (!names.insert(piece.name).second) fault(piece, "is drawn twice for " + atlas);
    }
  }

 private:
  void ask(const std::string& atlas, const std::string& name, bool lettered, int number) {
    auto& pieces = atlases_[atlas].pieces;
    auto found = std::find_if(pieces.begin(), pieces.end(), [&](const Piece& piece) { return piece.name == name; });
    if (found == pieces.end()) {
      package_.note(fmt::format("{}: nobody has drawn {}; tile {} stands in", atlas, name, number));
      pieces.push_back({nullptr, {}, name, {0, 0, 60, 60}, lettered, false, number});
    } else if (found->lettered != lettered && !atlas.starts_with("promotion/")) {
      fault(*found, lettered ? "must be lettered" : "must not be lettered");
    }
  }

  void fault(const Piece& piece, const std::string& message) {
    if (piece.drawing)
      package_.fault(package_.content / "art" / piece.drawing->file, drawings_.lineOf(*piece.drawing, piece.element), piece.name + " " + message);
  }

  Package& package_;
  const Drawings& drawings_;
  std::map<std::string, AtlasSource>& atlases_;
};

class Writer {
 public:
  Writer(Package& package, const Drawings& drawings) : package_(package), drawings_(drawings) {}

  void write(const std::string& atlas, const AtlasSource& source) {
    if (atlas.ends_with('/')) {
      for (const Piece& piece : source.pieces) writeFile(atlas, piece);
      return;
    }
    std::string extension = ".atf", folder = "assets/";
    for (auto& [name, other] : kOtherNames)
      if (atlas == name) extension = other;
    bool anyPlain = false, anyLettered = false;
    for (const Piece& piece : source.pieces) (piece.lettered ? anyLettered : anyPlain) = true;
    // The help pages and the promotions are packs of their own.
    const bool help = atlas.starts_with("help/");
    if (help || atlas.starts_with("promotion/")) {
      for (int language = 0; language < kLanguageCount; ++language)
        writeAtlas((help ? helpFolder(language) : promotionFolder(language)) + atlas.substr(atlas.find('/') + 1) + extension, source,
                   kLanguages[language], true, true);
      return;
    }
    if (anyPlain) writeAtlas(folder + atlas + extension, source, "en", true, false);
    if (anyLettered)
      for (const char* language : kLanguages)
        writeAtlas(fmt::format(kLanguageFolder, language) + atlas + (anyPlain ? "Languge" : "") + extension, source, language, false, true);
  }

 private:
  void writeFile(const std::string& folder, const Piece& piece) {
    std::string extension = ".png";
    bool withXml = false;
    for (const Folder& one : kFolders)
      if (folder == one.name) extension = one.extension, withXml = one.withXml;
    for (auto& [name, other] : kOtherNames)
      if (folder + piece.name == name) extension = other;
    for (const char* language : kLanguages) {
      if (!piece.lettered && std::strcmp(language, "en") != 0) break;
      std::string path = (piece.lettered ? fmt::format(kLanguageFolder, language) : "assets/") + folder + piece.name + extension;
      if (withXml) {
        AtlasSource alone{{piece}, {}};
        alone.pieces[0].name = "Action_00_00";
        writeAtlas(path, alone, language, true, true);
      } else {
        std::string text = textOf(piece, language);
        base::Bytes picture;
        if (!package_.fetch("file " + text, picture)) {
          picture = platform::packPicture(draw(piece, text));
          if (!anyCut_) package_.keep("file " + text, picture);
        }
        package_.write(path, picture);
      }
    }
  }

  std::string textOf(const Piece& piece, const char* language) {
    base::Rect area = around(piece.frame);
    if (piece.drawing) return drawings_.piece(*piece.drawing, piece.element, area, piece.lettered ? language : "en", piece.wholeSymbol);
    return fmt::format(R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="{} {} {} {}"><rect width="60" height="60" fill="#ff5fa2"/>)"
                       R"(<text x="30" y="40" font-family="Dosis" font-weight="800" font-size="30" text-anchor="middle" fill="#fff">{}</text></svg>)",
                       area.x, area.y, area.width, area.height, piece.number);
  }

  static base::Rect around(const base::Rect& frame) {
    return {frame.x - kRim, frame.y - kRim, frame.width + 2 * kRim, frame.height + 2 * kRim};
  }

  // Whatever crosses the frame is cut off. Only the edge of the stage may do that.
  platform::Picture draw(const Piece& piece, const std::string& text) {
    constexpr std::uint32_t kVisible = 0x40000000;
    constexpr int kCut = int(kRim * kDensity);
    platform::Picture wide = drawings_.draw(text, around(piece.frame), kDensity);
    platform::Picture picture(std::max(1, wide.width - 2 * kCut), std::max(1, wide.height - 2 * kCut));
    picture.density = kDensity;
    auto pixel = [&](int x, int y) { return wide.pixels[std::size_t(y) * std::size_t(wide.width) + std::size_t(x)]; };
    for (int y = 0; y < picture.height; ++y)
      std::copy_n(&wide.pixels[std::size_t(y + kCut) * std::size_t(wide.width) + kCut], picture.width,
                  &picture.pixels[std::size_t(y) * std::size_t(picture.width)]);
    const base::Rect& frame = piece.frame;
    bool crossed = false;
    for (int x = kCut; x < wide.width - kCut; ++x)
      crossed |= (frame.y > 0 && pixel(x, 0) > kVisible) || (frame.y + frame.height < 640 && pixel(x, wide.height - 1) > kVisible);
    for (int y = kCut; y < wide.height - kCut; ++y)
      crossed |= (frame.x > 0 && pixel(0, y) > kVisible) || (frame.x + frame.width < 960 && pixel(wide.width - 1, y) > kVisible);
    if (crossed && piece.drawing) {
      package_.fault(package_.content / "art" / piece.drawing->file, drawings_.lineOf(*piece.drawing, piece.element),
                     piece.name + " is cut off by its frame");
      anyCut_ = true;
    }
    return picture;
  }

  void writeAtlas(const std::string& path, const AtlasSource& source, const char* language, bool plain, bool lettered) {
    std::vector<const Piece*> wanted;
    for (const Piece& piece : source.pieces)
      if (piece.lettered ? lettered : plain) wanted.push_back(&piece);
    // An atlas is made anew only when the text of one of its pictures has changed.
    std::vector<std::string> texts(wanted.size());
    parallel(wanted.size(), [&](std::size_t i) { texts[i] = textOf(*wanted[i], language); });
    std::string key = "atlas 1 ";
    for (std::size_t i = 0; i < wanted.size(); ++i) key += wanted[i]->name + platform::md5(texts[i]);
    base::Bytes texture, xml;
    if (!package_.fetch(key, texture) || !package_.fetch(key + "xml", xml)) {
      std::vector<platform::Picture> pictures(wanted.size());
      parallel(wanted.size(), [&](std::size_t i) {
        try {
          pictures[i] = draw(*wanted[i], texts[i]);
        } catch (const std::exception& error) {
          package_.fault(package_.content / "art" / wanted[i]->drawing->file, drawings_.lineOf(*wanted[i]->drawing, wanted[i]->element),
                         wanted[i]->name + ": " + error.what());
          pictures[i] = platform::Picture(2, 2);
          pictures[i].density = kDensity;
        }
      });
      Atlas atlas;
      for (std::size_t i = 0; i < wanted.size(); ++i) atlas.add(wanted[i]->name, std::move(pictures[i]));
      if (plain)
        for (auto& [name, movie] : source.movies) atlas.addMovie(name, movie);
      auto files = atlas.make();
      if (!files) {
        package_.fault(package_.content / "art", 0, path + " does not fit one texture");
        return;
      }
      texture = std::move(files->texture);
      xml = base::asBytes(files->xml);
      if (!anyCut_) {  // told again next time
        package_.keep(key, texture);
        package_.keep(key + "xml", xml);
      }
    }
    package_.write(path, texture);
    package_.write(path.substr(0, path.rfind('.')) + ".xml", xml);
  }

  Package& package_;
  const Drawings& drawings_;
  std::atomic<bool> anyCut_ = false;
};

}  // namespace

void writeScreens(Package& package) {
  Drawings drawings(package);
  std::vector<const Drawings::Drawing*> screens;
  for (auto& [file, drawing] : drawings.all())
    if (file.parent_path() == "screens" && drawing->root()) screens.push_back(drawing.get());
  std::vector<std::map<std::string, AtlasSource>> parts(screens.size());
  parallel(screens.size(), [&](std::size_t i) {
    const Drawings::Drawing& drawing = *screens[i];
    std::string name = drawing.file.stem().string();
    package.write("assets/places/" + name + ".txt", Screen(drawings, drawing, parts[i]).read());
    if (isLayout(name))
      package.write("assets/" + std::string(drawing.root().attribute("data-atlas").value()) + "_LayoutInfo.xml", layoutFile(drawings, drawing));
  });
  std::map<std::string, AtlasSource> atlases;  // several screens may fill one
  for (auto& part : parts)
    for (auto& [atlas, source] : part) {
      std::move(source.pieces.begin(), source.pieces.end(), std::back_inserter(atlases[atlas].pieces));
      std::move(source.movies.begin(), source.movies.end(), std::back_inserter(atlases[atlas].movies));
    }
  checkDrawings(package, drawings);
  Wishes(package, drawings, atlases).check();
  Writer writer(package, drawings);
  std::vector<std::pair<const std::string, AtlasSource>*> all;
  for (auto& atlas : atlases) all.push_back(&atlas);
  parallel(all.size(), [&](std::size_t i) { writer.write(all[i]->first, all[i]->second); });
}

}  // namespace pack
