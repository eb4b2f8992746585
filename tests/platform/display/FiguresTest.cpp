// Animated objects: skeletons, particles and movies.
#include <gtest/gtest.h>

#include <cmath>

#include "Archives.h"
#include "platform/display/Painter.h"
#include "platform/display/Particles.h"
#include "platform/display/Skeleton.h"
#include "platform/display/TimelineMovie.h"
#include "platform/files/Request.h"

using namespace platform;
using base::make, base::Ref;

namespace {

// Lets a `Painter` fill a list with the tree's quads, four vertices each, so that tests can check
// positions without a screen.
DrawList drawn(DisplayObject& tree) {
  DrawList list;
  Painter(list, {}).paint(tree);
  list.sort();
  return list;
}

// The first vertex of a quad. Vertex 3 is the opposite corner, which some tests read as well.
base::Point corner(const DrawList& list, int quad = 0) {
  auto& vertex = list.vertices[std::size_t(quad) * 4];
  return {vertex.x, vertex.y};
}

// The atlas has one region, "arm", of 10 x 4 pixels, which pictures refer to by name. The result
// is null if the JSON is refused.
Ref<SkeletonData> skeleton(std::string_view json) {
  auto atlas = make<TextureAtlas>(
      Texture::fromPicture(Picture(64, 64)),
      *Xml::parse(R"(<TextureAtlas><SubTexture name="arm" x="0" y="0" width="10" height="4"/></TextureAtlas>)"));
  return SkeletonData::fromJson(base::asBytes(json), atlas);
}

// A skeleton with an arm. Each animation begins with the arm at another x, which then grows by 1 per second. `turn` is
// the arm's angle.
constexpr std::string_view kArm = R"({"box": [0, 0, 50, 60],
  "parts": [{"name": "all", "x": 0, "y": 0}, {"name": "arm", "in": 0, "x": 0, "y": 0}],
  "pictures": [{"name": "arm", "part": 1, "x": 0, "y": 0}, {"name": "none", "part": 1, "x": 0, "y": 0}],
  "animations": {"idle": {"length": 4, "keys": {"1": {"x": [0, 100, 4, 104], "turn": [0, 350]}}},
                 "jump": {"length": 2, "keys": {"1": {"x": [0, 200, 2, 202], "turn": [0, 10]}}},
                 "rest": {"length": 1, "keys": {"1": {"x": [0, 300, 1, 301]}}}}})";

}  // namespace

// Each case gets a view of its own and ends with a step of 0.5 s. The arm's x then tells which
// animation runs and for how long: 200.5 means half a second of "jump".
TEST(Skeleton, AnimationsFollowOneAnother) {
  struct Case {
    const char* what;
    std::function<void(SkeletonAnimation&)> play;
    double x;  // position of the arm 0.5 s after `play`
  };
  const Case cases[] = {
      {"a loop",
       [](auto& it) {
         it.setAnimation("idle", true);
         it.advanceTime(8);
       },
       100.5},
      {"once, held",
       [](auto& it) {
         it.setAnimation("idle", false);
         it.advanceTime(8);
       },
       104},
      {"an unknown name",
       [](auto& it) {
         it.setAnimation("idle", true);
         it.setAnimation("none", true);
         it.addAnimation("none", true);
       },
       100.5},
      {"after its end",
       [](auto& it) {
         it.setAnimation("jump", false);
         it.addAnimation("idle", true);
         it.advanceTime(2);
       },
       100.5},
      {"after its start",
       [](auto& it) {
         it.setAnimation("idle", false);
         // The third argument counts from the start of "idle", so "jump" cuts it off after 1 s of
         // its 4.
         it.addAnimation("jump", false, 1);
         it.advanceTime(1);
       },
       200.5},
      {"three in one step",
       [](auto& it) {
         // "jump" takes 2 s and "rest" 1 s, so the single step of 3 s has to pass through both and
         // end at the start of "idle".
         it.setAnimation("jump", false);
         it.addAnimation("rest", false);
         it.addAnimation("idle", true);
         it.advanceTime(3);
       },
       100.5},
      {"after a loop that has run for long: at the end of its current round",
       [](auto& it) {
         it.setAnimation("idle", true);
         it.advanceTime(9);
         // At 9 s the loop is 1 s into its third round. That round ends at 12 s, just when the
         // next step does.
         it.addAnimation("jump", false);
         it.advanceTime(3);
       },
       200.5},
      {"after one that ended long ago: immediately",
       [](auto& it) {
         it.setAnimation("rest", false);
         it.advanceTime(9);
         // If "jump" were counted from the end of "rest", at 1 s, it would be over by now and held
         // at 202.
         it.addAnimation("jump", false);
       },
       200.5},
      {"frozen",
       [](auto& it) {
         it.setAnimation("idle", true);
         it.advanceTime(1);
         it.clearTracks();
       },
       101},
  };
  auto data = skeleton(kArm);
  for (auto& [what, play, x] : cases) {
    auto view = make<SkeletonAnimation>(data);
    play(*view);
    view->advanceTime(0.5);
    EXPECT_NEAR(corner(drawn(*view)).x, x, 1e-3) << what;
  }
}

