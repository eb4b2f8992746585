#include <zstd.h>

#include <cstring>

#include "platform/data/Picture.h"

namespace platform {
namespace {

struct Header {  // little-endian, as every machine that we build for
  char mark[4] = {'V', 'P', 'X', '1'};
  std::uint16_t width = 0, height = 0;
  std::uint16_t densityInHundredths = 100;
  std::uint16_t reserved = 0;
};
static_assert(sizeof(Header) == 12);

}  // namespace

base::Bytes packPicture(const Picture& picture) {
  Header header;
  header.width = std::uint16_t(picture.width);
  header.height = std::uint16_t(picture.height);
  header.densityInHundredths = std::uint16_t(picture.density * 100 + 0.5);
  std::size_t raw = picture.pixels.size() * 4;
  base::Bytes bytes(sizeof header + ZSTD_compressBound(raw));
  std::memcpy(bytes.data(), &header, sizeof header);
  std::size_t packed =
      ZSTD_compress(bytes.data() + sizeof header, bytes.size() - sizeof header, picture.pixels.data(), raw, 3);
  bytes.resize(sizeof header + packed);
  return bytes;
}

bool isPackedPicture(const std::uint8_t* data, std::size_t size) {
  return size > sizeof(Header) && std::memcmp(data, Header().mark, 4) == 0;
}

std::optional<Picture> unpackPicture(const std::uint8_t* data, std::size_t size) {
  if (!isPackedPicture(data, size)) return std::nullopt;
  Header header;
  std::memcpy(&header, data, sizeof header);
  if (!header.width || !header.height || header.width > kPictureLimit || header.height > kPictureLimit ||
      !header.densityInHundredths)
    return std::nullopt;
  Picture picture(header.width, header.height);
  picture.density = header.densityInHundredths / 100.0;
  std::size_t raw = picture.pixels.size() * 4;
  std::size_t got = ZSTD_decompress(picture.pixels.data(), raw, data + sizeof header, size - sizeof header);
  if (ZSTD_isError(got) || got != raw) return std::nullopt;
  return picture;
}

}  // namespace platform
