/*
 * Fills in the functions through which the rules and the scenes reach forms, sounds, effects and
 * accounts that they can't include. `wire` runs the static functions below one after another; what
 * they store is mainly callbacks, so forms and scenes are built later, when such a function is
 * called. The steps share two objects: `profile::ui()` for the rules, and `scenes::services()` for
 * scenes, pages and popups. Some steps also start listeners at once, so a second call of `wire`
 * would add them again.
 */
#include "game/shell/Wiring.h"

#include "base/Join.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/core/GameEnds.h"
#include "engine/core/TickManager.h"
#include "engine/forms/LoadingAction.h"
#include "engine/forms/SceneTransForm.h"
#include "engine/forms/Sound.h"
#include "engine/forms/Toast.h"
#include "engine/input/KeyboardManager.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/resources/TextureMaker.h"
#include "game/accounts/FormLogin.h"
#include "game/accounts/FormOnlineLogin.h"
#include "game/accounts/FormSelectLanguage.h"
#include "game/accounts/FormSetting.h"
#include "game/battle/GemScene.h"
#include "game/challenge/ChallengeBehavior.h"
#include "game/challenge/ChallengeForms.h"
#include "game/challenge/FormVSNew.h"
#include "game/common/AssetsManager.h"
#include "game/common/FormConfirmShop.h"
#include "game/common/RateBox.h"
#include "game/common/URIHandler.h"
#include "game/effects/AwardShow.h"
#include "game/effects/FlyItem.h"
#include "game/mail/PlacardAndPushListener.h"
#include "game/menu/FormChoiceDifficulty.h"
#include "game/menu/FormVS.h"
#include "game/menu/HudMenuMain.h"
#include "game/online/Login.h"
#include "game/research/FormTech.h"
#include "game/rewards/FormAchievement.h"
#include "game/rewards/FormAchievementNotice.h"
#include "game/rewards/FormFunBookNew.h"
#include "game/rewards/FormHelp.h"
#include "game/rewards/FormSignIn.h"
#include "game/scenes/Services.h"
#include "game/shell/Game.h"
#include "game/shell/GameStartLogo.h"
#include "game/shell/LanguageSwitch.h"
#include "game/shell/OpeningMovie2.h"
#include "game/shop/FormRecharge.h"
#include "game/shop/FormShop.h"
#include "game/shop/ShopBox.h"
#include "game/social/SnsManager.h"
#include "game/versus/FormPVP.h"
#include "game/versus/PVPRoomConnectionManager.h"
#include "game/versus/VersusBehavior.h"
#include "platform/app/App.h"
#include "platform/display/Renderer.h"
#include "rules/online/Client.h"
#include "rules/profile/Player.h"
#include "rules/profile/Ui.h"
#include "rules/rewards/AchievementManager.h"
#include "rules/tables/ShopDataManager.h"

