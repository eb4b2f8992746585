#pragma once
// Pictures that are put together from parts of the sheets, on one atlas.
#include "pack/art/Atlas.h"
#include "pack/figures/Sheets.h"

namespace pack {

struct Picture {
  std::string name;
  std::string drawing;  // elements as they stand in `sheet`
  const Drawings::Drawing* sheet;
  base::Rect frame;  // in the units of the drawing
  double scale = 1;  // drawn larger by this, as if it were a larger picture
  std::string language = "en";
};

// Pictures that follow one another: they share one frame, which is cut down to what they need, but not below
// `least`.
struct Series {
  std::string name;
  std::size_t first, count;  // among the pictures
  base::Rect least;          // in the units of the drawing
  Atlas::Movie movie;        // its offset is that of the frame as drawn
};

// Made anew only when one of the pictures has changed. Nothing when they do not fit one texture.
std::optional<Atlas::Files> atlasOf(
    Package& package, const Drawings& drawings, const std::vector<Picture>& pictures, double density,
    Atlas::Kind kind = Atlas::Kind::Pictures, std::vector<Series> series = {});

// The same for pictures that may need more than one texture: as many as fit, then the next.
struct Page {
  std::size_t count;
  Atlas::Files files;
};
std::vector<Page> pagesOf(Package& package, const Drawings& drawings, const std::vector<Picture>& pictures);

}  // namespace pack
