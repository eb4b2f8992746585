#pragma once
// Puts named pictures on one texture: trimmed, equal ones once, with borders that keep seams and edges clean.
#include <optional>

#include "pack/Package.h"
#include "platform/data/Picture.h"

namespace pack {

// The part of a picture that begins at this place. Beyond its edges it is clear.
platform::Picture cut(const platform::Picture& picture, int left, int top, int width, int height);

class Atlas {
 public:
  enum class Kind { Pictures, Animations };  // the form of the XML
  struct Label {
    std::string name;
    int frame;  // from 1
  };
  struct Movie {
    double offsetX = 0, offsetY = 0;  // where the frames' corner lies from the object's origin
    double delay = 0;                 // ms
    std::vector<Label> labels = {};
  };

  // The picture covers its untrimmed frame: width / density by height / density pixels of the stage.
  void add(std::string name, const platform::Picture& picture);
  void addMovie(std::string name, Movie movie) { movies_.emplace_back(std::move(name), std::move(movie)); }
  bool empty() const { return entries_.empty(); }

  struct Files {
    base::Bytes texture;
    std::string xml;
  };
  // Nothing when it does not fit one texture.
  std::optional<Files> make(Kind kind = Kind::Pictures);
  // Writes the texture to `path` and the XML beside it, ending in ".xml".
  bool write(Package& package, const std::string& path, Kind kind = Kind::Pictures);

 private:
  struct Box {
    int x = 0, y = 0, width = 0, height = 0;
  };
  struct Entry {
    std::string name;
    int width, height;          // of the whole picture
    Box trimmed;                // within it
    platform::Picture picture;  // what is left of it
    Box place = {};             // on the texture
    int same = -1;              // an earlier entry with equal pixels
  };
  std::vector<int> distinct();
  std::optional<Box> arrange();  // size of the texture
  std::string xml(Kind kind) const;

  std::vector<Entry> entries_;
  std::vector<std::pair<std::string, Movie>> movies_;
};

}  // namespace pack
