/*
 * Drives movies by hand through virtual time and checks which frame they show and when they call
 * back. Bitmap movies and characters advance with AnimationClock, the clip with frame events, and
 * the trail with Clock plus frame events, so a test has to step the clock that its object follows.
 * Bitmap movies report the current frame from 0, but gotoAndStop and gotoAction take frame numbers
 * from 1. The last two tests read atlases and layouts from XML and need no clock.
 */
#include "Sandbox.h"
#include "engine/media/Character_Animation.h"
#include "engine/media/Layout.h"
#include "engine/media/MovieClip.h"
#include "engine/media/TweenShadowVexel.h"
#include "platform/time/AnimationClock.h"
#include "platform/time/Clock.h"
#include "platform/time/Timers.h"
#include "platform/time/Tween.h"

using namespace media;
using platform::AnimationClock, platform::Texture;

namespace {

struct Movies : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    page_ = Texture::fromPicture(platform::Picture(64, 64));
  }
  // Frame i is cut from the page at x = i and is 10 by 10 in size, but it stands in a frame of 20
  // by 20 that begins at (-2, -3). The tests of width and offsets rely on these numbers.
  AnimationRes frames(int count, std::optional<double> delay = {}, std::optional<base::Point> offset = {}) const {
    auto animation = std::make_shared<Animation>();
    for (int i = 0; i < count; ++i)
      animation->frames.push_back(Texture::region(page_, {double(i), 0, 10, 10}, base::Rect{-2, -3, 20, 20}));
    animation->delay = delay;
    animation->offset = offset;
    return animation;
  }
  static void step(double milliseconds) { AnimationClock::advance(milliseconds / 1000); }

  base::Ref<platform::Stage> stage = base::make<platform::Stage>();

 private:
  base::Ref<Texture> page_;
};

}  // namespace

TEST_F(Movies, LateStepSkipsFramesButNotTheEnd) {
  auto movie = base::make<BitmapMovie_Timer>(40, frames(10));
  int processCalls = 0, completeCalls = 0;
  // The movie starts at index 0, and 100 ms at 40 ms per frame lead to index 2, past the process
  // frame 1. From there 320 ms are 8 more frames, which would be index 10.
  movie->gotoThenDo(1, 9, 1, [&] { ++completeCalls; }, [&] { ++processCalls; });
  step(100);
  EXPECT_EQ(movie->currentFrame(), 2);
  step(320);  // would pass the last frame, but its callback must run first
  EXPECT_EQ(movie->currentFrame(), 9);
  EXPECT_EQ(completeCalls, 1);
  EXPECT_EQ(processCalls, 0);  // its frame was skipped, so it runs in the next round
  // From index 9 round to index 1 takes two frames, or 80 ms. A step of 40 ms is enough because
  // the time that the previous step couldn't use still counts.
  step(40);
  EXPECT_EQ(processCalls, 1);
  step(400);  // each callback runs only once
  EXPECT_EQ(processCalls + completeCalls, 2);
}

TEST_F(Movies, PlayFromStartToEnd) {
  struct Case {
    // `processAt` and `completeAt`: number of the step that calls back, counted from 1; 0 if none does
    int frames, processFrame, processAt, completeAt;
  };
  // A process frame of -1 means the middle one, index 2 of 5. The start frame, the last frame and
  // a number past the end give no process call, and two frames have nothing between them. A single
  // frame completes on the first step.
  const Case cases[] = {{5, -1, 2, 4}, {5, 0, 0, 4},  {5, 3, 3, 4}, {5, 4, 0, 4},
                        {5, 99, 0, 4}, {2, -1, 0, 1}, {1, -1, 0, 1}};
  for (const Case& c : cases) {
    auto movie = base::make<BitmapMovie_Timer>(40, frames(c.frames));
    int now = 0, processAt = 0, completeAt = 0;
    movie->goStartToEndThenStopDo(false, [&] { completeAt = now; }, [&] { processAt = now; }, c.processFrame);
    // Slightly more than 40 ms, so that rounding can't hold a frame back. The callbacks read `now`
    // by reference and so note the step that runs them.
    for (now = 1; now < 12; ++now) step(40.001);
    EXPECT_EQ(processAt, c.processAt) << c.frames << " frames, process " << c.processFrame;
    EXPECT_EQ(completeAt, c.completeAt) << c.frames << " frames, process " << c.processFrame;
    EXPECT_EQ(movie->currentFrame(), c.frames - 1);
    EXPECT_FALSE(movie->isPlaying());
  }
}

