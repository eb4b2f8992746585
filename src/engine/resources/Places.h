#pragma once
// Positions and sizes of all objects in the drawing of a screen, for each state of the screen. If a button is moved in
// the drawing, it also moves in the game. A language can set other positions and sizes for some texts.
#include <map>
#include <string>

#include "base/Geometry.h"
#include "platform/display/TextField.h"

namespace resources {

struct Place {
  base::Rect box;  // upper left corner on the stage; size before scaling
  double scaleX = 1, scaleY = 1;
  base::Rect slice = {};  // for nine-slice images: the middle part, which is stretched; in pixels of the image
  // Only for text fields:
  std::string font;
  double fontSize = 0;
  platform::Align align = platform::Align::Center;
  platform::VerticalAlign verticalAlign = platform::VerticalAlign::Center;
  std::uint32_t color = 0xFFFFFF;
};

class Places {
 public:
  static const Places& of(const std::string& drawing);  // each drawing's file is read only once
  // Returns the place of an object in this state. If the drawing has none, returns the one for all states. The name of
  // an object in a group begins with the group's name, such as "card1/price"; the name "price" alone finds the first
  // one in the drawing. For an unknown name, writes an error to the log and returns the corner of the stage.
  const Place& at(const std::string& name, const std::string& state = "") const;
  bool has(const std::string& name, const std::string& state = "") const { return find(name, state); }

  // Moves and scales an object as in the drawing.
  void put(platform::DisplayObject& object, const std::string& name, const std::string& state = "") const;
  // Creates a text field as in the drawing.
  base::Ref<platform::TextField> field(
      const std::string& name, const std::string& state = "", const std::string& text = "") const;

 private:
  // A property of a place that a language can change. `name` is its name in the language's table. `property` is "x",
  // "y", "width" or "size", `place` the name of the place. If the language changes this property of the place
  // `relativeTo`, `place` changes by the same amount.
  struct LanguageNumber {
    std::string name, place, relativeTo, property;
    int value;  // already applied to the places
  };
  void read();
  void applyLanguage();
  const Place* find(const std::string& name, const std::string& state) const;
  std::string drawing_;
  std::map<std::pair<std::string, std::string>, Place> places_;  // by name and state
  std::vector<LanguageNumber> languageNumbers_;
};

}  // namespace resources
