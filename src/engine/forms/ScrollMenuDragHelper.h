#pragma once
// A window over long content. Drags and tweens move the window by its x and y.
#include "platform/display/DisplayObject.h"

namespace forms {

class ScrollMenuDragHelper : public base::Object {
 public:
  ScrollMenuDragHelper(platform::DisplayObject* content, const base::Rect& window)
      : content_(content), window_(window) {
    show();
  }
  double x() const { return window_.x; }
  double y() const { return window_.y; }
  void setX(double x) {
    window_.x = x;
    show();
  }
  void setY(double y) {
    window_.y = y;
    show();
  }
  void clear() override { content_ = nullptr; }  // the content keeps its last window

 private:
  void show() {
    if (content_) content_->setScroll(window_);
  }
  base::Weak<platform::DisplayObject> content_;
  base::Rect window_;
};

}  // namespace forms
