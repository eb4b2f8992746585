#pragma once
// Reads the drawing of a screen: the pictures for its atlases, and the positions of all its parts.
#include "pack/art/Atlas.h"
#include "pack/art/Drawings.h"

namespace pack {

struct ScreenPicture {
  const Drawings::Drawing* drawing;
  pugi::xml_node element;
  std::string name;
  base::Rect frame;
  bool lettered, wholeSymbol;  // `lettered`: contains words, so that there is one picture for each language
};
struct AtlasSource {
  std::vector<ScreenPicture> pictures;
  std::vector<std::pair<std::string, Atlas::Movie>> movies;
};
// The atlases by name. Drawings give the name in `data-atlas`. If it ends with "/", it is a folder of single files.
using Atlases = std::map<std::string, AtlasSource>;

// Adds the pictures of a drawing to `atlases`. Returns a text with the positions of its parts: one line for each
// picture, place and text field in each state. Reports shapes that the game wouldn't show.
std::string readScreen(Package& package, const Drawings& drawings, const Drawings::Drawing& drawing, Atlases& atlases);

}  // namespace pack
