// The menu of a player who has won so many levels, the last of them just now, and is so rich: "won=12", "gold=9000000",
// "diamonds=0". Key E: a point of energy less; I: what a battle asks for, "battle=900001".
#include "base/Join.h"
#include "drive/Scene.h"
#include "engine/media/FontManager.h"
#include "game/menu/FormBattleInfo.h"
#include "game/scenes/Scenes.h"
#include "platform/app/App.h"
#include "platform/input/Keys.h"
#include "rules/battle/Career.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Player.h"
#include "rules/tables/ExcelFileDataManager.h"

namespace {

using profile::EnergyManager, profile::Player;

int parameter(const char* name, int usual) {
  std::string value = platform::App::launchParameter(name);
  return value.empty() ? usual : std::atoi(value.c_str());
}
int won() { return parameter("won", 7); }

void win(int levels) {
  auto career = base::make<battle::PlayerCareer>();
  for (int i = 0; i < levels; ++i) career->won(i / 15, i % 15, 1 + i % 3, 0);
}

drive::Scene scene("menu", [] {
  platform::Keys::down().add({base::Scope::program(), [](const platform::KeyEvent& key) {
                                int battle = parameter("battle", 900001);
                                if (key.code == 'E') EnergyManager::getInstance().reduceEnergyPoints();
                                if (key.code == 'I')
                                  menu::FormBattleInfo::showLevel(
                                      base::Scope::program(), battle / 10000, battle % 10000 - 1);
                              }});
  drive::begin([] {
    base::Join join(base::Scope::program(), "tables", [] {
      Player::getInstance(Player::PLAYER_DIFFICULTY_MODE_BIG_MAN);
      Player::setGold(parameter("gold", 12450));
      Player::setDiamond(parameter("diamonds", 85));
      EnergyManager::getInstance().init();
      win(won());
      scenes::gotoHudMenuMain({.stage = won() ? (won() - 1) / 15 : -1});
    });
    media::FontManager::registCombosFont([end = join.part("combo font")] { end(true); });
    tables::ExcelFileDataManager::load(join);
    join.go();
  });
});

}  // namespace
