/*
 * Tests the carousel with six equal boxes by sending touches to the platform and reading where the
 * boxes are. The carousel places each box through a parent object, so positions, scales and
 * visibility are read from that parent and not from the box. One carousel lives through a whole
 * test, which means that each drag starts at the box where the previous one ended. The tests cover
 * dragging, flinging, locking, handles outside the boxes and the hiding of distant boxes.
 */
#include "game/common/Carousel.h"

#include "Forms.h"
#include "platform/display/Shape.h"

using common::Carousel;

constexpr double kWidth = 200, kGap = 20;

struct CarouselTest : Forms {
  void SetUp() override {
    Forms::SetUp();
    for (int i = 0; i < 6; ++i) {
      boxes.push_back(base::make<platform::Quad>(kWidth, 100, 0));
      // With the pivot in the middle, the x of the parent is the center of the box at any scale.
      // centerOf and expectGaps depend on this.
      boxes.back()->setPivotX(kWidth / 2);
    }
    carousel = base::make<Carousel>(boxes, Carousel::Options{.width = kWidth, .y = 330});
    forms::Layers::add(forms::Layer::Base, carousel);
    run(1000);
  }
  void TearDown() override {
    carousel->dispose();
    // The fixture outlives TearDown. References left in its members would keep the boxes and the
    // carousel alive after the base class has cleaned up.
    boxes.clear();
    carousel = nullptr;
    Forms::TearDown();
  }
  double centerOf(int i) { return boxes[std::size_t(i)]->parent()->x(); }
  double scale(int i) { return boxes[std::size_t(i)]->parent()->scale(); }
  // Compares the left edge of each box with the right edge of the one before it. Half a width
  // counts with the current scale, so the gap must stay 20 even while boxes grow or shrink.
  void expectGaps() {
    for (int i = 1; i < 6; ++i)
      EXPECT_NEAR(centerOf(i) - scale(i) * kWidth / 2 - centerOf(i - 1) - scale(i - 1) * kWidth / 2, kGap, 1e-6) << i;
  }

  Carousel::Boxes boxes;
  base::Ref<Carousel> carousel;
};

TEST_F(CarouselTest, KeepsItsGapsAndStopsAtABox) {
  // The cases build on each other. Dragging 100 to the left leads from box 0 to box 1, and 50 is
  // too little to leave box 1. Only 40 without a pause before the release is a fling, which goes
  // on to box 3. The long drags then stop at the last and the first box.
  struct Case {
    const char* what;
    std::vector<double> finger;
    double pause;
    int chosen;
  } cases[] = {
      {"to the next", {500, 450, 400}, 200, 1},
      {"not far enough", {500, 470, 450}, 200, 1},
      {"flung", {500, 480, 460}, 0, 3},
      {"beyond the end", {900, 500, 100}, 200, 5},
      {"beyond the start", {100, 500, 950}, 200, 0},
      {"a tap on another box", {800}, 0, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    for (double x : c.finger) {
      // The first x presses the finger down and the others move it, so no later x of a case may
      // equal the first.
      platform::App::touch(0, x == c.finger[0] ? platform::Finger::Down : platform::Finger::Move, {x, 340});
      run(20);
      expectGaps();
    }
    run(c.pause);
    platform::App::touch(0, platform::Finger::Up, {c.finger.back(), 340});
    // The boxes still slide after the release, so the gaps are checked on the way and not just at
    // the end.
    for (int i = 0; i < 10; ++i) {
      run(100);
      expectGaps();
    }
    EXPECT_EQ(carousel->index(), c.chosen);
    EXPECT_NEAR(centerOf(c.chosen), 480, 1e-6);
    EXPECT_EQ(scale(c.chosen), 1);
    // The left edge of the chosen box is at 480 - 100 = 380. The gap leads to 360, and the
    // neighbor's center at 300 leaves it a half width of 60, which is a scale of 0.6.
    if (c.chosen > 0) EXPECT_NEAR(centerOf(c.chosen - 1), 300, 1e-6);
  }
}

TEST_F(CarouselTest, StaysWhereItIsLocked) {
  carousel->setLocked(true);
  for (double x : {660., 300.}) {
    platform::App::touch(0, x == 660 ? platform::Finger::Down : platform::Finger::Move, {x, 340});
    run(20);
  }
  platform::App::touch(0, platform::Finger::Up, {300, 340});
  run(1000);
  EXPECT_EQ(carousel->index(), 0);
}

TEST_F(CarouselTest, CanBeDraggedFromAButtonAndFromItsLowerEdge) {
  constexpr double kButtonY = 500, kLowerEdge = 560;
  auto button = base::make<platform::Quad>(200, 40, 0);
  button->setPosition(400, kButtonY);
  forms::Layers::add(forms::Layer::Base, button);
  carousel->addHandle(*button);
  input::DisplayUtil::registerTouchClick(stage, button.get(), {base::Scope::program(), [this] { note("pressed"); }});
  // Each drag of 100 moves on by one box, first to 1 from the button, then to 2 from the lower
  // edge.
  for (int chosen = 0; double y : {kButtonY, kLowerEdge}) {
    platform::App::touch(0, platform::Finger::Down, {500, y}), run(20);
    platform::App::touch(0, platform::Finger::Move, {400, y}), run(200);
    platform::App::touch(0, platform::Finger::Up, {400, y}), run(1000);
    EXPECT_EQ(carousel->index(), ++chosen);
  }
  // A drag that starts on the button must not count as a click on it.
  EXPECT_EQ(log, "");
  button->dispose();
}

TEST_F(CarouselTest, FollowsTheFingerAndHidesDistantBoxes) {
  platform::App::touch(0, platform::Finger::Down, {500, 300});
  run(20);
  for (double x : {490., 430., 410.}) {
    platform::App::touch(0, platform::Finger::Move, {x, 300});
    run(20);
    // The box follows the finger one to one from the first small move: with the finger at 490, its
    // center is at 470.
    EXPECT_NEAR(centerOf(0), 480 + x - 500, 1e-6);
  }
  run(200);
  platform::App::touch(0, platform::Finger::Up, {410, 300});
  run(1000);
  auto visibleBoxes = [&] {
    std::string all;
    for (int i = 0; i < 6; ++i)
      if (boxes[std::size_t(i)]->parent()->visible()) all += std::to_string(i);
    return all;
  };
  // Boxes up to three places away are visible: 0 to 4 around box 1, and 2 to 5 around box 5.
  EXPECT_EQ(visibleBoxes(), "01234");
  carousel->slideTo(5);
  run(1000);
  EXPECT_EQ(visibleBoxes(), "2345");
}
