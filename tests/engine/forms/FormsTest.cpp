#include "Archives.h"
#include "Forms.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/forms/DragStrip.h"
#include "engine/forms/FormBase.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/HintMovie.h"
#include "engine/forms/LoadingAction.h"
#include "engine/forms/PageIndex.h"
#include "engine/forms/SceneTransForm.h"
#include "engine/forms/SimpleTipsManager.h"
#include "engine/forms/Toast.h"
#include "engine/forms/Window.h"
#include "engine/loading/ResourcePaths.h"
#include "engine/loading/ZipPackageManager.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "engine/resources/ScreenAtlases.h"
#include "platform/display/Renderer.h"
#include "platform/files/Background.h"

using namespace platform;
using namespace forms;

namespace {

struct TestForm : FormBase {
  TestForm() : FormBase("window.atf", {}) {}
  void initForm() override {
    EXPECT_TRUE(child("close"));  // exists, though its image is missing
    addChild(base::make<Quad>(100, 100, 0));
  }
};

resources::ScreenAtlas shared{"gemui_vexel/shared"};
template <int Number>
struct SharingWindow : forms::Window<SharingWindow<Number>> {
  static auto& art() { return shared; }
  SharingWindow() : forms::Window<SharingWindow>("sharer") {}
  void build() override {}
};

}  // namespace

TEST_F(Forms, AtlasIsFreedWithTheLastWindowThatUsesIt) {
  putAtlas("assets/gemui_vexel/shared");
  SharingWindow<1>::show(), run(600);
  SharingWindow<2>::show(), run(600);
  SharingWindow<2>::getExistInstance()->dispose();
  EXPECT_TRUE(shared.isLoaded());
  SharingWindow<1>::getExistInstance()->dispose();
  EXPECT_FALSE(shared.isLoaded());
}

TEST_F(Forms, PopupsWaitUntilALoadingWindowHasOpened) {
  putAtlas("assets/gemui_vexel/shared");
  SharingWindow<1>::show();
  core::FuncOrderManager::push(
      [this](auto) { note(SharingWindow<1>::getExistInstance()->parent() ? "over" : "under"); });
  run(600);
  EXPECT_EQ(log, "over ");
}

TEST_F(Forms, WindowWithoutImagesShowsAMessage) {
  SharingWindow<1>::show(), run(100);
  EXPECT_FALSE(SharingWindow<1>::getExistInstance());
  EXPECT_TRUE(find(stage, "toast"));
  EXPECT_TRUE(stage->input());
}

TEST_F(Forms, CurtainCallsBackForEachRequestToHideIt) {
  SceneTransForm::show({});
  for (const char* who : {"a", "b"})
    SceneTransForm::hide([this, who] { note(SceneTransForm::isUp() ? "too soon" : who); });
  run(3000);
  EXPECT_EQ(log, "a b ");
}

// On a slow computer, the curtain closes without its image, which appears later.
TEST_F(Forms, CurtainWaitsForItsImageButNotForLong) {
  constexpr std::uint32_t kScene = 0xFF00FF00, kPanel = 0xFF000000, kImage = 0xFFFF0000;
  put("assets/gemui_vexel/sceneTransform/loading.jpg", base::asText(encodePng(Picture(960, 640, kImage))));
  put("assets/gemui_vexel/sceneTransform/blackSawtooth.png", base::asText(encodePng(Picture(60, 640, kImage))));
  resources::BasicUIResourceManager::initResource([] {});
  run(100);
  Layers::add(Layer::Base, base::make<Quad>(960, 640, kScene));
  stage->setScale(0.05);         // so that the whole stage is in the window
  auto colorAt = [](double x) {  // `x`: 0 is the left end of the window, 1 the right end
    Picture frame = Renderer::picture();
    return frame.pixels[std::size_t(frame.height / 2 * frame.width + x * (frame.width - 1))];
  };
  for (double loadMs : {200., 1000.}) {
    SCOPED_TRACE(loadMs);
    bool isLoaded = false;
    platform::inBackground(
        base::Scope::program(), [] {}, [] {}, [&] { return isLoaded; });  // delays the loads that begin later
    SceneTransForm::show({.tips = false});
    run(loadMs);
    EXPECT_EQ(colorAt(1), loadMs < 300 ? kScene : kPanel);
    isLoaded = true;
    for (int frame = 0; frame < 40; ++frame) {
      run(20);
      if (frame) EXPECT_NE(colorAt(0.5), kPanel);
    }
    EXPECT_EQ(colorAt(0.5), kImage);
    SceneTransForm::clear();
  }
}

