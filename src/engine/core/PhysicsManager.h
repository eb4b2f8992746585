#pragma once
// Moves objects with simple physics on the game clock. Velocities are in units per second, accelerations in units per
// second squared. `friction`, `spin` and `scaleSpeed` are applied once per tick, whatever its length.
#include <functional>
#include <optional>

#include "base/Geometry.h"
#include "base/ReentrantList.h"
#include "engine/core/TickManager.h"

namespace core {

// The object that a `PhysicsItem` moves, rotates and scales: usually the displayed object (`PhysicsPicture`).
class PhysicsTarget : public base::Object {
 public:
  virtual void setX(double value) = 0;
  virtual void setY(double value) = 0;
  virtual void setRotation(double value) = 0;
  virtual void setAlpha(double value) = 0;
  virtual void setScaleX(double value) = 0;
  virtual void setScaleY(double value) = 0;
  virtual void setVisible(bool value) = 0;
  virtual void removeFromParent() {}
};

class PhysicsItem : public PhysicsTarget {
 public:
  explicit PhysicsItem(base::Ref<PhysicsTarget> target = {}) : target_(std::move(target)) {}

  PhysicsTarget* target() const { return target_.get(); }
  void setTarget(base::Ref<PhysicsTarget> target);  // moves the target to the item's position

  double x() const { return x_; }
  double y() const { return y_; }
  double rotation() const { return rotation_; }
  double alpha() const { return alpha_; }
  double scaleX() const { return scaleX_; }
  double scaleY() const { return scaleY_; }
  double scale() const { return scale_; }
  bool visible() const { return visible_; }
  void setX(double value) override;
  void setY(double value) override;
  void setRotation(double value) override;
  void setAlpha(double value) override;
  void setScaleX(double value) override;
  void setScaleY(double value) override;
  void setVisible(bool value) override;
  virtual void setScale(double value);  // the scale also multiplies the item's speed

  // An item that leaves this range is removed from its manager. The range includes both ends; its width is at least 1.
  void setXBoundary(int left, int right) { xBoundary_ = {left, std::max(right, left + 1)}; }
  void setYBoundary(int up, int down) { yBoundary_ = {up, std::max(down, up + 1)}; }
  bool checkOutBoundary() const;

  virtual void physicsHandler(double seconds, std::optional<base::Point> gravity);
  virtual void tickHandler(int /*milliseconds*/) {}
  virtual void outBoundaryHandler();  // called after an item has crossed a boundary and been removed

  int id = 0;
  bool pausedMoving = false, pausedTickFunc = false;
  base::Point velocity, acceleration;
  double friction = 1, spin = 0, spinFriction = 1, scaleSpeed = 0, scaleFriction = 1;

 protected:
  void clearBoundaries() { xBoundary_ = yBoundary_ = {}; }

 private:
  using Boundary = std::optional<std::pair<int, int>>;
  base::Ref<PhysicsTarget> target_;
  double x_ = 0, y_ = 0, rotation_ = 0, alpha_ = 1, scaleX_ = 1, scaleY_ = 1, scale_ = 1;
  bool visible_ = false;
  Boundary xBoundary_, yBoundary_;
};

// Moves its items on each tick of the game clock, once it has been started with `setPaused(false)`. While it is paused,
// its owner can call `tick` instead. Items may add and remove other items during a tick: a removed item no longer
// moves, a new one starts with the next tick.
class PhysicsManager : public base::Object {
 public:
  std::optional<base::Point> gravity;
  std::function<void(int milliseconds)> tickCallBack;

  bool paused() const { return paused_; }
  virtual void setPaused(bool paused);
  void add(int index, const base::Ref<PhysicsItem>& item);  // replaces an earlier item with this index
  void remove(PhysicsItem* item);
  PhysicsItem* find(int index) const;
  virtual void tick(int milliseconds);

 protected:
  void tickHandler(const TickEvent& event) { tick(event.interval); }
  virtual void tickLogic(int milliseconds);
  int count() const { return int(items_.size()); }
  // The items, in the order in which they were added.
  const base::ReentrantList<base::Ref<PhysicsItem>>& items() const { return items_; }

 private:
  base::ReentrantList<base::Ref<PhysicsItem>> items_;
  bool paused_ = true;
};

}  // namespace core
