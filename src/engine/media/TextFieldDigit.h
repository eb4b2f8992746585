#pragma once
// A text field that shows a number with a prefix and a suffix, such as "120/5000". Tweens can animate the number.
#include "platform/display/TextField.h"

namespace media {

class TextFieldDigit : public platform::TextField {
 public:
  TextFieldDigit(
      double width = 1, double height = 1, std::string text = "", std::string font = "Verdana", double size = 12,
      std::uint32_t color = 0, bool bold = false)
      : TextField(width, height, std::move(text), std::move(font), size, color, bold) {}

  int count() const { return count_; }
  void setCount(double count);  // cuts off decimals

  std::string digitPrefix_, digitSuffix_;  // changes are shown with the next `setCount`
  int maxCount = 0;                        // currently unused

 private:
  int count_ = 0;
};

namespace prop {
inline constexpr const platform::Member& count = platform::member<&TextFieldDigit::count, &TextFieldDigit::setCount>;
}

}  // namespace media
