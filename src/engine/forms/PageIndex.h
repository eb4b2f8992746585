#pragma once
// Dots that show the number of pages and the current page, and optionally two arrows for turning the pages.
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
  // Sent by a form that covers the arrows of another form: false hides them, true shows them again.
  static constexpr core::Event<bool> EVENT_VISIBLE_PAGE_INDEX_ARROW{"event_invisible_low_layer_arrow"};

  struct Arrows {
    std::function<void()> previous = {}, next = {};
    base::Weak<platform::Container> container = {};  // where the arrows are added; by default the form layer
    base::Weak<DragStrip> pages = {};                // players can also drag this strip from the arrows
    base::Point left{120, 190}, right{840, 190};
    double scale = 1, range = 30;
  };
  explicit PageIndex(int totalCount, std::optional<Arrows> arrows = std::nullopt)
      : initialCount_(totalCount), arrows_(std::move(arrows)) {}
  void onCreate() override;

  int curIndex() const { return current_; }
  void setDotSelect(int index);   // ignored if there is no such page
  void setTotalCount(int count);  // sets the number of pages, and goes back to the first
  void setArrowVisible(bool visible);
  void setLocked(bool locked);  // hides the arrows while the player has to stay on this page

 private:
  void onDisposed() override;  // removes the arrows, which are in another container
  base::Ref<platform::Image> makeArrow(base::Point position, int side, const std::function<void()>& tapped);
  void showArrows();

  int initialCount_, current_ = 0;
  std::optional<Arrows> arrows_;
  base::Ref<platform::Image> left_, right_;
  bool hidden_ = false, isLocked_ = false;
};

}  // namespace forms