TEST(Skeleton, FadesAnglesTheShortWay) {
  SkeletonMix mix(1);
  mix.set("idle", "rest", 0);
  auto view = make<SkeletonAnimation>(skeleton(kArm), mix);
  view->setAnimation("idle", true);
  view->setAnimation("jump", true);
  view->advanceTime(0.5);
  DrawList half = drawn(*view);
  // Both animations go on during the fade of 1 s. Halfway, "idle" is at 100.5 and "jump" at 200.5,
  // which gives 150.5.
  EXPECT_NEAR(corner(half).x, 150.5, 1e-3);
  EXPECT_NEAR(half.vertices[1].y, half.vertices[0].y, 1e-3);  // half way from 350 to 10 degrees is 0
  view->advanceTime(0.5);
  EXPECT_NEAR(corner(drawn(*view)).x, 201, 1e-3);
  view->setAnimation("idle", true);
  view->advanceTime(1);
  view->setAnimation("rest", true);  // without a fade between these two
  EXPECT_NEAR(corner(drawn(*view)).x, 300, 1e-3);
}

TEST(Skeleton, DataIsFreedWithTheLastView) {
  auto data = skeleton(kArm);
  base::Weak<SkeletonData> known = data;
  auto first = make<SkeletonAnimation>(data), second = make<SkeletonAnimation>(data);
  data = nullptr;
  EXPECT_EQ(first->width(), 50);
  // A view may still be called after `dispose`. It then draws nothing, while the other view keeps
  // the shared data alive.
  first->dispose();
  first->setAnimation("idle", true);
  first->advanceTime(1);
  EXPECT_TRUE(drawn(*first).vertices.empty());
  EXPECT_EQ(drawn(*second).vertices.size(), 4u);
  second->dispose();
  EXPECT_FALSE(known);
}

TEST(Skeleton, BrokenDataIsRejected) {
  // `in` is the index of a part's parent. The third text has a part inside itself, and the last
  // one refers to a parent that doesn't exist.
  for (const char* json : {"", "[]", R"({"parts": [{"in": 0}]})", R"({"parts": [{}, {"in": 7}]})"})
    EXPECT_FALSE(skeleton(json)) << json;
  // Smaller errors don't make the data invalid. Indexes without a part, a list of odd length and
  // values of the wrong type just have no effect.
  auto data = skeleton(
      R"({"parts": [{}], "pictures": [{"name": "arm", "part": 9}, {"name": "arm", "part": -1}, {"name": "arm"}],
                           "animations": {"a": {"keys": {"5": {"x": [0, 1]}, "x": 3, "0": {"x": [1], "turn": "no"}}}}})");
  ASSERT_TRUE(data);
  auto view = make<SkeletonAnimation>(data);
  view->setAnimation("a", true);
  view->advanceTime(1);
  EXPECT_TRUE(drawn(*view).vertices.empty());
}

// A file may have absurd numbers. They must not make the game hang.
TEST(Particles, AreLimitedInNumber) {
  auto system =
      make<ParticleSystem>(Texture::fromPicture(Picture(10, 10)), *Xml::parse(R"(<particle max="10" rate="1e300"/>)"));
  system->start();
  system->advanceTime(0.1);
  EXPECT_EQ(system->living(), 10);
}

TEST(Particles, LeaveTheStageOnceAllHaveEnded) {
  auto stage = make<Stage>();
  auto system = make<ParticleSystem>(Texture::fromPicture(Picture(4, 4)), *Xml::parse(R"(<particle life="1"/>)"));
  stage->addChild(system);
  system->start();
  system->advanceTime(0.1);
  // After `finish` no new particles appear, and the system leaves its parent once the living ones
  // have ended. They are at most 0.6 s old at the first check, and at least 1 s at the second.
  system->finish();
  system->advanceTime(0.5);
  EXPECT_EQ(stage->numChildren(), 1);
  system->advanceTime(0.5);
  EXPECT_EQ(stage->numChildren(), 0);
}

