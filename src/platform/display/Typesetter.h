#pragma once
// Lays out text in a box: splits it into words and lines, and gives every letter its position.
#include <memory>
#include <string>
#include <vector>

#include "platform/display/TextField.h"

namespace platform {

struct TextLayout {
  struct Letter {
    std::shared_ptr<Typeface> face;
    unsigned glyph;
    double x, y, size;  // pen position in the box; font size
    std::uint32_t color;
    bool bold;
  };
  std::vector<Letter> letters;
  std::vector<std::pair<base::Rect, std::uint32_t>> underlines;
  double width = 0, height = 0, size = 0;
  Font* font = nullptr;
  int fontChanges = 0;  // number of font changes until this layout; after another one, it is outdated
};

double clampFontSize(double size);  // limits a font size, since sizes also come from files and news

struct TextPiece {
  std::u32string text;
  std::uint32_t color;
  double size;  // relative to the font size of the whole text
  bool bold, underlined;
};

// Splits HTML into pieces with one style each. It knows colors, sizes, bold, underline, paragraphs, list items, line
// breaks and entities. Other tags are ignored, but their text is kept.
std::vector<TextPiece> readHtml(std::string_view html, const TextPiece& plain, double nominalSize);

class Typesetter {
 public:
  struct Box {
    double width, height;
    // `growsWithText`: the box takes the height of its text. `breaksWords`: words that are too long for a line are
    // split.
    bool growsWithText, breaksWords;
    Align align;
    VerticalAlign verticalAlign;
  };
  Typesetter(const Font& font, const Box& box) : font_(font), box_(box) {}
  // `nominalSize`: the font size that the text field has set, before `Font::scale` changes it.
  void layOut(const std::vector<TextPiece>& pieces, double nominalSize, TextLayout& layout);
  // Lays out wrapped text again so that all lines are about equally long, without adding a line. If possible, it breaks
  // centered text at the end of a sentence, or else after a comma. Other text is only changed if its last line is very
  // short or has only one word, or if Chinese lines can end after punctuation instead of inside a word.
  void balance(std::vector<TextPiece> pieces, TextLayout& layout);

 private:
  struct Face {
    std::shared_ptr<Typeface> face;
    unsigned glyph;  // 0: no typeface has the letter, so it isn't drawn
    double advance;  // relative to the font size
  };
  struct Line {
    std::size_t first = 0;  // index of its first letter
    double width = 0, size = 0;
  };
  bool breakAtPause(std::vector<TextPiece>& pieces, std::u32string_view pauses, std::size_t lines);
  void breakAfterChinesePauses(std::vector<TextPiece>& pieces);
  void joinLastWord(std::vector<TextPiece>& pieces);
  Face findFace(char32_t letter) const;
  double widthOf(std::u32string_view word, double size) const;
  void layOutPiece(const TextPiece& piece);
  void layOutWord(std::u32string_view word, const TextPiece& piece);
  void endRun(double start, bool blank, const TextPiece& piece);
  void breakLine();
  void placeLines();

  const Font& font_;
  const Box box_;
  double maxWidth_ = box_.width;  // maximum width of a line; `balance` reduces it
  bool wrapped_ = false;          // a line was too long and has been broken
  TextLayout* out_ = nullptr;
  std::vector<Line> lines_;
  double pen_ = 0;                       // position in the current line
  double textSize_ = 0, pieceSize_ = 0;  // font sizes of the whole text, and of the current piece
};

}  // namespace platform
