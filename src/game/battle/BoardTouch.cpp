#include "game/battle/BoardTouch.h"

#include <fmt/ranges.h>

#include <cmath>

#include "base/Log.h"
#include "engine/config/Config.h"
#include "engine/input/KeyboardManager.h"
#include "game/guide/GuideManager.h"
#include "platform/time/Clock.h"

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
  // A taken sun soon disappears, so its finger can be followed only on the stage.
  platform::Stage::current()->touched().add(
      {scope_, [this](const platform::TouchEvent& event) { handleTouch(event); }});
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

void BoardTouch::handleTouch(const platform::TouchEvent& event) {
  for (const platform::Touch& touch : event.touches) {
    if (touch.phase == TouchPhase::Began) {
      if (touch.target->isInside(this)) press(touch);
      if (view_.isSun(*touch.target)) pressOnSun(touch);
    }
    for (auto* press : {&press_, &pressOnSun_}) {
      if (!*press || (*press)->finger != touch.id) continue;
      if (touch.phase == TouchPhase::Moved) drag(*press, touch.position);
      if (touch.phase != TouchPhase::Ended) continue;
      if (press == &press_) lift();
      press->reset();
    }
  }
}

bool BoardTouch::isGemClickValid(Cell cell) const {
  if (!GemCoord::isCellValid(cell)) return false;
  if (callback_) return true;
  const ModelGem* gem = board_.gem(cell);
  return gem && gem->isValid() && !gem->isGemMirage() && !board_.arena.isCellLocked(cell);
}

void BoardTouch::press(const platform::Touch& touch) {
  constexpr double kDragDistance = 5;
  const bool isRepeated = touch.isSecondTap && hasActed_;
  hasActed_ = false;
  Cell cell = GemCoord::getCellCoordFromXY(touch.position);
  press_.reset();
  if (!isGemClickValid(cell)) {
    if (GemCoord::isCellValid(cell)) view_.refuse(cell);
    return clearSelection();
  }
  if (callback_) {
    if (auto callback = callback_; board_.clickEnable()) callback(cell);
    return;
  }
  press_ = {touch.id, cell, touch.position, kDragDistance};
  if (guide::GuideManager::wantsTapAt(touch.position)) return clearSelection();  // a tap turns the page of the lesson
  isRepeated ? doubt(board_.gem(cell)) : tap(board_.gem(cell));
}

// The sun may float over the second gem of a swap. Then the tap is meant for both. Otherwise, the finger has to move
// farther than for a tap, since the player may only want the sun.
void BoardTouch::pressOnSun(const platform::Touch& touch) {
  Cell cell = GemCoord::getCellCoordFromXY(touch.position);
  hasActed_ = true;
  if (!touchable() || !isGemClickValid(cell)) return;
  ModelGem* gem = board_.gem(cell);
  if (makesMove(selected_.get(), gem)) return swap(selected_.get(), gem);
  doubt(gem);
  pressOnSun_ = {touch.id, cell, touch.position, platform::kTapDistance};
}

// Swaps the gem with its neighbor in the direction of the drag, as soon as the finger has moved far enough. While the
// board takes no input, the drag has to wait.
void BoardTouch::drag(std::optional<Press>& press, base::Point at) {
  if (callback_ || !touchable()) return;
  base::Point offset = at - press->position;
  if (std::max(std::abs(offset.x), std::abs(offset.y)) < press->dragDistance) return;
  bool isHorizontal = std::abs(offset.x) >= std::abs(offset.y);
  Cell from = press->cell, to = from;
  (isHorizontal ? to.col : to.row) += (isHorizontal ? offset.x : offset.y) > 0 ? 1 : -1;
  press.reset();
  if (isGemClickValid(to)) {
    swap(board_.gem(from), board_.gem(to));
  } else {
    view_.refuse(from);
  }
}

void BoardTouch::lift() {
  if (selected_ && press_->neighbor) swap(selected_.get(), press_->neighbor.get());
}

// A finger on a neighbor of the selected gem swaps the two at once if that is a move. Otherwise it may be about to drag
// the neighbor, perhaps because the player has forgotten the selection. So the swap waits until the finger is lifted.
void BoardTouch::tap(ModelGem* gem) {
  if (gem->isRemoving || gem->isNewborn || !gem->isViewPosMatched()) return clearSelection();
  constexpr double kQuickMs = 350;
  hasActed_ = true;
  const bool isQuick = platform::Clock::now() - doubtedAt_ <= kQuickMs;
  if (isQuick && !makesMove(selected_.get(), gem) && makesMove(doubted_.get(), gem)) selected_ = doubted_;
  if (makesMove(selected_.get(), gem)) {
    press_.reset();
    return swap(selected_.get(), gem);
  }
  if (board_.canGemChangePos(selected_.get(), gem)) {
    press_->neighbor = gem;
    return;
  }
  selected_ = gem;
  view_.select(gem);
}

void BoardTouch::doubt(ModelGem* gem) {
  doubted_ = gem;
  doubtedAt_ = platform::Clock::now();
}

bool BoardTouch::makesMove(const ModelGem* from, const ModelGem* to) const {
  return board_.canGemChangePos(from, to) && board_.isMove(*from, *to);
}

void BoardTouch::swap(ModelGem* from, ModelGem* to) {
  base::Ref<ModelGem> a(from), b(to);
  hasActed_ = true;
  clearSelection();
  if (waits_) {
    noted_ = {a, b};
    return view_.select(from);  // shows that the swap hasn't been missed
  }
  bool couldSwap = board_.clickEnable();
  board_.changeGemPos(a.get(), b.get());
  if (couldSwap && board_.clickEnable()) view_.refuse(a->cell);
}

void BoardTouch::setWaiting(bool waits) {
  if (std::exchange(waits_, waits) == waits || waits) return;
  if (const auto [from, to] = std::exchange(noted_, {}); from) swap(from.get(), to.get());
}

void BoardTouch::clearSelection() {
  selected_ = doubted_ = nullptr;
  view_.select(nullptr);
}

}  // namespace battle
