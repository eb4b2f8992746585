#pragma once
// Reads a screen's drawing: the pictures for its atlases, and where everything stands.
#include "pack/art/Atlas.h"
#include "pack/art/Drawings.h"

namespace pack {

struct Piece {
  const Drawings::Drawing* drawing;
  pugi::xml_node element;
  std::string name;
  base::Rect frame;
  bool lettered, wholeSymbol;
};
struct AtlasSource {
  std::vector<Piece> pieces;
  std::vector<std::pair<std::string, Atlas::Movie>> movies;
};
using Atlases = std::map<std::string, AtlasSource>;  // by the path that drawings name; a folder ends in "/"

// Adds the drawing's pictures and returns its places: a line for each picture, place and field in each state.
std::string readScreen(const Drawings& drawings, const Drawings::Drawing& drawing, Atlases& atlases);

}  // namespace pack
