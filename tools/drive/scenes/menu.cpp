// Test scene "menu": the menu, right after the player has won a level. Launch parameters: "won=12" (levels),
// "gold=9000000" and "diamonds=0".
//
//   key E   takes one of the player's hearts
//   key I   shows the window before a battle. The launch parameter "battle=10002" is the id of its level in levels.tsv
#include "drive/Setup.h"
#include "game/menu/FormBattleInfo.h"
#include "game/scenes/Scenes.h"
#include "rules/battle/Career.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Player.h"
#include "rules/profile/Progress.h"

namespace {

using profile::EnergyManager, profile::Player;

constexpr int kPerStage = profile::Progress::kLevelsPerStage;

int wonLevels() { return drive::parameter("won", 7); }

void winLevels(int levels) {
  auto career = base::make<battle::PlayerCareer>();
  for (int i = 0; i < levels; ++i) career->saveWin(i / kPerStage, i % kPerStage, 1 + i % 3, 0);
}

drive::Setup scene("menu", [] {
  drive::onKey('E', [] { EnergyManager::getInstance().reduceEnergyPoints(); });
  drive::onKey('I', [] {
    int battle = drive::parameter("battle", 900001);
    menu::FormBattleInfo::showLevel(base::Scope::program(), battle / 10000, battle % 10000 - 1);
  });
  drive::prepareGame([] {
    Player::open(Player::PLAYER_DIFFICULTY_MODE_MUSTACHE);
    Player::setGold(drive::parameter("gold", 12450));
    Player::setDiamond(drive::parameter("diamonds", 85));
    EnergyManager::getInstance().init();
    winLevels(wonLevels());
    scenes::gotoHudMenuMain({.stage = wonLevels() ? (wonLevels() - 1) / kPerStage : -1});
  });
});

}  // namespace