namespace shell {

using platform::App;

// Sets the functions by which the rules show messages, questions and effects, play sounds and log usage.
static void connectProfile() {
  profile::Ui& ui = profile::ui();
  ui.toast = forms::toast;
  ui.waiting = [](const std::string& text) {
    return std::make_shared<forms::LoadingAction>(forms::LoadingAction::start(0, text));
  };
  ui.sound = [](const char* name) { forms::playSound(name); };
  // Shows nothing: it stores the former rank in the manager that `services.isSelfPVPLevelUp`, set
  // in `wire`, asks later.
  ui.versusRankRose = [](int before) {
    versus::PVPRoomConnectionManager::getInstance().curPVPLevelBeforeLevelUp = before;
  };
  ui.usage = [](profile::Usage type, int subType, int number, const std::string& text) {
    online::Client::getInstance().saveLog(int(type), subType, number, text);
  };
  ui.flyCost = effects::flyCost;
}

static void showDelivery(const tables::ShopData& goods) {
  using effects::FlyItem, tables::ShopData;
  // Packs of gold and diamonds have icons of their own, whatever their `itemID`; for other goods
  // the icon follows from the item. A pack of gold with `count` 500, for example, flies as
  // `FlyItem::Gold` with the number 500.
  int icon = goods.goodsType == ShopData::GoldPack      ? FlyItem::Gold
             : goods.goodsType == ShopData::DiamondPack ? FlyItem::Diamonds
                                                        : FlyItem::getItemType(goods.itemID);
  FlyItem::show(icon, goods.count, true);
}

// Sets the functions by which the rules sell and deliver goods. Only one question about a purchase can be open; a
// second one is answered with "no" immediately.
static void connectShop() {
  // Stored as a plain function, `offer` has no default argument, so the rules must pass a
  // `closed`, which may be empty.
  profile::ui().sellDiamonds = shop::FormRecharge::offer;
  profile::ui().delivered = showDelivery;
  using common::FormConfirmShop, shop::ShopBox;
  profile::ui().askToBuy = [](int goodsID, const std::string& question, auto yes, auto no) {
    if (FormConfirmShop::getExistInstance()) return no();
    // The box is handed over as a function that makes it. It copies `goodsID`, because it may run
    // after this call has returned.
    auto box = [goodsID] {
      return base::make<ShopBox>(
          goodsID, resources::Drawing(resources::FormConfirmShopResourceManager, "FormConfirmShop"));
    };
    FormConfirmShop::show(question, yes, no, {.box = box});
  };
  profile::ui().endQuestion = FormConfirmShop::removeForm;
}

// Keeps the object returned by `listen`. As a static it would outlast the game, so
// `connectRewards` has it released when the game ends.
static base::Ref<base::Object> medals;

static void connectRewards() {
  profile::ui().award = effects::AwardShow::show;
  profile::ui().medal = [](const auto& medal, auto closed) {
    rewards::FormAchievementNotice::show(medal, std::move(closed));
  };
  medals = rewards::AchievementManager::listen();
  core::atGameEnd([] { medals = nullptr; });
}

// Loads three groups of assets and reports through `done` once they have ended. Resources that the
// menu doesn't need are disposed of first, so that they needn't share the memory with the new
// ones.
static void loadMenu(const scenes::Menu&, const base::Life& life, scenes::Done done) {
  namespace Assets = common::AssetsManager;
  Assets::disposeUnnecessaryResWhenEnterHud();
  base::Join join(life, "menu", std::move(done));
  // Turns one group into a part of the join. The group's callback carries no result, so its end is
  // reported as `true`. `load` may capture by reference because it is used only inside this
  // function, while the callback, which can run later, owns its `ended`.
  auto load = [&](const char* name, auto group) { group(life, [ended = join.part(name)] { ended(true); }); };
  load("menu art", Assets::preloadGameEssentialAssets);
  load("battle information", Assets::preloadFormBattleInfo);
  load("rise in versus play", Assets::preloadHudSpecialRes);
  join.go();
}

// A single group needs no join, so `done` goes straight to the loader.
static void loadBattle(const scenes::Battle& request, const base::Life& life, scenes::Done done) {
  common::AssetsManager::disposeUnnecessaryResWhenEnterBattle();
  common::AssetsManager::preloadStageBattleAssets(life, request.stage, request.level, std::move(done));
}

static void registerScenes() {
  auto& scenes = scenes::services();
  scenes.title.make = [](const scenes::Title& request, scenes::Done built) {
    return accounts::FormLogin::getInstance(request.showDirectly, std::move(built), request.page);
  };
  scenes.menu.load = loadMenu;
  // The menu counts as built once its constructor and the calls after it have run, so `built` is
  // called here, before the view is returned. The title and the battles take `built` with them
  // instead and can report later.
  scenes.menu.make = [](const scenes::Menu& request, const scenes::Done& built) {
    auto hub = base::make<menu::HudMenuMain>(request);
    mail::PlacardAndPushListener::getClientPushInfos();
    // The calendar would hold up a player who goes straight to versus play.
    if (request.page != scenes::Page::Versus) rewards::FormSignIn::offer();
    built();
    return hub;
  };
  scenes.battle(arena::Mode::Campaign).make = [](const scenes::Battle& request, scenes::Done built) {
    return base::make<battle::GemScene>(request, std::move(built));
  };
  scenes.battle(arena::Mode::Online).make = [](const scenes::Battle& request, scenes::Done built) {
    return base::make<battle::GemScene>(request, std::move(built), versus::versusBehavior());
  };
  scenes.battle(arena::Mode::Online).opensCurtain = false;
  scenes.battle(arena::Mode::Challenge).make = [](const scenes::Battle& request, scenes::Done built) {
    return base::make<battle::GemScene>(request, std::move(built), challenge::challengeBehavior());
  };
  scenes.battle(arena::Mode::Robot).make = [](const scenes::Battle& request, scenes::Done built) {
    return base::make<battle::GemScene>(request, std::move(built), versus::robotBehavior());
  };
  // Runs last because it reaches just the modes that `battles` holds at this moment.
  for (auto& [mode, battle] : scenes.battles) battle.load = loadBattle;
}

static void connectPlatform() {
  const base::Life& program = base::Scope::program();
  input::KeyboardManager::init();
  App::frame().add({program, &core::OEFManager::frame});
  // The game counts as hidden while a scene change, a loading sign, the start logo or the opening
  // movie is up. Another cover over the whole screen would need a term here.
  platform::Renderer::isGameVisible = [] {
    return !forms::SceneTransForm::isUp() && !forms::LoadingAction::isUp() && !GameStartLogo::isShown() &&
           !OpeningMovie2::isShown();
  };
  common::URIHandler::listen();

  input::DisplayUtil::setSoundPlayer([](const std::string& name) { forms::playSound(name); });
}

// Registers the factories of the menu's pages.
static void registerPages() {
  // A factory gets one number, whose meaning depends on the page. For the shop and the techs a
  // negative one stands for the default: -1 opens the shop at `kDiamondGoods` and the techs at
  // kind 0. Versus gets its status unchanged, and the other pages ignore the number.
  auto& services = scenes::services();
  services.pages[scenes::Page::Shop] = [](int goods) {
    return base::make<shop::FormShop>(goods < 0 ? shop::FormShop::kDiamondGoods : goods);
  };
  services.pages[scenes::Page::Achievements] = [](int) { return base::make<rewards::FormAchievement>(); };
  services.pages[scenes::Page::Bestiary] = [](int) { return base::make<rewards::FormFunBookNew>(); };
  services.pages[scenes::Page::Techs] = [](int tab) {
    return base::make<research::FormTech>(research::Kind(std::max(tab, 0)));
  };
  services.pages[scenes::Page::Challenges] = [](int) { return base::make<challenge::FormVSNew>(); };
  services.pages[scenes::Page::OldChallenges] = [](int) { return base::make<menu::FormVS>(); };
  services.pages[scenes::Page::Versus] = [](int status) { return base::make<versus::FormPVP>(status); };
  // If there is no menu, the request is dropped.
  services.openPage = [](scenes::Page page, int detail) {
    if (auto* menu = menu::HudMenuMain::getExistInstance()) menu->open(page, detail);
  };
}

// Sets the functions that open forms over the title screen, the menu or a battle.
static void registerForms() {
  auto& services = scenes::services();
  services.openingMovie = [] { OpeningMovie2::show(); };
  services.settings = [] { accounts::FormSetting::show(accounts::FormSetting::Menu); };
  // The arguments change places here. If the choice isn't made in order to play, the form gets no
  // callback and `chosen` is dropped.
  services.chooseDifficulty = [](bool toPlay, bool online, auto chosen) {
    menu::FormChoiceDifficulty::show(online, toPlay ? chosen : nullptr);
  };
  services.challengeOpened = [](auto closed) {
    challenge::FormVsOpen::announce(challenge::Ranking::kChallenges, std::move(closed));
  };
  using Bar = accounts::LanguageLoadingProgress;
  // By position: show the bar, remove it, set its progress.
  services.downloadBar = {[] { Bar::showProgress("", Bar::Other); }, &Bar::removeProgress, &Bar::loadingProgress};
  services.lessonHelp = [](int page) {
    // A negative page closes the help, so -1 closes it and 0 opens page 0.
    if (page < 0) {
      rewards::FormHelp::closeGuideFormHelp();
    } else {
      rewards::FormHelp::openGuideFormHelp(page);
    }
  };
}

static void registerAccounts() {
  auto& services = scenes::services();
  services.openLogin = [](int page) { accounts::FormOnlineLogin::show(page); };
  services.showInviteCode = accounts::FormOnlineLogin::showInviteCode;
  online::Login::begin();
  social::SnsManager::begin();
  services.login = [](social::Network network) { social::SnsManager::of(network).loginAtStart(); };
  services.leaveNetworks = social::SnsManager::logoutAll;
}

// When a player's profile is closed, drops the popups that are still queued for that player.
static void dropPopupsAfterPlayer() {
  scenes::playerLeft().add({base::Scope::program(), core::FuncOrderManager::recycle});
  core::atGameEnd([] { scenes::playerLeft().clear(); });
}

// After a lost graphics context, pauses the game and blocks input until all textures are loaded again.
static void pauseWhileRestoring() {
  // Static, since both callbacks use it after this function has returned: the first stores the
  // loading sign here, and the second ends that same one.
  static forms::LoadingAction wait;
  resources::setRestoreCallbacks(
      [] {
        wait = forms::LoadingAction::start(0);
        core::TickManager::instance().pause(core::TickManager::Restore);
      },
      [] {
        // The reason has to match the one given to `pause`.
        core::TickManager::instance().resume(core::TickManager::Restore);
        wait.end();
      });
}

void wire() {
  connectPlatform();
  registerScenes();
  registerPages();
  registerForms();
  registerAccounts();
  auto& services = scenes::services();
  services.enterGame = &Game::initPlayer;
  services.switchLanguage = changeLanguage;

  common::RateBox::init();
  mail::PlacardAndPushListener::addPushEventListener();
  connectProfile();
  connectShop();
  connectRewards();
  dropPopupsAfterPlayer();
  // The functions in `profile::ui()` are set by now, so rules that run from here on can show
  // messages and sell goods.
  profile::Player::initCommonSystemInfo();

  services.isSelfPVPLevelUp = [] { return versus::PVPRoomConnectionManager::getInstance().isSelfPVPLevelUp(); };
  pauseWhileRestoring();
}

}  // namespace shell
