#include "platform/display/Typesetter.h"

#include <algorithm>

#include "platform/data/Text.h"
#include "platform/display/Glyphs.h"

namespace platform {
namespace {

constexpr double kLineHeight = 1.18;     // line height, relative to the font size
constexpr double kBaseline = 0.94;       // from the top of the line, relative to the font size; centers capitals
constexpr double kWidthTolerance = 0.5;  // stage units by which a line can exceed its maximum width
constexpr double kShortLine = .2;        // a last line below this share of the box's width looks lost

std::u32string entity(std::string_view name) {
  static constexpr std::pair<std::string_view, char32_t> kNames[] = {
      {"lt", U'<'}, {"gt", U'>'}, {"amp", U'&'}, {"quot", U'"'}, {"apos", U'\''}, {"nbsp", U'\u00a0'}};
  for (auto [known, letter] : kNames)
    if (name == known) return {letter};
  if (!name.starts_with('#')) return U"";
  bool hexadecimal = name.size() > 1 && (name[1] == 'x' || name[1] == 'X');
  long code = std::strtol(std::string(name.substr(hexadecimal ? 2 : 1)).c_str(), nullptr, hexadecimal ? 16 : 10);
  return code > 0 && code < 0x110000 ? std::u32string{char32_t(code)} : U"";
}

struct Tag {
  explicit Tag(std::string_view source) : text(source) {
    for (char& c : text) c = char(std::tolower(static_cast<unsigned char>(c)));
    name = text.substr(0, text.find_first_of(" /", 1));
  }
  std::string attribute(const std::string& key) const {
    std::size_t at = text.find(key + "=");
    if (at == text.npos) return "";
    at += key.size() + 1;
    char quote = at < text.size() ? text[at] : ' ';
    bool quoted = quote == '"' || quote == '\'';
    return text.substr(at + quoted, text.find(quoted ? quote : ' ', at + 1) - at - quoted);
  }
  std::string text, name;
};

class Html {
 public:
  Html(const TextPiece& plain, double nominalSize) : open_{plain}, nominalSize_(nominalSize) {}

  std::vector<TextPiece> read(std::string_view html) {
    for (std::size_t i = 0; i < html.size();) {
      std::size_t end = html.find(html[i] == '&' ? ';' : '>', i);
      if (html[i] == '&' && end != html.npos && end - i < 10) {
        run_ += utf8(entity(html.substr(i + 1, end - i - 1)));
        i = end + 1;
      } else if (opensTag(html.substr(i))) {
        end = std::min(end, html.size());
        handleTag(Tag(html.substr(i + 1, end - i - 1)));
        i = end + 1;
      } else {
        run_ += html[i++];
      }
    }
    flush();
    return std::move(pieces_);
  }

 private:
  // Whether "<" opens a tag. Otherwise it is a plain character, for example in "I <3 you".
  static bool opensTag(std::string_view rest) {
    if (rest.size() < 2 || rest[0] != '<') return false;
    return std::isalpha(static_cast<unsigned char>(rest[1])) || rest[1] == '/' || rest[1] == '!';
  }
  void flush() {
    if (run_.empty()) return;
    pieces_.push_back(open_.back());
    pieces_.back().text = codePoints(run_);
    run_.clear();
  }
  static bool beginsLine(std::string_view name) {
    return name == "p" || name == "li" || name == "/ul" || name == "/ol";
  }
  bool lineHasLetters() const {  // whether the last line in `pieces_` isn't blank
    for (auto piece = pieces_.rbegin(); piece != pieces_.rend(); ++piece) {
      const std::size_t last = piece->text.find_last_not_of(U" \t");
      if (last != piece->text.npos) return piece->text[last] != U'\n';
    }
    return false;
  }
  void handleTag(const Tag& tag) {
    flush();
    auto styles = [&](std::string_view name) { return name == "b" || name == "u" || name == "font"; };
    if (tag.name == "br" || tag.name == "/p") run_ += '\n';
    if (beginsLine(tag.name) && lineHasLetters()) run_ += '\n';
    if (styles(tag.name)) open_.push_back(styled(tag));
    if (tag.name.starts_with('/') && styles(tag.name.substr(1)) && open_.size() > 1) open_.pop_back();
  }
  TextPiece styled(const Tag& tag) const {
    TextPiece inner = open_.back();
    inner.bold |= tag.name == "b";
    inner.underlined |= tag.name == "u";
    if (std::string color = tag.attribute("color"); !color.empty()) inner.color = colorNumber(color);
    if (double size = std::atof(tag.attribute("size").c_str()); size > 0)
      inner.size = clampFontSize(size) / nominalSize_;
    return inner;
  }

