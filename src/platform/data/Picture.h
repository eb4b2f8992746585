#pragma once
// Decoded images in memory, and reading and writing of image files.
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "base/Bytes.h"

namespace platform {

struct Picture {
  int width = 0, height = 0;          // in pixels
  double density = 1;                 // pixels per stage unit
  std::vector<std::uint32_t> pixels;  // 0xAARRGGBB; colors are premultiplied with alpha

  Picture() = default;
  Picture(int w, int h, std::uint32_t fill = 0) : width(w), height(h), pixels(std::size_t(w) * h, fill) {}
};

// Uploads a part of an image to the GPU. Call it once per frame until it returns true. While the renderer is open, this
// is `Renderer::uploadPart`; otherwise it is empty.
inline std::function<bool(const std::shared_ptr<const Picture>&)> uploadPicture;

inline std::atomic<bool> smallScreen = false;  // true: `decodePicture` reads the smaller image of files that have two

constexpr int kPictureLimit = 4096;  // maximum width and height of a texture

// Decodes a PNG, a JPEG, the first frame of a GIF, or a packed image (see below). Returns nothing if it is unreadable.
// `limit` is the maximum width and height; packed images ignore it, and can always have `kPictureLimit`.
std::optional<Picture> decodePicture(const std::uint8_t* data, std::size_t size, int limit = kPictureLimit);
inline std::optional<Picture> decodePicture(const base::Bytes& bytes, int limit = kPictureLimit) {
  return decodePicture(bytes.data(), bytes.size(), limit);
}

// Packed images are the format of the game's package: a short header with the density, then pixels compressed with
// zstd. They are read ten times as fast as PNG.
//
// `withSmall` adds a copy of half the size for small screens, if the image has double density and an even width and
// height. `small` reads that copy, if there is one. The images of an atlas must then begin at even coordinates, or
// neighbors would mix in the copy.
base::Bytes packPicture(const Picture& picture, bool withSmall = false);
std::optional<Picture> unpackPicture(const std::uint8_t* data, std::size_t size, bool small = false);
bool isPackedPicture(const std::uint8_t* data, std::size_t size);

base::Bytes encodePng(const Picture& picture);
bool savePng(const Picture& picture, const std::string& file);  // false if the file can't be written

}  // namespace platform
