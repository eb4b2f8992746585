#pragma once
// A row of page dots, the current one lit, and two bobbing arrows beside the pages.
#include <functional>
#include <optional>

#include "engine/core/Event.h"
#include "engine/forms/DragStrip.h"
#include "platform/display/Image.h"

namespace base {
class Value;
}

namespace forms {

class PageIndex : public View {
 public:
  // An event that hides the arrows of a lower form (false) and shows them again (true).
  static constexpr core::Event<bool> EVENT_VISIBLE_PAGE_INDEX_ARROW{"event_invisible_low_layer_arrow"};

  struct Arrows {
    std::function<void()> previous = {}, next = {};
    base::Weak<platform::Container> container = {};  // none: the form layer
    base::Weak<DragStrip> pages = {};                // that are turned
    base::Point left{120, 190}, right{840, 190};
    double scale = 1, range = 30;
  };
  explicit PageIndex(int totalCount, std::optional<Arrows> arrows = std::nullopt)
      : first_(totalCount), arrows_(std::move(arrows)) {}
  void onCreate() override;

  int curIndex() const { return current_; }
  void setDotSelect(int index);   // no such page: nothing changes
  void setTotalCount(int count);  // sets the number of pages, and goes back to the first
  void setArrowVisible(bool visible);
  void setHeld(bool held);  // no arrow leads away from this page

 private:
  void ended() override;  // removes the arrows as well
  base::Ref<platform::Image> makeArrow(base::Point place, int side, const std::function<void()>& tapped);
  void showArrows();

  int first_, current_ = 0;
  std::optional<Arrows> arrows_;
  base::Ref<platform::Image> left_, right_;
  bool hidden_ = false, held_ = false;
};

}  // namespace forms
