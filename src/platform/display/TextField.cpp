#include "platform/display/TextField.h"

#include <algorithm>
#include <map>

#include "base/Log.h"
#include "platform/data/Text.h"
#include "platform/display/Glyphs.h"
#include "platform/display/Painter.h"
#include "platform/files/Files.h"

namespace platform {
namespace {

std::map<std::string, base::Ref<Font>>& fonts() {
  static std::map<std::string, base::Ref<Font>> all;
  return all;
}
base::Ref<Font> systemFont;
int registrations = 0;

constexpr double kStep = 1.18;  // from line to line, in heights of the letters

// Sizes also come from files and from the game's news.
double sane(double size) { return std::clamp(size, 1., 400.); }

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
  font->ink = colourNumber(letters.attribute("ink", "0"));
  for (const std::string& colour : words(letters.attribute("plain", ""))) font->plain.push_back(colourNumber(colour));
  for (const std::string& pair : words(letters.attribute("colours", "")))
    font->colours.emplace_back(
        colourNumber(pair.substr(0, pair.find('='))), colourNumber(pair.substr(pair.find('=') + 1)));
  // Several fonts share typefaces; each is read once.
  static std::map<std::string, std::weak_ptr<Typeface>> known;
  for (const Xml& node : description.children("typeface")) {
    std::string file = folder + node.attribute("file", "");
    std::shared_ptr<Typeface> face = known[file].lock();
    if (!face) {
      auto bytes = Files::read(Files::Place::Installation, file);
      face = bytes ? Typeface::open(std::move(*bytes)) : nullptr;
      known[file] = face;
    }
    if (face)
      font->faces.push_back(face);
    else
      base::log("cannot read the typeface {}", file);
  }
  if (font->name.empty() || font->faces.empty()) return nullptr;
  return font;
}

struct Piece {  // of a text, in one style
  std::u32string text;
  std::uint32_t colour;
  double size;  // in parts of the field's
  bool bold, underlined;
};

std::u32string entity(std::string_view name) {
  if (name == "lt") return U"<";
  if (name == "gt") return U">";
  if (name == "amp") return U"&";
  if (name == "quot") return U"\"";
  if (name == "apos") return U"'";
  if (name == "nbsp") return U"\u00a0";
  if (name.starts_with('#')) {
    bool hexadecimal = name.size() > 1 && (name[1] == 'x' || name[1] == 'X');
    long code = std::strtol(std::string(name.substr(hexadecimal ? 2 : 1)).c_str(), nullptr, hexadecimal ? 16 : 10);
    if (code > 0 && code < 0x110000) return {char32_t(code)};
  }
  return U"";
}

// Colour, size, bold, underline and line breaks; every other mark is left out, its text stays.
std::vector<Piece> readHtml(std::string_view html, const Piece& plain, double nominalSize) {
  std::vector<Piece> pieces, open{plain};
  std::string run;
  auto flush = [&] {
    if (run.empty()) return;
    pieces.push_back(open.back());
    pieces.back().text = codePoints(run);
    run.clear();
  };
  for (std::size_t i = 0; i < html.size();) {
    if (html[i] == '&') {
      std::size_t end = html.find(';', i);
      if (end != html.npos && end - i < 10) {
        run += utf8(entity(html.substr(i + 1, end - i - 1)));
        i = end + 1;
        continue;
      }
    } else if (html[i] == '<') {
      std::size_t end = std::min(html.find('>', i), html.size());
      std::string tag(html.substr(i + 1, end - i - 1));
      for (char& c : tag) c = char(std::tolower(static_cast<unsigned char>(c)));
      std::string name = tag.substr(0, tag.find_first_of(" /", 1));
      auto attribute = [&](const char* key) {
        std::size_t at = tag.find(std::string(key) + "=");
        if (at == tag.npos) return std::string();
        at += std::char_traits<char>::length(key) + 1;
        char quote = at < tag.size() ? tag[at] : ' ';
        bool quoted = quote == '"' || quote == '\'';
        return tag.substr(at + quoted, tag.find(quoted ? quote : ' ', at + 1) - at - quoted);
      };
      flush();
      if (name == "br" || name == "/p")
        run = "\n";
      else if (name == "b" || name == "u" || name == "font") {
        Piece inner = open.back();
        inner.bold |= name == "b";
        inner.underlined |= name == "u";
        if (std::string colour = attribute("color"); !colour.empty()) inner.colour = colourNumber(colour);
        if (double size = std::atof(attribute("size").c_str()); size > 0) inner.size = sane(size) / nominalSize;
        open.push_back(inner);
      } else if ((name == "/b" || name == "/u" || name == "/font") && open.size() > 1) {
        open.pop_back();
      }
      i = end + 1;
      continue;
    }
    run += html[i++];
  }
  flush();
  return pieces;
}

}  // namespace

base::Ref<Font> Font::registerFont(const Xml& description, const std::string& folder) {
  auto font = read(description, folder);
  if (font) fonts()[font->name] = font, ++registrations;
  return font;
}