TEST_F(Movies, CallbackCanChangeItsMovie) {
  base::Ref<BitmapMovie> movie = base::make<BitmapMovie_Timer>(40, frames(3));
  stage->addChild(movie);
  movie->goStartToEndThenDo({}, [&] { movie->setFrameInfo(frames(7)); });
  step(40);
  EXPECT_EQ(movie->totalFrames(), 7);
  EXPECT_EQ(movie->currentFrame(), 0);  // paused until it is played again
  step(400);
  EXPECT_EQ(movie->currentFrame(), 0);

  // With 7 frames the middle one is index 3, reached after 3 * 40 = 120 ms.
  movie->goStartToEndThenDo({}, [&] { movie->recycle(); });
  step(120);
  EXPECT_EQ(movie->totalFrames(), 0);
  movie->setFrameInfo(frames(2));
  EXPECT_TRUE(movie->currentBitmapFrameInfo());

  base::Weak<BitmapMovie> weakMovie = movie.get();
  movie->goStartToEndThenStopDo(true);
  movie = nullptr;
  step(40);
  // The checks come 0 and 30 ms after the last frame appears, within its 40 ms; the second wait
  // then passes them. This end runs on Timers, not on AnimationClock.
  for (int last : {30, 20}) {
    ASSERT_TRUE(weakMovie);  // the last frame is shown as long as the others
    EXPECT_EQ(weakMovie->currentFrame(), 1);
    platform::Clock::step(last);
    platform::Timers::runDue();
  }
  EXPECT_FALSE(weakMovie);
  EXPECT_EQ(stage->numChildren(), 0);
}

TEST_F(Movies, LimitFrameNumbersAndKeepDelays) {
  auto movie = base::make<BitmapMovie_Timer>();
  movie->play();  // takes effect when the frames are set
  movie->setTimerDelay(10);
  EXPECT_EQ(movie->timerDelay(), 0);
  movie->setResInfo(frames(3));
  // Frames without a delay of their own play at 24 per second.
  EXPECT_NEAR(movie->timerDelay(), 1000 / 24., 1e-9);
  // Numbers are limited to the 3 frames, so 0 gives index 0 and 99 gives index 2.
  for (auto [number, index] : {std::pair(0, 0), {1, 0}, {2, 1}, {99, 2}}) {
    movie->gotoAndStop(number);
    EXPECT_EQ(movie->currentFrame(), index) << number;
  }
  movie->setResInfo(frames(3, 50, base::Point{5.5, -8}));
  // The offset is added to the start of the frame: 5.5 - 2 = 3.5, cut to 3, and -8 - 3 = -11.
  EXPECT_EQ(movie->totalOffsetPt(), (base::Point{3, -11}));
  EXPECT_EQ(movie->realWidth(), 20);
  movie->setResInfo(frames(3));  // no delay and offset, so the old ones stay
  movie->setTimerDelay(0);
  EXPECT_EQ(movie->timerDelay(), 50);
  EXPECT_EQ(movie->relativeOffsetPt(), (base::Point{5.5, -8}));
  movie->play();
  stage->addChild(movie);
  movie->removeFromParent();
  step(50);
  EXPECT_EQ(movie->currentFrame(), 1);  // also plays when it isn't on the stage
  movie->setTimerDelay(1e-300);
  step(50);  // must end in spite of the tiny delay
}

