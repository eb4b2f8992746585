/*
 * Puts the state that outlives a single test back to a known start: the clock, the main random
 * generator and the hooks of `profile::ui()` before each test, the player's online data and the
 * loaded tables after it. Toasts land in `toast`, where a test can read them. The static helpers
 * work on the folder and the hand-stepped clock from `Sandbox`, so they need `SetUp` to have run.
 */
#pragma once
// Fixture for tests of the profile: a device without saved data, on Friday, March 7, 2031, at 10:00.
#include "Sandbox.h"
#include "base/Log.h"
#include "base/Random.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/core/GameEnds.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/TimeUtil.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Items.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Statistics.h"
#include "rules/profile/Ui.h"
#include "rules/profile/Versus.h"
#include "rules/tables/ChallengeLevelDataManager.h"
#include "rules/tables/ItemPropertyManager.h"
#include "rules/tables/PVPLevelDataManager.h"
#include "rules/tables/ShopDataManager.h"

struct ProfileTest : Sandbox {
  using Player = profile::Player;
  using Items = profile::Items;
  using Progress = profile::Progress;
  using Statistics = profile::Statistics;
  using Versus = profile::Versus;
  using Challenge = profile::Challenge;

  void SetUp() override {
    Sandbox::SetUp();
    setClock({2031, 3, 7, 10});
    base::Random::main().seed(7);
    profile::ui() = {};
    // The function holds `this`, so `TearDown` must clear the hooks before the fixture is gone.
    profile::ui().toast = [this](const std::string& text) { toast = text; };
  }
  void TearDown() override {
    core::endGame();
    Player::onlineUserData = nullptr;
    profile::ui() = {};
    tables::ItemPropertyManager::recycle();
    tables::PVPLevelDataManager::recycle();
    tables::ShopDataManager::recycle();
    tables::ChallengeLevelDataManager::recycle();
    // Comes last, since it deletes the folder that holds the saved profile.
    Sandbox::TearDown();
  }

  static void setClock(const core::TimeUtil::LocalDate& date) {
    platform::Clock::setWall(core::TimeUtil::fromLocal(date));
    profile::Calendar::setServerOffset({});  // sets the service's time to that of the device
  }
  static void restart() {  // opens the saved profile as after a restart of the game
    Player::destroy();
    platform::Store::closeAll();
    Player::open();
  }
  static void createProfile(int mode = -1) {  // deletes the local profile and opens a new one
    Player::destroy();
    Player::clearLocal();
    Player::open(mode);
  }

  // Runs the due timers up to 100 times until the queue is empty. If it still isn't, `FAIL` leaves
  // only this function, and the test goes on.
  static void showPopups() {
    for (int tries = 100; core::FuncOrderManager::length(); platform::Timers::runDue())
      if (!tries--) FAIL() << "popups are held back, or the open one never calls `next`";
  }

  // The callback writes to a local variable, so this relies on being called back before the strike
  // returns. Without a call, the result is empty.
  static std::vector<tables::ItemPack> strikeKabi(int hammer, int payment) {
    std::vector<tables::ItemPack> all;
    Items::hammerTheKabiThenGetShow(hammer, payment, [&](const auto& won) { all = won; });
    return all;
  }

  std::string toast;
};
