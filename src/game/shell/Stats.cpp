/*
 * Counts frames and, about once a second, shows their rate and the memory used. `onCreate` builds
 * the display and starts the clock, then the app's frame event drives `frame`.
 */
#include "game/shell/Stats.h"

#include <fmt/format.h>

#include "engine/media/FontManager.h"
#include "platform/app/App.h"
#include "platform/app/Device.h"
#include "platform/time/Clock.h"

namespace shell {

void Stats::onCreate() {
  View::onCreate();
  name = "stats";
  setTouchable(false);
  addChild(base::make<platform::Quad>(190, 24, 0, 0.6));
  text_ = base::make<platform::TextField>(190, 24, "", media::FontManager::BITMAP_FONT_STAGE_TXT, 20, 0xFFFFFF);
  addChild(text_);
  since_ = platform::Clock::now();
  platform::App::frame().add(base::handler(this, &Stats::frame));
}

void Stats::frame() {
  constexpr double kSecond = 1000;
  ++frames_;
  double passed = platform::Clock::now() - since_;
  if (passed < kSecond) return;
  // With 90 frames in 1500 ms this gives 60 fps.
  text_->setText(fmt::format("{:.0f} fps  {} MB", frames_ * kSecond / passed, platform::Device::usedMemory() / 1024));
  since_ += passed;
  frames_ = 0;
}

}  // namespace shell
