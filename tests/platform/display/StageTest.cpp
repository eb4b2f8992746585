/*
 * Checks the tree of display objects without opening a window: geometry, touches, the order of
 * children, and the events sent when objects enter or leave the stage. The trees are built from
 * plain quads and groups, and coordinates are converted up through the parents. For the events,
 * listeners write into one shared log, whose text shows both the order and the number of
 * notifications. Several tests change the tree from within such an event, because adding, removing
 * and disposing must work while a notification is still under way.
 */
#include <gtest/gtest.h>

#include "platform/display/Image.h"
#include "platform/display/Shape.h"

using namespace platform;
using base::make, base::Rect, base::Ref;

namespace {

Ref<Quad> quad(double x, double y, double width = 10, double height = 10) {
  auto result = make<Quad>(width, height, 0xFFFFFF);
  result->setPosition(x, y);
  return result;
}

// Children are added in the order given, so the last one is on top. A child that already has a
// parent is moved here.
Ref<Container> group(std::initializer_list<Ref<DisplayObject>> children) {
  auto result = make<Container>();
  for (auto& child : children) result->addChild(child);
  return result;
}

// Logs when it is added to the stage and removed from it, and then calls a function of the test.
struct Listener : Container {
  // The log is kept by reference and shared by the listeners of a test, so it must outlive them.
  Listener(std::string n, std::string& l) : log(l) { name = std::move(n); }
  void onCreate() override {
    addedToStage().add(base::handler(this, &Listener::added));
    removedFromStage().add(base::handler(this, &Listener::removed));
  }
  // A question mark is logged if the stage can't be reached during the event. The logs expected
  // below have none, so stage() must be set in both events. The name is written before the test's
  // function runs, so whatever that function causes comes later in the log.
  void added() {
    log += "+" + name + (stage() ? "" : "?");
    if (whenAdded) whenAdded();
  }
  void removed() {
    log += "-" + name + (stage() ? "" : "?");
    if (whenRemoved) whenRemoved();
  }
  std::string& log;
  std::function<void()> whenAdded, whenRemoved;
};

}  // namespace

TEST(Stage, ComputesPositionsAndBounds) {
  auto inner = quad(10, 20, 30, 40);
  auto outer = group({inner});
  outer->setPosition(100, 50);
  outer->setScale(2);
  auto stage = make<Stage>();
  stage->addChild(outer);
  // The outer scale applies to the position and the size: 100 + 2 * 10, 50 + 2 * 20, 2 * 30 and 2
  // * 40.
  EXPECT_EQ(inner->stageBounds(), (Rect{120, 90, 60, 80}));
  // Measured in the coordinates of outer, so its position and scale have no effect.
  EXPECT_EQ(inner->bounds(outer.get()), (Rect{10, 20, 30, 40}));
  inner->setScaleX(-1);  // mirrors the object at its own origin
  // The object now extends to the left of its position: from 10 - 30 = -20 up to 10.
  EXPECT_EQ(inner->bounds(outer.get()), (Rect{-20, 20, 30, 40}));
  inner->setWidth(60);  // stays mirrored
  EXPECT_EQ(inner->scaleX(), -2);
  inner->setScaleX(1);
  // The pivot is the point of the object that lies at its position, and the rotation turns around
  // it. The point 15, 0 is 20 above the pivot, so after a quarter turn it is 20 to the right of
  // it, at 30, 20 within outer.
  inner->setPivot(15, 20);
  inner->setRotation(90);  // clockwise
  EXPECT_NEAR(inner->toStage({15, 0}).x, 100 + 2 * (10 + 20), 1e-9);
  EXPECT_NEAR(inner->toStage({15, 0}).y, 50 + 2 * 20, 1e-9);
}

TEST(Stage, ScrolledListHasTheSizeOfItsWindow) {
  auto content = group({quad(0, 0, 100, 1000)});
  auto form = group({content});
  content->setScroll(Rect{0, 200.9, 100.5, 300});
  // Fractions of the window are dropped: 200.9 becomes 200 and 100.5 becomes 100.
  EXPECT_EQ(*content->scroll(), (Rect{0, 200, 100, 300}));
  // The parent sees only the window, while the list itself still reports its full height.
  EXPECT_EQ(form->height(), 300);
  EXPECT_EQ(content->height(), 1000);
  content->setScroll(std::nullopt);
  content->setClip(Rect{0, 100, 50, 200});
  // Unlike the scroll window, which is moved to the origin, a clipped area stays where it is, so
  // the bounds start at 100.
  EXPECT_EQ(form->ownBounds(), (Rect{0, 100, 50, 200}));
  content->setVisible(false);
  EXPECT_EQ(form->width(), 0);
}