TEST(Frozen, PausesAllAnimationsInside) {
  auto scene = make<Container>(), part = make<Container>();
  auto system = make<ParticleSystem>(Texture::fromPicture(Picture(4, 4)), *Xml::parse(R"(<particle rate="10"/>)"));
  scene->addChild(part);
  part->addChild(system);
  system->start();
  AnimationClock::add(system.get());
  Tween::to(part.get(), 1, {{prop::x, 100}}, ease::linear);
  auto pass = [&] {
    Tween::advance(0.25);
    AnimationClock::advance(0.25);
  };
  pass();
  EXPECT_EQ(part->x(), 25);
  int living = system->living();
  scene->frozen = true;
  pass();
  EXPECT_EQ(part->x(), 25);
  EXPECT_EQ(system->living(), living);
  scene->frozen = false;
  pass();
  // The tween goes on where it was paused. If the frozen pass counted, x would be 75.
  EXPECT_EQ(part->x(), 50);
  EXPECT_GT(system->living(), living);
  // Tweens are advanced for the whole program, so this unfinished one could otherwise go on in
  // later tests.
  Tween::stopAll(part.get());
}

TEST(Particles, StayWhereTheyAppeared) {
  auto system = make<ParticleSystem>(
      Texture::fromPicture(Picture(10, 10)),
      *Xml::parse(R"(<particle max="10" life="1" rate="20" sizeFrom="0" sizeTo="8"/>)"));
  // Particles grow from 0 to 8, so only their middle stays in place. It's the mean of two opposite
  // corners. A particle that doesn't exist gives -0.5, which no check expects.
  auto middle = [&](int i) {
    return (system->living() > i ? corner(drawn(*system), i).x + drawn(*system).vertices[std::size_t(i) * 4 + 3].x
                                 : -1) /
           2;
  };
  system->advanceTime(1);
  EXPECT_EQ(system->living(), 0);
  system->start();
  system->advanceTime(0.1);
  // Twenty per second make two in 0.1 s. The next two appear at the new x of 100, while these must
  // stay at 0.
  EXPECT_EQ(system->living(), 2);
  system->setEmitterX(100);
  system->advanceTime(0.1);
  EXPECT_NEAR(middle(0), 0, 1e-3);
  EXPECT_NEAR(middle(3), 100, 1e-3);
  for (int i = 0; i < 7; ++i) system->advanceTime(0.1);
  EXPECT_EQ(system->living(), 10);  // the maximum

  system->stop();
  system->advanceTime(0.5);
  EXPECT_GT(system->living(), 0);  // the existing particles go on until they end
  // Unlike the plain `stop`, this also removes the living particles. Otherwise the count below
  // would include old ones, and the first could still be at 0 or 100.
  system->stop(true);
  system->setEmitterX(300);
  system->start();  // begins without old particles
  system->advanceTime(0.1);
  EXPECT_EQ(system->living(), 2);
  EXPECT_NEAR(middle(0), 300, 1e-3);
}

namespace {

// A movie of three frames, in which an image moves by 10 each time. The second frame also has a button. The Korean
// version uses another image.
constexpr const char* kMovie = R"({"width": 100, "height": 80, "rate": 10,
  "pictures": [[0, 0, 0, 20, 10, 5, 0, 2], [0, 20, 0, 40, 10, 0, 0, 2]],
  "frames": [[0, 1,0,0,1, 0,0, 1], [0, 1,0,0,1, 10,0, 1], [0, 1,0,0,1, 20,0, 1]],
  "children": [{"name": "skip", "from": 2, "to": 2, "draws": [0, 1,0,0,1, 50,50, 1]}],
  "languages": {"kr": [[0, 1]]}})";

std::string page() {
  base::Bytes png = encodePng(Picture(64, 64, 0xFFFFFFFF));
  return std::string(base::asText(png));
}

}  // namespace

