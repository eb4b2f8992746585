#include "drive/FrameComparison.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <utility>

#include "base/Log.h"
#include "platform/display/Renderer.h"

namespace drive {
namespace {

using platform::Picture, platform::Renderer, platform::savePng;

bool isSimilar(std::uint32_t a, std::uint32_t b) {
  constexpr int kTolerance = 40;  // per color channel, out of 255
  for (int shift : {0, 8, 16})
    if (std::abs(int(a >> shift & 255) - int(b >> shift & 255)) > kTolerance) return false;
  return true;
}

// Returns the share of pixels of `a` that clearly differ from `b`. The driver rounds positions differently if it draws
// into an image, so edges can be one pixel away.
double difference(const Picture& a, const Picture& b) {
  if (a.width != b.width || a.height != b.height) return 1;
  auto appears = [&](int x, int y) {
    const std::uint32_t color = a.pixels[std::size_t(y * a.width + x)];
    for (int row = std::max(y - 1, 0); row <= std::min(y + 1, b.height - 1); ++row)
      for (int column = std::max(x - 1, 0); column <= std::min(x + 1, b.width - 1); ++column)
        if (isSimilar(color, b.pixels[std::size_t(row * b.width + column)])) return true;
    return false;
  };
  int count = 0;
  for (int y = 0; y < a.height; ++y)
    for (int x = 0; x < a.width; ++x) count += !appears(x, y);
  return double(count) / std::max(1, a.width * a.height);
}

}  // namespace

FrameComparison::FrameComparison(std::string folder) : folder_(std::move(folder)) {
  constexpr int kInterval = 5;  // frames, since comparing takes longer than drawing
  Renderer::frameDrawn = [this] {
    if (++drawn_ % kInterval == 0) seen_ = Renderer::windowPicture();
  };
}

FrameComparison::~FrameComparison() { Renderer::frameDrawn = nullptr; }

void FrameComparison::compare() {
  constexpr double kLimit = 0.01;  // share of the pixels
  constexpr int kSaved = 10;
  if (!seen_) return;
  ++compared_;
  const Picture seen = *std::exchange(seen_, std::nullopt), wanted = Renderer::picture();
  const double share = difference(seen, wanted);
  largest_ = std::max(largest_, share);
  if (share <= kLimit || ++different_ > kSaved) return;
  const std::string name = fmt::format("{}/different-{}-", folder_, different_);
  base::log("{:.1f} % of the window differ from a screenshot; see {}window.png", share * 100, name);
  std::filesystem::create_directories(folder_);
  savePng(seen, name + "window.png");
  savePng(wanted, name + "screenshot.png");
}

bool FrameComparison::succeeded() const {
  base::log(
      "{} of {} compared frames differ from a screenshot; the largest difference is {:.2f} % of the pixels", different_,
      compared_, largest_ * 100);
  return different_ == 0 && compared_ > 0;
}

}  // namespace drive
