#pragma once
// The whole game on a clean machine, with the packed content.
#include "Sandbox.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/texts/LanguageManager.h"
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
    // The game speaks the device's language.
    setenv("LANGUAGE", "en_US", 1);
    online::Client::gameTransport() = [](auto&, auto&, auto answered) { answered({}); };  // nobody is there
    ASSERT_TRUE(platform::App::open({.width = 240, .height = 160, .visible = false}));
  }
  void TearDown() override {
    platform::App::close();
    // What it was wired to, so that tests after it are alone again.
    scenes::services() = {};
    profile::ui() = {};
    online::Client::gameTransport() = nullptr;
    texts::LanguageManager::CURRENT_LANGUAGE_TYPE = "en";
    Sandbox::TearDown();
  }

  void turn(int times = 1) {
    for (int i = 0; i < times; ++i) {
      platform::Clock::step(20);
      platform::App::runOnce();
    }
  }
  void tap(const platform::DisplayObject& object) {
    base::Rect box = object.stageBounds();
    base::Point middle{(box.x + box.width / 2) / 4, (box.y + box.height / 2) / 4};
    platform::App::touch(0, platform::Finger::Down, middle);
    turn(2);
    platform::App::touch(0, platform::Finger::Up, middle);
    turn();
  }
  // Turns the loop until the title screen stands in that language and takes input.
  bool titleIn(const std::string& code) {
    for (int i = 0; i < 1500; ++i) {
      turn();
      auto* title = accounts::FormLogin::getExistInstance();
      if (texts::LanguageManager::CURRENT_LANGUAGE_TYPE == code && title && title->childByName("save box") &&
          title->visible() && platform::Stage::current()->input())
        return true;
    }
    return false;
  }
  bool start() {
    shell::Entry::start();
    bool good = titleIn("en");
    config::ConfigDynamic::IS_OPENING_MOVIE_OPEN = false;  // few tests have time for it
    return good;
  }
};
