#include "game/shell/Game.h"

#include "base/Join.h"
#include "engine/config/Config.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GameEnds.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/TickManager.h"
#include "engine/core/Util.h"
#include "engine/forms/Layers.h"
#include "engine/forms/Toast.h"
#include "engine/input/KeyboardManager.h"
#include "engine/media/FontManager.h"
#include "engine/media/SoundManager.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "engine/texts/Text.h"
#include "game/common/AssetsManager.h"
#include "game/online/Login.h"
#include "game/rewards/FormSignIn.h"
#include "game/shell/Border.h"
#include "game/shell/OpeningMovie2.h"
#include "game/shell/Stats.h"
#include "game/social/InviteCodeManager.h"
#include "platform/app/App.h"
#include "platform/app/Device.h"
#include "platform/app/DisplayPlatform.h"
#include "rules/battle/Career.h"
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

const base::Life& Game::life() { return game ? game->scope_ : base::Scope::program(); }
bool Game::isReady() { return game && game->ready_; }

void Game::onCreate() {
  Container::onCreate();
  game = this;
  name = "Game";
  constexpr int kDebugKey = 'D';  // pressed together with Ctrl, Shift and Alt
  auto debug = [](const platform::KeyEvent& key) {
    if (key.ctrl && key.shift && key.alt) config::Config::IS_DEBUGGING = !config::Config::IS_DEBUGGING;
  };
  input::KeyboardManager::regFuncSoft(this, kDebugKey, {scope_, debug});
  auto layers = forms::Layers::build();
  addChild(layers);
  forms::setToastLayer(forms::Layers::of(forms::Layer::Tips));
  App::deactivated().add(base::handler(this, &Game::deactivate));
  App::activated().add(base::handler(this, &Game::activate));
  for (core::Event<double> event : {Player::EVENT_BG_SOUND_VOLUME, Player::EVENT_EFFECT_SOUND_VOLUME})
    core::GlobalEventManager::add(this, event, base::handler(this, &Game::applyVolumes));
  applyVolumes();
  if (App::active()) {
    platform::Device::keepAwake(true);
  } else {
    deactivate();
  }
  load();
}

void Game::applyVolumes() {
  SoundManager::getInstance().setBgmVolume(Player::bgMusicVolume());
  SoundManager::getInstance().setSoundEffectVolume(Player::effectMusicVolume());
}

// The title screen opens when every part has ended, even if some have failed. The log has their errors.
void Game::load() {
  base::Join join(scope_, "start", [this] { initView(); });
  auto ended = [&](const char* part) { return [end = join.part(part)] { end(true); }; };
  media::FontManager::initFont(ended("fonts"));
  media::FontManager::registerStageTopicFont(ended("headline font"));
  media::FontManager::registerCombosFont(ended("combo font"));
  resources::BasicUIResourceManager::initResource(ended("shared pictures"));
  texts::Text::loadLanguageXML(join.part("texts"));
  tables::ExcelFileDataManager::load(join);
  join.go();
  // These files may come from the network, so the title screen doesn't wait for them.
  tables::ExcelFileDataManager::loadExcelPromotionData();
  tables::ExcelFileDataManager::loadExcelSignInAwardsData();
}

void Game::initView() {
  platform::NativeStage::overlay()->addChildAt(base::make<Border>(), 0);
  if (!config::ConfigDynamic::FORBIDDEN_SHOW_STATS) platform::NativeStage::overlay()->addChild(base::make<Stats>());
  SoundManager::getInstance().initSoundEffects();
  shop::StoreManager::begin();
  auto page = scenes::Title::Page(config::ConfigDynamic::INIT_FORM_LOGIN_TYPE);
  // Players without an account see the game on this device. An empty account would look like lost progress.
  if (page == scenes::Title::Online && !online::Login::isAnyAccountKnown()) page = scenes::Title::Local;
  scenes::gotoFormLogin({.showDirectly = false, .page = page}, [this] { ready_ = true; });
}

// Shows the opening movie to a new player before the menu loads. The game counts as played only after the movie, so a
// player who quits during the movie sees it again.
static void playMovieForNewPlayer(const scenes::Done& next) {
  if (!Player::exists()) return next();  // the player was logged out while the curtain closed
  auto begin = [next] {
    if (Player::exists() && !Game::life().over()) Statistics::addGamePlayedCount();
    next();
  };
  if (Statistics::getGamePlayedCount() == 0 && config::ConfigDynamic::IS_OPENING_MOVIE_OPEN)
    OpeningMovie2::show(begin);
  else
    begin();
}

void Game::initPlayer(const scenes::Profile& request) {
  auto loadProfile = [request](const scenes::Done& next) {
    if (request.mode >= 0 && request.account.empty()) Player::setLocalCurDifficultyMode(request.mode);
    Player::open(request.mode, request.account);
    if (!request.account.empty()) online::Login::rememberAccount();
    battle::PlayerCareer::recallOpened();
    shop::StoreManager::deliverPaidOrders();
    social::InviteCodeManager::getInviteAndRegisterAwardInfos();
    next();
  };
  auto loadBattleArt = [] { common::AssetsManager::preloadBattleAssets(base::Scope::program(), [] {}); };
  scenes::gotoHudMenuMain(
      {.page = request.page, .music = false}, {.first = loadProfile,
                                               .covered = request.covered,
                                               .beforeLoading = playMovieForNewPlayer,
                                               .built = loadBattleArt});
}

void Game::deactivate() {
  DisplayPlatform::stop();
  TickManager::instance().pause(TickManager::Background);
  platform::Mixer::pause(true);
  platform::Device::keepAwake(false);
  DisplayPlatform::setRootVisible(false);
}

void Game::activate() {
  DisplayPlatform::start();
  TickManager::instance().resume(TickManager::Background);
  platform::Mixer::pause(false);
  platform::Device::keepAwake(true);
  if (Player::exists()) profile::EnergyManager::getInstance().init();  // hearts have grown back meanwhile
  DisplayPlatform::setRootVisible(true);
  constexpr double kConnectionMs = 1000;  // until the device is connected again
  core::Util::callFunctionDelay(scope_, kConnectionMs, rewards::FormSignIn::offer);
}

void Game::onDisposed() { core::endGame(); }

}  // namespace shell
