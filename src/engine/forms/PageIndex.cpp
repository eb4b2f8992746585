/*
 * Keeps a row of dots, one child per page, and two optional arrows that lie in another container.
 * The number of children is the page count, so nothing but dots may be added here. `setTotalCount`
 * and `setDotSelect` set the current page, and `showArrows` derives the arrows' visibility from it
 * and from the two hiding flags. A tap on an arrow only calls the callback from `Arrows`; the dots
 * change when `setDotSelect` is called.
 */
#include "engine/forms/PageIndex.h"

#include "engine/core/GlobalEventManager.h"
#include "engine/forms/Layers.h"
#include "engine/input/DisplayUtil.h"
#include "engine/media/Bitmap.h"
#include "engine/resources/ScreenAtlases.h"

namespace forms {
namespace {

constexpr double kGap = 20;

base::Ref<media::Bitmap> menuPicture(const char* name) {
  return base::make<media::Bitmap>(resources::HudMenuMainResourceManager.picture(name));
}

class IconIndexDot : public platform::Container {
 public:
  void onCreate() override {
    Container::onCreate();
    addChild(menuPicture("IconIndexOff"));
    // Lies over the unlit picture, which stays visible, so selecting a dot only switches this one.
    lit_ = menuPicture("IconIndexOn");
    lit_->setPosition(1, 1);
    addChild(lit_);
    setTouchable(false);
  }
  void setSelected(bool selected) { lit_->setVisible(selected); }

 private:
  base::Ref<media::Bitmap> lit_;
};

}  // namespace

void PageIndex::onCreate() {
  Container::onCreate();
  if (arrows_) {
    left_ = makeArrow(arrows_->left, -1, arrows_->previous);
    right_ = makeArrow(arrows_->right, 1, arrows_->next);
    core::GlobalEventManager::add(
        this, EVENT_VISIBLE_PAGE_INDEX_ARROW, base::handler(this, &PageIndex::setArrowVisible));
  }
  // Comes after the arrows are made, so that this call also hides those that have no page to turn
  // to.
  setTotalCount(initialCount_);
}

// The image points to the right, so the left arrow is mirrored.
base::Ref<platform::Image> PageIndex::makeArrow(base::Point position, int side, const std::function<void()>& tapped) {
  auto arrow = menuPicture("IconIndexArrow");
  arrow->name = side < 0 ? "arrowLeft" : "arrowRight";
  arrow->setPosition(position.x, position.y);
  arrow->setScaleX(side * arrows_->scale);
  arrow->setScaleY(arrows_->scale);
  // The container is a weak reference, so the form layer is also used if the container no longer
  // exists.
  if (arrows_->container)
    arrows_->container->addChild(arrow);
  else
    Layers::add(Layer::Form, arrow);
  // The second point lies further out: with the default range of 30, the left arrow gets 120 and
  // 90, the right one 840 and 870.
  input::DisplayUtil::tweenLoopBetweenTwoPoint(arrow.get(), {position.x + side * arrows_->range, position.y}, 0.3);
  auto handler = [tapped] {
    if (tapped) tapped();
  };
  bind(arrow, handler, input::Press::Fade);
  if (arrows_->pages) arrows_->pages->addHandle(*arrow);
  return arrow;
}

void PageIndex::setDotSelect(int index) {
  if (index < 0 || index >= numChildren()) return;
  current_ = index;
  // The cast is unchecked and relies on each child being an `IconIndexDot`.
  for (int i = 0; i < numChildren(); ++i) static_cast<IconIndexDot*>(childAt(i))->setSelected(i == index);
  showArrows();
}

void PageIndex::setTotalCount(int count) {
  if (disposed()) return;
  while (numChildren() > std::max(count, 0)) removeChild(childAt(numChildren() - 1), true);
  while (numChildren() < count) {
    auto dot = base::make<IconIndexDot>();
    // The current number of children is the new dot's index, so dots stand at 0, 20, 40 and so on.
    dot->setX(kGap * numChildren());
    addChild(dot);
  }
  // `setDotSelect` ignores index 0 if there are no pages, so the reset and the `showArrows` below
  // are needed for that case. Both arrows are then hidden, as 0 <= 0 and 0 >= -1.
  current_ = 0;
  setDotSelect(0);
  // Keeps the row centered on its position, whatever the number of dots.
  setPivotX(ownBounds().width / 2);
  showArrows();
}

void PageIndex::showArrows() {
  if (!left_) return;
  // With three pages, page 0 shows only the right arrow, page 1 both, and page 2 only the left
  // one.
  bool first = current_ <= 0, last = current_ >= numChildren() - 1;
  left_->setVisible(!hidden_ && !isLocked_ && !first);
  right_->setVisible(!hidden_ && !isLocked_ && !last);
}

void PageIndex::setArrowVisible(bool visible) {
  hidden_ = !visible;
  showArrows();
}

void PageIndex::setLocked(bool locked) {
  // Separate from `hidden_`, so that unlocking doesn't show arrows that a covering form has
  // hidden, and the other way round.
  isLocked_ = locked;
  showArrows();
}

void PageIndex::onDisposed() {
  for (auto& arrow : {left_, right_})
    if (arrow) arrow->removeFromParent(true);
}

}  // namespace forms