TEST_F(Forms, ObjectsAddedWhileAFormSlidesInGetTheRightPosition) {
  put("assets/places/late.txt", "\tdot\t100\t200\t10\t10\t1\t1\n");
  struct FormWithLateContent : Form {
    void build() override {
      addChild(inner = base::make<Container>());
      inner->setPosition(30, 40);
    }
    base::Ref<Container> inner;
  };
  auto form = base::make<FormWithLateContent>();
  form->open();
  run(100);
  auto dot = base::make<Quad>(10, 10, 0);
  resources::Drawing(resources::FormLoginResourceManager, "late").put(*form->inner, dot, "dot");
  run(1000);
  EXPECT_EQ(dot->stageBounds(), (base::Rect{100, 200, 10, 10}));
}

TEST_F(Forms, EndAtAnyMoment) {
  for (const char* path : {"assets/window", "language_en_desktop/assets/windowLanguge"}) putAtlas(path);
  put("assets/window_LayoutInfo.xml",
      R"(<UI_Info><UILayout><o className="[object Shape]" name="0_close_button_0"/></UILayout></UI_Info>)");
  base::Ref<TestForm> window;
  base::Ref<HintMovie> hint;
  LoadingAction wait;
  endAtAnyMoment({
      {"layout form", [&] { (window = base::make<TestForm>())->load(); },
       [&] { std::exchange(window, nullptr)->dispose(); }},
      {"closing form", [&] { (window = base::make<TestForm>())->load([&] { window->close(); }); },
       [&] { std::exchange(window, nullptr)->dispose(); }},
      {"questions",
       [] {
         for (int i = 0; i < 3; ++i) FormConfirm::show("?");
       },
       FormConfirm::removeAllForm},
      {"emptied layer", [] { FormConfirm::show("?"); },
       [] {
         Layers::empty(Layer::Confirm);
         FormConfirm::removeAllForm();
       }},
      {"curtain",
       [] {
         SceneTransForm::show({});
         SceneTransForm::hide();
       },
       SceneTransForm::clear},
      {"busy cover", [&] { wait = LoadingAction::start(); }, [&] { wait.end(); }},
      {"hint", [&] { Layers::add(Layer::Base, hint = base::make<HintMovie>(base::Point{9, 9}, 50, 50)); },
       [&] { std::exchange(hint, nullptr)->dispose(); }},
  });
}

// The operator can publish notices that support fewer languages than the game.
TEST_F(Forms, PackageWithoutThePlayersLanguageUsesEnglishImages) {
  struct Notice : FormBase {
    Notice() : FormBase("notice.atf", {}, "zip:{notice}//") {}
    void initForm() override { word = getBitmapDataFromResource("word", true); }
    base::Ref<media::BitmapData> word;
  };
  Picture dot;
  dot.width = dot.height = 1;
  dot.pixels.resize(4);
  const std::string picture(base::asText(encodePng(dot)));
  constexpr const char* kWord =
      R"(<TextureAtlas><SubTexture name="word" x="0" y="0" width="1" height="1"/></TextureAtlas>)";
  loading::ZipPackageManager::registerPackage(
      "notice", Zip::open(zipOf(
                    {{"assets/notice.atf", picture},
                     {"assets/notice.xml", "<TextureAtlas/>"},
                     {"assets/notice_LayoutInfo.xml", "<UI_Info><UILayout/></UI_Info>"},
                     {"language_en_desktop/assets/noticeLanguge.atf", picture},
                     {"language_en_desktop/assets/noticeLanguge.xml", kWord}})));
  loading::language = "kr";
  auto notice = base::make<Notice>();
  notice->load();
  run(200);
  EXPECT_TRUE(notice->word);
  notice->dispose();
  loading::language = "en";
}

TEST_F(Forms, FormWithoutImagesStillCallsBack) {
  base::make<TestForm>()->load([this] { note("form"); });
  EXPECT_FALSE(stage->input()) << "another window could open before the form";
  run(200);
  EXPECT_EQ(log, "form ");
  EXPECT_TRUE(stage->input());
  run(4000);  // until the error message has faded
  EXPECT_EQ(countShownObjects(), 0);
}