TEST_F(Movies, CharacterPlaysOneActionAndThenAnother) {
  auto action = std::make_shared<Animation>(*frames(4));
  action->labels = {{"hit", 2}};
  auto table = std::make_shared<std::vector<AnimationRes>>(std::vector<AnimationRes>{frames(6), nullptr, action});
  auto character = base::make<Character_Animation>(40, table, false);
  EXPECT_EQ(character->scaleX(), -1);
  character->setOrient(false);
  EXPECT_EQ(character->scaleX(), -1);
  character->setOrient(true);
  EXPECT_EQ(character->scaleX(), 1);

  std::string log;
  // Label frame 2 counts from 1, so the process callback sees index 1. When the end callback runs,
  // the character has already changed to action 0.
  character->gotoActionThenChangeDo(
      2, 0, [&] { log += "end of " + std::to_string(character->currentAction()); },
      [&] { log += "hit " + std::to_string(character->currentFrame()) + ", "; }, "hit");
  for (int i = 0; i < 5; ++i) step(40.001);
  EXPECT_EQ(log, "hit 1, end of 0");
  EXPECT_EQ(character->totalFrames(), 6);
  EXPECT_EQ(character->getActionLabelFrame("hit"), -1);  // the current action has no such label
  // Neither the empty entry 1 nor a number past the table is refused: the character takes the
  // action number but has no frames.
  for (int action : {1, 5}) {
    character->gotoAction(action);
    EXPECT_EQ(character->totalFrames(), 0);
    EXPECT_EQ(character->currentAction(), action);
  }
  character->gotoAction(2, true, 3);
  EXPECT_EQ(character->currentFrame(), 2);
}

TEST_F(Movies, ClipShowsOneContainerPerFrame) {
  auto clip = base::make<MovieClip>(3);
  auto child = base::make<Sprite>();
  child->name = "read";
  // Frame 7 is limited to the last one, 3. The child can't be found by name until that frame is
  // shown.
  clip->addObjToFrame(child, 7);
  EXPECT_FALSE(clip->childByName("read"));
  clip->gotoAndStop(10);
  EXPECT_EQ(clip->childByName("read"), child.get());
  clip->setRepeat(2);
  clip->gotoAndStop(4);
  EXPECT_EQ(clip->totalFrames(), 6);
  // Frames 1 and 4 must be different containers, so repeating doesn't start over with the first
  // container after frame 3.
  EXPECT_TRUE(clip->frameAt(4)->visible());
  EXPECT_FALSE(clip->frameAt(1)->visible());

  clip->setRepeat(1);
  std::string log;
  clip->goStartToEndThenStopDo(false, [&] { log += "end"; }, [&] { log += "middle, "; });
  platform::DisplayObject::sendFrames();
  EXPECT_EQ(clip->currentFrame(), 1);  // only plays on the stage
  stage->addChild(clip);
  for (int i = 0; i < 5; ++i) platform::DisplayObject::sendFrames();
  EXPECT_EQ(log, "middle, end");
  EXPECT_EQ(clip->currentFrame(), 3);
}

TEST_F(Movies, TrailAddsImagesAtFixedTimes) {
  auto movie = base::make<BitmapMovie_Timer>(40, frames(2));
  movie->setPosition(100, 50);
  movie->setScaleX(-1);
  stage->addChild(movie);
  int ends = 0;
  auto trail = base::make<TweenShadowVexel>(movie.get());
  // The fade takes 10 s, so no image disappears while the loop runs, and a higher number of
  // children means a new image.
  trail->start({.duration = 450, .fadeOut = 10000, .completed = [&] { ++ends; }});
  auto image = stage->childAt(0);
  // The frame begins 2 to the left of the movie, and mirroring turns this into 2 to the right: 100
  // + 2.
  EXPECT_EQ(image->x(), 102);  // mirrored like its movie
  EXPECT_EQ(image->scaleX(), -1);
  std::vector<int> times{0};
  for (int now = 10; now <= 600; now += 10) {
    int before = stage->numChildren();
    platform::Clock::step(10);
    platform::DisplayObject::sendFrames();
    if (stage->numChildren() > before) times.push_back(now);
  }
  // After 400 the next image would be due at 560, but the trail ends at 450.
  EXPECT_EQ(times, (std::vector{0, 80, 240, 400}));
  EXPECT_EQ(ends, 1);
  platform::Tween::advance(10);
  EXPECT_EQ(stage->numChildren(), 1);
}

