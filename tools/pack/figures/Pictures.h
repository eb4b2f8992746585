#pragma once
// Draws pictures that consist of parts of the sheets, and puts them on an atlas.
#include "pack/art/Atlas.h"
#include "pack/figures/Symbols.h"

namespace pack {

struct Picture {
  std::string name;
  std::string drawing;  // SVG text with elements from `sheet`
  const Drawings::Drawing* sheet;
  base::Rect frame;  // in the units of the drawing
  double scale = 1;  // the picture is larger than the drawing by this factor
  std::string language = "en";
};

// The pictures of an animation. They all get the same frame: the smallest one that contains `minFrame` and everything
// that is visible in any of them.
struct Series {
  std::string name;
  std::size_t first, count;  // their range in the list of all pictures
  base::Rect minFrame;       // in the units of the drawing
  Atlas::Movie movie;        // its offset belongs to the original frame; `atlasOf` corrects it
};

// Draws the pictures and puts them on an atlas. If nothing has changed, the atlas comes from the cache. Returns
// `nullopt` if the pictures don't fit on one texture.
std::optional<Atlas::Files> atlasOf(
    Package& package, const Drawings& drawings, const std::vector<Picture>& pictures, double density,
    Atlas::Kind kind = Atlas::Kind::Pictures, std::vector<Series> series = {});

// One of several atlases that share a list of pictures.
struct Page {
  std::size_t count;  // it has the next `count` pictures of the list
  Atlas::Files files;
};
// Like `atlasOf`, but uses as many atlases as the pictures need.
std::vector<Page> pagesOf(Package& package, const Drawings& drawings, const std::vector<Picture>& pictures);

}  // namespace pack
