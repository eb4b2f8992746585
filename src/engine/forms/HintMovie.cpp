/*
 * Draws three equal frames once and then reuses them in a repeating cycle. `blink` resets them to
 * double size and full transparency, and starts them one at a time, with `next_` as the counter.
 * When all have shrunk to scale 1, it waits and calls itself again. Timers and tweens run on
 * `scope_`, so the cycle ends with the view.
 */
#include "engine/forms/HintMovie.h"

#include <cmath>

#include "engine/core/Util.h"

namespace forms {
namespace {

namespace prop = platform::prop;
constexpr int kStrips = 10, kCheckIntervalMs = 200;

// Mixes each color channel by itself: halfway from 0xF39800 to 0xFFF100 is 0xF9C500.
std::uint32_t mixColors(std::uint32_t from, std::uint32_t to, double share) {
  std::uint32_t color = 0;
  for (int shift : {0, 8, 16}) {
    double a = (from >> shift) & 255, b = (to >> shift) & 255;
    color |= std::uint32_t(std::lround(a + (b - a) * share)) << shift;
  }
  return color;
}

// Draws a frame around the origin. It consists of thinner frames, one around the other, which change from the inner
// color to the outer one and fade toward the outside.
base::Ref<platform::Shape> makeFrame(double width, double height, const HintMovie::Options& style) {
  auto frame = base::make<platform::Shape>();
  const auto& [inner, outer, outerAlpha, alpha] = style.gradient;
  double strip = style.thickness / kStrips;
  for (int i = 0; i < kStrips; ++i) {
    // Runs from 0 to 0.9, so the outermost strip comes close to the outer color but doesn't reach
    // it.
    double share = double(i) / kStrips;
    double x = width / 2 + strip * i, y = height / 2 + strip * i;
    // Left, right, top and bottom. Only the last two cover the corners; overlapping translucent
    // bars would look denser there.
    const base::Rect bars[] = {
        {-x - strip, -y, strip, 2 * y},
        {x, -y, strip, 2 * y},
        {-x - strip, -y - strip, 2 * (x + strip), strip},
        {-x - strip, y, 2 * (x + strip), strip}};
    for (const base::Rect& bar : bars) {
      // Squaring the share keeps the inner strips strong for longer: halfway, the default alpha is
      // still 0.6, not 0.4.
      frame->beginFill(mixColors(inner, outer, share), std::lerp(alpha, outerAlpha, share * share));
      frame->drawRect(bar.x, bar.y, bar.width, bar.height);
      frame->endFill();
    }
  }
  return frame;
}

}  // namespace

HintMovie::HintMovie(base::Point center, double width, double height, Options options)
    : frameWidth_(width), frameHeight_(height), options_(options) {
  setPosition(center.x, center.y);
}

void HintMovie::onCreate() {
  Container::onCreate();
  setTouchable(false);
  for (auto& frame : frames_) frame = makeFrame(frameWidth_, frameHeight_, options_);
  blink();
}

void HintMovie::blink() {
  next_ = 0;
  for (auto& frame : frames_) {
    frame->setScale(2);
    frame->setAlpha(0);
  }
  core::Util::waitDo(
      scope_, options_.interval,
      [this] {
        start(*frames_[next_]);
        // True after the third start, which ends this stage.
        return ++next_ == std::size(frames_);
      },
      [this] {
        auto landed = [this] {
          return std::all_of(std::begin(frames_), std::end(frames_), [](auto& frame) { return frame->scaleX() == 1; });
        };
        // The check runs at intervals, so the break can last longer than `pause`.
        core::Util::waitDo(scope_, kCheckIntervalMs, landed, [this] {
          core::Util::callFunctionDelay(scope_, options_.pause, [this] { blink(); });
        });
      });
}

void HintMovie::start(platform::Shape& frame) {
  addChild(&frame);
  // `frames_` still owns the frame after it leaves the display, so the reference stays valid and
  // the next round can add it again.
  platform::Tween::to(
      &frame, options_.shrink, {{prop::alpha, 1}, {prop::scale, 1}}, platform::ease::quadOut,
      {.life = scope_, .completed = [&frame] { frame.removeFromParent(); }});
}

}  // namespace forms