  std::vector<TextPiece> pieces_, open_;
  std::string run_;
  const double nominalSize_;
};

}  // namespace

double clampFontSize(double size) { return std::clamp(size, 1., 400.); }

std::vector<TextPiece> readHtml(std::string_view html, const TextPiece& plain, double nominalSize) {
  return Html(plain, nominalSize).read(html);
}

void Typesetter::layOut(const std::vector<TextPiece>& pieces, double nominalSize, TextLayout& layout) {
  out_ = &layout;
  out_->letters.clear();
  out_->underlines.clear();
  out_->size = nominalSize;
  lines_ = {{}};
  wrapped_ = false;
  pen_ = 0;
  textSize_ = nominalSize * font_.scale;
  for (const TextPiece& piece : pieces) layOutPiece(piece);
  if (lines_.back().size == 0) lines_.back().size = textSize_;
  out_->width = out_->height = 0;
  for (const Line& line : lines_) {
    out_->width = std::max(out_->width, line.width);
    out_->height += line.size * kLineHeight;
  }
  placeLines();
}

void Typesetter::balance(std::vector<TextPiece> pieces, TextLayout& layout) {
  if (!wrapped_) return;
  constexpr double kPrecision = 8;
  const bool isPlain = pieces.size() == 1 && pieces[0].text.find(U'\n') == std::u32string::npos;
  const bool isCentered = box_.align == Align::Center;
  if (isPlain && !isCentered) {
    breakAfterChinesePauses(pieces);
    joinLastWord(pieces);
  }
  const bool endsAlone = isPlain && lines_.back().width < kShortLine * box_.width;
  if (!isCentered && !endsAlone) return;
  const std::size_t lines = lines_.size();
  const double size = layout.size;
  if (isPlain && isCentered)
    for (std::u32string_view pauses : {U".!?。！？", U",:，：", U"、"})
      if (breakAtPause(pieces, pauses, lines)) break;
  layOut(pieces, size, layout);
  const double longest = layout.width;
  double narrow = longest / 2, wide = longest;
  while (wrapped_ && wide - narrow > kPrecision) {
    maxWidth_ = (narrow + wide) / 2;
    layOut(pieces, size, layout);
    const bool fits = lines_.size() == lines && layout.width <= maxWidth_ + kWidthTolerance;
    (fits ? wide : narrow) = maxWidth_;
  }
  maxWidth_ = wide < longest ? wide : box_.width;
  layOut(pieces, size, layout);
  maxWidth_ = box_.width;
}

// Tries a line break after each of the characters in `pauses`, and keeps the one with which the longest line becomes
// shortest. Returns false if every break would lead to more than `lines` lines, or to very uneven ones.
bool Typesetter::breakAtPause(std::vector<TextPiece>& pieces, std::u32string_view pauses, std::size_t lines) {
  constexpr std::size_t kMaxLengthRatio = 3;
  const double size = out_->size;
  const std::u32string text = pieces[0].text;
  std::u32string best = text;
  double narrowest = box_.width + kWidthTolerance;
  for (std::size_t at = text.find_first_of(pauses); at != text.npos; at = text.find_first_of(pauses, at + 1)) {
    const std::size_t end = at + 1, next = std::min(text.find_first_not_of(U' ', end), text.size());
    const bool isInWord = next == end && text[at] < 0x80;  // for example in "1.5"
    const std::size_t rest = text.size() - next;
    if (isInWord || std::min(end, rest) * kMaxLengthRatio < std::max(end, rest)) continue;
    pieces[0].text = text.substr(0, end) + U'\n' + text.substr(next);
    layOut(pieces, size, *out_);
    if (lines_.size() > lines || out_->width >= narrowest) continue;
    narrowest = out_->width;
    best = pieces[0].text;
  }
  pieces[0].text = best;
  return best != text;
}

// Chinese has no blanks, so most lines would end inside a word. This function lets them end after punctuation instead,
// as far as the number of lines stays the same. If the box has room, it adds a line, but only if no other line ends
// inside a word then.
void Typesetter::breakAfterChinesePauses(std::vector<TextPiece>& pieces) {
  constexpr std::u32string_view kPauses = U"。！？，：；", kNeverFirst = U"。！？，：；、”’』」）》…";
  constexpr std::size_t kMostLines = 15;  // each pause lays out the whole text again, which is slow for long letters
  std::u32string& text = pieces[0].text;
  const std::u32string whole = text;
  if (lines_.size() > kMostLines || whole.find_first_of(kPauses) == whole.npos) return;
  const double size = out_->size;
  const std::size_t lines = lines_.size();
  const bool hasRoom = !box_.growsWithText && out_->height + textSize_ * kLineHeight <= box_.height;
  auto breakInto = [&](std::size_t mostLines) {
    text = whole;
    for (std::size_t end = text.size(); end-- > 1;) {
      if (kPauses.find(text[end - 1]) == kPauses.npos || kNeverFirst.find(text[end]) != kNeverFirst.npos) continue;
      text.insert(end, 1, U'\n');
      layOut(pieces, size, *out_);
      if (lines_.size() > mostLines || lines_.back().width < kShortLine * box_.width) text.erase(end, 1);
    }
    layOut(pieces, size, *out_);
  };
  breakInto(lines);
  if (!wrapped_ || !hasRoom) return;
  const std::u32string best = text;
  breakInto(lines + 1);
  if (!wrapped_) return;
  text = best;
  layOut(pieces, size, *out_);
}

// If the last word is alone in its line, this function lets the line begin with the last sentence, or else one word
// earlier. It ignores sentences of one word, and very short words, after which `balance` changes all lines.
void Typesetter::joinLastWord(std::vector<TextPiece>& pieces) {
  constexpr double kShortestBefore = .4;  // minimum width of the line before, relative to the box
  std::u32string& text = pieces[0].text;
  const std::size_t lastBlank = text.rfind(U' ');
  const std::size_t lastLineLetters = out_->letters.size() - lines_.back().first;
  if (lastBlank == text.npos || lastBlank == 0 || text.size() - lastBlank - 1 != lastLineLetters) return;
  auto tryBreak = [&](std::size_t blank) {
    if (blank == text.npos || text[blank] != U' ') return false;
    const double moved = widthOf(std::u32string_view(text).substr(blank, lastBlank - blank), pieceSize_);
    if (moved + lines_.back().width > box_.width) return false;
    if (lines_[lines_.size() - 2].width - moved < kShortestBefore * box_.width) return false;
    text[blank] = U'\n';
    layOut(pieces, out_->size, *out_);
    return true;
  };
  const std::size_t sentence = text.find_last_of(U".!?", lastBlank - 1) + 1;
  if (sentence == lastBlank || tryBreak(sentence)) return;
  if (lines_.back().width >= kShortLine * box_.width) tryBreak(text.rfind(U' ', lastBlank - 1));
}

// --- arranging letters in lines ---

Typesetter::Face Typesetter::findFace(char32_t letter) const {
  auto in = [letter](const Font& font) -> Face {
    for (auto& face : font.faces)
      if (unsigned glyph = face->glyph(letter)) return {face, glyph, face->advance(glyph)};
    return {};
  };
  Face face = in(font_);
  if (face.glyph) return face;
  // The system font is large, so it is only loaded if this font lacks a letter.
  const Font* system = Font::system();
  return system ? in(*system) : Face();
}

double Typesetter::widthOf(std::u32string_view word, double size) const {
  double width = 0;
  for (char32_t letter : word) width += findFace(letter).advance * size;
  return width;
}

void Typesetter::layOutPiece(const TextPiece& piece) {
  pieceSize_ = textSize_ * piece.size;
  std::u32string_view rest = piece.text;
  while (true) {
    std::size_t end = std::min(rest.find_first_of(U"\r\n"), rest.size());
    for (const std::u32string& word : splitForWrapping(rest.substr(0, end))) layOutWord(word, piece);
    if (end == rest.size()) return;
    breakLine();
    rest.remove_prefix(end + (rest.substr(end, 2) == U"\r\n" ? 2 : 1));
  }
}

void Typesetter::layOutWord(std::u32string_view word, const TextPiece& piece) {
  bool blank = isBlank(word[0]);
  const bool mayBreak = box_.breaksWords && maxWidth_ == box_.width;  // `balance` doesn't split words
  double most = maxWidth_ + kWidthTolerance, start = pen_;
  auto next = [&] {
    wrapped_ = true;
    breakLine();
    start = 0;
  };
  if (!blank && pen_ > 0 && pen_ + widthOf(word, pieceSize_) > most) next();
  // Skip blanks at the beginning of a line, except in the first one.
  if (blank && pen_ == 0 && lines_.size() > 1) return;
  for (char32_t letter : word) {
    auto [face, glyph, advance] = findFace(letter);
    if (!glyph) continue;
    if (mayBreak && !blank && pen_ > 0 && pen_ + advance * pieceSize_ > most) {
      endRun(start, blank, piece);
      next();
    }
    if (!blank) out_->letters.push_back({face, glyph, pen_, 0, pieceSize_, piece.color, piece.bold});
    pen_ += advance * pieceSize_;
  }
  endRun(start, blank, piece);
}

void Typesetter::endRun(double start, bool blank, const TextPiece& piece) {
  Line& line = lines_.back();
  if (piece.underlined)
    out_->underlines.push_back({{start, double(lines_.size() - 1), pen_ - start, pieceSize_}, piece.color});
  if (!blank) line.width = pen_;
  line.size = std::max(line.size, pieceSize_);
}

void Typesetter::breakLine() {
  if (lines_.back().size == 0) lines_.back().size = textSize_;
  lines_.push_back({out_->letters.size(), 0, 0});
  pen_ = 0;
}

// --- placing the lines in the box ---

void Typesetter::placeLines() {
  double room = box_.growsWithText ? 0 : box_.height - out_->height;
  double top = box_.verticalAlign == VerticalAlign::Top      ? 0
               : box_.verticalAlign == VerticalAlign::Bottom ? room
                                                             : room / 2;
  std::vector<base::Point> starts;
  for (std::size_t i = 0; i < lines_.size(); ++i) {
    const Line& line = lines_[i];
    double rest = box_.width - line.width, baseline = top + line.size * kBaseline;
    double x = box_.align == Align::Left ? 0 : box_.align == Align::Right ? rest : rest / 2;
    std::size_t end = i + 1 < lines_.size() ? lines_[i + 1].first : out_->letters.size();
    for (std::size_t k = line.first; k < end; ++k) {
      out_->letters[k].x += x;
      out_->letters[k].y = baseline;
    }
    starts.push_back({x, baseline});
    top += line.size * kLineHeight;
  }
  // So far, the `y` of an underline is the index of its line.
  for (auto& [area, color] : out_->underlines) {
    base::Point start = starts[std::size_t(area.y)];
    area = {start.x + area.x, start.y + area.height * 0.1, area.width, std::max(1., area.height * 0.07)};
  }
}

}  // namespace platform
