#pragma once
// A picture in memory: 32-bit ARGB words, colours premultiplied with alpha.
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "base/Bytes.h"

namespace platform {

struct Picture {
  int width = 0, height = 0;          // in picture pixels
  double density = 1;                 // picture pixels for each pixel of the stage
  std::vector<std::uint32_t> pixels;  // width * height words 0xAARRGGBB

  Picture() = default;
  Picture(int w, int h, std::uint32_t fill = 0) : width(w), height(h), pixels(std::size_t(w) * h, fill) {}
};

// Sends a picture to the graphics device, as much as this turn still allows; true once all of it is there. Set while
// there is such a device.
inline std::function<bool(const std::shared_ptr<const Picture>&)> sendPicture;

inline std::atomic<bool> smallScreen = false;  // `decodePicture` takes the small one where there are two

constexpr int kPictureLimit = 4096;  // one texture holds no more in either direction

// PNG, JPEG, GIF (first frame) or packed pixels, known by their content. Nothing when unreadable. `limit`: pixels in
// either direction; packed pixels are the package's own, and have the usual one.
std::optional<Picture> decodePicture(const std::uint8_t* data, std::size_t size, int limit = kPictureLimit);
inline std::optional<Picture> decodePicture(const base::Bytes& bytes, int limit = kPictureLimit) {
  return decodePicture(bytes.data(), bytes.size(), limit);
}

// The package's own form: pixels as they are, squeezed with zstd behind a short header. Read in a tenth of the
// time of a PNG, and it knows its density.
// Of a picture of double density it can hold a second one at half size, for screens that show no more: `small`. Its
// parts begin at even places, lest neighbours mix.
base::Bytes packPicture(const Picture& picture, bool withSmall = false);
std::optional<Picture> unpackPicture(const std::uint8_t* data, std::size_t size, bool small = false);
bool isPackedPicture(const std::uint8_t* data, std::size_t size);

base::Bytes encodePng(const Picture& picture);

}  // namespace platform