TEST_F(Forms, BusyCoverStaysUntilTheLastWaitEnds) {
  auto first = LoadingAction::start(), copy = first;
  {
    auto second = LoadingAction::start();
    first.end();
    copy.end();
    EXPECT_TRUE(LoadingAction::isUp());
    EXPECT_FALSE(stage->input());
  }
  EXPECT_FALSE(LoadingAction::isUp());
  EXPECT_TRUE(stage->input());
}

TEST_F(Forms, BusyCoverIsBehindTheCurtain) {
  SceneTransForm::show({});
  auto wait = LoadingAction::start();
  EXPECT_LT(stage->childIndex(find(stage, "mask")), stage->childIndex(find(stage, "curtain")));
}

TEST_F(Forms, QuestionsAreAnsweredOneByOne) {
  for (int i : {1, 2, 3, 4})
    FormConfirm::show(
        "?", {.yes = [=, this] { note("yes" + std::to_string(i)); },
              .no = [=, this] { note("no" + std::to_string(i)); },
              .type = FormConfirm::Type(i == 4 ? 3 : i)});  // the second question of type 3 is ignored
  constexpr double kReactionTime = 300;
  run(kReactionTime);
  tap("btnYes");
  tap("btnYes");  // too early to answer the next question
  run(kReactionTime);
  pressKey(key::kBack);
  run(kReactionTime);
  EXPECT_EQ(FormConfirm::curConfirmNum(), 1);
  tap("btnNo");
  EXPECT_EQ(log, "yes1 no2 no3 ");
  for (int i : {1, 2}) FormConfirm::show("?", {.no = [this] { note("unseen"); }, .type = FormConfirm::Type(i)});
  Layers::empty(Layer::Confirm);
  EXPECT_EQ(FormConfirm::curConfirmNum(), 0);
  pressKey(key::kBack);
  EXPECT_EQ(log, "yes1 no2 no3 ");
  FormConfirm::show("?", {.yes = [] { Layers::empty(Layer::Confirm); }});
  run(kReactionTime);
  tap("btnYes");
  EXPECT_EQ(FormConfirm::curConfirmNum(), 0);
}

TEST_F(Forms, QuestionReleasesAPressedButton) {
  auto button = base::make<Quad>(40, 40, 0);
  Layers::add(Layer::Base, button);
  base::Scope scope;
  input::DisplayUtil::registerTouchClick(button.get(), button.get(), {scope, [&] { note("used"); }});
  App::touch(1, Finger::Down, {10, 10});
  run(20);
  FormConfirm::show("?");
  run(500);
  App::touch(1, Finger::Up, {10, 10});
  run(20);
  EXPECT_EQ(log, "");
  EXPECT_FALSE(button->isDown);
  FormConfirm::removeAllForm();
}

// A tap elsewhere counts immediately.
TEST_F(Forms, SecondTapOnAnAnswerPressesNothingBelow) {
  auto button = base::make<Quad>(kStageWidth, kStageHeight, 0);
  button->name = "below";
  Layers::add(Layer::Base, button);
  base::Scope scope;
  input::DisplayUtil::registerTouchClick(button.get(), button.get(), {scope, [&] { note("below"); }});
  FormConfirm::show("?", {.no = [this] { note("no"); }});
  run(300);
  const base::Rect box = find(stage, "btnNo")->stageBounds();
  const base::Point answer{box.x + 5, box.y + 5};
  for (base::Point at : {answer, answer + base::Point{9, 12}, {10, 10}})
    for (auto change : {Finger::Down, Finger::Up}) {
      App::touch(0, change, at);
      run(50);
    }
  EXPECT_EQ(log, "no below ");
}

TEST_F(Forms, BackdropStaysFromOneWindowToTheNext) {
  struct EmptyForm : Form {
    void build() override {}
  };
  auto first = base::make<EmptyForm>(), last = base::make<EmptyForm>();
  first->open();
  auto* backdrop = find(stage, "mask");
  run(600);
  first->close();
  run(550);
  EXPECT_TRUE(first->disposed());
  EXPECT_NE(stage->hit({10, 10}), backdrop) << "it still takes the touches";
  FormConfirm::show("?", {.yes = [&] { last->open(); }});
  EXPECT_EQ(find(stage, "mask"), backdrop);
  run(300);
  tap("btnYes");
  EXPECT_EQ(find(stage, "mask"), backdrop);
  EXPECT_FALSE(Layers::isEmpty(Layer::Form));
  for (bool isShown : {false, true}) last->setShown(isShown);
  EXPECT_EQ(stage->hit({10, 10}), backdrop) << "touches reach what is below the form";
  last->dispose();
  EXPECT_TRUE(Layers::isEmpty(Layer::Form));
  run(400);
  EXPECT_FALSE(find(stage, "mask"));
}

