#pragma once
// Currently unused. Shows the part of a long object that is inside a window; changing the window's x and y scrolls it.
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

 private:
  void show() {
    if (content_) content_->setScroll(window_);
  }
  base::Weak<platform::DisplayObject> content_;
  base::Rect window_;
};

}  // namespace forms
