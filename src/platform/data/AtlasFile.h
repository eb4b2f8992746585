#pragma once
// The table beside an atlas's texture: which part of it is which picture, and how its animations run. It is read beside
// the main thread, and never changed.
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/Geometry.h"
#include "platform/data/Xml.h"

namespace platform {

struct AtlasFile {
  struct Region {
    std::string name;
    base::Rect area;
    std::optional<base::Rect> frame;  // place (negative offset of the area) and size of the untrimmed picture
  };
  struct Label {
    std::string name;
    int frame;  // from 1
  };
  struct Movie {
    std::optional<base::Point> offset;
    std::optional<double> delay;  // ms for each frame
    std::vector<Label> labels;
  };

  // From the `SubTexture` children of the root, or of its `TextureAtlas`.
  static std::shared_ptr<const AtlasFile> read(const Xml& root);
  std::optional<std::size_t> find(std::string_view name) const;          // exact name
  std::vector<std::size_t> allThatBegin(std::string_view prefix) const;  // in order of their names; case doesn't count

  std::vector<Region> regions;  // in order of their names
  std::map<std::string, Movie> movies;

 private:
  std::vector<std::pair<std::string, std::size_t>> folded_;  // names in small letters, in order
};

}  // namespace platform