TEST_F(Forms, QuestionGetsTheBackKeyBeforeAFormBehindIt) {
  struct EmptyForm : Form {
    void build() override {}
  };
  FormConfirm::show("?", {.no = [this] { note("no"); }});
  auto form = base::make<EmptyForm>();
  form->open();
  run(1000);
  pressKey(key::kBack);
  EXPECT_EQ(log, "no ");
  EXPECT_FALSE(form->closing());
  auto wait = LoadingAction::start();
  pressKey(key::kBack);
  EXPECT_FALSE(form->closing());
  wait.end();
  pressKey(key::kBack);
  EXPECT_TRUE(form->closing());
  run(1000);
}

TEST_F(Forms, LongPressShowsTheTooltipWithoutATap) {
  auto button = base::make<Quad>(40, 40, 0);
  button->ignoresSecondTaps = true;
  Layers::add(Layer::Base, button);
  int used = 0;
  base::Scope scope;
  input::DisplayUtil::registerTouchClick(button.get(), button.get(), {scope, [&] { ++used; }});
  SimpleTipsManager::registerDisplayObjTips(button.get(), "title", "text");
  constexpr int kMouse = 0;
  for (int finger : {1, kMouse}) {
    if (finger == kMouse) App::touch(kMouse, Finger::Move, {10, 10}), run(10);
    used = 0;
    // A tap counts even if it follows the tooltip immediately.
    for (auto [held, pause, uses] : {std::tuple(600, 400, 1), {1200, 10, 1}, {100, 400, 2}}) {
      App::touch(finger, Finger::Down, {10, 10});
      run(held);
      App::touch(finger, Finger::Up, {10, 10});
      run(pause);
      EXPECT_EQ(used, uses) << finger << ' ' << held;
    }
  }
  SimpleTipsManager::unregisterDisplayObjTips(button.get());
}

// Each finger has its own time to read. It doesn't matter whether the tooltip is still open, or which button it belongs
// to.
TEST_F(Forms, LongPressCancelsOnlyTheTapOfItsFinger) {
  base::Scope scope;
  base::Ref<Quad> buttons[2];
  for (int i : {0, 1}) {
    buttons[i] = base::make<Quad>(40, 40, 0);
    buttons[i]->setX(50 * i);
    Layers::add(Layer::Base, buttons[i]);
    auto tapped = [&, i] {
      note(i ? "right" : "left");
      if (i == 0) buttons[i]->removeFromParent();
    };
    input::DisplayUtil::registerTouchClick(buttons[i].get(), buttons[i].get(), {scope, tapped});
    SimpleTipsManager::registerDisplayObjTips(buttons[i].get(), "title", "text");
  }
  constexpr base::Point kLeft{10, 10}, kRight{60, 10}, kElsewhere{500, 300};
  struct Case {
    const char* what;
    struct {
      int finger;
      Finger change;
      base::Point at;
      double pause;
    } steps[4];
    const char* taps;
  } cases[] = {
      {"another finger closes the tooltip",
       {{1, Finger::Down, kLeft, 500},
        {2, Finger::Down, kElsewhere, 100},
        {2, Finger::Up, kElsewhere, 2000},
        {1, Finger::Up, kLeft, 10}},
       ""},
      {"the finger slides to the next button",
       {{1, Finger::Down, kLeft, 300}, {1, Finger::Move, kRight, 1500}, {1, Finger::Up, kRight, 10}},
       ""},
      {"another finger taps the next button",
       {{1, Finger::Down, kLeft, 900},
        {2, Finger::Down, kRight, 200},
        {2, Finger::Up, kRight, 10},
        {1, Finger::Up, kLeft, 10}},
       "right "},
      {"the last tap has removed its button",
       {{1, Finger::Down, kLeft, 10},
        {1, Finger::Up, kLeft, 800},
        {1, Finger::Down, kRight, 300},
        {1, Finger::Up, kRight, 10}},
       "left right "},
  };
  for (const Case& c : cases) {
    log.clear();
    for (const auto& step : c.steps)
      if (step.finger) App::touch(step.finger, step.change, step.at), run(step.pause);
    EXPECT_EQ(log, c.taps) << c.what;
  }
  for (const auto& button : buttons) SimpleTipsManager::unregisterDisplayObjTips(button.get());
}