TEST_F(Movies, AtlasesContainAnimations) {
  auto xml = platform::Xml::parse(
      "<A><SubTexture name='stray' width='1' height='1'/><TextureAtlas><SubTexture name='a_10' x='10' "
      "width='1' height='1'/>"
      "<SubTexture name='A_02' x='2' width='1' height='1'/><SubTexture name='a_01' x='1' width='1' "
      "height='1'/>"
      "<SubTexture name='Action_05_00' width='1' height='1' frameWidth='9' frameHeight='8'/></TextureAtlas>"
      "<BitmapMovieInfo><SubMovieInfo name='Action_05' offsetX='1' offsetY='2' delay='70'><Label name='hit' "
      "frame='3'/></SubMovieInfo>"
      "</BitmapMovieInfo></A>");
  BitmapDataAtlas atlas(Texture::fromPicture(platform::Picture(16, 8)), *xml);
  EXPECT_FALSE(atlas.getBitmapdata("stray"));
  std::vector<double> positions;
  // The prefix matches without regard to case, and the pictures come in the order of their names,
  // not of the XML.
  for (auto& picture : atlas.getBitmapdatas("a_")) positions.push_back(picture->regionInRoot().x);
  EXPECT_EQ(positions, (std::vector<double>{1, 2, 10}));
  // The arguments are the first and the last action. A last one before the first still gives one
  // entry, and 9 to 10 gives two although neither has pictures.
  auto table = atlas.getMultiBitmapFrameInfos(5, 3);
  ASSERT_EQ(table->size(), 1u);
  EXPECT_EQ(table->front()->frames.at(0)->width(), 9);
  EXPECT_EQ(table->front()->delay, 70);
  EXPECT_EQ(table->front()->labels.at(0).frame, 3);
  EXPECT_EQ(atlas.getMultiBitmapFrameInfos(9, 10)->size(), 2u);
}

TEST(Layout, ReadsTypesAndNamesOfItsObjects) {
  auto read = [](const std::string& nodes) {
    return readLayout(
        *platform::Xml::parse("<U><UILayout>" + nodes + "</UILayout><CustomClass><N/></CustomClass></U>"));
  };
  auto nodes = read(
      "<N className='[object Shape]' name='bitmap_gift_iconGift_1' x='-19' y='12.7'/>"
      "<N className='[object TextField]' name='textField_few_basic_1' Bold='True'/>"
      "<N className='[object TextField]' name='textField_t_tips_2_1' Color='16777215' Bold='true'/>"
      "<N className='[object Scale9]' name='Row_first'><ChildObject><N className='[object Sprite]' "
      "name='sprite_in'/></ChildObject></N>"
      "<N className='[object MovieClip]' name='m_clip'><F><ChildObject><N/></ChildObject></F><F/><F/></N>");
  ASSERT_EQ(nodes.size(), 5u);
  EXPECT_EQ(nodes[0].childName, "gift");
  EXPECT_EQ(nodes[0].x, -19);
  EXPECT_EQ(nodes[0].y, 12);
  EXPECT_TRUE(std::get<UIBitmapInfo>(nodes[0].info).languageType);
  auto& plainText = std::get<UITextFieldInfo>(nodes[1].info);
  EXPECT_EQ(nodes[1].childName + plainText.fontKey, "");
  // The value has to be spelled `true`; `True` doesn't count.
  EXPECT_FALSE(plainText.bold);
  auto& text = std::get<UITextFieldInfo>(nodes[2].info);
  EXPECT_EQ(text.fontColor, 0xFFFFFFu);
  EXPECT_EQ(text.hAlign, platform::Align::Right);
  EXPECT_TRUE(text.bold);
  auto& row = std::get<UIClassInfo>(nodes[3].info);  // objects of unknown types are templates
  EXPECT_EQ(row.className, "Row");
  EXPECT_EQ(row.childArr.at(0).childName, "in");
  auto& clip = std::get<UIMovieClipInfo>(nodes[4].info);
  // Empty frames are kept, so the later ones don't move to a lower number.
  EXPECT_EQ(clip.frames.size(), 3u);
  EXPECT_TRUE(clip.frames[1].empty());
  EXPECT_TRUE(readLayout(*platform::Xml::parse("<U/>")).empty());
}