Font* Font::find(const std::string& name) {
  auto found = fonts().find(name);
  return found == fonts().end() ? nullptr : found->second.get();
}

void Font::unregister(const std::string& name) {
  if (fonts().erase(name)) ++registrations;
}

void Font::unregisterAll() {
  fonts().clear();
  systemFont = nullptr;
  ++registrations;
}

Font* Font::system() {
  static bool missing = false;
  if (!systemFont && !missing) {
    auto bytes = Files::read(Files::Place::Installation, kSystemFile);
    auto description = bytes ? Xml::parse(base::asText(*bytes)) : std::nullopt;
    std::string file = kSystemFile;
    if (description) systemFont = read(*description, file.substr(0, file.rfind('/') + 1));
    missing = !systemFont;
    if (missing) base::log("there is no system font");
  }
  return systemFont.get();
}

TextField::TextField(
    double width, double height, std::string text, std::string font, double size, std::uint32_t colour, bool bold)
    : width_(width),
      height_(height),
      text_(std::move(text)),
      font_(std::move(font)),
      size_(size),
      colour_(colour),
      bold_(bold) {}

void TextField::setText(std::string text) {
  if (!html_ && text == text_) return;
  text_ = std::move(text), html_ = false;
  change();
}
void TextField::setHtml(std::string html) { text_ = std::move(html), html_ = true, change(); }
void TextField::setFont(std::string name) { font_ = std::move(name), change(); }
void TextField::setSize(double size) { size_ = size, change(); }
void TextField::setColour(std::uint32_t colour) { colour_ = colour, change(); }
void TextField::setTint(std::uint32_t colour) { tint_ = colour; }
void TextField::setBold(bool bold) { bold_ = bold, change(); }
void TextField::setAlign(Align align) { align_ = align, change(); }
void TextField::setVerticalAlign(VerticalAlign align) { verticalAlign_ = align, change(); }
void TextField::setShrink(bool shrink) { shrink_ = shrink, change(); }
void TextField::setAutoHeight(bool autoHeight) { autoHeight_ = autoHeight, change(); }
void TextField::setBox(double width, double height) { width_ = width, height_ = height, change(); }

double TextField::textWidth() const { return layout().width; }
double TextField::textHeight() const { return layout().height; }
double TextField::usedSize() const { return layout().size; }

base::Rect TextField::ownBounds() const { return {0, 0, width_, autoHeight_ ? textHeight() : height_}; }

void TextField::dispose() {
  text_.clear();
  change();
  DisplayObject::dispose();
}

const TextField::Layout& TextField::layout() const {
  if (layout_ && layout_->registrations == registrations) return *layout_;
  layout_ = std::make_unique<Layout>();
  Layout& layout = *layout_;
  layout.registrations = registrations;
  layout.font = Font::find(font_);
  if (!layout.font) layout.font = Font::system();
  if (!layout.font || text_.empty()) return layout;
  constexpr double kSmallest = 6;
  double size = sane(size_ == kOwnSize ? layout.font->size : size_);
  set(size, layout);
  while (shrink_ && size > kSmallest && (layout.width > width_ || (!autoHeight_ && layout.height > height_ + 2)))
    set(--size, layout);
  return layout;
}

