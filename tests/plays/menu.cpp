// The menu of a player who has won so many levels, the last of them just now: "won=12". Key E: a point of energy less.
#include "base/Join.h"
#include "drive/Scene.h"
#include "engine/media/FontManager.h"
#include "game/scenes/Scenes.h"
#include "platform/app/App.h"
#include "platform/input/Keys.h"
#include "rules/battle/Career.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Player.h"
#include "rules/tables/ExcelFileDataManager.h"

namespace {

using profile::EnergyManager, profile::Player;

int won() {
  std::string levels = platform::App::launchParameter("won");
  // Without the parameter the player has won 7 levels; a text that is no number counts as 0.
  return levels.empty() ? 7 : std::atoi(levels.c_str());
}

void win(int levels) {
  auto career = base::make<battle::PlayerCareer>();
  // A stage has 15 levels, both counted from 0: the 17th win, i = 16, is level 1 of stage 1.
  for (int i = 0; i < levels; ++i) career->won(i / 15, i % 15, 1 + i % 3, 0);
}

drive::Scene scene("menu", [] {
  platform::Keys::down().add({base::Scope::program(), [](const platform::KeyEvent& key) {
                                if (key.code == 'E') EnergyManager::getInstance().reduceEnergyPoints();
                              }});
  drive::begin([] {
    base::Join join(base::Scope::program(), "tables", [] {
      Player::getInstance(Player::PLAYER_DIFFICULTY_MODE_BIG_MAN);
      Player::setGold(12450), Player::setDiamond(85);
      EnergyManager::getInstance().init();
      win(won());
      // The stage of the last win: 15 wins give 14 / 15 = 0, and 16 give 1. No wins need a case of
      // their own, because (0 - 1) / 15 is 0 in C++, not -1.
      scenes::gotoHudMenuMain({.stage = won() ? (won() - 1) / 15 : -1});
    });
    media::FontManager::registCombosFont([end = join.part("combo font")] { end(true); });
    tables::ExcelFileDataManager::load(join);
    join.go();
  });
});

}  // namespace
