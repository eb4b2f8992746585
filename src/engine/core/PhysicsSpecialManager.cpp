/*
 * Runs short motions of objects: falls, bounces and bursts of pieces. The `add` methods take an
 * item from a pool, set its motion and start it. When the item reaches its floor for the last time
 * or leaves its range, `end` returns it to the pool and then calls back. The manager joins the
 * game clock when a motion starts and leaves it once no item is left.
 */
#include "engine/core/PhysicsSpecialManager.h"

#include "base/Random.h"
#include "engine/core/GameEnds.h"

namespace core {

class PhysicsSpecialManager::Item : public PhysicsItem {
 public:
  enum Kind { Falling, Bouncing, Scatter };

  // `recycle` detaches the old target first, so resetting the values doesn't affect it. The new
  // one is attached after the position is set and jumps straight there.
  void attach(const MovedObject& moved) {
    recycle();
    setX(moved.position.x);
    setY(moved.position.y);
    setTarget(moved.target);
  }
  void recycle() {
    setTarget(nullptr);
    clearBoundaries();
    velocity = acceleration = {};
    friction = spinFriction = scaleFriction = 1;
    spin = scaleSpeed = 0;
    setRotation(0);
    pausedMoving = false;
    landings = 0;
    ended = nullptr;
  }

  void physicsHandler(double seconds, std::optional<base::Point> gravity) override {
    PhysicsItem::physicsHandler(seconds, gravity);
    if (kind == Bouncing) setX(std::clamp<double>(x(), bounce.leftLimit, bounce.rightLimit));
    if (kind == Scatter || y() < floor) return;
    setY(floor);
    // Each bounce starts with a fraction of the first speed: with a `vY` of -300 and a `count` of
    // 3, the landings give -200, then -100, and the third ends the motion.
    if (kind == Bouncing && ++landings < bounce.count) {
      velocity = {velocity.x / 2, bounce.vY / (landings * 1.5)};
      return;
    }
    pausedMoving = true;
    end();
  }
  void outBoundaryHandler() override {
    PhysicsItem::outBoundaryHandler();
    end();
  }
  void end() {  // clears the callback before calling it, since it may start another motion with this item
    if (auto callback = std::exchange(ended, nullptr)) callback();
  }

  Kind kind = Falling;
  int floor = 0, landings = 0;
  Bounce bounce;
  Callback ended;
};

static base::Ref<PhysicsSpecialManager> manager;

PhysicsSpecialManager& PhysicsSpecialManager::instance() {
  if (!manager) manager = base::make<PhysicsSpecialManager>();
  atGameEnd(&PhysicsSpecialManager::destroy);
  return *manager;
}

void PhysicsSpecialManager::destroy() { manager = nullptr; }

base::Ref<PhysicsSpecialManager::Item> PhysicsSpecialManager::takeItem(
    const base::Life& life, const MovedObject& moved, Callback callback) {
  base::Ref<Item> item;
  if (pool_.empty())
    item = base::make<Item>();
  else {
    item = pool_.back();
    pool_.pop_back();
  }
  item->attach(moved);
  // Return the item to the pool before calling back, since the callback may start the next motion.
  item->ended = [this, item = item.get(), life, callback = std::move(callback)] {
    // The item stores this callback, so the lambda holds a plain pointer; a `Ref` would make the
    // item own itself.
    pool_.push_back(item);
    remove(item);
    item->recycle();
    if (callback && !life.over()) callback();
  };
  return item;
}

void PhysicsSpecialManager::start(const base::Ref<Item>& item) {
  // Each motion gets a new index, since `add` would remove a running item with the same one.
  add(totalIndex_++, item);
  setPaused(false);
}

void PhysicsSpecialManager::addParabola(
    const base::Life& life, const MovedObject& moved, const Parabola& parabola, Callback callback) {
  if (!moved.target) return;
  auto item = takeItem(life, moved, std::move(callback));
  item->kind = Item::Falling;
  item->floor = parabola.targetY;
  item->velocity = {parabola.vX, parabola.vY};
  item->acceleration = {0, parabola.aY};
  start(item);
}

void PhysicsSpecialManager::addBounce(
    const base::Life& life, const MovedObject& moved, const Bounce& bounce, Callback callback) {
  if (!moved.target) return;
  auto item = takeItem(life, moved, std::move(callback));
  item->kind = Item::Bouncing;
  item->bounce = bounce;
  item->floor = bounce.floor == kStartHeight ? int(moved.position.y) : bounce.floor;
  item->velocity = {bounce.vX, bounce.vY};
  item->acceleration = {0, bounce.aY};
  start(item);
}

void PhysicsSpecialManager::addBomb(
    const base::Life& life, const std::vector<MovedObject>& pieces, const Bomb& bomb, Callback callback) {
  if (pieces.empty() && callback && !life.over()) callback();
  // The pieces share this counter, so the callback runs once, after the last piece has ended.
  auto left = std::make_shared<int>(int(pieces.size()));
  for (const MovedObject& piece : pieces) {
    auto item = takeItem(life, piece, [left, callback] {
      if (--*left == 0 && callback) callback();
    });
    item->kind = Item::Scatter;
    // Pieces farther from the center fly faster: an offset of 10 and a `power` of 5 give 50 units
    // per second.
    item->velocity = (piece.position - bomb.center) * bomb.power;
    item->acceleration = {0, bomb.aY};
    item->spin = (base::Random::views().next() - 0.5) * bomb.spin * 2;
    item->spinFriction = 0.99;
    item->setXBoundary(-1200, 1200);
    item->setYBoundary(-900, 900);
    start(item);
  }
}

void PhysicsSpecialManager::tick(int milliseconds) {
  // The last motion ended in an earlier tick, so the clock isn't needed until `start` resumes it.
  if (count() == 0) setPaused(true);
  PhysicsManager::tick(milliseconds);
}

}  // namespace core
