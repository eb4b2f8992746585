#include "pack/art/Screens.h"

#include <algorithm>
#include <set>

#include "pack/Parallel.h"
#include "pack/art/AtlasWriter.h"
#include "pack/art/Checks.h"
#include "pack/art/LayoutFile.h"

namespace pack {
namespace {

// Reports pictures of an atlas that have the same name. The game would find only one of them.
void checkNames(Package& package, const Drawings& drawings, const Atlases& atlases) {
  for (auto& [atlas, source] : atlases) {
    std::set<std::string> names;
    for (const ScreenPicture& picture : source.pictures)
      if (!names.insert(picture.name).second)
        package.reportError(
            package.content / "art" / picture.drawing->file, drawings.lineOf(*picture.drawing, picture.element),
            "the atlas " + atlas + " has two pictures named " + picture.name);
  }
}

}  // namespace

void writeScreens(Package& package) {
  Drawings drawings(package);
  std::vector<const Drawings::Drawing*> screens;
  for (auto& [file, drawing] : drawings.all())
    if (file.parent_path() == "screens" && drawing->root()) screens.push_back(drawing.get());
  std::vector<Atlases> parts(screens.size());
  parallelFor(screens.size(), [&](std::size_t i) {
    const Drawings::Drawing& drawing = *screens[i];
    std::string name = drawing.file.stem().string();
    package.write("assets/places/" + name + ".txt", readScreen(package, drawings, drawing, parts[i]));
    if (hasLayoutFile(name))
      package.write(
          "assets/" + std::string(drawing.root().attribute("data-atlas").value()) + "_LayoutInfo.xml",
          layoutXml(drawings, drawing));
  });
  Atlases atlases;  // several screens may add pictures to the same atlas
  for (auto& part : parts)
    for (auto& [atlas, source] : part) {
      std::move(source.pictures.begin(), source.pictures.end(), std::back_inserter(atlases[atlas].pictures));
      std::move(source.movies.begin(), source.movies.end(), std::back_inserter(atlases[atlas].movies));
    }
  checkDrawings(package, drawings);
  checkNames(package, drawings, atlases);
  writeAtlases(package, drawings, atlases);
}

}  // namespace pack
