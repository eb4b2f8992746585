// A battle without the menu around it, in the scene "lesson" with its guide. The launch parameter "level" counts all
// levels from 0. Keys: N the next level, P the same again, H hurts the heart flower, W wins.
#include "rules/battle/Battle.h"
#include "base/Join.h"
#include "drive/Scene.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/media/FontManager.h"
#include "game/scenes/Scenes.h"
#include "platform/app/App.h"
#include "platform/input/Keys.h"
#include "rules/profile/Player.h"
#include "rules/tables/ExcelFileDataManager.h"

namespace {

int number = 0;

void play() { scenes::enterGemSceneAction({.stage = number / 15, .level = number % 15}); }

void press(const platform::KeyEvent& key) {
  auto* battle = dynamic_cast<battle::Battle*>(arena::Arena::current());
  if (key.code == 'N') ++number;
  if (key.code == 'N' || key.code == 'P') play();
  if (key.code == 'H' && battle) battle->lane->baseOf(arena::Side::Right)->takeDamageDirectly(2000);
  if (key.code == 'W' && battle) battle->judge->playerWin();
}

void begin(bool taught) {
  config::ConfigDynamic::IS_NEWER_GUIDE_OPEN = taught;
  number = std::atoi(platform::App::launchParameter("level").c_str());
  platform::Keys::down().add({base::Scope::program(), press});
  drive::begin([] {
    base::Join join(base::Scope::program(), "tables", [] {
      profile::Player::getInstance(profile::Player::PLAYER_DIFFICULTY_MODE_MONS_BABY);
      play();
    });
    media::FontManager::registCombosFont([end = join.part("combo font")] { end(true); });
    tables::ExcelFileDataManager::load(join);
    join.go();
  });
}

drive::Scene plain("battle", [] { begin(false); }), taught("lesson", [] { begin(true); });

}  // namespace
