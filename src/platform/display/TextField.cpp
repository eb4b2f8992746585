#include "platform/display/TextField.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "base/Log.h"
#include "platform/data/Text.h"
#include "platform/display/Glyphs.h"
#include "platform/display/Painter.h"
#include "platform/display/Typesetter.h"
#include "platform/files/Files.h"

namespace platform {
namespace {

std::map<std::string, base::Ref<Font>>& fonts() {
  static std::map<std::string, base::Ref<Font>> all;
  return all;
}
base::Ref<Font> systemFont;
bool systemMissing = false;
int fontChanges = 0;

std::vector<std::string> words(const std::string& text) {
  std::vector<std::string> result;
  for (std::size_t from = text.find_first_not_of(' '); from < text.size();) {
    std::size_t end = std::min(text.find(' ', from), text.size());
    result.push_back(text.substr(from, end - from));
    from = text.find_first_not_of(' ', end);
  }
  return result;
}

base::Ref<Font> read(const Xml& description, const std::string& folder) {
  auto font = base::make<Font>();
  Xml info = description.child("info"), letters = description.child("letters");
  font->name = info.attribute("face", "");
  font->size = info.number("size", 12);
  font->scale = letters.number("scale", 1);
  font->line = letters.number("line");
  font->ink = colorNumber(letters.attribute("ink", "0"));
  for (const std::string& color : words(letters.attribute("plain", ""))) font->plain.push_back(colorNumber(color));
  for (const std::string& pair : words(letters.attribute("colours", "")))
    font->colors.emplace_back(
        colorNumber(pair.substr(0, pair.find('='))), colorNumber(pair.substr(pair.find('=') + 1)));
  // Several fonts use the same typefaces, so each file is loaded only once.
  static std::map<std::pair<std::string, double>, std::weak_ptr<Typeface>> known;
  for (const Xml& node : description.children("typeface")) {
    std::string file = folder + node.attribute("file", "");
    const double boldness = node.number("boldness");
    std::weak_ptr<Typeface>& shared = known[{file, boldness}];
    std::shared_ptr<Typeface> face = shared.lock();
    if (!face) {
      auto path = Files::path(Files::Place::Installation, file);
      face = path ? Typeface::open(*path, boldness) : nullptr;
      shared = face;
    }
    if (face)
      font->faces.push_back(face);
    else
      base::log("cannot read the typeface {}", file);
  }
  if (font->name.empty() || font->faces.empty()) return nullptr;
  return font;
}

}  // namespace

base::Ref<Font> Font::registerFont(const Xml& description, const std::string& folder) {
  auto font = read(description, folder);
  if (font) {
    fonts()[font->name] = font;
    ++fontChanges;
  }
  return font;
}

Font* Font::find(const std::string& name) {
  auto found = fonts().find(name);
  return found == fonts().end() ? nullptr : found->second.get();
}

void Font::unregister(const std::string& name) {
  if (!fonts().erase(name)) return;
  ++fontChanges;
  forgetGlyphs();  // otherwise the letters of all languages seen so far would stay in memory
}

void Font::unregisterAll() {
  fonts().clear();
  systemFont = nullptr;
  systemMissing = false;
  ++fontChanges;
}

Font* Font::system() {
  if (!systemFont && !systemMissing) {
    auto bytes = Files::read(Files::Place::Installation, kSystemFile);
    auto description = bytes ? Xml::parse(base::asText(*bytes)) : std::nullopt;
    std::string file = kSystemFile;
    if (description) systemFont = read(*description, file.substr(0, file.rfind('/') + 1));
    systemMissing = !systemFont;
    if (systemMissing) base::log("cannot read the system font");
  }
  return systemFont.get();
}

TextField::TextField(
    double width, double height, std::string text, std::string font, double size, std::uint32_t color, bool bold)
    : width_(width),
      height_(height),
      text_(std::move(text)),
      font_(std::move(font)),
      size_(size),
      color_(color),
      bold_(bold) {}

TextField::~TextField() = default;

void TextField::setText(std::string text) {
  if (!html_ && text == text_) return;
  text_ = std::move(text);
  html_ = false;
  resetLayout();
}
void TextField::setHtml(std::string html) {
  text_ = std::move(html);
  html_ = true;
  resetLayout();
}
void TextField::setSize(double size) {
  size_ = size;
  resetLayout();
}
void TextField::setColor(std::uint32_t color) {
  if (std::exchange(color_, color) != color) resetLayout();
}
void TextField::setTint(std::uint32_t color) { tint_ = color; }
void TextField::setAlign(Align align) {
  align_ = align;
  resetLayout();
}
void TextField::setVerticalAlign(VerticalAlign align) {
  verticalAlign_ = align;
  resetLayout();
}
void TextField::setShrink(bool shrink) {
  shrink_ = shrink;
  resetLayout();
}
void TextField::setAutoHeight(bool autoHeight) {
  autoHeight_ = autoHeight;
  resetLayout();
}
void TextField::setBox(double width, double height) {
  width_ = width;
  height_ = height;
  resetLayout();
}

double TextField::textWidth() const { return layout().width; }
double TextField::textHeight() const { return layout().height; }
double TextField::usedSize() const { return layout().size; }

base::Rect TextField::ownBounds() const { return {0, 0, width_, autoHeight_ ? textHeight() : height_}; }

void TextField::resetLayout() { layout_ = nullptr; }

void TextField::dispose() {
  text_.clear();
  resetLayout();
  DisplayObject::dispose();
}

const TextLayout& TextField::layout() const {
  if (layout_ && layout_->fontChanges == fontChanges) return *layout_;
  layout_ = std::make_unique<TextLayout>();
  TextLayout& layout = *layout_;
  layout.fontChanges = fontChanges;
  layout.font = Font::find(font_);
  if (!layout.font) layout.font = Font::system();
  if (!layout.font || text_.empty()) return layout;
  constexpr double kSmallest = 6, kTwoLines = 2.2;
  double size = clampFontSize(size_ == kOwnSize ? layout.font->size : size_);
  bool breaksWords = !shrink_ && (autoHeight_ || height_ >= size * layout.font->scale * kTwoLines);
  Typesetter setter(*layout.font, {width_, height_, autoHeight_, breaksWords, align_, verticalAlign_});
  auto text = pieces(*layout.font);
  setter.layOut(text, size, layout);
  while (shrink_ && size > kSmallest && (layout.width > width_ || (!autoHeight_ && layout.height > height_ + 2)))
    setter.layOut(text, --size, layout);
  setter.balance(text, layout);
  return layout;
}

std::vector<TextPiece> TextField::pieces(const Font& font) const {
  TextPiece plain{{}, color_, 1, bold_, false};
  if (html_) return readHtml(text_, plain, clampFontSize(size_ == kOwnSize ? font.size : size_));
  plain.text = codePoints(text_);
  return {plain};
}

namespace {

using Letter = TextLayout::Letter;

// Letters are rasterized at a few scales only. Otherwise text that grows on the screen would fill the cache.
double rasterScaleFor(double device) {
  static constexpr double kSteps[] = {0.5, 0.75, 1, 1.25, 1.5, 2, 2.5, 3, 4, 6};
  double raster = kSteps[0];
  for (double step : kSteps)
    if (raster < device * 0.97) raster = step;
  return raster;
}

struct LetterPass {  // one pass over all letters, for example for their outlines
  GlyphStyle style;
  std::function<double(const Letter&)> line;  // width of the outline; negative: skips the letter
  std::function<std::uint32_t(const Letter&)> color;
  double alpha = 1;
};

void drawLetters(Painter& painter, const std::vector<Letter>& all, const LetterPass& pass) {
  double raster = rasterScaleFor(painter.scale());
  for (const Letter& letter : all) {
    double line = pass.line(letter), room = letter.size + 2 * std::abs(line);
    // Letters outside the visible area aren't even rasterized.
    if (line < 0 || !painter.isVisible({letter.x - room, letter.y - 2 * room, 3 * room, 3 * room})) continue;
    int size = std::max(1, int(std::lround(letter.size * raster)));
    Glyph glyph = cachedGlyph(letter.face, letter.glyph, size, pass.style, line * raster, letter.bold);
    if (!glyph.page) continue;
    base::Rect area{
        letter.x + glyph.area.x / raster, letter.y + glyph.area.y / raster, glyph.area.width / raster,
        glyph.area.height / raster};
    painter.quad(*glyph.page, glyph.source, area, pass.color(letter), pass.alpha);
  }
}

LetterPass glowPass(const Glow& glow) {
  constexpr double kSharpStrength = 8;  // a glow of at least this strength is drawn as a sharp outline
  return {
      glow.strength >= kSharpStrength ? GlyphStyle::Outlined : GlyphStyle::Blurred,
      [&](const Letter&) { return glow.blur; }, [&](const Letter&) { return glow.color; }, glow.alpha};
}

LetterPass outlinePass(const Font& font) {
  auto line = [&](const Letter& letter) {
    bool plain = std::find(font.plain.begin(), font.plain.end(), letter.color) != font.plain.end();
    return plain ? -1 : letter.size * font.line / 2;
  };
  return {GlyphStyle::Outlined, line, [&](const Letter&) { return font.ink; }};
}

}  // namespace

std::uint32_t TextField::drawnColor(std::uint32_t color) const {
  for (auto& [code, own] : layout_->font->colors)
    if (code == color) color = own;
  auto part = [&](int shift) { return (color >> shift & 255) * (tint_ >> shift & 255) / 255 << shift; };
  return tint_ == 0xFFFFFF ? color : part(16) | part(8) | part(0);
}

// Draws the outlines or glows of all letters first, so that none covers a neighboring letter.
void TextField::draw(Painter& painter) {
  const TextLayout& text = layout();
  if (text.letters.empty()) return;
  if (glow())
    drawLetters(painter, text.letters, glowPass(*glow()));
  else if (text.font->line > 0)
    drawLetters(painter, text.letters, outlinePass(*text.font));
  auto color = [this](const Letter& letter) { return drawnColor(letter.color); };
  drawLetters(painter, text.letters, {GlyphStyle::Fill, [](const Letter&) { return 0.; }, color});
  for (auto& [area, underlined] : text.underlines) painter.rect(area, drawnColor(underlined), 1);
}

}  // namespace platform