TEST(TimelineMovie, PlaysToItsEnd) {
  auto movie = TimelineMovie::fromBytes(zipOf({{"movie.json", kMovie}, {"page-0", page()}}));
  ASSERT_TRUE(movie);
  EXPECT_EQ(movie->totalFrames(), 3);
  std::string log;
  base::Scope scope;
  movie->frameEnded().add({scope, [&] { log += std::to_string(movie->currentFrame()); }});
  DisplayObject* skip = movie->childByName("skip");
  EXPECT_FALSE(skip->visible());
  // The picture is 20 pixels wide at two pixels per unit and is moved by 5, so it covers x from 5
  // to 15.
  EXPECT_EQ(corner(drawn(*movie)).x, 5);
  EXPECT_EQ(drawn(*movie).vertices[3].x, 15);  // the size in the movie's units, not in pixels of the image file
  movie->play();
  // At ten frames per second, 0.1 s leads to frame 2, which moves the image by 10 and shows the
  // button.
  AnimationClock::advance(0.1);
  EXPECT_EQ(corner(drawn(*movie)).x, 15);
  // The button draws the same picture at (50, 50), so it covers x from 55 to 65 and y from 50 to
  // 55.
  EXPECT_EQ(movie->hit({60, 52}), skip);
  EXPECT_FALSE(movie->hit({60, 57}));  // below the button
  EXPECT_FALSE(movie->hit({16, 2}));   // only the movie's parts take touches
  AnimationClock::advance(0.1);
  EXPECT_FALSE(skip->visible());
  AnimationClock::advance(1);
  EXPECT_EQ(movie->currentFrame(), 3);
  EXPECT_FALSE(AnimationClock::contains(movie.get()));
  EXPECT_EQ(log.substr(0, 2), "23");
  movie->gotoAndStop(99);
  EXPECT_EQ(movie->currentFrame(), 3);

  movie->gotoAndStop(1);
  movie->play();
  // The handler runs in the middle of a step that spans several frames, so the movie has to stop
  // there and not use what it has just released.
  movie->frameEnded().add({scope, [&] { movie->dispose(); }});  // for example when the player skips the movie
  AnimationClock::advance(1);
  EXPECT_TRUE(drawn(*movie).vertices.empty());
}

TEST(TimelineMovie, HasImagesForEachLanguage) {
  auto movie = TimelineMovie::fromBytes(zipOf({{"movie.json", kMovie}, {"page-0", page()}}), "kr");
  // Korean replaces picture 0 by picture 1, which is 40 pixels wide and isn't moved, so it covers
  // x from 0 to 20.
  EXPECT_EQ(corner(drawn(*movie)).x, 0);
  EXPECT_EQ(drawn(*movie).vertices[3].x, 20);
}

TEST(TimelineMovie, IsLoadedInTheBackground) {
  base::Scope scope;
  int answers = 0;
  base::Ref<TimelineMovie> movie;
  auto load = [&](const base::Bytes& file) {
    TimelineMovie::load(scope, file, "en", {}, [&](const base::Ref<TimelineMovie>& made) {
      ++answers;
      movie = made;
    });
    // An answer that is delivered may start more work in the background, so both calls take turns
    // a few times.
    for (int i = 0; i < 4; ++i) {
      Request::finishBackgroundWork();
      Request::deliver();
    }
  };
  load(zipOf({{"movie.json", kMovie}, {"page-0", page()}}));
  ASSERT_TRUE(movie);
  EXPECT_EQ(drawn(*movie).vertices[3].x, 15);
  // A broken file is answered too, with null, so the caller isn't left waiting.
  load({});
  EXPECT_FALSE(movie);
  EXPECT_EQ(answers, 2);
}

TEST(TimelineMovie, BrokenFilesAreRejected) {
  auto whole = zipOf({{"movie.json", kMovie}, {"page-0", page()}});
  EXPECT_FALSE(TimelineMovie::fromBytes({}));
  EXPECT_FALSE(TimelineMovie::fromBytes(base::Bytes(whole.begin(), whole.begin() + 200)));
  // Apart from the first two, these texts refer to pictures that don't exist, one of them with an
  // index too large for an int.
  for (const char* json :
       {"{", "{}", R"({"frames": [[3, 1,0,0,1, 0,0, 1]]})", R"({"frames": [[1e300, 1,0,0,1, 0,0, 1]]})",
        R"({"frames": [[]], "children": [{"draws": [-1, 1,0,0,1, 0,0, 1]}]})"})
    EXPECT_FALSE(TimelineMovie::fromBytes(zipOf({{"movie.json", json}}))) << json;
  auto blank = TimelineMovie::fromBytes(zipOf({{"movie.json", kMovie}}));  // its pictures are missing
  ASSERT_TRUE(blank);
  EXPECT_TRUE(drawn(*blank).vertices.empty());
}
