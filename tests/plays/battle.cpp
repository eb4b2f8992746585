// A battle without the menu around it. Key N: the next level; P: the same again.
#include "base/Join.h"
#include "drive/Scene.h"
#include "engine/forms/Layers.h"
#include "engine/media/FontManager.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "engine/texts/Text.h"
#include "game/battle/Entry.h"
#include "game/shell/Wiring.h"
#include "platform/input/Keys.h"
#include "rules/profile/Player.h"
#include "rules/tables/ExcelFileDataManager.h"

namespace {

int number = 0;

void play() {
  battleview::buildBattle(
      base::Scope::program(), number / 15, number % 15, arena::Mode::Campaign,
      [](battleui::Exit) {
        forms::Layers::empty(forms::Layer::Base);
        play();
      },
      [](const base::Ref<battleview::GemScene>& scene) {
        if (!scene) return;
        forms::Layers::add(forms::Layer::Base, scene);
        scene->syncGuideOrStageStart();
      });
}

drive::Scene scene("battle", [] {
  platform::Stage::current()->addChild(forms::Layers::build());
  shell::wire();
  platform::Keys::down().add({base::Scope::program(), [](const platform::KeyEvent& key) {
                                if (key.code != 'N' && key.code != 'P') return;
                                number += key.code == 'N';
                                forms::Layers::empty(forms::Layer::Base);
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
  texts::Text::loadLanguageXML(ended("texts"));
  tables::ExcelFileDataManager::load(join);
  join.go();
});

}  // namespace
