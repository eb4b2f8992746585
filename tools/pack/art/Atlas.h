#pragma once
// Builds a texture atlas from named pictures. It trims transparent edges, stores equal pictures only once, and
// surrounds each with a border, so that its neighbors don't show at its edges.
#include <optional>

#include "pack/Package.h"
#include "platform/data/Picture.h"

namespace pack {

// Copies a rectangle out of a picture. Where it reaches beyond the edges of the picture, the copy is transparent.
platform::Picture crop(const platform::Picture& picture, int left, int top, int width, int height);

// The bounds of the visible part of a picture, in pixels. If nothing is visible, `right` is 0.
struct VisibleBounds {
  int left, top, right = 0, bottom = 0;
  explicit VisibleBounds(const platform::Picture& picture);
  void cover(int x0, int y0, int x1, int y1);
};

class Atlas {
 public:
  enum class Kind { Pictures, Animations };  // decides the structure of the XML file
  struct Label {
    std::string name;
    int frame;  // counted from 1
  };
  struct Movie {
    double offsetX = 0, offsetY = 0;  // upper left corner of the frames, relative to the object's origin
    double delay = 0;                 // from frame to frame, in ms
    std::vector<Label> labels = {};
  };

  // `picture` is the whole frame, including transparent edges. On the stage, it is width / density by height / density
  // pixels large.
  void add(std::string name, const platform::Picture& picture);
  void addMovie(std::string name, Movie movie) { movies_.emplace_back(std::move(name), std::move(movie)); }

  struct Files {
    base::Bytes texture;
    std::string xml;
  };
  // Returns `nullopt` if the pictures don't fit on one texture.
  std::optional<Files> make(Kind kind = Kind::Pictures);

 private:
  struct Box {
    int x = 0, y = 0, width = 0, height = 0;
  };
  struct Entry {
    std::string name;
    int width, height;          // before trimming
    Box trimmed;                // the area of the picture that remains after trimming
    platform::Picture picture;  // the pixels in this area
    Box position = {};          // position on the texture
    int duplicateOf = -1;       // index of an earlier entry with equal pixels, or -1
  };
  std::vector<int> distinctEntries();
  std::optional<Box> arrange();  // returns the size of the texture
  std::string xml(Kind kind) const;

  std::vector<Entry> entries_;
  std::vector<std::pair<std::string, Movie>> movies_;
};

// Both files of an atlas in the cache; see `Package::fetchCached`.
std::optional<Atlas::Files> fetchAtlas(const Package& package, const std::string& key);
void storeAtlas(const Package& package, const std::string& key, const Atlas::Files& files);
// Writes the texture to `path`, and the XML next to it with the extension ".xml". If there are no files, reports that
// the pictures don't fit on one texture, and returns false.
bool writeAtlas(Package& package, const std::string& path, const std::optional<Atlas::Files>& files);

}  // namespace pack
