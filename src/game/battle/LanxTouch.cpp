#include "game/battle/LanxTouch.h"

namespace battle {
namespace {

using lane::HeroDataLanx, lane::LanxCoord;
using platform::TouchPhase;

constexpr std::uint32_t ICELLVIEWMASKCOLOR = 0xFFFFFF, kTakenColor = 0xFF3020;
constexpr double ICELLVIEWMASKALPHA = 0.3;

}  // namespace

void LanxTouch::onCreate() {
  View::onCreate();
  auto surface = base::make<platform::Quad>(LanxCoord::GRID_COUNT_X, LanxCoord::GAP_Y, 0, 0);
  surface->name = "lane";
  media::VexelUtil::put(*this, surface, {LanxCoord::INIT_X, LanxCoord::INIT_Y});
  highlight_ = base::make<platform::Quad>(1, LanxCoord::GAP_Y, ICELLVIEWMASKCOLOR, ICELLVIEWMASKALPHA);
  highlight_->setTouchable(false);
  highlight_->setVisible(false);
  media::VexelUtil::put(*this, highlight_, {0, LanxCoord::INIT_Y});
  platform::Stage::current()->touched().add(base::handler(this, &LanxTouch::handleTouch));
}

void LanxTouch::begin(Task task, HeroDataLanx* hero) {
  putBack();
  task_ = task;
  carry(hero);
}

void LanxTouch::carry(HeroDataLanx* hero) {
  hero_ = hero;
  highlight_->setVisible(false);
  if (draggedHero_) draggedHero_->removeFromParent(true);
  draggedHero_ = nullptr;
  if (!hero || task_ == Task::Aim) return;
  draggedHero_ = base::make<common::UnitFigure>(hero->modelType);
  draggedHero_->setVisible(false);
  addChild(draggedHero_);
}

void LanxTouch::handleTouch(const platform::TouchEvent& event) {
  const platform::Touch* touch = event.touch(this);
  if (!touch) return hidePreview();  // the finger has left the lane
  if (touch->phase == TouchPhase::Stationary) return;
  int col = LanxCoord::getColCoordFromX(touch->position.x);
  bool isInside = LanxCoord::isCellValid(LanxCoord::getCellCoordFromXY(touch->position));
  if (touch->phase == TouchPhase::Began && task_ == Task::Move && !hero_) pickUp(col);
  if (!isInside) hidePreview();
  if (isInside && touch->phase != TouchPhase::Ended) showPreview(col);
  if (isInside && touch->phase == TouchPhase::Ended && !touch->cancelled) tap(col);
  if (touch->phase == TouchPhase::Ended) pressedColumn_.reset();
}

void LanxTouch::hidePreview() {
  highlight_->setVisible(false);
  if (draggedHero_) draggedHero_->setVisible(false);
}

// Shows the hero at this column. The highlight below covers the hero's width, and is red if the hero can't stand there.
// For magic, it covers the area that would be hit.
void LanxTouch::showPreview(int col) {
  if (!hero_) return;
  double width = 0;
  bool isFree = true;
  if (task_ == Task::Aim) {
    auto* magic = battle_.magic(hero_->magicID);
    if (magic) width = 2. * magic->magicData->data->atkRangeSize;
  } else {
    auto* kind = battle_.kind(hero_->modelType);
    if (auto body = kind ? kind->collisionDef.getHorizBoundary() : std::nullopt) width = body->second - body->first;
    isFree = heroes_.canStand(*hero_, col);
    draggedHero_->setPosition(LanxCoord::getXLocFromCol(col), LanxCoord::STAND_Y);
    draggedHero_->setVisible(true);
    draggedHero_->setAlpha(isFree ? 1 : 0.5);
  }
  double middle = LanxCoord::getXLocFromCol(col);
  double left = std::max<double>(LanxCoord::INIT_X, middle - width / 2);
  double right = std::min<double>(LanxCoord::LANX_RIGHT_LIMIT_X, middle + width / 2);
  highlight_->setColor(isFree ? ICELLVIEWMASKCOLOR : kTakenColor);
  highlight_->setX(left);
  highlight_->setScaleX(right - left);
  highlight_->setVisible(true);
}

void LanxTouch::tap(int col) {
  switch (task_) {
    case Task::None:
      if (battle_.runs(Whole) && battle_.judge->result() == Result::None) openForm_();
      return;
    case Task::Place:
    case Task::Move:
      return putDown(col);
    case Task::Remove:
      if (auto* found = heroes_.getHeroInLocation(col)) heroes_.removeHeroFromLocation(*found->heroData);
      return;
    case Task::Aim:
      if (!heroes_.useMagic(*hero_, col)) return;
      begin(Task::None);
      if (magicUsed) magicUsed();
      return;
  }
}

// A hero who was picked up with a tap is put down by the next tap. One who is dragged is put down when the finger is
// lifted.
void LanxTouch::putDown(int col) {
  constexpr int kTapColumns = 12;
  if (!hero_ || (pressedColumn_ && std::abs(*pressedColumn_ - col) < kTapColumns)) return;
  if (!heroes_.pushHeroToLocation({hero_, col})) return;
  homeColumn_.reset();
  if (task_ == Task::Place) task_ = Task::None;
  carry(nullptr);
}

void LanxTouch::pickUp(int col) {
  auto* found = heroes_.getHeroInLocation(col);
  if (!found) return;
  HeroDataLanx* hero = found->heroData;
  homeColumn_ = battle_.lane->unit(hero->id)->column() - LanxCoord::Right;
  pressedColumn_ = col;
  heroes_.removeHeroFromLocation(*hero);
  carry(hero);
}

// Returns the carried hero to the original column, or to the nearest free one, because another hero may have been
// knocked back into it.
void LanxTouch::putBack() {
  if (!homeColumn_) return;
  int home = *std::exchange(homeColumn_, std::nullopt);
  for (int distance = 0; distance < LanxCoord::GRID_COUNT_X; ++distance)
    for (int col : {home - distance, home + distance})
      if (heroes_.pushHeroToLocation({hero_, col})) return;
}

}  // namespace battle