TEST_F(Forms, TooltipsFollowThePointer) {
  base::Ref<Quad> a = base::make<Quad>(40, 40, 0), b = base::make<Quad>(40, 40, 0);
  a->setPosition(0, 0);
  b->setPosition(900, 600);
  for (auto& quad : {a, b}) {
    Layers::add(Layer::Base, quad);
    SimpleTipsManager::registerDisplayObjTips(quad.get(), "title", "text");
  }
  SimpleTipsManager::registerDisplayObjTips(a.get(), "again", "");
  struct Case {
    int finger;  // 0: the mouse
    const char* what;
    Finger change;
    double x, y;
    std::optional<base::Point> tip;
  } cases[] = {
      {0, "hover", Finger::Move, 10, 10, base::Point{5, 5}},
      {0, "press", Finger::Down, 10, 10, base::Point{5, 5}},
      {0, "lift", Finger::Up, 10, 10, base::Point{5, 5}},
      {0, "to the next", Finger::Move, 910, 610, base::Point{505, 461}},
      {0, "away", Finger::Move, 500, 300, std::nullopt},
      {1, "hover", Finger::Move, 10, 10, std::nullopt},
      {1, "press", Finger::Down, 10, 10, base::Point{5, 5}},
      {1, "slide off", Finger::Move, 500, 300, std::nullopt},
      {1, "slide on", Finger::Move, 910, 610, base::Point{505, 461}},
      {1, "lift", Finger::Up, 910, 610, std::nullopt},
  };
  for (auto& c : cases) {
    App::touch(c.finger, c.change, {c.x, c.y});
    run(10);
    auto* tip = Layers::of(Layer::Form)->childByName("tooltip");
    EXPECT_EQ(tip ? std::optional(base::Point{tip->x(), tip->y()}) : std::nullopt, c.tip) << c.finger << ' ' << c.what;
  }
  std::function<void()> removeObject = [&] { a->removeFromParent(), run(20); },
                        unregister = [&] { SimpleTipsManager::unregisterDisplayObjTips(a.get()); };
  for (auto& leave : {removeObject, unregister}) {
    Layers::add(Layer::Base, a);
    App::touch(1, Finger::Down, {10, 10}), run(10);
    EXPECT_TRUE(Layers::of(Layer::Form)->childByName("tooltip"));
    leave();
    EXPECT_FALSE(Layers::of(Layer::Form)->childByName("tooltip"));
    App::touch(1, Finger::Up, {10, 10}), run(10);
  }
  SimpleTipsManager::unregisterDisplayObjTips(a.get());
  SimpleTipsManager::unregisterDisplayObjTips(b.get());
}

