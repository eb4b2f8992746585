#include "game/shell/Wiring.h"

#include "engine/core/FuncOrderManager.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/PhysicsSpecialManager.h"
#include "engine/core/TickManager.h"
#include "engine/forms/Form.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/FormConfirmShop.h"
#include "engine/forms/LoadingAction.h"
#include "engine/forms/RaiseTipsManager.h"
#include "engine/forms/SceneTransForm.h"
#include "engine/forms/SimpleTipsManager.h"
#include "engine/input/KeyboardManager.h"
#include "engine/loading/DataMainBase.h"
#include "engine/media/SoundManager.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "engine/resources/ScreenAtlas.h"
#include "engine/resources/TextureMaker.h"
#include "game/accounts/Services.h"
#include "game/shell/Game.h"
#include "game/shell/LanguageSwitch.h"
#include "game/shell/OpeningMovie2.h"
#include "platform/app/App.h"
#include "platform/display/TextField.h"
#include "rules/profile/Player.h"

namespace shell {

using platform::App;

void wire() {
  const base::Life& program = base::Scope::program();
  input::KeyboardManager::init();
  App::focusLost().add({program, &input::KeyboardManager::mouseLeave});
  App::frame().add({program, &core::OEFManager::frame});

  auto play = [](const std::string& name) { media::SoundManager::getInstance().playBGSCached(name); };
  input::DisplayUtil::setSound(play);
  forms::setFormSound(play);

  auto& title = accounts::services();
  title.switchLanguage = changeLanguage;
  title.exitGame = [] { App::exit(); };
  title.leaveGame = [] {
    if (Game* game = Game::instance()) game->exitGameView();
  };
  title.openingMovie = [] { OpeningMovie2::show(); };
  title.enterGame = [](int mode, const std::string& account, int page, std::function<void()> covered) {
    if (Game* game = Game::instance()) game->initPlayer(mode, account, page, std::move(covered));
  };

  profile::Player::initCommonSystemInfo();

  // While textures are read again after a lost graphics context the game stands still under a cover.
  static forms::InputHold hold;
  resources::onRestore(
      [] {
        hold = forms::InputHold::take();
        forms::LoadingAction::addLoadingEffect(0);
        core::TickManager::instance().pause(core::TickManager::Restore);
      },
      [] {
        core::TickManager::instance().resume(core::TickManager::Restore);
        forms::LoadingAction::removeLoadingEffect();
        hold.release();
      });
}

void unwire() {
  forms::FormConfirm::removeAllForm();
  forms::FormConfirmShop::removeForm();
  forms::SceneTransForm::clear();
  forms::LoadingAction::removeLoadingEffect();
  forms::RaiseTipsManager::clear();
  forms::SimpleTipsManager::clear();
  core::MasterEventManager::clearAll();
  core::TickTimerManager::clear();
  core::PhysicsSpecialManager::destroy();
  core::FuncOrderManager::recycle();
  media::SoundManager::destroy();
  resources::BasicUIResourceManager::clear();
  for (loading::Cache* cache : loading::Cache::all()) cache->recycle();
  for (resources::ScreenAtlas* atlas : resources::ScreenAtlas::all()) atlas->clear();
  platform::Font::unregisterAll();
}

}  // namespace shell