TEST(Stage, TouchesHitWhatIsDrawn) {
  auto below = quad(0, 0, 960, 640), clear = quad(100, 100, 100, 100), hidden = quad(100, 100, 100, 100);
  clear->setAlpha(0);
  hidden->setVisible(false);
  // The window shows the part from 500 to 700 of the quad, at y from 100 to 300 on the stage.
  auto list = group({quad(0, 0, 100, 1000)});
  list->setPosition(300, 100);
  list->setScroll(Rect{0, 500, 100, 200});
  auto clipped = group({quad(0, 0, 100, 100)});
  clipped->setPosition(500, 100);
  // The clipped square stands on its corner at 500, 100 and reaches down to 100 + 50 * 1.414,
  // about 171. Without the clip, the quad would reach to 241 and also take the touch at 500, 180.
  clipped->setRotation(45);
  clipped->setClip(Rect{0, 0, 50, 50});
  auto cover = make<Shape>();
  cover->beginFill(0);
  cover->drawRect(700, 0, 260, 640);
  cover->drawEllipse(800, 100, 100, 50);
  cover->endFill();
  auto button = group({quad(20, 400, 50, 50)}), ghost = group({quad(100, 400, 50, 50)});
  button->setChildrenTouchable(false);
  ghost->setTouchable(false);
  auto stage = make<Stage>();
  // Later objects lie above earlier ones. The empty container and the image without a texture are
  // on top and must let touches through.
  for (const Ref<DisplayObject>& object : std::initializer_list<Ref<DisplayObject>>{
           below, clear, hidden, list, clipped, cover, button, ghost, make<Container>(), make<Image>()})
    stage->addChild(object);

  struct Case {
    base::Point at;
    DisplayObject* target;
  } cases[] = {
      {{150, 150}, clear.get()},          // transparent, but touchable
      {{99, 150}, below.get()},           // beside the transparent object
      {{350, 299}, list->childAt(0)},     // within the window of the list
      {{350, 301}, below.get()},          // below that window
      {{500, 140}, clipped->childAt(0)},  // within the clipped area
      {{500, 180}, below.get()},          // outside the clipped area
      {{750, 125}, cover.get()},          // beside the hole in the shape
      {{850, 125}, below.get()},          // through the hole
      {{805, 102}, cover.get()},          // in the hole's box, but outside the ellipse
      {{30, 410}, button.get()},          // takes the touches of its children
      {{110, 410}, below.get()},          // through an untouchable object
      {{-1, 5}, stage.get()},             // outside all objects
  };
  for (auto& [at, target] : cases) EXPECT_EQ(stage->hit(at), target) << at.x << ", " << at.y;
}

TEST(Stage, KeepsTheOrderOfChildren) {
  auto a = quad(0, 0), b = quad(0, 0), c = quad(0, 0), d = quad(0, 0);
  auto all = group({a, b, c});
  // Lists the names from the bottom to the top.
  auto order = [&] {
    std::string names;
    for (int i = 0; i < all->numChildren(); ++i) names += all->childAt(i)->name;
    return names;
  };
  a->name = "a";
  b->name = "b";
  c->name = "c";
  d->name = "d";
  all->addChildAt(d, 0);
  EXPECT_EQ(order(), "dabc");
  all->addChild(a);  // already a child, so it moves to the top
  EXPECT_EQ(order(), "dbca");
  // The index counts without the moved child: taking a out of dbca leaves dbc, and position 1 is
  // then after d.
  all->setChildIndex(a.get(), 1);
  EXPECT_EQ(order(), "dabc");
  all->swapChildren(d.get(), c.get());
  EXPECT_EQ(order(), "cabd");
  // The new group is gone again at the end of this statement, but b does not return.
  group({b});  // moves it to another container
  EXPECT_EQ(order(), "cad");
  all->addChild(all);  // ignored: a container can't contain itself
  EXPECT_EQ(all->childByName("a"), a.get());
  EXPECT_EQ(all->childByName("b"), nullptr);
  EXPECT_EQ(all->childAt(3), nullptr);
  EXPECT_EQ(all->childIndex(b.get()), -1);
}

