#pragma once
// Sets a text in a box: pieces of one style become words, words lines, and every letter gets its place.
#include <memory>
#include <string>
#include <vector>

#include "platform/display/TextField.h"

namespace platform {

struct TextLayout {
  struct Letter {
    std::shared_ptr<Typeface> face;
    unsigned glyph;
    double x, y, size;  // pen's place in the box; height of the letters
    std::uint32_t color;
    bool bold;
  };
  std::vector<Letter> letters;
  std::vector<std::pair<base::Rect, std::uint32_t>> underlines;
  double width = 0, height = 0, size = 0;
  Font* font = nullptr;
  int registrations = 0;  // a font registered since makes the layout stale
};

double saneSize(double size);  // sizes also come from files and from the game's news

struct TextPiece {
  std::u32string text;
  std::uint32_t color;
  double size;  // in parts of the text's
  bool bold, underlined;
};

// Colour, size, bold, underline, line breaks and entities; every other mark is left out, its text stays.
std::vector<TextPiece> readHtml(std::string_view html, const TextPiece& plain, double nominalSize);

class Typesetter {
 public:
  struct Box {
    double width, height;
    bool growsDown, breaksWords;  // the height is that of the text; long words end in the next line
    Align align;
    VerticalAlign verticalAlign;
  };
  Typesetter(const Font& font, const Box& box) : font_(font), box_(box) {}
  void set(const std::vector<TextPiece>& pieces, double nominalSize, TextLayout& layout);
  // Sets the same text again, in as many lines: one ends with a sentence or at least with a comma, if that is possible,
  // and all are of about the same length. No word is left alone in the last one. Lines that begin at a side stay as
  // they are, unless one is.
  void balance(std::vector<TextPiece> pieces, TextLayout& layout);

 private:
  struct Face {
    std::shared_ptr<Typeface> face;
    unsigned glyph;  // 0: no typeface has the letter, which is left out
    double advance;  // in parts of the letters' size
  };
  struct Line {
    std::size_t first = 0;  // letter
    double width = 0, size = 0;
  };
  bool part(std::vector<TextPiece>& pieces, std::u32string_view pauses, std::size_t lines);
  Face faceOf(char32_t letter) const;
  double widthOf(std::u32string_view word, double size) const;
  void setPiece(const TextPiece& piece);
  void setWord(std::u32string_view word, const TextPiece& piece);
  void endRun(double start, bool blank, const TextPiece& piece);
  void breakLine();
  void placeLines();

  const Font& font_;
  const Box box_;
  double room_ = box_.width;  // a line ends there
  bool wrapped_ = false;      // a line has ended for lack of room
  TextLayout* out_ = nullptr;
  std::vector<Line> lines_;
  double pen_ = 0, full_ = 0, size_ = 0;  // height of the letters: of the text, of the piece
};

}  // namespace platform
