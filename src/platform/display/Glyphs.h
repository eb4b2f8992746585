#pragma once
// Rasterizes letters at about the resolution of the screen, and caches them in shared textures, called pages.
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "platform/display/Texture.h"

namespace platform {

// A font file. It is mapped into memory, so only the parts in use are read from disk.
class Typeface {
 public:
  // Returns null if the file is unreadable. `boldness` makes all lines thicker by this share of the font size.
  static std::shared_ptr<Typeface> open(const std::filesystem::path& file, double boldness = 0);
  virtual ~Typeface() = default;
  virtual unsigned glyph(char32_t character) const = 0;  // index of the character's glyph; 0 if it has none
  virtual double advance(unsigned glyph) const = 0;      // relative to the font size
};

struct Glyph {
  TextureRoot* page = nullptr;  // null for blanks, and for letters that are too large
  base::Rect source;            // rectangle on the page
  base::Rect area;              // where to draw it, in pixels relative to the pen position
};

enum class GlyphStyle {
  Fill,
  Outlined,  // the letter with an outline around it
  Blurred,   // the letter blurred, without an outline
};

// Returns the cached letter, or rasterizes it. `size`: font size in pixels. `line`: width of the outline, or for
// `Blurred` the radius of the blur, in pixels.
const Glyph& cachedGlyph(
    const std::shared_ptr<Typeface>& face, unsigned glyph, int size, GlyphStyle style = GlyphStyle::Fill,
    double line = 0, bool bold = false);
void uploadGlyphs();  // uploads new letters; called before a frame is drawn
// Empties the cache. Called when it is full, when a font is unregistered, and at the end of the program.
void forgetGlyphs();

}  // namespace platform
