#pragma once
// A number in a text field, between words of its own, such as "120/5000". Tweens run its count in whole
// steps.
#include "platform/display/TextField.h"

namespace media {

class TextFieldDigit : public platform::TextField {
 public:
  TextFieldDigit(
      double width = 1, double height = 1, std::string text = "", std::string font = "Verdana", double size = 12,
      std::uint32_t color = 0, bool bold = false)
      : TextField(width, height, std::move(text), std::move(font), size, color, bold) {}

  int count() const { return count_; }
  void setCount(double count);  // what lies behind the point is cut

  std::string digitPrefix_, digitSuffix_;  // shown from the next count on
  int maxCount = 0;                        // for callers that draw bars; there are none today

 private:
  int count_ = 0;
};

namespace prop {
inline constexpr const platform::Member& count = platform::member<&TextFieldDigit::count, &TextFieldDigit::setCount>;
}

}  // namespace media
