/*
 * Decodes PNG, JPEG and GIF files into premultiplied pixels, and encodes pixels as PNG.
 * `decodePicture` chooses the decoder by the first bytes of the data, and hands packed images on
 * to `unpackPicture`. The three decoders here compare the claimed size with the limit before they
 * allocate the pixels. PNG and GIF state is released by a `unique_ptr`, while JPEG errors jump
 * back to one place that cleans up.
 */
#include "platform/data/Picture.h"

#include <gif_lib.h>
#include <jerror.h>
#include <jpeglib.h>
#include <png.h>

#include <csetjmp>
#include <cstring>
#include <fstream>
#include <memory>
#include <span>

namespace platform {
namespace {

std::uint32_t premultiplied(unsigned r, unsigned g, unsigned b, unsigned a) {
  // Adding 127 rounds to the nearest value: 101 with alpha 128 is 12928 / 255 = 50.7, which gives
  // 51.
  auto times = [a](unsigned c) { return (c * a + 127) / 255; };
  return a << 24 | times(r) << 16 | times(g) << 8 | times(b);
}

bool sizeAllowed(long width, long height, int limit) {
  return width > 0 && height > 0 && width <= limit && height <= limit;
}

// Checks that no chunk is longer than the file, since libpng allocates as much memory as a chunk claims to need.
bool chunksFit(const std::uint8_t* data, std::size_t size) {
  // Bytes of the file's signature, and of a chunk without its data.
  constexpr std::size_t kSignature = 8, kChunkOverhead = 12;
  std::size_t offset = kSignature;
  while (offset + kChunkOverhead <= size) {
    const std::uint8_t* at = data + offset;
    // PNG stores lengths with the highest byte first.
    std::size_t length = std::size_t(at[0]) << 24 | std::size_t(at[1]) << 16 | std::size_t(at[2]) << 8 | at[3];
    // The loop condition ensures that the subtraction can't wrap around. With 100 bytes and offset
    // 8, a chunk can have at most 80 bytes of data.
    if (length > size - offset - kChunkOverhead) return false;
    if (std::memcmp(at + 4, "IEND", 4) == 0) return true;
    offset += kChunkOverhead + length;
  }
  // The data ended without an IEND chunk, so a truncated file is refused before libpng sees it.
  return false;
}

std::optional<Picture> decodePng(const std::uint8_t* data, std::size_t size, int limit) {
  if (!chunksFit(data, size)) return std::nullopt;
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_memory(&image, data, size)) return std::nullopt;
  // Releases libpng's state on each way out, including the return for a size that isn't allowed.
  std::unique_ptr<png_image, decltype(&png_image_free)> guard(&image, png_image_free);
  if (!sizeAllowed(image.width, image.height, limit)) return std::nullopt;
  // On a little-endian machine, the bytes B, G, R, A form the number 0xAARRGGBB. libpng delivers
  // colors that aren't premultiplied, so the loop below converts them; opaque pixels would stay
  // the same and are skipped.
  image.format = PNG_FORMAT_BGRA;
  Picture picture(int(image.width), int(image.height));
  if (!png_image_finish_read(&image, nullptr, picture.pixels.data(), 0, nullptr)) return std::nullopt;
  for (std::uint32_t& p : picture.pixels)
    if (p >> 24 != 255) p = premultiplied(p >> 16 & 255, p >> 8 & 255, p & 255, p >> 24);
  return picture;
}

// libjpeg passes handlers only a pointer to the base struct. Deriving from it lets `error_exit`
// cast back and find the jump target.
struct JpegError : jpeg_error_mgr {
  std::jmp_buf jumpBuffer;
};

// `longjmp` skips destructors, so the caller owns all objects that have one.
bool readJpeg(const std::uint8_t* data, std::size_t size, int limit, Picture& picture, base::Bytes& row) {
  jpeg_decompress_struct jpeg;
  JpegError error;
  jpeg.err = jpeg_std_error(&error);
  // This handler must not return, since libjpeg can't continue after an error. The default one
  // would end the process.
  error.error_exit = [](j_common_ptr info) { std::longjmp(static_cast<JpegError*>(info->err)->jumpBuffer, 1); };
  // Negative levels are warnings. They are counted instead of printed, and a single one makes
  // `readJpeg` fail, except for superfluous bytes between segments, which do no damage to the
  // image.
  error.emit_message = [](j_common_ptr info, int level) {
    if (level < 0 && info->err->msg_code != JWRN_EXTRANEOUS_DATA) ++info->err->num_warnings;
  };
  // `setjmp` returns 0 at first, and 1 when `error_exit` jumps back. It has to come before the
  // first libjpeg call that can fail.
  if (setjmp(error.jumpBuffer)) {
    jpeg_destroy_decompress(&jpeg);
    return false;
  }
  jpeg_create_decompress(&jpeg);
  jpeg_mem_src(&jpeg, data, size);
  jpeg_read_header(&jpeg, TRUE);
  bool good = sizeAllowed(jpeg.image_width, jpeg.image_height, limit);
  if (good) {
    // The row size and the loop below rely on three bytes per pixel. Grayscale is converted as
    // well.
    jpeg.out_color_space = JCS_RGB;
    jpeg_start_decompress(&jpeg);
    picture = Picture(int(jpeg.output_width), int(jpeg.output_height));
    row.resize(std::size_t(jpeg.output_width) * 3);
    std::uint32_t* out = picture.pixels.data();
    while (jpeg.output_scanline < jpeg.output_height) {
      std::uint8_t* line = row.data();
      jpeg_read_scanlines(&jpeg, &line, 1);
      for (std::size_t x = 0; x < row.size(); x += 3)
        *out++ = 0xFF000000u | unsigned(line[x]) << 16 | unsigned(line[x + 1]) << 8 | line[x + 2];
    }
    good = error.num_warnings == 0;  // for an incomplete file, libjpeg only counts a warning
  }
  jpeg_destroy_decompress(&jpeg);
  return good;
}

struct GifReader {
  const std::uint8_t* data;
  std::size_t left;
  static int read(GifFileType* file, GifByteType* to, int count) {
    auto* from = static_cast<GifReader*>(file->UserData);
    // Near the end of the data this returns less than requested, which giflib treats as a read
    // error.
    std::size_t got = std::min(from->left, std::size_t(count));
    std::memcpy(to, from->data, got);
    from->data += got;
    from->left -= got;
    return int(got);
  }
};

// Reads up to the first frame only, since a small file can claim to have more frames than fit into memory. Sets
// `transparentIndex` to the index of the transparent color, if there is one.
bool findFrame(GifFileType* gif, int& transparentIndex) {
  for (GifRecordType record = UNDEFINED_RECORD_TYPE; record != IMAGE_DESC_RECORD_TYPE;) {
    if (DGifGetRecordType(gif, &record) != GIF_OK || record == TERMINATE_RECORD_TYPE) return false;
    // `continue` tests the loop condition again, so an image record leaves the loop here.
    if (record != EXTENSION_RECORD_TYPE) continue;
    int kind = 0;
    GifByteType* block = nullptr;
    bool good = DGifGetExtension(gif, &kind, &block) == GIF_OK;
    GraphicsControlBlock control;
    // The first byte of a block is its length, so the data starts at `block + 1`. All further
    // blocks of the extension must be read, until a null block, before the next record can be.
    if (good && block && kind == GRAPHICS_EXT_FUNC_CODE && DGifExtensionToGCB(block[0], block + 1, &control) == GIF_OK)
      transparentIndex = control.TransparentColor;
    while (good && block) good = DGifGetExtensionNext(gif, &block) == GIF_OK;
    if (!good) return false;
  }
  return DGifGetImageDesc(gif) == GIF_OK;
}

bool readFrame(GifFileType* gif, const ColorMapObject& colors, int transparentIndex, Picture& picture) {
  const GifImageDesc& frame = gif->Image;
  std::vector<GifPixelType> row(std::size_t(frame.Width));
  auto readRow = [&](int y) {
    if (DGifGetLine(gif, row.data(), frame.Width) != GIF_OK) return false;
    for (int x = 0; x < frame.Width; ++x) {
      // A frame may reach beyond the canvas, and an index beyond the color table. Such pixels are
      // skipped and stay transparent, as the picture starts out filled with 0.
      int column = frame.Left + x, line = frame.Top + y, index = row[std::size_t(x)];
      if (column >= picture.width || line >= picture.height || index == transparentIndex || index >= colors.ColorCount)
        continue;
      const GifColorType& c = colors.Colors[index];
      picture.pixels[std::size_t(line) * std::size_t(picture.width) + std::size_t(column)] =
          premultiplied(c.Red, c.Green, c.Blue, 255);
    }
    return true;
  };
  struct Pass {
    int first, step;
  };
  // Interlaced files store rows in four passes. With a height of 10, these are 0, 8, then 4, then
  // 2, 6, then 1, 3, 5, 7, 9.
  constexpr Pass kWhole[] = {{0, 1}}, kInterlaced[] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
  for (Pass pass : frame.Interlace ? std::span<const Pass>(kInterlaced) : std::span<const Pass>(kWhole))
    for (int y = pass.first; y < frame.Height; y += pass.step)
      if (!readRow(y)) return false;
  return true;
}

std::optional<Picture> decodeGif(const std::uint8_t* data, std::size_t size, int limit) {
  GifReader reader{data, size};
  // Pixel indices are never negative, so -1 means that no color is transparent.
  int error = 0, transparentIndex = -1;
  auto close = [](GifFileType* file) { DGifCloseFile(file, nullptr); };
  std::unique_ptr<GifFileType, decltype(close)> gif(DGifOpen(&reader, GifReader::read, &error), close);
  if (!gif || !sizeAllowed(gif->SWidth, gif->SHeight, limit) || !findFrame(gif.get(), transparentIndex))
    return std::nullopt;
  const GifImageDesc& frame = gif->Image;
  // A frame's own color table takes precedence over the one of the whole file. Either belongs to
  // `gif`, which must stay open while it is used.
  const ColorMapObject* colors = frame.ColorMap ? frame.ColorMap : gif->SColorMap;
  if (!colors || !sizeAllowed(frame.Width, frame.Height, limit)) return std::nullopt;
  // The picture has the size of the canvas, and the frame may cover just a part of it.
  Picture picture(gif->SWidth, gif->SHeight);
  if (!readFrame(gif.get(), *colors, transparentIndex, picture)) return std::nullopt;
  return picture;
}

}  // namespace

