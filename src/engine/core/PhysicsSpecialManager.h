#pragma once
// Short motions that end by themselves: a fall to a height, a bounce, a burst. They go on while a battle is paused, and
// also when nobody is left to be told of their end.
#include <limits>
#include <memory>
#include <vector>

#include "engine/core/PhysicsManager.h"

namespace core {

class PhysicsSpecialManager : public PhysicsManager {
 public:
  using Callback = std::function<void()>;
  static constexpr int kNoLimit = std::numeric_limits<int>::max(), kNoFloor = std::numeric_limits<int>::min();

  static PhysicsSpecialManager& instance();
  static void destroy();

  // What moves, and where it is now. Pictures land on whole units, other items keep their exact place.
  struct Moved {
    base::Ref<PhysicsTarget> target;
    base::Point at;
  };
  struct Parabola {
    double vX = 0;
    int targetY = 0;
    double vY = 0, aY = 1350;
  };
  struct Bounce {
    int count = 2;  // landings that end it
    double vX = 0, vY = -400, aY = 1350;
    // Without a `floor` the item lands at the height where it starts.
    int leftLimit = kNoFloor, rightLimit = kNoLimit, floor = kNoFloor;
  };
  struct Bomb {
    base::Point centre;
    double power = 5, spin = 10, aY = 1000;
  };
  void addParabola(const base::Life& life, const Moved& moved, const Parabola& parabola, Callback callback);
  void addBounce(const base::Life& life, const Moved& moved, const Bounce& bounce, Callback callback);
  // Tells when the last piece has gone, inside the call when there is none.
  void addBomb(const base::Life& life, const std::vector<Moved>& pieces, const Bomb& bomb, Callback callback);

 protected:
  void tick(int milliseconds) override;

 private:
  class Item;
  base::Ref<Item> take(const base::Life& life, const Moved& moved, Callback callback);
  void start(const base::Ref<Item>& item);
  std::vector<base::Ref<Item>> pool_;
  int totalIndex_ = 0;
};

}  // namespace core