TEST_F(Forms, StripCanBeDraggedAndFlung) {
  auto dragFinger = [&](std::vector<double> xs, double pause = 0) {  // drags a finger through these positions
    for (double& x : xs) {
      App::touch(0, &x == &xs[0] ? Finger::Down : Finger::Move, {x, 300});
      run(20);
    }
    run(pause);
    App::touch(0, Finger::Up, {xs.back(), 300});
    run(1500);
  };
  auto byDrag = [](double drag, double) { return int(-drag / 50); };
  auto byFling = [](double, double fling) { return int(-fling / 300); };
  struct Case {
    const char* what;
    DragStrip::Options options;
    double from;
    std::vector<double> finger;
    double pause, to;
    const char* taps;
  } cases[] = {
      {"tap", {}, 100, {500, 485}, 0, 115, "tap "},
      {"slow drag", {}, 100, {500, 460, 400}, 200, 200, ""},
      {"not far enough to start", {.startDistance = 100}, 100, {500, 460}, 200, 100, ""},
      {"there and back", {}, 100, {500, 460, 500}, 200, 100, ""},
      {"fling", {.overscroll = 0}, 100, {500, 470}, 0, 100 + 30 * 16, ""},
      {"past the end", {}, 1900, {500, 300}, 200, 2000, ""},
      {"before the start", {}, 0, {500, 530}, 200, 0, ""},
      {"a card for every 50 units", {.step = 400, .turn = byDrag}, 400, {500, 400}, 200, 1200, ""},
      {"a card for every 300 units flung", {.step = 400, .turn = byFling}, 400, {500, 460}, 0, 1200, ""},
      {"far enough for the next page", {.step = 400, .turn = forms::onePageBeyond(50)}, 400, {500, 440}, 200, 800, ""},
      {"pages can't be flung", {.step = 400, .turn = forms::onePageBeyond(50)}, 400, {500, 460}, 0, 400, ""},
      {"to the previous page", {.step = 400, .turn = forms::onePageBeyond(50)}, 400, {500, 560}, 200, 0, ""},
  };
  for (auto& c : cases) {
    log.clear();
    auto strip = base::make<DragStrip>(base::Rect{0, 0, 960, 640}, c.options);
    auto button = base::make<Quad>(3000, 640, 0);
    strip->content().addChild(button);
    input::DisplayUtil::registerTouchClick(
        this->stage, button.get(), {base::Scope::program(), [this] { note("tap"); }});
    Layers::add(Layer::Base, strip);
    strip->setMaxOffset(2000);
    strip->setOffset(c.from);
    dragFinger(c.finger, c.pause);
    EXPECT_EQ(strip->offset(), c.to) << c.what;
    EXPECT_EQ(log, c.taps) << c.what;
    Layers::add(Layer::Form, media::VexelUtil::coverMaskToStage());
    dragFinger({500, 200}, 200);
    EXPECT_EQ(strip->offset(), c.to) << c.what << ", covered";
    Layers::empty(Layer::Form);
    strip->dispose();
  }
}

TEST_F(Forms, ArrowTurnsAStripAndCanBeDragged) {
  constexpr double kPage = 400;
  auto strip = base::make<DragStrip>(
      base::Rect{0, 0, 960, 200}, DragStrip::Options{.step = kPage, .turn = forms::onePageBeyond(50)});
  auto arrow = base::make<Quad>(100, 100, 0);
  arrow->setPosition(700, 250);
  Layers::add(Layer::Base, strip);
  Layers::add(Layer::Base, arrow);
  strip->setMaxOffset(2000);
  auto turn = [this, strip = strip.get()] {
    note("tap");
    strip->slideTo(strip->offset() + kPage);
  };
  input::DisplayUtil::registerTouchClick(stage, arrow.get(), {base::Scope::program(), turn});
  strip->addHandle(*arrow);
  for (double to : {750., 450.}) {
    App::touch(0, Finger::Down, {750, 300}), run(20);
    App::touch(0, Finger::Move, {to, 300}), run(200);
    App::touch(0, Finger::Up, {to, 300}), run(1500);
    note(std::to_string(strip->index()));
  }
  App::touch(0, Finger::Down, {750, 300}), App::touch(0, Finger::Up, {750, 300}), run(20);
  App::touch(0, Finger::Down, {750, 300}), run(1500);  // the slide continues while a finger is down
  note(std::to_string(strip->index()));
  App::touch(0, Finger::Up, {750, 300}), run(20);
  App::touch(0, Finger::Down, {750, 300}), run(200);
  App::touch(0, Finger::Move, {850, 300}), run(200);  // catches the strip on its way, and drags it back
  App::touch(0, Finger::Up, {850, 300}), run(1500);
  note(std::to_string(strip->index()));
  EXPECT_EQ(log, "tap 1 2 tap 3 tap 3 ");
  arrow->dispose();
  strip->dispose();
}

TEST_F(Forms, RestingFingerDoesntBlockAStrip) {
  auto strip = base::make<DragStrip>(base::Rect{0, 0, 960, 640}, DragStrip::Options{});
  Layers::add(Layer::Base, strip);
  strip->setMaxOffset(2000);
  auto finger = [&](int id, Finger change, double x) {
    App::touch(id, change, {x, 300});
    run(20);
  };
  finger(0, Finger::Down, 950);
  for (int drags = 1; drags <= 2; ++drags) {
    finger(1, Finger::Down, 500);
    finger(1, Finger::Move, 400);
    finger(2, Finger::Down, 300);
    finger(2, Finger::Move, 100);
    finger(2, Finger::Up, 100);  // ignored: another finger is dragging
    finger(0, Finger::Move, 948);
    run(200);
    finger(1, Finger::Up, 400);
    run(1500);
    EXPECT_EQ(strip->offset(), drags * 100);
  }
  finger(0, Finger::Up, 948);
  EXPECT_EQ(strip->offset(), 200);
  strip->dispose();
}

