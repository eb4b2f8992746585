#pragma once
// Text in a box. The system font is used for unknown font names, and for characters that a font lacks. If the system
// font also lacks a character, it is left out.
#include <vector>

#include "platform/data/Xml.h"
#include "platform/display/DisplayObject.h"

namespace platform {

enum class Align { Left, Center, Right };
enum class VerticalAlign { Top, Center, Bottom };

class Typeface;
struct TextLayout;
struct TextPiece;

// A font: its typefaces, and how their letters are drawn. It is read from a description such as:
//   <font><info face="StageTxtFnt" size="48"/>
//     <letters scale="0.72" line="0.2" ink="4a1f42" plain="4a1f42 8a4f7c" colours="ff00ff=ff3fa4"/>
//     <typeface file="Dosis.otf"/><typeface …/></font>
// - `scale`: the real font size, relative to the one that text fields set
// - `line`: double the width of the outline, relative to the real font size
// - `ink`: color of the outline
// - `plain`: text in these colors has no outline
// - "colours": pairs of a color that the game sets and the one that is drawn instead
// - `typeface`: a font file, and its optional `boldness`. Later files are for characters that the earlier ones lack
class Font : public base::Object {
 public:
  // Registers a font under the face name in its description, and replaces an earlier one. Returns null if the
  // description or all typefaces are unreadable. `folder` contains the typefaces, and is relative to the installation.
  static base::Ref<Font> registerFont(const Xml& description, const std::string& folder);
  static Font* find(const std::string& name);
  static void unregister(const std::string& name);
  static void unregisterAll();
  // The font for unknown names and missing characters. It is loaded on first use.
  static Font* system();
  static constexpr const char* kSystemFile = "assets/bitmapfont/System.fnt";

  std::string name;
  double size = 12;  // for text fields with `kOwnSize`
  double scale = 1, line = 0;
  std::uint32_t ink = 0;
  std::vector<std::uint32_t> plain;
  std::vector<std::pair<std::uint32_t, std::uint32_t>> colors;
  std::vector<std::shared_ptr<Typeface>> faces;
};

class TextField : public DisplayObject {
 public:
  static constexpr double kOwnSize = -1;

  TextField(
      double width, double height, std::string text = "", std::string font = "Verdana", double size = 12,
      std::uint32_t color = 0, bool bold = false);
  ~TextField() override;

  const std::string& text() const { return text_; }
  void setText(std::string text);
  void setHtml(std::string html);  // `readHtml` says which tags are supported
  void setSize(double size);
  void setColor(std::uint32_t color);
  void setTint(std::uint32_t color);  // multiplies the colors, except that of the outline
  void setAlign(Align align);         // by default, text is centered in both directions
  void setVerticalAlign(VerticalAlign align);
  // True: the font size is reduced until the text fits into the box, but not below 6. False: words that are too long
  // for a line are split, if the box has room for two lines or takes the height of its text.
  void setShrink(bool shrink);
  void setAutoHeight(bool autoHeight);  // the box takes the height of its text
  void setBox(double width, double height);

  double textWidth() const;  // of its longest line
  double textHeight() const;
  double usedSize() const;  // font size after shrinking

  base::Rect ownBounds() const override;  // the box
  void dispose() override;

 protected:
  void draw(Painter& painter) override;

 private:
  const TextLayout& layout() const;
  void resetLayout();
  std::vector<TextPiece> pieces(const Font& font) const;
  // The color that is drawn instead of `color`, after the replacements of the font and the tint.
  std::uint32_t drawnColor(std::uint32_t color) const;

  double width_, height_;
  std::string text_, font_;
  double size_;
  std::uint32_t color_;
  bool bold_, html_ = false, shrink_ = false, autoHeight_ = false;
  std::uint32_t tint_ = 0xFFFFFF;
  Align align_ = Align::Center;
  VerticalAlign verticalAlign_ = VerticalAlign::Center;
  mutable std::unique_ptr<TextLayout> layout_;
};

}  // namespace platform
