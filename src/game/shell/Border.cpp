#include "game/shell/Border.h"

#include <cmath>

#include "engine/media/Bitmap.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "platform/app/App.h"
#include "platform/app/DisplayPlatform.h"

namespace shell {
namespace {

using platform::kStageWidth, platform::kStageHeight;

using Pictures = resources::BasicUIResourceManager;

constexpr double kTile = 320, kLarger = 2;
constexpr double kEdge = 22, kPlank = 160;

}  // namespace

void Border::onCreate() {
  View::onCreate();
  name = "border";
  setTouchable(false);
  for (auto* layer : {&tiles_, &edges_}) {
    *layer = base::make<platform::Batch>();
    addChild(*layer);
  }
  frame().add(base::handler(this, &Border::follow));
  follow();
}

void Border::follow() {
  const base::Rect& port = platform::DisplayPlatform::viewPort();
  if (port.width <= 0) return;
  const double unit = kStageWidth / port.width;
  const base::Rect seen{
      -port.x * unit, -port.y * unit, platform::NativeStage::width() * unit, platform::NativeStage::height() * unit};
  if (seen.x == seen_.x && seen.y == seen_.y && seen.width == seen_.width && seen.height == seen_.height) return;
  lay(seen_ = seen);
}

void Border::lay(const base::Rect& seen) {
  constexpr double kSmallest = 1;  // a smaller gap is only a rounding error
  tiles_->reset();
  edges_->reset();
  if (seen.width < kStageWidth + kSmallest && seen.height < kStageHeight + kSmallest) return;
  addTiles(seen);
  addEdges(seen);
}

// Covers the window with a grid of tiles that is aligned to the stage's corner. It leaves out the stage, whose size is
// a multiple of a tile's.
void Border::addTiles(const base::Rect& seen) {
  auto tile = base::make<media::Bitmap>(Pictures::getSpecifiedTexture(Pictures::BorderTile));
  tile->setScale(kLarger);
  for (double y = std::floor(seen.y / kTile) * kTile; y < seen.bottom(); y += kTile)
    for (double x = std::floor(seen.x / kTile) * kTile; x < seen.right(); x += kTile) {
      if (x >= 0 && x < kStageWidth && y >= 0 && y < kStageHeight) continue;
      tile->setPosition(x, y);
      tiles_->add(*tile);
    }
}

// The image shows a plank of the left edge; it is mirrored and rotated for the other three.
void Border::addEdges(const base::Rect& seen) {
  auto edge = base::make<media::Bitmap>(Pictures::getSpecifiedTexture(Pictures::BorderEdge));
  auto add = [&](double x, double y) {
    edge->setPosition(x, y);
    edges_->add(*edge);
  };
  if (seen.x < 0)
    for (double y = 0; y < kStageHeight; y += kPlank) {
      edge->setScaleX(1);
      add(-kEdge, y);
      edge->setScaleX(-1);
      add(kStageWidth + kEdge, y);
    }
  edge->setScaleX(1);
  if (seen.y < 0)
    for (double x = 0; x < kStageWidth; x += kPlank) {
      edge->setRotation(90);
      add(x + kPlank, -kEdge);
      edge->setRotation(-90);
      add(x, kStageHeight + kEdge);
    }
}

}  // namespace shell
