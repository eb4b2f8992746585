#pragma once
// Where a drawing has its pictures, places and fields, in each state of the screen. Moving a button in the drawing
// moves it in the game. A language may have some of its words elsewhere.
#include <map>
#include <string>

#include "base/Geometry.h"
#include "platform/display/TextField.h"

namespace resources {

struct Place {
  base::Rect box;  // corner on the stage; size in own units
  double scaleX = 1, scaleY = 1;
  base::Rect slice = {};  // of a nine-slice picture: the stretched middle, in its own pixels
  // Fields alone:
  std::string font;
  double fontSize = 0;
  platform::Align align = platform::Align::Center;
  platform::VerticalAlign verticalAlign = platform::VerticalAlign::Center;
  std::uint32_t color = 0xFFFFFF;
};

class Places {
 public:
  static const Places& of(const std::string& drawing);  // read once
  // In the state, else where it stands in all states. What stands in a place has the place's name in front,
  // "card1/price"; the first "price" is also found without. An unknown name lies at the corner, with a line in the log.
  const Place& at(const std::string& name, const std::string& state = "") const;
  bool has(const std::string& name, const std::string& state = "") const { return find(name, state); }

  // Puts an object where the drawing has it.
  void put(platform::DisplayObject& object, const std::string& name, const std::string& state = "") const;
  // A text as the drawing has it.
  base::Ref<platform::TextField> field(
      const std::string& name, const std::string& state = "", const std::string& text = "") const;

 private:
  struct Word {
    std::string number, of, from, what;  // of the language's sheet; it moves with what it is counted from
    int value;                           // as the places have it now
  };
  void read();
  void followLanguage();
  const Place* find(const std::string& name, const std::string& state) const;
  std::string drawing_;
  std::map<std::pair<std::string, std::string>, Place> places_;  // by name and state
  std::vector<Word> words_;
};

}  // namespace resources
