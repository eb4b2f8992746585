/*
 * Turns requests for the title screen, the menu or a battle into a `Switch` and passes it to
 * `run`. Each request for the menu or a battle is first checked against the scene that is shown or
 * on its way, and dropped if it conflicts or has no factory. `makeSwitch` then ties the request to
 * its factory, and the caller adds delays, the curtain's picture and extra callbacks. The opening
 * title screen is the exception, since it is added directly, without a switch.
 */
#include "game/scenes/Scenes.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/forms/Layers.h"
#include "engine/forms/LoadingAction.h"
#include "engine/forms/Toast.h"
#include "engine/media/SoundManager.h"
#include "engine/texts/Text.h"
#include "game/scenes/Services.h"
#include "game/scenes/Switch.h"
#include "rules/hazards/GemSceneAIManager.h"
#include "rules/online/Client.h"
#include "rules/profile/Player.h"
#include "rules/profile/Ui.h"
#include "rules/shop/ShopItemGuideManager.h"

namespace scenes {
namespace {

// The last battle that was accepted. `replayBattle` uses just its stage and level.
Battle lastBattle;

// Whether the scene has a factory. If not, the player sees a message.
template <class Request>
bool exists(const SceneFactory<Request>& factory) {
  // Because of this message, callers test `exists` last, after the conditions that drop a request
  // silently.
  if (!factory.make) forms::toast(texts::Text::TEXT_COMING_SOON);
  return bool(factory.make);
}

// The lambdas hold copies of the factory and the request, because the switch may wait in the queue
// long after the caller has returned. Without a `load` in the factory, `next.load` stays empty and
// the switch goes straight on to building.
template <class Request>
Switch makeSwitch(
    Switch::Destination destination, const SceneFactory<Request>& factory, const Request& request,
    SwitchCallbacks callbacks) {
  Switch next{.destination = destination, .callbacks = std::move(callbacks), .opensCurtain = factory.opensCurtain};
  if (factory.load)
    next.load = [=](const base::Life& life, Done done) { factory.load(request, life, std::move(done)); };
  next.make = [=](Done built) { return factory.make(request, std::move(built)); };
  return next;
}

// Whether the game is returning to the title screen. The old scene can't request another one then.
bool isGoingToTitle() { return destination() == Switch::ToTitle && isSwitching(); }

// Either function may be empty. The result can always be called, even if both are.
Done runBoth(Done first, Done second) {
  return [=] {
    if (first) first();
    if (second) second();
  };
}

}  // namespace

base::Signal<>& playerLeft() {
  // A static local variable is created on first use, so modules can connect to the signal in any
  // order at startup.
  static base::Signal<> signal;
  return signal;
}

void gotoFormLogin(const Title& request, Done built) {
  // `runBoth` wraps `built` because calling an empty `std::function` throws an exception, and
  // `built` is empty by default.
  if (exists(services().title)) addScene(services().title.make(request, runBoth(std::move(built), {})));
}

void gotoHudMenuMain(const Menu& request, SwitchCallbacks callbacks) {
  // `destination` reports the latest request, even if it is still queued, so a second request for
  // the menu is dropped too.
  if (destination() == Switch::ToMenu || isGoingToTitle() || !exists(services().menu)) return;
  if (request.music)
    callbacks.built = runBoth([] { media::SoundManager::getInstance().playLogInBGM(); }, std::move(callbacks.built));
  Switch next = makeSwitch(Switch::ToMenu, services().menu, request, std::move(callbacks));
  next.delay = 500;
  run(std::move(next));
}

void returnBackToMenuForm(Page page, int stage) { gotoHudMenuMain({.page = page, .stage = stage}); }

void returnFromBattle(int stage) {
  using AI = hazards::GemSceneAIManager;
  // A normal stage leads back to its own levels. Stages of the infinite challenge lead to one of
  // the two challenge pages, with -1 because no list of levels belongs to them.
  if (!AI::judgeStageBattleInfiniteChallengeByStageIndex(stage)) return gotoHudMenuMain({.stage = stage});
  returnBackToMenuForm(AI::judgeStageChallengeModeByStageIndex(stage) ? Page::OldChallenges : Page::Challenges, -1);
}

void enterGemSceneAction(const Battle& request, SwitchCallbacks callbacks) {
  // Only a battle that is still being opened blocks the request. One that is already running can
  // be replaced by another, which `replayBattle` relies on.
  bool isStarting = destination() == Switch::ToBattle && isSwitching();
  if (isStarting || isGoingToTitle() || !exists(services().battle(request.mode))) return;
  // Stored after the checks, so that a dropped request doesn't change what `replayBattle` starts.
  lastBattle = request;
  shop::ShopItemGuideManager::GUIDE_ITEM_ID = -1;
  if (request.mode != arena::Mode::Campaign)
    callbacks.built = runBoth(
        [mode = request.mode] { profile::logUsage(profile::Usage::OtherBattle, mode); }, std::move(callbacks.built));
  Switch next = makeSwitch(Switch::ToBattle, services().battle(request.mode), request, std::move(callbacks));
  next.picture = request.picture;
  next.openDelay = 1500;
  run(std::move(next));
}

void replayBattle() {
  // The mode, picture and items return to their defaults, so items bought for a challenge aren't
  // carried over.
  if (destination() == Switch::ToBattle) enterGemSceneAction({.stage = lastBattle.stage, .level = lastBattle.level});
}

Switch toTitle(SwitchCallbacks callbacks) {
  Switch next{.destination = Switch::ToTitle, .callbacks = std::move(callbacks), .openDelay = 0};
  // The page is read when the title screen is created, not when it is requested, so changes made
  // during the switch still count.
  next.make = [](Done built) { return services().title.make({.page = CACHE_LOGIN_TYPE}, std::move(built)); };
  return next;
}

void exitGameView(SwitchCallbacks callbacks) {
  Switch next = toTitle(std::move(callbacks));
  // Runs behind the curtain once the old scene is disposed, so that scene doesn't lose its player
  // while it exists. The switch itself empties two other layers. Receivers of `playerLeft` run
  // when the player is already destroyed.
  next.clear = [] {
    for (forms::Layer layer : {forms::Layer::Confirm, forms::Layer::Tips}) forms::Layers::empty(layer);
    profile::Player::destroy();
    playerLeft().send();
  };
  run(std::move(next));
}

bool isInHudMenu() { return destination() == Switch::ToMenu && !isSwitching(); }

void checkOnlineIfNeed(Done next) {
  if (!config::ConfigDynamic::CHECK_CLIENT_ONLINE || !profile::Player::onlineUserData) return next();
  constexpr int kWheelDelayMs = 1000;  // ms until the turning wheel appears
  auto& service = online::Client::getInstance();
  service.checkOnline([next = std::move(next), wait = forms::LoadingAction::start(kWheelDelayMs)](int code) {
    wait.end();
    // Zero and negative codes count as a failed check.
    if (code > 0) {
      next();
    } else {
      forms::toast(texts::Text::TEXT_NEED_NETWORK_TIPS);
    }
  });
}

}  // namespace scenes
