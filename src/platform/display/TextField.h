#pragma once
// Text in a box. Fonts are typefaces drawn at the device's resolution; a name that nobody registered means the system
// font, which also serves characters that a font lacks. What no typeface has is left out.
#include <vector>

#include "platform/data/Xml.h"
#include "platform/display/DisplayObject.h"

namespace platform {

enum class Align { Left, Center, Right };
enum class VerticalAlign { Top, Center, Bottom };

class Typeface;
struct TextLayout;
struct TextPiece;

// How a font sets its letters. The description:
//   <font><info face="StageTxtFnt" size="48"/>
//     <letters scale="0.72" line="0.2" ink="4a1f42" plain="4a1f42 8a4f7c" colours="ff00ff=ff3fa4"/>
//     <typeface file="Dosis.otf"/><typeface …/></font>
// `scale`: height of the letters in parts of the nominal size. `line`: width of the ink line around them, which the
// `plain` colours do without. `colors`: what some colours of the program are drawn as. Later typefaces serve the
// characters that the first ones lack.
class Font : public base::Object {
 public:
  // Registered under the face name of the description, in place of an earlier one. None when it is unreadable.
  // `folder` is where its typefaces lie, below the installation.
  static base::Ref<Font> registerFont(const Xml& description, const std::string& folder);
  static Font* find(const std::string& name);
  static void unregister(const std::string& name);
  static void unregisterAll();
  // The font for every name that nobody has registered. It is read from the package at its first use.
  static Font* system();
  static constexpr const char* kSystemFile = "assets/bitmapfont/System.fnt";

  std::string name;
  double size = 12;  // its own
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
  void setHtml(std::string html);  // colour, size, bold, underline, line break, entities; the rest is ignored
  void setSize(double size);
  void setColor(std::uint32_t color);
  void setTint(std::uint32_t color);  // multiplies
  void setAlign(Align align);         // both centred by default
  void setVerticalAlign(VerticalAlign align);
  void setShrink(bool shrink);          // the size falls until the text fits the box; else long words may break
  void setAutoHeight(bool autoHeight);  // the box takes the height of its text
  void setBox(double width, double height);

  double textWidth() const;  // as laid out, at once
  double textHeight() const;
  double usedSize() const;  // after shrinking

  base::Rect ownBounds() const override;  // the box
  void dispose() override;

 protected:
  void draw(Painter& painter) override;

 private:
  const TextLayout& layout() const;
  void change();
  std::vector<TextPiece> pieces(const Font& font) const;
  // The colour in which the font and the tint let this colour appear.
  std::uint32_t drawn(std::uint32_t color) const;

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
