#pragma once
// Runs the whole game without any saved data. Tests call `install` before `start`, to give the game its packed files.
#include "Sandbox.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/texts/LanguageManager.h"
#include "engine/texts/Text.h"
#include "game/accounts/FormLogin.h"
#include "game/scenes/Services.h"
#include "game/shell/Entry.h"
#include "platform/app/App.h"
#include "platform/display/DisplayObject.h"
#include "rules/online/Client.h"
#include "rules/profile/Ui.h"

struct RunningGame : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    setenv("LANGUAGE", "en_US", 1);  // the game uses the language of the device
    online::Client::gameTransport() = [](auto&, auto&, auto callback) { callback({}); };  // no service answers
    ASSERT_TRUE(platform::App::open({.width = 240, .height = 160, .visible = false}));
  }
  void TearDown() override {
    if (std::exchange(texts::LanguageManager::CURRENT_LANGUAGE_TYPE, "en") != "en") restoreTexts();
    platform::App::close();
    // Removes all callbacks that the game has registered, so that they don't affect later tests.
    scenes::services() = {};
    profile::ui() = {};
    online::Client::gameTransport() = nullptr;
    Sandbox::TearDown();
  }
  // Loads the English texts again, since later tests expect them.
  void restoreTexts() {
    texts::Text::isLanguageLoaded = false;
    texts::Text::loadLanguageXML([](bool good) { EXPECT_TRUE(good); });
    for (int i = 0; i < 1500 && !texts::Text::isLanguageLoaded; ++i) runFrames();
    EXPECT_TRUE(texts::Text::isLanguageLoaded);
  }

  void runFrames(int times = 1) {
    for (int i = 0; i < times; ++i) {
      platform::Clock::step(20);
      platform::App::runOnce();
    }
  }
  void tap(const platform::DisplayObject& object) {
    base::Rect box = object.stageBounds();
    base::Point middle{(box.x + box.width / 2) / 4, (box.y + box.height / 2) / 4};
    platform::App::touch(0, platform::Finger::Down, middle);
    runFrames(2);
    platform::App::touch(0, platform::Finger::Up, middle);
    runFrames();
  }
  // Waits until the title screen is shown in this language and accepts input. Returns false after 30 seconds.
  bool waitForTitle(const std::string& code) {
    for (int i = 0; i < 1500; ++i) {
      runFrames();
      auto* title = accounts::FormLogin::getExistInstance();
      if (texts::LanguageManager::CURRENT_LANGUAGE_TYPE == code && title && title->childByName("save box") &&
          title->visible() && platform::Stage::current()->input())
        return true;
    }
    return false;
  }
  bool start() {
    shell::Entry::start();
    bool isReady = waitForTitle("en");
    config::ConfigDynamic::IS_OPENING_MOVIE_OPEN = false;  // most tests skip the opening movie
    return isReady;
  }
};
