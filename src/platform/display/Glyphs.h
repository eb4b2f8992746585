#pragma once
// Letters as pictures: drawn from typefaces at the device's resolution, kept on shared pages.
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "platform/display/Texture.h"

namespace platform {

// One typeface. Its file is mapped: only what is looked at is read.
class Typeface {
 public:
  static std::shared_ptr<Typeface> open(const std::filesystem::path& file);  // none when unreadable
  virtual ~Typeface() = default;
  virtual unsigned glyph(char32_t character) const = 0;  // 0: it lacks the character
  virtual double advance(unsigned glyph) const = 0;      // in parts of the letters' size
};

struct Glyph {
  TextureRoot* page = nullptr;  // none for blanks
  base::Rect source;            // on the page
  base::Rect area;              // from the pen's place, in pixels of the raster
};

enum class GlyphLook {
  Fill,
  Line,  // the letter grown by a line around it
  Soft,  // the same, blurred
};

// `size`: height of the letters in device pixels. `line`: width of the line in device pixels.
const Glyph& glyphPicture(
    const std::shared_ptr<Typeface>& face, unsigned glyph, int size, GlyphLook look = GlyphLook::Fill, double line = 0,
    bool bold = false);
void uploadGlyphs();  // once a frame, before it is drawn
// Empties all pages: when they are full of sizes that no text uses any more, when a font goes, and at the end of the
// program.
void forgetGlyphs();

}  // namespace platform
