// Test scene "curves" for tweens: six easings, each with a moving mark and its curve; two tweens of the same object; a
// tween that is stopped; and a tween that repeats forever.
#include <cmath>

#include "base/Log.h"
#include "drive/Setup.h"
#include "platform/app/App.h"
#include "platform/display/Image.h"
#include "platform/display/TextField.h"
#include "platform/time/Timers.h"

namespace {

using platform::Quad, platform::Stage, platform::Tween;
namespace prop = platform::prop;
namespace ease = platform::ease;

base::Ref<Quad> mark(double x, double y, double size, std::uint32_t color) {
  auto mark = base::make<Quad>(size, size, color);
  mark->setPosition(x, y);
  Stage::current()->addChild(mark);
  return mark;
}

drive::Setup curves("curves", [] {
  Stage::current()->addChild(base::make<Quad>(platform::kStageWidth, platform::kStageHeight, 0x1C5B54));
  constexpr std::pair<const char*, platform::Ease> kEases[] = {
      {"linear", ease::linear},    {"quad out", ease::quadOut},     {"back in", ease::backIn},
      {"back out", ease::backOut}, {"bounce out", ease::bounceOut}, {"elastic out", ease::elasticOut}};
  double x = 30;
  for (auto& [name, ease] : kEases) {
    auto label = base::make<platform::TextField>(140, 30, name, "Verdana", 18, 0xFFFFFF);
    label->setPosition(x - 10, 40);
    Stage::current()->addChild(label);
    for (int i = 0; i <= 40; ++i) mark(x + i * 3, 330 - 200 * ease(i / 40.), 2, 0x7FD1FF);
    auto runner = mark(x, 330, 10, 0xFFC83D);
    Tween::to(runner.get(), 2, {{prop::x, x + 120}}, ease::linear);
    Tween::to(runner.get(), 2, {{prop::y, 130}}, ease, {.completed = [name = name] { base::log("ended {}", name); }});
    x += 155;
  }
  // Both tweens change `alpha`. The newer one takes it over, and the older one goes on with `scaleX`.
  auto stretched = mark(60, 440, 40, 0xFF5A5F);
  Tween::to(stretched.get(), 2, {{prop::scaleX, 4}, {prop::alpha, 0}}, ease::linear);
  Tween::to(stretched.get(), 1, {{prop::alpha, 0.5}}, ease::linear, {.completed = [] { base::log("ended fade"); }});
  auto stopped = mark(360, 440, 40, 0xFF5A5F);
  Tween::to(stopped.get(), 2, {{prop::x, 560}}, ease::linear, {.completed = [] { base::log("never"); }});
  platform::Timers::set(base::Scope::program(), 1000, [stopped] { Tween::stopAll(stopped.get()); });
  auto arrow = mark(760, 440, 40, 0xFF5A5F);
  Tween::to(arrow.get(), 0.5, {{prop::x, 860}}, ease::quadOut, {.endless = true});
});

}  // namespace
