#pragma once
// Fixture for tests of windows: a running stage with the game's layers, and an empty package.
#include "Sandbox.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GameEnds.h"
#include "engine/core/TickManager.h"
#include "engine/forms/Layers.h"
#include "engine/input/KeyboardManager.h"
#include "platform/app/App.h"
#include "platform/app/DisplayPlatform.h"
#include "platform/data/Picture.h"
#include "platform/display/TextField.h"

struct Forms : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    config::ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX = "desktop";
    ASSERT_TRUE(platform::App::open({.width = 48, .height = 32, .visible = false}));
    input::KeyboardManager::init();
    platform::App::frame().add({base::Scope::program(), core::OEFManager::frame});
    platform::DisplayPlatform::create(forms::Layers::build, {0, 0, 960, 640});
    run(20);
    platform::DisplayPlatform::start();
    stage = platform::Stage::current();
  }
  void TearDown() override {
    core::endGame();
    platform::App::close();
    Sandbox::TearDown();
  }
  void run(double ms) {
    using platform::Clock;
    for (double end = Clock::now() + ms; Clock::now() < end; platform::App::runOnce())
      Clock::step(std::min(20., end - Clock::now()));
  }
  void putAtlas(const std::string& path) {
    platform::Picture dot;
    dot.width = dot.height = 1;
    dot.pixels.resize(4);
    put(path + ".atf", base::asText(encodePng(dot)));
    put(path + ".xml", "<TextureAtlas/>");
  }
  void pressKey(int code) {
    platform::Keys::press({code});
    platform::Keys::release(code);
    run(10);
  }
  void tap(const char* name) {
    auto* object = find(platform::NativeStage::overlay(), name);
    if (!object) object = find(stage, name);
    if (!object) throw std::runtime_error(std::string(name) + " isn't shown");
    auto box = object->stageBounds();
    for (auto change : {platform::Finger::Down, platform::Finger::Up}) {
      platform::App::touch(0, change, {box.x + box.width / 2, box.y + box.height / 2});
      run(10);
    }
  }
  static platform::DisplayObject* find(platform::DisplayObject* object, std::string_view name) {
    if (!object->visible() || object->name == name) return object->visible() ? object : nullptr;
    if (auto* container = dynamic_cast<platform::Container*>(object))
      for (int i = container->numChildren(); i--;)
        if (auto* found = find(container->childAt(i), name)) return found;
    return nullptr;
  }
  // Returns the visible text of a field, or of the last field in a container.
  std::string textOf(const char* name) const {
    platform::DisplayObject* object = find(stage, name);
    if (auto* container = dynamic_cast<platform::Container*>(object))
      object = container->childAt(container->numChildren() - 1);
    auto* field = dynamic_cast<platform::TextField*>(object);
    return field ? field->text() : "";
  }
  int countShownObjects() const {  // number of objects on the stage, not counting the layers themselves
    using forms::Layer;
    int count = stage->numChildren() - 1;
    for (Layer layer : {Layer::Base, Layer::Form, Layer::Confirm, Layer::Tips, Layer::Effect})
      count += forms::Layers::of(layer)->numChildren();
    return count;
  }
  void note(const std::string& what) { log += what + ' '; }

  // Starts and ends each case several times, after different delays: while it loads, while it slides in, and later.
  // Each time, nothing may be left behind: no object, no loading indicator, no blocked input.
  struct EndCase {
    const char* what;
    std::function<void()> start, end;
  };
  void endAtAnyMoment(const std::vector<EndCase>& cases) {
    for (const EndCase& c : cases) {
      auto runOnce = [&](int moment) {
        SCOPED_TRACE(c.what + std::string(" after ") + std::to_string(moment));
        c.start();
        run(moment);
        c.end();
        run(3500);  // long enough for the last message to fade out
        EXPECT_TRUE(stage->input());
        EXPECT_EQ(countShownObjects(), 0);
        return base::countLivingObjects();
      };
      auto before = runOnce(2500);
      for (int moment : {0, 20, 140, 400, 900, 1700}) {
        auto after = runOnce(moment);
        if (after > before) {
          before = after;
          after = runOnce(moment);  // the first time may have loaded something that stays in memory for good
        }
        EXPECT_LE(after, before) << c.what << " after " << moment << '\n' << base::livingObjects();
      }
    }
  }

  platform::Stage* stage = nullptr;
  std::string log;
};
