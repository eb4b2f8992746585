// Test scene "accounts": the title screen, for a player who has won some levels.
//
//   key L   shows the progress that is saved on the device
//   key O   logs the player in, and shows the account's progress
//   key D   shows the download of a language pack
//   key X   logs the player out, and closes the screen
#include "drive/Setup.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/forms/Layers.h"
#include "game/accounts/FormLogin.h"
#include "game/accounts/FormSelectLanguage.h"
#include "rules/profile/Progress.h"

namespace {

using accounts::FormLogin;
using profile::Player, profile::Progress;

struct Account : profile::PlayerDataOnline {
  std::string accountName() const override { return "bumble"; }
  std::string userID() const override { return "7"; }
  std::string nickName() const override { return "Dr.Bumble"; }
  profile::Network socialPlatform() const override { return profile::SNS_TWITTER; }
  base::Value record(int key) const override {
    using base::Value;
    if (key == Player::STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE) return Player::PLAYER_DIFFICULTY_MODE_MUSTACHE;
    if (key != Player::STORAGE_KEY_TYPE_LEVELINFOS + 100) return 12450;
    Value first = Value::list(), second = Value::list();
    for (int i = 0; i < 15; ++i) first.push(Value::list({3, 1}));
    for (int i = 0; i < 5; ++i) second.push(Value::list({i < 3, 1}));
    return Value::record({{"0", first}, {"1", second}});
  }
  void save(int, const base::Value&) override {}
  void saveBatch(const std::map<int, base::Value>&, std::function<void(bool)> answer) override { answer(true); }
  void uploadScores(int, int, int) override {}
};

void makeLocalProgress() {
  Player::setLocalCurDifficultyMode(Player::PLAYER_DIFFICULTY_MODE_BABY);
  Player::open();
  Player::setGold(800);
  for (int level = 0; level < 3; ++level) Progress::setStageLevel(0, level, 2, level < 2);
  Player::destroy();
}

drive::Setup scene("accounts", [] {
  config::ConfigDynamic::SUPPLY_DIFFICULTY_SELECTION_FUNCTION = true;
  config::ConfigDynamic::IS_LANGUAGE_BTN_OPEN = true;
  drive::onKey('L', [] { FormLogin::changeLocalOnlineTab(FormLogin::Page::Local); });
  drive::onKey('O', [] {
    Player::onlineUserData = base::make<Account>();
    FormLogin::changeLocalOnlineTab(FormLogin::Page::Online);
  });
  drive::onKey('D', [] {
    accounts::LanguageLoadingProgress::showProgress("kr");
    accounts::LanguageLoadingProgress::loadingProgress(3, 5);
  });
  drive::onKey('X', [] {
    Player::onlineUserData = nullptr;
    FormLogin::destroy();
  });
  drive::prepareScreens([] {
    makeLocalProgress();
    forms::Layers::add(forms::Layer::Base, FormLogin::getInstance(true, {}, FormLogin::Page::Local));
  });
});

}  // namespace
