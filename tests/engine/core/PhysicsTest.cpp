#include "engine/core/PhysicsSpecialManager.h"

#include "Sandbox.h"
#include "engine/core/Collision.h"

using base::Point;
using core::PhysicsItem, core::PhysicsManager, core::PhysicsSpecialManager;

namespace {

struct Physics : Sandbox {
  void tick(int milliseconds, int times = 1) {
    for (int i = 0; i < times; ++i) {
      platform::Clock::step(milliseconds);
      core::TickManager::instance().frame();
    }
  }
  void SetUp() override {
    Sandbox::SetUp();
    core::TickManager::instance().clear();
    tick(1);
  }
  void TearDown() override {
    PhysicsSpecialManager::destroy();
    Sandbox::TearDown();
  }
  base::Scope scope;
};

struct RemovingItem : PhysicsItem {  // removes another item during a tick
  PhysicsManager* manager = nullptr;
  PhysicsItem* other = nullptr;
  void tickHandler(int) override { manager->remove(other); }
};

}  // namespace

TEST_F(Physics, ItemsMoveAndRotateWithinTheirBoundary) {
  auto manager = base::make<PhysicsManager>();
  auto item = base::make<PhysicsItem>(), removed = base::make<PhysicsItem>();
  auto removing = base::make<RemovingItem>();
  removing->manager = manager.get();
  removing->other = removed.get();
  item->velocity = {100, 0};
  removed->velocity = {100, 0};
  item->spin = 10;
  item->spinFriction = 0.99;
  item->setXBoundary(0, 4);
  manager->add(1, removing);
  manager->add(2, item);
  manager->add(3, removed);
  manager->setPaused(false);
  manager->setPaused(false);  // has no further effect
  tick(16, 2);
  EXPECT_DOUBLE_EQ(item->x(), 3.2);
  EXPECT_DOUBLE_EQ(item->rotation(), 19.9);
  EXPECT_EQ(removed->x(), 0);
  tick(16, 5);
  EXPECT_DOUBLE_EQ(item->x(), 4.8);  // has left its boundary, and no longer moves
  int calls = 0;
  manager->tickCallBack = [&](int) {
    manager = nullptr;
    ++calls;
  };
  tick(16, 2);
  EXPECT_EQ(calls, 1);
}

TEST_F(Physics, BounceLosesSpeedAndEnds) {
  auto& manager = PhysicsSpecialManager::instance();
  auto unit = base::make<PhysicsItem>();
  unit->setX(10.5);
  unit->setY(100);
  double highest[3] = {100, 100, 100};
  int hop = 0, ended = 0;
  manager.addBounce(
      scope, {unit, {unit->x(), unit->y()}}, {.count = 3, .vX = 300, .rightLimit = 200}, [&] { ++ended; });
  for (int i = 0; i < 300 && !ended; ++i) {
    tick(10);
    highest[hop] = std::min(highest[hop], unit->y());
    if (unit->y() == 100 && hop < 2 && highest[hop] < 100) ++hop;
  }
  EXPECT_EQ(ended, 1);
  EXPECT_EQ(unit->y(), 100);
  EXPECT_LE(unit->x(), 200);
  // The height of each hop is proportional to the square of its initial speed: 400, 266.67 and 133.33.
  EXPECT_NEAR((100 - highest[1]) / (100 - highest[0]), 0.444, 0.03);
  EXPECT_NEAR((100 - highest[2]) / (100 - highest[0]), 0.111, 0.03);
  tick(10, 2);
  EXPECT_TRUE(manager.paused());
}

TEST_F(Physics, BurstEndsOnceAndItsItemsAreReused) {
  auto& manager = PhysicsSpecialManager::instance();
  auto a = base::make<PhysicsItem>(), b = base::make<PhysicsItem>();
  int ended = 0;
  manager.addBomb(scope, {{a, {0, 0}}, {b, {50, 0}}}, {.center = {0, 0}}, [&] { ++ended; });
  tick(20, 200);
  EXPECT_EQ(ended, 1);
  EXPECT_EQ(a->x(), 0);  // in the center of the burst, so it only falls
  // This motion starts outside the boundary of the burst, which must not apply any more.
  int landed = 0;
  manager.addParabola(scope, {a, {2000, 0}}, {.targetY = 950}, [&] { ++landed; });
  tick(20, 200);
  EXPECT_EQ(landed, 1);
  EXPECT_EQ(a->y(), 950);
}

TEST(Collision, DetectsOverlappingShapes) {
  using Item = core::CollisionItem;
  auto square = [](double x) { return Item{Item::RECT, {x, 0, 10, 10}}; };
  auto circle = [](double x, double y) { return Item{Item::ELLIPSE, {x, y, 5, 0}}; };
  struct {
    Item a, b;
    bool hit;
  } cases[] = {
      {square(0), square(10), false},        {square(0), square(9.5), true},      {circle(0, 0), circle(10, 0), false},
      {circle(0, 0), circle(9.99, 0), true}, {square(0), circle(-5, 5), true},    {circle(-5.01, 5), square(0), false},
      {square(0), circle(-3, -4), false},    {circle(13, 13.9), square(0), true},
  };
  for (auto& [a, b, hit] : cases) {
    EXPECT_EQ(core::collideItems(a, b), hit) << a.rect.x << " " << b.rect.x;
    EXPECT_EQ(core::collideItems(b, a), hit) << a.rect.x << " " << b.rect.x;
  }
  core::Collision shape;
  EXPECT_FALSE(shape.getHorizBoundary());
  shape.createFromObj(Item::RECT, {10, 0, 20, 5});
  shape.createFromObj(Item::ELLIPSE, {50, 0, 5, 0});
  EXPECT_EQ(shape.getHorizBoundary(), (std::pair{10, 55}));
}
