// The menu of a player who has won so many levels: "won=12". Key E: a point of energy less.
#include "base/Join.h"
#include "drive/Scene.h"
#include "engine/media/FontManager.h"
#include "game/scenes/Scenes.h"
#include "platform/app/App.h"
#include "platform/input/Keys.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Progress.h"
#include "rules/tables/ExcelFileDataManager.h"

namespace {

using profile::EnergyManager, profile::Player, profile::Progress;

int parameter(const char* name) { return std::atoi(platform::App::launchParameter(name).c_str()); }

void win(int levels) {
  for (int i = 0; i < levels; ++i) {
    Progress::setStageLevel(i / 15, i % 15, 1 + i % 3, 1);
    int next = i + 1;
    if (next % 15 == 0) Progress::openStage(next / 15);
    Progress::openStageLevel(next / 15, next % 15);
  }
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
      win(parameter("won"));
      scenes::gotoHudMenuMain({});
    });
    media::FontManager::registCombosFont([end = join.part("combo font")] { end(true); });
    tables::ExcelFileDataManager::load(join);
    join.go();
  });
});

}  // namespace
