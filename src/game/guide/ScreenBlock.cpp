/*
 * Draws a mask with holes, and turns guide events or touches into callbacks. Each change of the
 * holes calls `redraw`, which throws away the old picture and builds a new one, from rectangles or
 * as one shape. A mask with a task compares the name of each guide event with its targets. A mask
 * with `maskOnly` ignores these events and reports touches instead, once a callback is registered.
 * `fadeOut` drops the target callback first, and removes the mask when the fade is complete.
 */
#include "game/guide/ScreenBlock.h"

#include <algorithm>
#include <set>

#include "engine/config/ConfigDynamic.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/GuideEvents.h"
#include "platform/display/Image.h"
#include "platform/display/Shape.h"

namespace guide {

void ScreenBlock::onCreate() {
  Container::onCreate();
  name = "screenBlock";
  core::GlobalEventManager::add(this, core::kGuideActionDone, base::handler(this, &ScreenBlock::textLinkListener));
  redraw();
}

static constexpr double kFade = 0.2;  // s

void ScreenBlock::fadeIn() {
  setAlpha(0);
  platform::Tween::to(this, kFade, {{platform::prop::alpha, 1}}, platform::ease::linear, {.life = scope_});
}

void ScreenBlock::fadeOut() {
  // From here on, the mask can neither continue the guide nor block the player, although it is
  // still visible. A fade-in may still be running on the same alpha, hence `replaceAll`.
  targetCallBack_ = nullptr;
  setTouchable(false);
  platform::Tween::to(
      this, kFade, {{platform::prop::alpha, 0}}, platform::ease::linear,
      {.life = scope_, .replaceAll = true, .completed = [this] { removeFromParent(true); }});
}

void ScreenBlock::registerMouseTouch(std::function<void()> clickCallBack) {
  if (!options_.maskOnly || !clickCallBack) return;
  // Without this, a second registration would add a second listener, and one touch would call back
  // twice.
  unregisterMouseTouch();
  clicked_ = std::move(clickCallBack);
  platform::DisplayObject::touched().add(base::handler(this, &ScreenBlock::touched));
}

void ScreenBlock::unregisterMouseTouch() { platform::DisplayObject::touched().removeAllOf(this); }

void ScreenBlock::touched(const platform::TouchEvent& event) {
  const platform::Touch* touch = event.touch(this, platform::TouchPhase::Began);
  if (!touch || touch->isSecondTap) return;  // the first tap of a double tap may have shown the mask
  // A copy, so the function stays alive if it registers another callback or deletes the mask.
  if (auto clicked = clicked_) clicked();
}

void ScreenBlock::add(const Hole& hole) {
  holeList_.push_back(hole);
  redraw();
}

void ScreenBlock::clearHole() {
  holeList_.clear();
  redraw();
}

std::vector<base::Point> ScreenBlock::holes() const {
  std::vector<base::Point> middles;
  for (const Hole& hole : holeList_)
    middles.push_back({hole.box.x + hole.box.width / 2, hole.box.y + hole.box.height / 2});
  return middles;
}

bool ScreenBlock::isOpen(base::Point position) const {
  return std::ranges::any_of(holeList_, [position](const Hole& hole) { return hole.box.contains(position); });
}

void ScreenBlock::redraw() {
  removeChildren(true);
  // A mask with a task stays empty until it has a hole, so it darkens nothing before the first
  // `addHole` or after `clearHole`.
  if (!options_.maskOnly && holeList_.empty()) return;
  if (config::ConfigDynamic::NEW_GUIDE_BITMAP_OR_SHAPE_MASK)
    drawPieces();
  else
    drawShape();
  for (const Hole& hole : holeList_) {
    if (!hole.hint) continue;
    base::Point middle{hole.box.x + hole.box.width / 2, hole.box.y + hole.box.height / 2};
    auto frame = base::make<forms::HintMovie>(middle, hole.box.width, hole.box.height);
    frame->setTouchable(false);
    addChild(frame);
  }
}

// Builds the mask from rectangles. The upper and lower edges of all holes divide it into horizontal bands. In each
// band, rectangles fill the space beside the holes.
void ScreenBlock::drawPieces() {
  const base::Rect& button = options_.open;
  std::vector<Hole> holes = holeList_;
  // The open button is cut out like a hole, and then covered by a dark piece that takes no
  // touches. The default rectangle is empty and adds no piece.
  holes.push_back({button, false, false});
  // The set sorts the edges and drops duplicates, so each band is higher than 0. With a height of
  // 400 and one hole from 100 to 150, the bands are 0 to 100, 100 to 150 and 150 to 400.
  std::set<double> edges = {0, options_.height};
  for (const Hole& hole : holes)
    for (double edge : {hole.box.y, hole.box.y + hole.box.height}) edges.insert(std::clamp(edge, 0., options_.height));
  auto piece = [&](double left, double top, double right, double bottom, bool takesTouches = true) {
    if (right <= left) return;
    auto quad = base::make<platform::Quad>(right - left, bottom - top, 0, 0.5);
    quad->setPosition(left, top);
    quad->setTouchable(takesTouches);
    addChild(quad);
  };
  piece(button.x, button.y, button.x + button.width, button.y + button.height, false);
  for (auto top = edges.begin(), bottom = std::next(top); bottom != edges.end(); ++top, ++bottom) {
    std::vector<std::pair<double, double>> open;
    for (const Hole& hole : holes)
      if (hole.box.y < *bottom && hole.box.y + hole.box.height > *top)
        open.push_back({hole.box.x, hole.box.x + hole.box.width});
    std::sort(open.begin(), open.end());
    double from = 0;
    // Holes may overlap, so `from` only moves to the right. With holes from 10 to 50 and from 20
    // to 30, one piece ends at 10 and the next starts at 50. `piece` ignores the empty span
    // between them.
    for (auto [left, right] : open) {
      piece(from, *top, std::min(left, options_.width), *bottom);
      from = std::max(from, right);
    }
    piece(from, *top, options_.width, *bottom);
  }
}

void ScreenBlock::drawShape() {
  auto shape = base::make<platform::Shape>();
  shape->beginFill(options_.fillColor);
  shape->drawRect(0, 0, options_.width, options_.height);
  // The line style is set after the rectangle, so the outline is for the holes. Its color is the
  // inverse of the fill: 0xFF0000 gives 0x00FFFF.
  shape->lineStyle(2, ~options_.fillColor & 0xFFFFFF);
  for (const auto& [box, circle, hint] : holeList_) {
    if (circle)
      shape->drawEllipse(box.x, box.y, box.width, box.height);
    else
      shape->drawRoundRect(box.x, box.y, box.width, box.height, 15, 15);
  }
  const base::Rect& open = options_.open;
  if (open.width > 0) shape->drawEllipse(open.x, open.y, open.width, open.height);
  shape->endFill();
  shape->setAlpha(options_.fillAlpha);
  addChild(shape);
}

void ScreenBlock::addTarget(const std::string& target, int status) {
  if (target.empty()) return;
  targetList_.push_back(target);
  // If a name is added twice, its last status counts.
  targetToStatusList_[target] = status;
}

void ScreenBlock::textLinkListener(std::string_view used) {
  if (options_.maskOnly || !targetCallBack_) return;
  bool any = targetList_.empty();
  if (!any && std::find(targetList_.begin(), targetList_.end(), used) == targetList_.end()) return;
  Callback callback = targetCallBack_;  // a copy, since the call may delete the mask
  callback(any ? -1 : targetToStatusList_[std::string(used)]);
}

void ScreenTwoBlock::onCreate() {
  Container::onCreate();
  constexpr std::uint32_t kRed = 0xFF0000;
  // The right mask gets the width that the left one leaves. With a rate of 0.25, they take one
  // quarter and three quarters of the stage. Both exist only from here on, so `left` and `right`
  // can't be called earlier.
  double width = platform::kStageWidth * rate_;
  left_ = base::make<ScreenBlock>(
      nullptr, ScreenBlock::Options{.maskOnly = true, .fillColor = color_, .fillAlpha = 1, .width = width});
  right_ = base::make<ScreenBlock>(
      nullptr, ScreenBlock::Options{
                   .maskOnly = true, .fillColor = kRed, .fillAlpha = 1, .width = platform::kStageWidth - width});
  right_->setX(width);
  addChild(left_);
  addChild(right_);
}

}  // namespace guide
