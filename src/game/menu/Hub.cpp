/*
 * Shows either the list of stages or the levels of one stage, and replaces the one with the other.
 * `atStages_` records which is on view, so that `back` knows whether to return to the stages or to
 * leave.
 */
#include "game/menu/Hub.h"

#include "engine/forms/RaiseTipsManager.h"
#include "engine/media/SoundManager.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/menu/LevelPage.h"
#include "game/menu/StagePage.h"

namespace menu {

void comingSoon() { forms::RaiseTipsManager::addRaiseTips(texts::Text::TEXT_COMING_SOON); }

void Hub::onCreate() {
  View::onCreate();
  name = "HudMenuMain";
  resources::Drawing drawing(resources::HudMenuMainResourceManager, "HudMenuMain-hub");
  drawing.picture(*this, "HudMenuBack");
  // Added between the pictures, so that pages cover the background but lie under the upper and
  // lower edges.
  pages_ = media::VexelUtil::put(*this, base::make<platform::Container>());
  drawing.picture(*this, "HudMenuBackUp");
  drawing.picture(*this, "HudMenuBackDown");
  bind(drawing.picture(*this, "BtnReturn"), [this] { back(); });
  media::SoundManager::getInstance().playLogInBGM();
  // Stage 0 is a real stage; only a negative number asks for the list.
  wish_.stage >= 0 ? showLevels(wish_.stage) : showStages();
}

void Hub::showStages() {
  atStages_ = true;
  show(base::make<StagePage>([this](int stage) { showLevels(stage); }));
}

void Hub::showLevels(int stage) {
  atStages_ = false;
  show(base::make<LevelPage>(stage));
}

void Hub::show(const base::Ref<forms::View>& page) {
  // There is no page yet on the first call.
  if (page_) page_->dispose();
  page_ = page;
  pages_->addChild(page);
}

void Hub::back() {
  if (atStages_) return scenes::exitGameView();
  showStages();
}

}  // namespace menu
