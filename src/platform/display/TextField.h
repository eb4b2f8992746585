#pragma once
// Text in a box. Fonts are typefaces drawn at the device's resolution; a name that nobody registered means the system
// font, which also serves characters that a font lacks.
#include "platform/display/DisplayObject.h"

namespace platform {

enum class Align { Left, Center, Right };
enum class VerticalAlign { Top, Center, Bottom };

class Font : public base::Object {
 public:
  // From a font file of the package (its description and the folder it lies in). Registered under the face name of
  // the description, in place of an earlier one. None when it is unreadable.
  static base::Ref<Font> registerFont(const base::Bytes& description, std::string_view folder);
  static Font* find(std::string_view name);
  static void unregister(std::string_view name);
  virtual const std::string& name() const = 0;
  virtual double size() const = 0;  // its own
};

class TextField : public DisplayObject {
 public:
  static constexpr double kOwnSize = -1;

  TextField(double width, double height, std::string text = "", std::string font = "Verdana", double size = 12,
            std::uint32_t colour = 0, bool bold = false);

  const std::string& text() const { return text_; }
  void setText(std::string text);
  void setHtml(std::string html);  // colour, size, bold, underline, line break, entities; the rest is ignored
  void setFont(std::string name);
  void setSize(double size);
  void setColour(std::uint32_t colour);
  void setTint(std::uint32_t colour);  // multiplies
  void setBold(bool bold);
  void setAlign(Align align);  // both centred by default
  void setVerticalAlign(VerticalAlign align);
  void setShrink(bool shrink);          // the size falls until the text fits the box
  void setAutoHeight(bool autoHeight);  // the box takes the height of its text
  void setBox(double width, double height);

  double textWidth() const;   // as laid out, at once
  double textHeight() const;
  double usedSize() const;    // after shrinking

  base::Rect ownBounds() const override;  // the box
  void dispose() override;

 protected:
  void draw(Painter& painter) override;

 private:
  struct Layout;
  const Layout& layout() const;

  double width_, height_;
  std::string text_, font_;
  double size_;
  std::uint32_t colour_;
  bool bold_, html_ = false, shrink_ = false, autoHeight_ = false;
  std::uint32_t tint_ = 0xFFFFFF;
  Align align_ = Align::Center;
  VerticalAlign verticalAlign_ = VerticalAlign::Center;
  mutable std::shared_ptr<Layout> layout_;
};

}  // namespace platform
