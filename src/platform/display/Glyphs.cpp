/*
 * Draws letters with FreeType and packs them into large texture pages, so that text can be drawn
 * as rectangles of a few shared textures. A request first looks in `glyphs`; on a miss the letter
 * is rasterized, given its outline or blur, copied to the last page and remembered. The page only
 * notes which rows changed, and `uploadGlyphs` sends them to the texture before a frame is drawn.
 * Single letters are never evicted: `pages`, `glyphs` and `faces` refer to each other and are
 * emptied together.
 */
#include "platform/display/Glyphs.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_OUTLINE_H

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "platform/files/Background.h"

namespace platform {
namespace {

constexpr int kPageSize = 1024;
constexpr std::size_t kMaxPages = 12;  // 48 MB

FT_Library library() {
  static FT_Library instance = [] {
    FT_Library made = nullptr;
    FT_Init_FreeType(&made);
    return made;
  }();
  return instance;
}

class FreeTypeFace : public Typeface {
 public:
  FreeTypeFace(const std::filesystem::path& file, double thickness) : boldness(thickness) {
    FT_New_Face(library(), file.c_str(), 0, &face);
  }
  // `face` is still null if the file couldn't be opened, and then there is nothing to release.
  ~FreeTypeFace() override {
    if (face) FT_Done_Face(face);
  }
  unsigned glyph(char32_t character) const override { return FT_Get_Char_Index(face, character); }
  // Unscaled advances are in font units, so the result holds for every size: 1024 units in a font
  // with 2048 units per em give 0.5. If FreeType fails, the width stays 0.
  double advance(unsigned glyph) const override {
    FT_Fixed width = 0;
    FT_Get_Advance(face, glyph, FT_LOAD_NO_SCALE, &width);
    return double(width) / face->units_per_EM;
  }
  FT_Face face = nullptr;
  const double boldness;
};

std::shared_ptr<Picture> emptyPage() { return std::make_shared<Picture>(kPageSize, kPageSize); }
std::shared_ptr<Picture> nextPage;  // prepared in the background, and already uploaded

struct Page {
  // Takes the prepared page out of `nextPage`, so that no two pages share a picture. It must be
  // declared before `root`, which is made from it.
  std::shared_ptr<Picture> picture = nextPage ? std::exchange(nextPage, nullptr) : emptyPage();  // shared with `root`
  base::Ref<TextureRoot> root = base::make<TextureRoot>(TextureRoot::Pixels(picture));
  // The range starts out reversed, which means that there is nothing to upload, and lets min and
  // max widen it without a special case.
  int firstNewRow = kPageSize, endOfNewRows = 0;  // range of rows with letters that aren't uploaded yet
  // Where the next letter goes, and the height of the current row of letters.
  int x = 1, y = 1, rowHeight = 0;
};

struct Key {
  const Typeface* face;
  unsigned glyph;
  int size, style, line;
  friend bool operator==(const Key&, const Key&) = default;
};
struct KeyHash {
  std::size_t operator()(const Key& key) const {
    std::size_t hash = std::size_t(key.face);
    for (int part : {int(key.glyph), key.size, key.style, key.line}) hash = hash * 1000003 ^ std::size_t(part);
    return hash;
  }
};

// Only the last page receives new letters; the earlier ones are full.
std::vector<Page> pages;
std::unordered_map<Key, Glyph, KeyHash> glyphs;
std::vector<std::shared_ptr<Typeface>> faces;  // keeps them alive, since a `Key` contains the address

// `left` and `top` are relative to the pen position, with y pointing down. `shades` holds width *
// height bytes, row after row without padding.
struct Coverage {  // a letter as a grayscale image
  int left = 0, top = 0, width = 0, height = 0;
  std::vector<std::uint8_t> shades;
};

// Returns an empty letter if FreeType fails. The size and the glyph slot belong to the face and
// are overwritten by each call, so the size is set every time and the pixels are copied.
Coverage rasterize(FT_Face face, unsigned index, int size, double boldness) {
  constexpr double kUnitsPerPixel = 64;
  FT_Set_Pixel_Sizes(face, 0, FT_UInt(size));
  // Embolden works on outlines, so bitmaps embedded in the font are not accepted.
  if (FT_Load_Glyph(face, index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return {};
  // FreeType measures outlines in 1/64 pixel: a boldness of 1/32 at size 32 is one pixel, or 64
  // units.
  if (boldness > 0) FT_Outline_Embolden(&face->glyph->outline, FT_Pos(boldness * size * kUnitsPerPixel));
  if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0) return {};
  const FT_Bitmap& bitmap = face->glyph->bitmap;
  // FreeType counts `bitmap_top` upwards from the baseline. A letter that rises 20 pixels above it
  // gets a `top` of -20.
  Coverage result{face->glyph->bitmap_left, -face->glyph->bitmap_top, int(bitmap.width), int(bitmap.rows), {}};
  for (int y = 0; y < result.height; ++y) {
    // Rows of the bitmap can be longer than its width, so step by `pitch` and copy only the
    // visible part.
    const unsigned char* row = bitmap.buffer + y * bitmap.pitch;
    result.shades.insert(result.shades.end(), row, row + result.width);
  }
  return result;
}

// Adds an outline to a letter by drawing a disc around each pixel of its edge. This is ten times as fast as letting
// FreeType widen the letter.
Coverage withOutline(const Coverage& letter, double line) {
  constexpr int kFull = 255, kPixelsPerStep = 8;  // pixels that fit into a vector register
  // Each row of the disc is padded to whole steps: a line of 2.5 gives a reach of 3, a side of 7
  // and a stride of 8.
  const int reach = int(std::ceil(line)), side = 2 * reach + 1,
            stride = (side + kPixelsPerStep - 1) / kPixelsPerStep * kPixelsPerStep;
  Coverage result{letter.left - reach, letter.top - reach, letter.width + 2 * reach, letter.height + 2 * reach, {}};
  if (letter.width <= 0 || std::max(result.width, result.height) > kPageSize) return {};
  // The padding must stay at -255. Added to a shade of at most 255 it gives at most 0, so it never
  // changes a pixel, even where it runs into the next row.
  std::vector<std::int16_t> disc(std::size_t(side * stride), -kFull);
  for (int y = 0; y < side; ++y)
    for (int x = 0; x < side; ++x) {
      // With a line of 2, a point at distance 2 gets 0 and one at 2.5 gets -127. A full edge pixel
      // adds 255, so the outline is opaque up to distance 2 and has 128 at 2.5. Fainter edge
      // pixels draw smaller discs.
      double inside = line - std::hypot(x - reach, y - reach);
      disc[std::size_t(y * stride + x)] = std::int16_t(kFull * std::clamp(inside, -1., 1.));
    }
  auto shade = [&](int x, int y) {
    bool within = x >= 0 && y >= 0 && x < letter.width && y < letter.height;
    return within ? int(letter.shades[std::size_t(y * letter.width + x)]) : 0;
  };
  // The spare elements take the padding that the disc writes beyond the end of the last row.
  std::vector<std::int16_t> shades(std::size_t(result.width * result.height + kPixelsPerStep));
  auto draw = [&](int left, int top, int own) {
    for (int row = 0; row < side; ++row) {
      std::int16_t* to = &shades[std::size_t((top + row) * result.width + left)];
      const std::int16_t* from = &disc[std::size_t(row * stride)];
      for (int first = 0; first < stride; first += kPixelsPerStep) {
        std::int16_t part[kPixelsPerStep];
        for (int i = 0; i < kPixelsPerStep; ++i) part[i] = std::max(to[first + i], std::int16_t(from[first + i] + own));
        std::copy_n(part, kPixelsPerStep, to + first);
      }
    }
  };
  for (int y = 0; y < letter.height; ++y)
    for (int x = 0; x < letter.width; ++x) {
      const int own = shade(x, y);
      // A full pixel between four full neighbors is inside the letter. It needs no disc, since
      // those of the edge reach further out. Pixels beyond the image count as 0, so full pixels on
      // its border are edges.
      if (own && std::min({own, shade(x - 1, y), shade(x + 1, y), shade(x, y - 1), shade(x, y + 1)}) == kFull)
        shades[std::size_t((y + reach) * result.width + x + reach)] = kFull;
      else if (own)
        draw(x, y, own);
    }
  shades.resize(std::size_t(result.width * result.height));
  // Sums reach 510 near the middle of a disc, hence the limit.
  for (int sum : shades) result.shades.push_back(std::uint8_t(std::min(sum, kFull)));
  return result;
}

// Blurs a letter twice in each direction, then doubles its opacity.
Coverage blur(const Coverage& sharp, int radius) {
  // Each pass spreads the letter by `radius`, and each direction has two passes, so every side
  // grows by twice the radius.
  Coverage soft{
      sharp.left - 2 * radius, sharp.top - 2 * radius, sharp.width + 4 * radius, sharp.height + 4 * radius, {}};
  std::vector<int> from(std::size_t(soft.width * soft.height)), to(from.size());
  for (int y = 0; y < sharp.height; ++y)
    for (int x = 0; x < sharp.width; ++x)
      from[std::size_t((y + 2 * radius) * soft.width + x + 2 * radius)] =
          sharp.shades[std::size_t(y * sharp.width + x)];
  // Even passes blur horizontally, odd ones vertically. With radius 1, a lone 255 becomes 85, 85,
  // 85 after one horizontal pass, and 28, 56, 85, 56, 28 after the second.
  for (int pass = 0; pass < 4; ++pass) {
    int stepX = pass % 2 ? 0 : 1, stepY = 1 - stepX;
    for (int y = 0; y < soft.height; ++y)
      for (int x = 0; x < soft.width; ++x) {
        int sum = 0;
        for (int k = -radius; k <= radius; ++k) {
          int i = x + k * stepX, j = y + k * stepY;
          if (i >= 0 && j >= 0 && i < soft.width && j < soft.height) sum += from[std::size_t(j * soft.width + i)];
        }
        // Divides by the full window even at the border, where pixels outside count as 0, so the
        // blur fades out there.
        to[std::size_t(y * soft.width + x)] = sum / (2 * radius + 1);
      }
    // After the swap `from` holds the newest result, also after the last pass.
    std::swap(from, to);
  }
  for (int shade : from) soft.shades.push_back(std::uint8_t(std::min(255, shade * 2)));
  return soft;
}

// Fills the page in rows from left to right. Letters that are empty or too large for a page give a
// `Glyph` without a page.
Glyph addToPage(const Coverage& letter) {
  if (letter.width <= 0 || letter.width + 2 > kPageSize || letter.height + 2 > kPageSize) return {};
  // Moves on to a new row if the letter is too wide for the rest of this one: at x = 930, a width
  // of 100 would need 1031 pixels. A page that fails the height test is not tried again, so the
  // moved position does no harm.
  auto fits = [&](Page& page) {
    if (page.x + letter.width + 1 > kPageSize) {
      page.x = 1;
      page.y += page.rowHeight + 1;
      page.rowHeight = 0;
    }
    return page.y + letter.height + 1 <= kPageSize;
  };
  if (pages.empty() || !fits(pages.back())) pages.emplace_back();
  Page& page = pages.back();
  Glyph glyph{
      page.root.get(),
      {double(page.x), double(page.y), double(letter.width), double(letter.height)},
      {double(letter.left), double(letter.top), double(letter.width), double(letter.height)}};
  // The shade goes into all four channels, which is white with premultiplied alpha: 0x80 becomes
  // 0x80808080. The tint colors it when it is drawn.
  for (int y = 0; y < letter.height; ++y)
    for (int x = 0; x < letter.width; ++x)
      page.picture->pixels[std::size_t((page.y + y) * kPageSize + page.x + x)] =
          letter.shades[std::size_t(y * letter.width + x)] * 0x01010101u;
  // One empty pixel stays between letters, so that smoothing doesn't blend in the neighbor.
  page.x += letter.width + 1;
  page.rowHeight = std::max(page.rowHeight, letter.height);
  page.firstNewRow = std::min(page.firstNewRow, page.y);
  page.endOfNewRows = std::max(page.endOfNewRows, page.y + letter.height);
  return glyph;
}

// Creates the next page in the background, and uploads it in parts, one in each iteration of the main loop. In one
// piece, the upload would make a battle stutter.
void prepareNextPage() {
  // The callbacks own `made`, so this pointer expires once they are released. Until then it keeps
  // the following frames from starting another page.
  static std::weak_ptr<std::shared_ptr<Picture>> pendingPage;
  if (nextPage || !pendingPage.expired()) return;
  auto made = std::make_shared<std::shared_ptr<Picture>>();
  pendingPage = made;
  inBackground(
      base::Scope::program(), [made] { *made = emptyPage(); }, [made] { nextPage = *made; },
      [made] { return !uploadPicture || uploadPicture(*made); });
}

void uploadNewLetters() {
  for (Page& page : pages) {
    if (page.firstNewRow < page.endOfNewRows)
      page.root->uploadRows(page.firstNewRow, page.endOfNewRows - page.firstNewRow);
    page.firstNewRow = kPageSize;
    page.endOfNewRows = 0;
  }
}

}  // namespace

// The constructor can't report a failure other than by a null `face`, which becomes a null result
// here.
std::shared_ptr<Typeface> Typeface::open(const std::filesystem::path& file, double boldness) {
  auto face = std::make_shared<FreeTypeFace>(file, boldness);
  return face->face ? face : nullptr;
}

// The reference stays valid until `forgetGlyphs`, since the map doesn't move its elements. A later
// call for a new letter may empty the cache, so use the result before asking for the next one.
const Glyph& cachedGlyph(
    const std::shared_ptr<Typeface>& face, unsigned index, int size, GlyphStyle style, double line, bool bold) {
  // Bold takes the lowest bit of the style: bold `Outlined` is 3. Lines are told apart in steps of
  // 1/16 pixel, so 1.5 and 1.55 both give 24 and share a letter.
  Key key{face.get(), index, size, int(style) * 2 + bold, int(line * 16)};
  if (auto known = glyphs.find(key); known != glyphs.end()) return known->second;
  // Must come before the face is added, because this clears `faces` too.
  if (pages.size() >= kMaxPages) forgetGlyphs();
  if (std::find(faces.begin(), faces.end(), face) == faces.end()) faces.push_back(face);
  constexpr double kBold = 1. / 32;
  // Relies on `FreeTypeFace` being the only kind of `Typeface`.
  const auto& file = static_cast<const FreeTypeFace&>(*face);
  Coverage letter = rasterize(file.face, index, size, file.boldness + (bold ? kBold : 0));
  if (style == GlyphStyle::Outlined) letter = withOutline(letter, line);
  if (style == GlyphStyle::Blurred) letter = blur(letter, std::max(1, int(line)));
  // Blanks and failures are stored as well, so they aren't rasterized again.
  return glyphs.emplace(key, addToPage(letter)).first->second;
}

void uploadGlyphs() {
  uploadNewLetters();
  // Starts early, when the last page is more than half full, so that the next one can be ready
  // before it is needed.
  if (pages.empty() || pages.back().y > kPageSize / 2) prepareNextPage();
}

void forgetGlyphs() {
  uploadNewLetters();  // the current frame may already use letters that aren't uploaded yet
  glyphs.clear();
  pages.clear();
  faces.clear();
}

}  // namespace platform
