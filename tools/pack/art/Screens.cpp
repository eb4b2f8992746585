#include "pack/art/Screens.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "engine/resources/ScreenAtlases.h"
#include "pack/Parallel.h"
#include "pack/art/AtlasWriter.h"
#include "pack/art/Checks.h"
#include "pack/art/LayoutFile.h"

namespace pack {
namespace {

// What the program asks for in each atlas, against what is drawn.
class Wishes {
 public:
  Wishes(Package& package, const Drawings& drawings, Atlases& atlases)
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
      package_.fault(
          package_.content / "art" / piece.drawing->file, drawings_.lineOf(*piece.drawing, piece.element),
          piece.name + " " + message);
  }

  Package& package_;
  const Drawings& drawings_;
  Atlases& atlases_;
};

}  // namespace

void writeScreens(Package& package) {
  Drawings drawings(package);
  std::vector<const Drawings::Drawing*> screens;
  for (auto& [file, drawing] : drawings.all())
    if (file.parent_path() == "screens" && drawing->root()) screens.push_back(drawing.get());
  std::vector<Atlases> parts(screens.size());
  parallel(screens.size(), [&](std::size_t i) {
    const Drawings::Drawing& drawing = *screens[i];
    std::string name = drawing.file.stem().string();
    package.write("assets/places/" + name + ".txt", readScreen(drawings, drawing, parts[i]));
    if (isLayout(name))
      package.write(
          "assets/" + std::string(drawing.root().attribute("data-atlas").value()) + "_LayoutInfo.xml",
          layoutFile(drawings, drawing));
  });
  Atlases atlases;  // several screens may fill one
  for (auto& part : parts)
    for (auto& [atlas, source] : part) {
      std::move(source.pieces.begin(), source.pieces.end(), std::back_inserter(atlases[atlas].pieces));
      std::move(source.movies.begin(), source.movies.end(), std::back_inserter(atlases[atlas].movies));
    }
  checkDrawings(package, drawings);
  Wishes(package, drawings, atlases).check();
  writeAtlases(package, drawings, atlases);
}

}  // namespace pack
