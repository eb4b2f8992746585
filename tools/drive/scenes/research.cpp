// Test scene "research": the research page, for a player with some gold.
//
//   key P      takes all gold from the player
//   key 1, 2   lets the page begin with a lesson about soldiers, or about magic, when it opens next
#include "drive/Setup.h"
#include "engine/config/ConfigDynamic.h"
#include "game/scenes/Scenes.h"
#include "rules/profile/Progress.h"
#include "rules/research/Lines.h"

namespace {

using profile::Player, profile::Progress;

drive::Setup scene("research", [] {
  config::ConfigDynamic::IS_FORM_CONFIRM_SHOP_OPEN = true;
  drive::onKey('P', [] { Player::setGold(0); });
  drive::onKey('1', [] { *research::nextLesson = research::Kind::Soldiers; });
  drive::onKey('2', [] { *research::nextLesson = research::Kind::Magic; });
  drive::prepareGame([] {
    Player::open(Player::PLAYER_DIFFICULTY_MODE_BABY);
    Player::setGold(2000);
    Player::setDiamond(100);
    Progress::setTechLevel(1, 3);
    Progress::setStageLevel(0, 0, 3, 1);
    Progress::openStageLevel(0, 1);
    scenes::gotoHudMenuMain({.page = scenes::Page::Techs, .stage = 0});
  });
});

}  // namespace