std::optional<Picture> decodePicture(const std::uint8_t* data, std::size_t size, int limit) {
  auto begins = [&](std::string_view signature) {
    return size > signature.size() && std::memcmp(data, signature.data(), signature.size()) == 0;
  };
  if (isPackedPicture(data, size)) return unpackPicture(data, size, smallScreen);
  if (begins("\x89PNG")) return decodePng(data, size, limit);
  if (begins("\xFF\xD8")) {
    Picture picture;
    base::Bytes row;
    if (readJpeg(data, size, limit, picture, row)) return picture;
    return std::nullopt;
  }
  if (begins("GIF8")) return decodeGif(data, size, limit);
  return std::nullopt;
}

base::Bytes encodePng(const Picture& picture) {
  std::vector<std::uint32_t> straight = picture.pixels;
  for (std::uint32_t& p : straight) {
    unsigned a = p >> 24;
    // Opaque pixels need no change, and alpha 0 would lead to a division by zero.
    if (a == 255 || a == 0) continue;
    // Reverses the premultiplication with rounding. It isn't exact: 101 with alpha 128 was stored
    // as 51, and comes back as 102. The limit of 255 matters if a color is larger than its alpha.
    auto part = [&](int shift) { return std::min(255u, ((p >> shift & 255) * 255 + a / 2) / a); };
    p = a << 24 | part(16) << 16 | part(8) << 8 | part(0);
  }
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = png_uint_32(picture.width);
  image.height = png_uint_32(picture.height);
  image.format = PNG_FORMAT_BGRA;
  image.flags = PNG_IMAGE_FLAG_FAST;
  png_alloc_size_t size = 0;
  // Without a buffer, this call only determines how many bytes are needed.
  png_image_write_to_memory(&image, nullptr, &size, 0, straight.data(), 0, nullptr);
  base::Bytes bytes(size);
  if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, straight.data(), 0, nullptr)) return {};
  bytes.resize(size);
  return bytes;
}

bool savePng(const Picture& picture, const std::string& file) {
  const base::Bytes png = encodePng(picture);
  std::ofstream out(file, std::ios::binary);
  out.write(reinterpret_cast<const char*>(png.data()), std::streamsize(png.size()));
  // Flushing brings out write errors while they can still be reported. If the file couldn't be
  // opened, the stream has already failed, and the result is false too.
  return bool(out.flush());
}

}  // namespace platform
