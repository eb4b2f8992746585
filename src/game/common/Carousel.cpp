#include "game/common/Carousel.h"

#include <cmath>
#include <limits>

#include "engine/forms/Sound.h"

namespace common {
namespace {

constexpr double kMiddle = 480, kDotsY = 100;
// At the beginning, the boxes slide in from the right, from `kEntranceDistance` pixels away. Each pair starts
// `kEntranceInterval` seconds after the previous one.
constexpr double kEntranceDistance = 300, kEntranceInterval = 0.03;

}  // namespace

using media::VexelUtil::put;

Carousel::Carousel(Boxes boxes, Options options)
    : boxes_(std::move(boxes)),
      options_(std::move(options)),
      neighborDistance_(options_.width * (1 + options_.smallest) / 2 + options_.gap) {}

void Carousel::onCreate() {
  View::onCreate();
  forms::DragStrip::Options strip{.overscroll = options_.overscroll, .clip = false, .rested = options_.rested};
  strip.restOffset = [this] { return restOffset(index_); };
  strip.moved = [this] { layOut(); };
  strip_ = base::make<forms::DragStrip>(options_.window, strip);
  addChild(strip_);
  for (const auto& box : boxes_) {  // the strip holds the boxes, so that a drag can begin on their buttons
    holders_.push_back(put(*strip_, base::make<platform::Container>(), {0, options_.y - options_.window.y}));
    holders_.back()->addChild(box);
  }
  strip_->setMaxOffset(restOffset(int(boxes_.size()) - 1));
  forms::PageIndex::Arrows arrows = options_.arrows;
  arrows.container = this;
  arrows.pages = strip_;
  arrows.previous = [this] { slideTo(index_ - 1); };
  arrows.next = [this] { slideTo(index_ + 1); };
  dots_ = put(*this, base::make<forms::PageIndex>(int(boxes_.size()), arrows), {kMiddle, kDotsY});
  strip_->setOffset(restOffset(options_.first));
  for (int i = 0; i < int(boxes_.size()); ++i) slideIn(i);
}

void Carousel::slideIn(int index) {
  platform::Tween::to(
      boxes_[std::size_t(index)].get(), 0.5,
      {{platform::prop::x, kEntranceDistance / holders_[std::size_t(index)]->scale()}}, platform::ease::backOut,
      {.life = scope_,
       .delay = kEntranceInterval * ((index + 1) / 2),
       .from = true,
       .completed = index + 1 == int(boxes_.size()) ? options_.rested : nullptr});
}

void Carousel::slideTo(int index) { strip_->slideTo(restOffset(index), 0.5, platform::ease::backOut); }

void Carousel::setLocked(bool locked) {
  strip_->isLocked = locked;
  dots_->setLocked(locked);
}

double Carousel::restOffset(int index) const {
  return index <= 0 ? 0 : neighborDistance_ + (index - 1) * (options_.width * options_.smallest + options_.gap);
}

void Carousel::layOut() {
  double x = -strip_->offset(), edge = 0;
  double closest = std::numeric_limits<double>::max();
  int nearest = 0;
  for (std::size_t i = 0; i < holders_.size(); ++i) {
    if (i > 0) x = middleBeside(edge);
    double scale = scaleAt(x);
    holders_[i]->setX(kMiddle + x - options_.window.x);
    holders_[i]->setScale(scale);
    edge = x + options_.width * scale / 2;
    if (std::abs(x) < closest) {
      closest = std::abs(x);
      nearest = int(i);
    }
  }
  choose(nearest);
}

double Carousel::scaleAt(double x) const {
  return 1 - std::min(std::abs(x) / neighborDistance_, 1.) * (1 - options_.smallest);
}

// Returns the middle of a box that is one gap away from its neighbor's edge. Boxes shrink toward the sides, so the
// position of the box and its width depend on each other.
double Carousel::middleBeside(double edge) const {
  double left = edge + options_.gap, half = options_.width / 2;
  // By how much half the box's width shrinks for each pixel away from the middle.
  double shrinkage = (1 - options_.smallest) * half / neighborDistance_;
  double x = left + half;
  x /= x < 0 ? 1 - shrinkage : 1 + shrinkage;
  return std::abs(x) < neighborDistance_ ? x : left + half * options_.smallest;
}

void Carousel::choose(int index) {
  if (index == index_) return;
  if (index_ >= 0) forms::playSound("bgs_ui_box_slide", true);
  index_ = index;
  dots_->setDotSelect(index);
  for (int i = 0; i < int(holders_.size()); ++i)
    holders_[std::size_t(i)]->setVisible(std::abs(i - index) <= options_.beside);
}

}  // namespace common
