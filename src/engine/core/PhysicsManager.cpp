/*
 * Moves items step by step and passes their changes on to the objects they control. In a tick, an
 * item first updates its speed and position, then runs its own tick handler, and is removed if it
 * has left its range. The logic of the manager follows once the items are done.
 */
#include "engine/core/PhysicsManager.h"

namespace core {

// Only the position is copied. Rotation, alpha, scale and visibility reach a new target when their
// setters are next called.
void PhysicsItem::setTarget(base::Ref<PhysicsTarget> target) {
  target_ = std::move(target);
  if (!target_) return;
  target_->setX(x_);
  target_->setY(y_);
}

#define FORWARDING_SETTER(Name, member, Type) \
  void PhysicsItem::set##Name(Type value) {   \
    member = value;                           \
    if (target_) target_->set##Name(value);   \
  }
FORWARDING_SETTER(X, x_, double)
FORWARDING_SETTER(Y, y_, double)
FORWARDING_SETTER(Rotation, rotation_, double)
FORWARDING_SETTER(Alpha, alpha_, double)
FORWARDING_SETTER(ScaleX, scaleX_, double)
FORWARDING_SETTER(ScaleY, scaleY_, double)
FORWARDING_SETTER(Visible, visible_, bool)
#undef FORWARDING_SETTER

void PhysicsItem::setScale(double value) {
  scale_ = value;
  setScaleX(value);
  setScaleY(value);
}

bool PhysicsItem::checkOutBoundary() const {
  auto outside = [](const Boundary& range, double at) { return range && (at < range->first || at > range->second); };
  return outside(xBoundary_, x_) || outside(yBoundary_, y_);
}

// The speed changes before the position, so acceleration already counts in the same tick: from
// rest, 100 units/s² over 0.02 s gives a speed of 2 and a step of 0.04, at scale 1 without gravity
// or friction.
void PhysicsItem::physicsHandler(double seconds, std::optional<base::Point> gravity) {
  velocity = velocity + acceleration * seconds;
  if (gravity) velocity = velocity + *gravity * seconds;
  if (friction != 1) velocity = velocity * friction;
  if (spin != 0) setRotation(rotation_ + spin);
  spin *= spinFriction;
  if (scaleSpeed != 0) setScale(scale_ + scaleSpeed);
  scaleSpeed *= scaleFriction;
  setX(x_ + velocity.x * seconds * scale_);
  setY(y_ + velocity.y * seconds * scale_);
}

void PhysicsItem::outBoundaryHandler() {
  if (target_) target_->removeFromParent();
}

void PhysicsManager::setPaused(bool paused) {
  if (paused == paused_) return;
  paused_ = paused;
  auto handler = base::handler(this, &PhysicsManager::tickHandler);
  if (paused)
    TickManager::instance().removeEventListener(handler);
  else
    TickManager::instance().addEventListener(handler);
}

void PhysicsManager::add(int index, const base::Ref<PhysicsItem>& item) {
  if (!item) return;
  // `item` itself is spared, so adding it again under its index doesn't remove it first.
  items_.removeIf([&](const base::Ref<PhysicsItem>& other) { return other->id == index && !(other == item); });
  item->id = index;
  items_.add(item);
}

void PhysicsManager::remove(PhysicsItem* item) { items_.remove(item); }

PhysicsItem* PhysicsManager::find(int index) const {
  PhysicsItem* found = nullptr;
  items_.each([&](const base::Ref<PhysicsItem>& item) {
    if (item->id == index) found = item.get();
  });
  return found;
}

void PhysicsManager::tick(int milliseconds) {
  items_.each([&](const base::Ref<PhysicsItem>& item) {
    if (!item->pausedMoving) item->physicsHandler(milliseconds / 1000., gravity);
    if (!item->pausedTickFunc) item->tickHandler(milliseconds);
    // The tick handler may already have removed the item; then its boundary handler must not run.
    if (!item->checkOutBoundary() || !items_.contains(item)) return;
    remove(item.get());
    item->outBoundaryHandler();
  });
  tickLogic(milliseconds);
}

void PhysicsManager::tickLogic(int milliseconds) {
  if (tickCallBack) tickCallBack(milliseconds);
}

}  // namespace core
