// A battle without the menu around it. Key N: the next level; P: the same again.
#include "base/Join.h"
#include "drive/Scene.h"
#include "engine/forms/Layers.h"
#include "engine/media/FontManager.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "engine/texts/Text.h"
#include "game/scenes/Scenes.h"
#include "game/shell/Wiring.h"
#include "platform/input/Keys.h"
#include "rules/profile/Player.h"
#include "rules/tables/ExcelFileDataManager.h"

namespace {

int number = 0;

void play() { scenes::enterGemSceneAction({.stage = number / 15, .level = number % 15}); }

drive::Scene scene("battle", [] {
  platform::Stage::current()->addChild(forms::Layers::build());
  shell::wire();
  platform::Keys::down().add({base::Scope::program(), [](const platform::KeyEvent& key) {
                                if (key.code != 'N' && key.code != 'P') return;
                                number += key.code == 'N';
                                play();
                              }});
  base::Join join(base::Scope::program(), "scene", [] {
    profile::Player::getInstance(profile::Player::PLAYER_DIFFICULTY_MODE_MONS_BABY);
    play();
  });
  auto ended = [&](const char* part) { return [end = join.part(part)] { end(true); }; };
  media::FontManager::initFont(ended("fonts"));
  media::FontManager::registCombosFont(ended("combo font"));
  resources::BasicUIResourceManager::initResource(ended("pictures"));
  texts::Text::loadLanguageXML(join.part("texts"));
  tables::ExcelFileDataManager::load(join);
  join.go();
});

}  // namespace