TEST_F(Forms, TwoMovingFingersDontDragAStrip) {
  auto strip = base::make<DragStrip>(base::Rect{0, 0, 960, 640}, DragStrip::Options{});
  Layers::add(Layer::Base, strip);
  strip->setMaxOffset(2000);
  for (auto [change, x] : {std::pair(Finger::Down, 500.), {Finger::Move, 300.}, {Finger::Up, 300.}}) {
    for (int finger : {0, 1}) App::touch(finger, change, {x, 300});
    run(200);
  }
  EXPECT_EQ(strip->offset(), 0);
  strip->dispose();
}

TEST_F(Forms, ArrowsShowIfThereAreMorePages) {
  auto pages = base::make<PageIndex>(4, PageIndex::Arrows{.previous = [this] { note("previous"); }});
  auto arrows = [&] {
    auto* layer = Layers::of(Layer::Form);
    return std::string(layer->childByName("arrowLeft")->visible() ? "<" : "") +
           (layer->childByName("arrowRight")->visible() ? ">" : "");
  };
  auto showArrows = [](bool show) {
    core::GlobalEventManager::dispatchEvent(PageIndex::EVENT_VISIBLE_PAGE_INDEX_ARROW, show);
  };
  struct Case {
    const char* what;
    std::function<void()> act;
    int page;
    const char* arrows;
  } cases[] = {
      {"start", [] {}, 0, ">"},
      {"middle", [&] { pages->setDotSelect(2); }, 2, "<>"},
      {"no such page",
       [&] {
         pages->setDotSelect(4);
         pages->setDotSelect(-1);
       },
       2, "<>"},
      {"last", [&] { pages->setDotSelect(3); }, 3, "<"},
      {"covered by a form",
       [&] {
         showArrows(false);
         pages->setDotSelect(1);
       },
       1, ""},
      {"the form has closed", [&] { showArrows(true); }, 1, "<>"},
      {"fewer pages", [&] { pages->setTotalCount(1); }, 0, ""},
      {"none", [&] { pages->setTotalCount(0); }, 0, ""},
      {"more",
       [&] {
         pages->setTotalCount(6);
         pages->setDotSelect(5);
       },
       5, "<"},
  };
  for (auto& c : cases) {
    c.act();
    EXPECT_EQ(pages->curIndex(), c.page) << c.what;
    EXPECT_EQ(arrows(), c.arrows) << c.what;
  }
  pages->dispose();
  EXPECT_EQ(countShownObjects(), 0);
}

TEST_F(Forms, HintRepeatsItsFramesEvery900Ms) {
  auto hint = base::make<HintMovie>(base::Point{100, 100}, 50, 50);
  Layers::add(Layer::Base, hint);
  std::string frames;
  run(5);
  for (int i = 0; i < 12; ++i, run(100)) frames += std::to_string(hint->numChildren());
  EXPECT_EQ(frames, "123332100123");  // the next cycle begins after 900 ms
}

TEST_F(Forms, ToastsMakeRoomForNewerOnes) {
  auto heights = [&] {
    std::string all;
    for (int i = 0; i < stage->numChildren(); ++i)
      if (stage->childAt(i)->name == "toast") all += std::to_string(int(stage->childAt(i)->y())) + ' ';
    return all;
  };
  toast("one");
  EXPECT_EQ(heights(), "300 ");
  run(1000);
  toast("two");
  run(280);
  EXPECT_EQ(heights().find("300"), std::string::npos);  // the second toast waits until the first has moved up
  run(720);
  toast("three");
  run(500);
  EXPECT_EQ(heights(), "220 260 300 ");
  run(1060);
  EXPECT_EQ(heights(), "260 300 ");
  run(3000);
  EXPECT_EQ(heights(), "");

  for (const char* text : {"one", "two", "three"}) toast(text);
  run(1000);
  EXPECT_EQ(heights(), "220 260 300 ");
  toast("four");
  clearToasts();  // the fourth toast is still waiting
  run(1000);
  EXPECT_EQ(heights(), "");

  base::Scope page, question;  // toasts stay low until both scopes have ended
  keepToastsLow(page);
  keepToastsLow(question);
  question.end();
  toast("five");
  EXPECT_EQ(heights(), "600 ");
  clearToasts();
  page.end();
  toast("six");
  EXPECT_EQ(heights(), "300 ");
}
