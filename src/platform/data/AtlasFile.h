#pragma once
// The description of a texture atlas: names and rectangles of its images, and settings of its animations. It can be
// read on any thread, and doesn't change afterwards.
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
    // For a trimmed image, its original size. `x` and `y` are the negative offset of `area` within it.
    std::optional<base::Rect> frame;
  };
  struct Label {
    std::string name;
    int frame;  // the first frame is 1
  };
  struct Movie {
    std::optional<base::Point> offset;
    std::optional<double> delay;  // ms for each frame
    std::vector<Label> labels;
  };

  // The images are the `SubTexture` elements in the root's element `TextureAtlas`, or in the root itself.
  static std::shared_ptr<const AtlasFile> read(const Xml& root);
  std::optional<std::size_t> find(std::string_view name) const;          // index in `regions`
  std::vector<std::size_t> findByPrefix(std::string_view prefix) const;  // sorted by name; ignores case

  std::vector<Region> regions;  // sorted by name
  std::map<std::string, Movie> movies;

 private:
  std::vector<std::pair<std::string, std::size_t>> lowerCaseNames_;  // lower-case names with their index, sorted
};

}  // namespace platform
