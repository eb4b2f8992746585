// The menu of a player who has won so many levels, the last of them just now, and is so rich: "won=12", "gold=9000000",
// "diamonds=0". Key E: a point of energy less; I: what a battle asks for, "battle=900001".
#include "drive/Scene.h"
#include "game/menu/FormBattleInfo.h"
#include "game/scenes/Scenes.h"
#include "rules/battle/Career.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Player.h"

namespace {

using profile::EnergyManager, profile::Player;

int won() { return drive::parameter("won", 7); }

void win(int levels) {
  auto career = base::make<battle::PlayerCareer>();
  for (int i = 0; i < levels; ++i) career->won(i / 15, i % 15, 1 + i % 3, 0);
}

drive::Scene scene("menu", [] {
  drive::onKey('E', [] { EnergyManager::getInstance().reduceEnergyPoints(); });
  drive::onKey('I', [] {
    int battle = drive::parameter("battle", 900001);
    menu::FormBattleInfo::showLevel(base::Scope::program(), battle / 10000, battle % 10000 - 1);
  });
  drive::beginGame([] {
    Player::open(Player::PLAYER_DIFFICULTY_MODE_MUSTACHE);
    Player::setGold(drive::parameter("gold", 12450));
    Player::setDiamond(drive::parameter("diamonds", 85));
    EnergyManager::getInstance().init();
    win(won());
    scenes::gotoHudMenuMain({.stage = won() ? (won() - 1) / 15 : -1});
  });
});

}  // namespace
