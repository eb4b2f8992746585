#include "game/battle/BoardTouch.h"

#include <fmt/ranges.h>

#include <cmath>

#include "base/Log.h"
#include "engine/config/Config.h"
#include "engine/input/KeyboardManager.h"
#include "game/guide/GuideManager.h"
#include "platform/input/Touches.h"

namespace battle {
namespace {

using board::Cell, board::GemCoord, board::ModelGem;
using platform::TouchPhase;

}  // namespace

void BoardTouch::onCreate() {
  View::onCreate();
  auto surface =
      base::make<platform::Quad>(GemCoord::GAP_X * GemCoord::colMax, GemCoord::GAP_Y * GemCoord::rowMax, 0, 0);
  surface->setPosition(GemCoord::INIT_X, GemCoord::INIT_Y);
  addChild(surface);
  touched().add(base::handler(this, &BoardTouch::handleTouch));
  if (config::Config::IS_DEBUGGING)
    input::KeyboardManager::regFuncSoft(this, 'D', base::handler(this, &BoardTouch::logBoard));
}

// For testers: logs the colors of all gems, one line per row, and then their special kinds.
void BoardTouch::logBoard() {
  for (auto number : {&ModelGem::type, &ModelGem::subType})
    for (int row = 0; row < GemCoord::rowMax; ++row) {
      std::vector<int> numbers;
      for (int col = 0; col < GemCoord::colMax; ++col) numbers.push_back((board_.gem({row, col})->*number)());
      base::log("[{}]", fmt::join(numbers, ","));
    }
}

// Only the end of a touch counts while the battle takes no moves. The player then soon repeats a tap.
void BoardTouch::handleTouch(const platform::TouchEvent& event) {
  for (const platform::Touch* touch : event.all(this)) {
    const bool isPress = press_ && press_->finger == touch->id;
    if (isPress && touch->phase == TouchPhase::Ended) press_.reset();
    const bool begins = touch->phase == TouchPhase::Began;
    if (!battle_.takesMoves()) {
      if (begins) platform::Touches::of(platform::Stage::current())->forget(touch->id);
      continue;
    }
    if (begins) press(*touch);
    if (isPress && touch->phase == TouchPhase::Moved) drag(touch->position);
  }
}

bool BoardTouch::isGemClickValid(Cell cell) const {
  if (!GemCoord::isCellValid(cell)) return false;
  return callback_ || board_.isMovable(*board_.gem(cell));
}

void BoardTouch::press(const platform::Touch& touch) {
  Cell cell = GemCoord::getCellCoordFromXY(touch.position);
  press_.reset();
  if (!isGemClickValid(cell)) {
    if (GemCoord::isCellValid(cell)) view_.refuse(cell);
    return;
  }
  if (auto callback = callback_) return callback(cell);
  press_ = {touch.id, cell, touch.position};
  // While a lesson is read, a tap only turns its page.
  if (!touch.isSecondTap && !guide::GuideManager::wantsTapAt(touch.position)) tap(board_.gem(cell));
}

// Swaps the gem with its neighbor in the direction of the drag, as soon as the finger has moved far enough.
void BoardTouch::drag(base::Point at) {
  constexpr double kDragDistance = 5;
  base::Point offset = at - press_->position;
  if (std::max(std::abs(offset.x), std::abs(offset.y)) < kDragDistance) return;
  bool isHorizontal = std::abs(offset.x) >= std::abs(offset.y);
  Cell from = press_->cell, to = from;
  (isHorizontal ? to.col : to.row) += (isHorizontal ? offset.x : offset.y) > 0 ? 1 : -1;
  press_.reset();
  if (!GemCoord::isCellValid(to) || !swap(board_.gem(from), board_.gem(to))) view_.refuse(from);
}

// If the gem can't be swapped with the selected one, it takes over the selection, and can still be dragged.
void BoardTouch::tap(ModelGem* gem) {
  if (!swap(view_.selected(), gem)) view_.select(gem);
}

bool BoardTouch::swap(ModelGem* from, ModelGem* to) {
  if (!board_.changeGemPos(from, to)) return false;
  press_.reset();
  view_.select(nullptr);
  return true;
}

}  // namespace battle
