#pragma once
// Compares what players see with what screenshots show. A screenshot draws the frame again, so it can be right even if
// the window isn't.
#include <optional>
#include <string>

#include "platform/data/Picture.h"

namespace drive {

class FrameComparison {
 public:
  // Starts to compare frames. The first frames that differ are saved in `folder`.
  explicit FrameComparison(std::string folder);
  ~FrameComparison();
  void compare();          // call it after each frame
  bool succeeded() const;  // logs the result; false if any frame differs

 private:
  std::string folder_;
  std::optional<platform::Picture> seen_;  // the window's pixels; empty if this frame isn't compared
  int drawn_ = 0, compared_ = 0, different_ = 0;
  double largest_ = 0;  // largest share of pixels that differed in a frame
};

}  // namespace drive
