#include "game/shell/Game.h"

#include "base/Join.h"
#include "engine/config/Config.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/TickManager.h"
#include "engine/core/Util.h"
#include "engine/forms/GameEnds.h"
#include "engine/forms/Layers.h"
#include "engine/forms/RaiseTipsManager.h"
#include "engine/forms/SceneTransForm.h"
#include "engine/input/KeyboardManager.h"
#include "engine/media/FontManager.h"
#include "engine/media/SoundManager.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "engine/texts/Text.h"
#include "game/accounts/FormLogin.h"
#include "game/shell/OpeningMovie2.h"
#include "game/shell/Wiring.h"
#include "platform/app/App.h"
#include "platform/app/Device.h"
#include "platform/display/TextField.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Statistics.h"
#include "rules/shop/StoreManager.h"
#include "rules/tables/ExcelFileDataManager.h"

namespace shell {
namespace {

using core::TickManager;
using media::SoundManager;
using platform::App, platform::DisplayPlatform;
using profile::Player, profile::Statistics;

base::Weak<Game> game;

}  // namespace

Game* Game::instance() { return game.get(); }
const base::Life& Game::life() { return game ? game->scope_ : base::Scope::program(); }
bool Game::isInited() { return game && game->inited_; }

Game::Scenes& Game::scenes() {
  static Scenes all;
  return all;
}

void Game::onCreate() {
  Container::onCreate();
  game = this;
  name = "Game";
  platform::Device::keepAwake(true);
  constexpr int kDebugKey = 'D';  // with Ctrl, Shift and Alt
  input::KeyboardManager::regFuncSoft(this, kDebugKey, {scope_, [](const platform::KeyEvent& key) {
                                                          if (key.ctrl && key.shift && key.alt)
                                                            config::Config::IS_DEBUGGING =
                                                                !config::Config::IS_DEBUGGING;
                                                        }});
  auto layers = forms::Layers::build();
  addChild(layers);
  forms::RaiseTipsManager::setLayer(forms::Layers::of(forms::Layer::Tips));
  App::deactivated().add(base::handler(this, &Game::deactivate));
  App::activated().add(base::handler(this, &Game::activate));
  for (core::Event event : {Player::EVENT_BG_SOUND_VOLUME, Player::EVENT_EFFECT_SOUND_VOLUME})
    core::GlobalEventManager::add(this, event, base::handler(this, &Game::applyVolumes));
  applyVolumes();
  load();
}

void Game::applyVolumes() {
  SoundManager::getInstance().setBgmVolume(Player::bgMusicVolume());
  SoundManager::getInstance().setSoundEffectVolume(Player::effectMusicVolume());
}

// Each part reports its end, well or not; what failed stands in the log, and the title screen opens.
void Game::load() {
  base::Join join(scope_, "start", [this] { initView(); });
  auto ended = [&](const char* part) { return [end = join.part(part)] { end(true); }; };
  media::FontManager::initFont(ended("fonts"));
  media::FontManager::registStageTopicFont(ended("headline font"));
  media::FontManager::registCombosFont(ended("combo font"));
  resources::BasicUIResourceManager::initResource(ended("shared pictures"));
  texts::Text::loadLanguageXML(ended("texts"));
  tables::ExcelFileDataManager::load(join);
  join.go();
  // These may come from the net; nobody waits for them.
  tables::ExcelFileDataManager::loadExcelPromotionData();
  tables::ExcelFileDataManager::loadExcelSignInAwardsData();
}

void Game::initView() {
  SoundManager::getInstance().initSoundEffects();
  gotoFormLogin(
      false, [this] { inited_ = true; }, config::ConfigDynamic::INIT_FORM_LOGIN_TYPE);
}

void Game::gotoFormLogin(bool showDirectly, std::function<void()> built, int page) {
  forms::Layers::add(forms::Layer::Base, accounts::FormLogin::getInstance(showDirectly, std::move(built), page));
}

void Game::initPlayer(int difficultyMode, const std::string& accountName, int page, std::function<void()> covered) {
  if (!scenes().menu) {
    forms::RaiseTipsManager::addRaiseTips(texts::Text::TEXT_COMING_SOON);
    return;
  }
  if (forms::SceneTransForm::isUp()) return;
  CACHE_LOGIN_TYPE = accounts::FormLogin::loginType();
  if (difficultyMode >= 0 && accountName.empty()) Player::setLocalCurDifficultyMode(difficultyMode);
  Player::getInstance(difficultyMode, accountName);
  shop::StoreManager::settle();
  auto enter = [=, this, life = base::Life(scope_)] {
    if (life.over()) return;  // the program was closed during the movie
    Statistics::addGamePlayedCount();
    gotoHudMenuMain(page, covered);
  };
  if (config::ConfigDynamic::IS_OPENING_MOVIE_OPEN && Statistics::getGamePlayedCount() == 0)
    OpeningMovie2::show(enter);
  else
    enter();
}

void Game::gotoHudMenuMain(int page, std::function<void()> covered) {
  auto built = [this] {
    core::Util::callFunctionDelay(scope_, 400, [] {
      forms::SceneTransForm::hide([] {
        if (!core::FuncOrderManager::isRunning()) core::FuncOrderManager::run();
      });
    });
  };
  forms::SceneTransForm::show(
      {.covered =
           [=] {
             if (covered) covered();
             accounts::FormLogin::destroy();
             platform::Device::releaseMemory();
             scenes().menu(page, built);
           },
       .delay = 500});
}

void Game::exitGameView() {
  forms::SceneTransForm::show({.covered = [this] {
    Player::destroy();
    forms::Layers::empty(forms::Layer::Base);
    platform::Device::releaseMemory();
    gotoFormLogin(
        true, [] { forms::SceneTransForm::hide(); }, CACHE_LOGIN_TYPE);
  }});
}

void Game::deactivate() {
  DisplayPlatform::stop();
  TickManager::instance().pause(TickManager::Background);
  SoundManager::getInstance().pauseBGM();
  DisplayPlatform::setRootVisible(false);
}

void Game::activate() {
  DisplayPlatform::start();
  TickManager::instance().resume(TickManager::Background);
  if (!OpeningMovie2::isShown()) SoundManager::getInstance().resumeBGM();  // it has a sound of its own
  if (Player::exists()) profile::EnergyManager::getInstance().init();      // the time away counts
  DisplayPlatform::setRootVisible(true);
}

void Game::ended() {
  forms::gameEnds().send();
  accounts::FormLogin::destroy();
  unwire();
}

}  // namespace shell
