#include "game/shell/Border.h"

#include <cmath>

#include "engine/media/Bitmap.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "game/shell/GameStartLogo.h"
#include "platform/app/App.h"
#include "platform/app/DisplayPlatform.h"

namespace shell {
namespace {

using platform::kStageWidth, platform::kStageHeight;

using Pictures = resources::BasicUIResourceManager;

constexpr double kTileSize = 320, kTileScale = 2;
constexpr double kEdgeWidth = 22, kPlankLength = 160;

}  // namespace

void Border::onCreate() {
  View::onCreate();
  name = "border";
  setTouchable(false);
  for (auto* layer : {&tiles_, &edges_}) {
    *layer = base::make<platform::Batch>();
    addChild(*layer);
  }
  frame().add(base::handler(this, &Border::checkWindow));
  checkWindow();
}

void Border::checkWindow() {
  if (GameStartLogo::isShown()) return;  // the logo fills the whole window, and fades to black
  const base::Rect& port = platform::DisplayPlatform::viewPort();
  if (port.width <= 0) return;
  const double unitsPerPixel = kStageWidth / port.width;
  const base::Rect window{
      -port.x * unitsPerPixel, -port.y * unitsPerPixel, platform::NativeStage::width() * unitsPerPixel,
      platform::NativeStage::height() * unitsPerPixel};
  if (window.x == window_.x && window.y == window_.y && window.width == window_.width &&
      window.height == window_.height)
    return;
  rebuild(window_ = window);
}

void Border::rebuild(const base::Rect& window) {
  constexpr double kSmallestGap = 1;  // a smaller gap is only a rounding error
  tiles_->reset();
  edges_->reset();
  if (window.width < kStageWidth + kSmallestGap && window.height < kStageHeight + kSmallestGap) return;
  addTiles(window);
  addEdges(window);
}

// Covers the window with a grid of tiles that is aligned to the stage's corner. The tiles on the stage are left out;
// the size of the stage is a multiple of a tile's size.
void Border::addTiles(const base::Rect& window) {
  auto tile = base::make<media::Bitmap>(Pictures::getSpecifiedTexture(Pictures::BorderTile));
  tile->setScale(kTileScale);
  for (double y = std::floor(window.y / kTileSize) * kTileSize; y < window.bottom(); y += kTileSize)
    for (double x = std::floor(window.x / kTileSize) * kTileSize; x < window.right(); x += kTileSize) {
      if (x >= 0 && x < kStageWidth && y >= 0 && y < kStageHeight) continue;
      tile->setPosition(x, y);
      tiles_->add(*tile);
    }
}

// The image shows a plank of the left edge; it is mirrored and rotated for the other three.
void Border::addEdges(const base::Rect& window) {
  auto edge = base::make<media::Bitmap>(Pictures::getSpecifiedTexture(Pictures::BorderEdge));
  auto add = [&](double x, double y) {
    edge->setPosition(x, y);
    edges_->add(*edge);
  };
  if (window.x < 0)
    for (double y = 0; y < kStageHeight; y += kPlankLength) {
      edge->setScaleX(1);
      add(-kEdgeWidth, y);
      edge->setScaleX(-1);
      add(kStageWidth + kEdgeWidth, y);
    }
  edge->setScaleX(1);
  if (window.y < 0)
    for (double x = 0; x < kStageWidth; x += kPlankLength) {
      edge->setRotation(90);
      add(x + kPlankLength, -kEdgeWidth);
      edge->setRotation(-90);
      add(x, kStageHeight + kEdgeWidth);
    }
}

}  // namespace shell
