#pragma once
// Short motions that end by themselves: a fall, a few bounces, an explosion. They continue while a battle is paused.
// If `life` ends before a motion does, the object still moves to the end, but the callback isn't called.
#include <limits>
#include <memory>
#include <vector>

#include "engine/core/PhysicsManager.h"

namespace core {

class PhysicsSpecialManager : public PhysicsManager {
 public:
  using Callback = std::function<void()>;
  static constexpr int kNoLeftLimit = std::numeric_limits<int>::min(), kNoRightLimit = std::numeric_limits<int>::max(),
                       kStartHeight = std::numeric_limits<int>::min();

  static PhysicsSpecialManager& instance();
  static void destroy();

  // The object to move, and its current position.
  struct MovedObject {
    base::Ref<PhysicsTarget> target;
    base::Point position;
  };
  struct Parabola {
    double vX = 0;
    int targetY = 0;
    double vY = 0, aY = 1350;
  };
  struct Bounce {
    int count = 2;  // number of landings; the last one ends the motion
    double vX = 0, vY = -400, aY = 1350;
    int leftLimit = kNoLeftLimit, rightLimit = kNoRightLimit;
    int floor = kStartHeight;  // y position at which the object lands; by default, the one from which it starts
  };
  struct Bomb {
    base::Point center;
    double power = 5, spin = 10, aY = 1000;
  };
  void addParabola(const base::Life& life, const MovedObject& moved, const Parabola& parabola, Callback callback);
  void addBounce(const base::Life& life, const MovedObject& moved, const Bounce& bounce, Callback callback);
  // Throws the pieces in all directions, away from `center`. The callback runs when the last one has left the screen,
  // or immediately if there are no pieces.
  void addBomb(const base::Life& life, const std::vector<MovedObject>& pieces, const Bomb& bomb, Callback callback);

 protected:
  void tick(int milliseconds) override;

 private:
  class Item;
  base::Ref<Item> takeItem(const base::Life& life, const MovedObject& moved, Callback callback);
  void start(const base::Ref<Item>& item);
  std::vector<base::Ref<Item>> pool_;
  int totalIndex_ = 0;
};

}  // namespace core