TEST(Stage, NotifiesTheWholeSubtree) {
  std::string log;
  auto stage = make<Stage>();
  auto a = make<Listener>("a", log), b = make<Listener>("b", log), c = make<Listener>("c", log);
  a->addChild(b);
  b->addChild(c);
  // Joining objects that are not on the stage notifies nobody.
  EXPECT_EQ(log, "");
  stage->addChild(a);
  EXPECT_EQ(std::exchange(log, ""), "+a+b+c");
  a->removeFromParent();
  // Removing an object without a parent does nothing, so the log below has one entry per object.
  a->removeFromParent();
  EXPECT_EQ(std::exchange(log, ""), "-a-b-c");
  EXPECT_EQ(a->stage(), nullptr);

  // A screen disposes of itself while it is being removed. All of its children must still be notified once, and see the
  // stage at that moment.
  stage->addChild(a);
  log = "";
  // The handler of a runs first, so b and c are not yet notified when the whole branch is
  // disposed.
  a->whenRemoved = [&] { a->removeFromParent(true); };
  a->removeFromParent();
  EXPECT_EQ(std::exchange(log, ""), "-a-b-c");
  EXPECT_TRUE(c->disposed());
}

TEST(Stage, ObjectsCanMoveWhileTheyAreNotified) {
  std::string log;
  auto stage = make<Stage>();
  auto form = make<Listener>("form", log), box = make<Listener>("box", log), late = make<Listener>("late", log);
  form->addChild(box);
  form->whenRemoved = [&] { stage->addChild(box); };  // puts a child back on the stage during the removal
  stage->addChild(form);
  EXPECT_EQ(std::exchange(log, ""), "+form+box");
  form->removeFromParent();
  // Moving box to the stage first takes it out of form, which logs -box, and then +box. The
  // removal of form, which is still going on, must not notify box a second time.
  EXPECT_EQ(std::exchange(log, ""), "-form-box+box");
  EXPECT_EQ(box->stage(), stage.get());

  form->whenRemoved = [&] { form->addChild(late); };  // added during the removal, so it never reaches the stage
  form->whenAdded = [&] { box->removeFromParent(true); };
  stage->addChild(form);
  form->removeFromParent();
  // When form is added, box is still a child of the stage from the first part, and leaves it at
  // that moment. There is no entry for late.
  EXPECT_EQ(log, "+form-box-form");
  form->whenAdded = form->whenRemoved = nullptr;
}

TEST(Stage, LargeTreeSurvivesChangesDuringNotifications) {
  int before = base::countLivingObjects();
  {
    std::string log;
    auto stage = make<Stage>();
    std::vector<Ref<Listener>> all;
    for (int i = 0; i < 200; ++i) {
      all.push_back(make<Listener>(std::to_string(i), log));
      // Builds a tree in which an object has up to three children: 1, 2 and 3 are below 0, and 4,
      // 5 and 6 below 1.
      if (i > 0) all[std::size_t(i - 1) / 3]->addChild(all.back());
      // A plain pointer, because a counted reference inside the object's own function would keep
      // it alive for good, and the count at the end would not match.
      Listener* self = all.back().get();
      if (i % 5 == 1)
        self->whenAdded = [self] {
          self->setScaleX(-1);
          self->removeFromParent();
        };
      if (i % 7 == 2)
        self->whenRemoved = [self] {
          self->removeFromParent(true);
          self->dispose();
        };
      // For 58, which also meets the condition above, this function replaces the earlier one. It
      // attaches the object to the root again and then empties the root, in the middle of a
      // removal.
      if (i % 11 == 3)
        self->whenRemoved = [self, &all] {
          all[0]->addChild(self);
          all[0]->removeChildren();
        };
    }
    for (int round = 0; round < 3; ++round) {
      stage->addChild(all[0]);
      all[0]->removeFromParent();
    }
    stage->addChild(all[0]);
    stage->dispose();
    for (auto& object : all) {
      // The second call must have no effect.
      object->dispose();
      object->dispose();
    }
    for (auto& object : all) {
      EXPECT_EQ(object->parent(), nullptr);
      EXPECT_EQ(object->numChildren(), 0);
      object->whenAdded = object->whenRemoved = nullptr;
    }
    all[0]->addChild(all[1]);  // disposed objects take no children
    EXPECT_EQ(all[0]->numChildren(), 0);
  }
  EXPECT_EQ(base::countLivingObjects(), before);
}

TEST(Stage, OnlyObjectsOnTheStageGetFrameEvents) {
  struct Clip : Quad {
    Clip() : Quad(1, 1, 0) {}
    void step() { ++steps; }
    int steps = 0;
  };
  auto stage = make<Stage>();
  auto clip = make<Clip>();
  // The handler is attached once, before the clip is on the stage. It stays attached through
  // adding and removing; only the delivery of the event depends on the stage.
  clip->frame().add(base::handler(clip.get(), &Clip::step));
  DisplayObject::sendFrames();
  EXPECT_EQ(clip->steps, 0);
  stage->addChild(clip);
  DisplayObject::sendFrames();
  DisplayObject::sendFrames();
  EXPECT_EQ(clip->steps, 2);
  clip->removeFromParent();
  DisplayObject::sendFrames();
  EXPECT_EQ(clip->steps, 2);
}
