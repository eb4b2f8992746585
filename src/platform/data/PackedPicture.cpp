/*
 * Stores a picture as a 12-byte header and one or two zstd frames: the pixels in full size, then
 * perhaps a copy of half the size. The header holds no compressed lengths, so reading must find
 * the end of the first frame before it can reach the second. Sizes and density in the header
 * describe the full picture, and those of the copy are derived from them.
 */
#include <zstd.h>

#include <cstring>

#include "platform/data/Picture.h"

namespace platform {
namespace {

struct Header {  // little-endian, like all machines that we build for
  char magic[4] = {'V', 'P', 'X', '1'};
  std::uint16_t width = 0, height = 0;
  std::uint16_t densityInHundredths = 100;
  std::uint16_t hasSmall = 0;  // 1: a copy of half the size follows
};
// The struct is copied to and from the file byte for byte, so padding or another order of fields
// would change the format: 4 + 4 * 2 = 12.
static_assert(sizeof(Header) == 12);

// Averages each block of 2 by 2 pixels. Since colors are premultiplied, the four channels can be
// averaged independently. An odd last row or column would be lost, so `packPicture` requires even
// sizes.
Picture halve(const Picture& picture) {
  Picture half(picture.width / 2, picture.height / 2);
  half.density = picture.density / 2;
  for (int y = 0; y < half.height; ++y)
    for (int x = 0; x < half.width; ++x) {
      const std::uint32_t* upper =
          &picture.pixels[std::size_t(2 * y) * std::size_t(picture.width) + std::size_t(2 * x)];
      const std::uint32_t* lower = upper + picture.width;
      std::uint32_t mixed = 0;
      for (int shift : {0, 8, 16, 24}) {
        // The values 10, 10, 11 and 11 add up to 42; with 2 more, 44 / 4 gives 11 instead of 10.
        std::uint32_t sum = 2;  // for rounding
        for (std::uint32_t pixel : {upper[0], upper[1], lower[0], lower[1]}) sum += pixel >> shift & 255;
        mixed |= sum / 4 << shift;
      }
      half.pixels[std::size_t(y) * std::size_t(half.width) + std::size_t(x)] = mixed;
    }
  return half;
}

void compress(const Picture& picture, base::Bytes& bytes) {
  // Appends to what is already in `bytes`. The buffer first grows to the worst case and then
  // shrinks to the length that was really written.
  std::size_t start = bytes.size(), raw = picture.pixels.size() * 4;
  bytes.resize(start + ZSTD_compressBound(raw));
  bytes.resize(start + ZSTD_compress(bytes.data() + start, bytes.size() - start, picture.pixels.data(), raw, 3));
}

}  // namespace

base::Bytes packPicture(const Picture& picture, bool withSmall) {
  Header header;
  header.width = std::uint16_t(picture.width);
  header.height = std::uint16_t(picture.height);
  // Adding 0.5 rounds to the nearest hundredth, since a product such as 1.15 * 100 can end up just
  // below 115.
  header.densityInHundredths = std::uint16_t(picture.density * 100 + 0.5);
  header.hasSmall = withSmall && picture.density >= 2 && picture.width % 2 == 0 && picture.height % 2 == 0;
  base::Bytes bytes(sizeof header);
  std::memcpy(bytes.data(), &header, sizeof header);
  compress(picture, bytes);
  if (header.hasSmall) compress(halve(picture), bytes);
  return bytes;
}

bool isPackedPicture(const std::uint8_t* data, std::size_t size) {
  return size > sizeof(Header) && std::memcmp(data, Header().magic, 4) == 0;
}

std::optional<Picture> unpackPicture(const std::uint8_t* data, std::size_t size, bool small) {
  if (!isPackedPicture(data, size)) return std::nullopt;
  Header header;
  std::memcpy(&header, data, sizeof header);
  if (!header.width || !header.height || header.width > kPictureLimit || header.height > kPictureLimit ||
      !header.densityInHundredths)
    return std::nullopt;
  data += sizeof header;
  size -= sizeof header;
  // The length of the first frame shows where the copy begins. It also cuts the copy off when the
  // full size is read, as `ZSTD_decompress` would otherwise continue with the second frame and run
  // out of room.
  std::size_t first = ZSTD_findFrameCompressedSize(data, size);
  if (ZSTD_isError(first)) return std::nullopt;
  double density = header.densityInHundredths / 100.0;
  int part = small && header.hasSmall ? 2 : 1;
  if (part == 2) {
    data += first;
    size -= first;
  } else
    size = first;
  Picture picture(header.width / part, header.height / part);
  picture.density = density / part;
  std::size_t raw = picture.pixels.size() * 4;
  std::size_t got = ZSTD_decompress(picture.pixels.data(), raw, data, size);
  // A frame that holds fewer pixels than the header promises is an error too, or the rest of the
  // picture would stay blank.
  if (ZSTD_isError(got) || got != raw) return std::nullopt;
  return picture;
}

}  // namespace platform
