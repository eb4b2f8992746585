#include "game/shell/Wiring.h"

#include "engine/core/FuncOrderManager.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/PhysicsSpecialManager.h"
#include "engine/core/TickManager.h"
#include "engine/forms/Form.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/Input.h"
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
#include "game/common/AssetsManager.h"
#include "game/common/FlyItem.h"
#include "game/shell/Game.h"
#include "game/shell/LanguageSwitch.h"
#include "game/shell/OpeningMovie2.h"
#include "platform/app/App.h"
#include "platform/display/TextField.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Shown.h"

namespace shell {

using platform::App;

// The profile's rules tell what happens; here it is seen and heard.
static void showProfile() {
  profile::Shown& shown = profile::shown();
  shown.toast = [](const std::string& text) { forms::RaiseTipsManager::addRaiseTips(text); };
  shown.ask = [](const std::string& question, auto yes, auto no) {
    forms::FormConfirm::show(question, {.yes = yes, .no = no});
  };
  shown.waiting = [](const std::string& text) {
    return std::make_shared<forms::LoadingAction>(forms::LoadingAction::start(0, text));
  };
  shown.sound = [](const char* name) { media::SoundManager::getInstance().playBGSCached(name); };
  shown.flyItem = [](int icon, int count, bool waits) {
    if (!waits) return common::FlyItem::show(icon, count, {}, {}, 0.6, true);
    common::FlyItem::show(icon, count, {}, [hold = forms::InputHold::take()] { hold.release(); });
  };
  shown.flyCost = [](int icon, int count) {
    common::FlyAward::show(
        icon, count, icon == common::FlyItem::GoldSpent ? base::Point{90, 2} : base::Point{30, 5},
        {.prefixStr = "- ", .toStageCenter = true});
  };
}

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

  showProfile();
  profile::Player::initCommonSystemInfo();

  common::AssetsManager::knowledge().getStageLevelPatientIndex = profile::Progress::getStageLevelPatientIndex;

  // While textures are read again after a lost graphics context the game stands still under a cover.
  static forms::LoadingAction wait;
  resources::onRestore(
      [] {
        wait = forms::LoadingAction::start(0);
        core::TickManager::instance().pause(core::TickManager::Restore);
      },
      [] {
        core::TickManager::instance().resume(core::TickManager::Restore);
        wait.end();
      });
}

void unwire() {
  profile::Player::destroy();
  forms::SceneTransForm::clear();
  forms::RaiseTipsManager::clear();
  forms::SimpleTipsManager::clear();
  core::MasterEventManager::clearAll();
  core::TickTimerManager::clear();
  core::PhysicsSpecialManager::destroy();
  core::FuncOrderManager::recycle();
  media::SoundManager::destroy();
  resources::BasicUIResourceManager::clear();
  loading::Cache::disposeAll();
  for (resources::ScreenAtlas* atlas : resources::ScreenAtlas::all()) atlas->clear();
  platform::Font::unregisterAll();
}

}  // namespace shell