void TextField::set(double nominalSize, Layout& layout) const {
  Font& font = *layout.font;
  layout.letters.clear();
  layout.underlines.clear();
  layout.size = nominalSize;
  Piece plain{{}, colour_, 1, bold_, false};
  std::vector<Piece> pieces;
  if (html_) {
    pieces = readHtml(text_, plain, sane(size_ == kOwnSize ? font.size : size_));
  } else {
    pieces.push_back(plain);
    pieces.back().text = codePoints(text_);
  }

  struct Line {
    std::size_t first = 0;
    double width = 0, size = 0;
  };
  std::vector<Line> lines{{}};
  double pen = 0, full = nominalSize * font.scale;
  auto breakLine = [&] {
    lines.back().size = std::max(lines.back().size, full * (lines.back().size ? 0 : 1));
    lines.push_back({layout.letters.size(), 0, 0});
    pen = 0;
  };
  auto faceOf = [&](char32_t c) -> std::pair<std::shared_ptr<Typeface>, unsigned> {
    for (auto& face : font.faces)
      if (unsigned glyph = face->glyph(c)) return {face, glyph};
    Font* system = Font::system();
    for (std::size_t i = 0; system && i < system->faces.size(); ++i)
      if (unsigned glyph = system->faces[i]->glyph(c)) return {system->faces[i], glyph};
    return {font.faces[0], 0};
  };
  for (const Piece& piece : pieces) {
    double size = full * piece.size;
    auto widthOf = [&](const std::u32string& word) {
      double width = 0;
      for (char32_t c : word) {
        auto [face, glyph] = faceOf(c);
        width += face->advance(glyph) * size;
      }
      return width;
    };
    std::u32string_view rest = piece.text;
    while (true) {
      std::size_t end = std::min(rest.find_first_of(U"\r\n"), rest.size());
      for (const std::u32string& word : breakable(rest.substr(0, end))) {
        bool blank = isBlank(word[0]);
        if (!blank && pen > 0 && pen + widthOf(word) > width_ + 0.5) breakLine();
        if (blank && pen == 0 && lines.size() > 1) continue;  // no line begins with what parted it
        double start = pen;
        for (char32_t c : word) {
          auto [face, glyph] = faceOf(c);
          if (!blank) layout.letters.push_back({face, glyph, pen, 0, size, piece.colour, piece.bold});
          pen += face->advance(glyph) * size;
        }
        if (piece.underlined)
          layout.underlines.push_back({{start, double(lines.size() - 1), pen - start, size}, piece.colour});
        if (!blank) lines.back().width = pen;
        lines.back().size = std::max(lines.back().size, size);
      }
      if (end == rest.size()) break;
      breakLine();
      rest.remove_prefix(end + (rest.substr(end, 2) == U"\r\n" ? 2 : 1));
    }
  }
  if (lines.back().size == 0) lines.back().size = full;

  layout.width = layout.height = 0;
  for (const Line& line : lines) layout.width = std::max(layout.width, line.width), layout.height += line.size * kStep;
  double box = autoHeight_ ? layout.height : height_;
  double top = verticalAlign_ == VerticalAlign::Top      ? 0
               : verticalAlign_ == VerticalAlign::Bottom ? box - layout.height
                                                         : (box - layout.height) / 2;
  std::vector<base::Point> starts;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const Line& line = lines[i];
    double x = align_ == Align::Left ? 0 : align_ == Align::Right ? width_ - line.width : (width_ - line.width) / 2;
    double baseline = top + line.size * 0.94;  // the middle of capital letters lies in the middle of the line
    std::size_t end = i + 1 < lines.size() ? lines[i + 1].first : layout.letters.size();
    for (std::size_t k = line.first; k < end; ++k) layout.letters[k].x += x, layout.letters[k].y = baseline;
    starts.push_back({x, baseline});
    top += line.size * kStep;
  }
  for (auto& [area, colour] : layout.underlines) {
    base::Point start = starts[std::size_t(area.y)];
    area = {start.x + area.x, start.y + area.height * 0.1, area.width, std::max(1., area.height * 0.07)};
  }
}

void TextField::draw(Painter& painter) {
  const Layout& set = layout();
  if (set.letters.empty()) return;
  const Font& font = *set.font;
  // Letters are made for few sizes, so that a text that grows does not fill the pages.
  static constexpr double steps[] = {0.5, 0.75, 1, 1.25, 1.5, 2, 2.5, 3, 4, 6};
  double device = painter.scale(), scale = steps[0];
  for (double step : steps)
    if (scale < device * 0.97) scale = step;
  auto drawn = [&](std::uint32_t colour) {
    for (auto& [code, own] : font.colours)
      if (code == colour) colour = own;
    auto part = [&](int shift) { return (colour >> shift & 255) * (tint_ >> shift & 255) / 255 << shift; };
    return tint_ == 0xFFFFFF ? colour : part(16) | part(8) | part(0);
  };
  auto letters = [&](GlyphLook look, auto&& lineOf, auto&& colourOf, double alpha) {
    for (const Letter& letter : set.letters) {
      double line = lineOf(letter);
      if (line < 0) continue;
      int size = std::max(1, int(letter.size * scale + 0.5));
      Glyph glyph = glyphPicture(letter.face, letter.glyph, size, look, line * scale, letter.bold);
      if (!glyph.page) continue;
      painter.quad(
          *glyph.page, glyph.source,
          {letter.x + glyph.area.x / scale, letter.y + glyph.area.y / scale, glyph.area.width / scale,
           glyph.area.height / scale},
          colourOf(letter), alpha);
    }
  };
  // All lines and shades lie beneath all letters.
  if (const auto& shade = glow()) {
    constexpr double kCrisp = 8;  // from this strength on a glow is an outline
    letters(
        shade->strength >= kCrisp ? GlyphLook::Line : GlyphLook::Soft, [&](const Letter&) { return shade->blur; },
        [&](const Letter&) { return shade->colour; }, shade->alpha);
  } else if (font.line > 0) {
    letters(
        GlyphLook::Line,
        [&](const Letter& letter) {
          bool plain = std::find(font.plain.begin(), font.plain.end(), letter.colour) != font.plain.end();
          return plain ? -1 : letter.size * font.line / 2;
        },
        [&](const Letter&) { return font.ink; }, 1);
  }
  letters(
      GlyphLook::Fill, [](const Letter&) { return 0.; }, [&](const Letter& letter) { return drawn(letter.colour); }, 1);
  for (auto& [area, colour] : set.underlines) painter.rect(area, drawn(colour), 1);
}

}  // namespace platform
