/*
 * Shows the saved game of the local slot or of the online account, and leads from there to logging
 * in, logging out and playing. `showPage` builds the whole page anew from the current data of
 * `Player`, so the handlers of events and taps don't have to update single parts. A tap that
 * should start a game first settles the login, then the difficulty in `checkDifficultyBeforePlay`,
 * and ends in `startToPlay`, which calls `play_`.
 */
#include "game/accounts/LoginSaveBox.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/config/ConfigDynamic.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/Input.h"
#include "engine/forms/SimpleTipsManager.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/accounts/FormOnlineLogin.h"
#include "game/online/DeviceAccount.h"
#include "game/online/Login.h"
#include "game/scenes/Services.h"
#include "game/social/Networks.h"
#include "game/social/OtherPlayers.h"
#include "rules/profile/Progress.h"

namespace accounts {

using config::ConfigDynamic;
using input::Press;
using platform::Container;
using profile::Player, profile::Progress;
using scenes::services;
using texts::Text;

// Any other mode counts as not chosen yet, such as the -1 that `showPage` passes to
// `buildDifficulty` when no account is logged in.
static bool isDifficultyChosen(int mode) {
  return mode == Player::PLAYER_DIFFICULTY_MODE_BABY || mode == Player::PLAYER_DIFFICULTY_MODE_MUSTACHE;
}

// The name of the last account, which is shown while no player is logged in.
static std::string lastAccountName() {
  std::string account = Player::localLastOnlineUserInfo();
  if (account.empty()) return ConfigDynamic::EMPTY_ACCOUNT_NAME;
  return social::shownName(Player::localLastNickname(), account);
}

// Chooses the question by what the player needs to know before leaving. The device's own account
// is tested first, so its text is shown even if a password is stored. The logout itself is left to
// `yes`.
void askBeforeLogout(std::function<void()> yes) {
  bool hasNoPassword = Player::onlineUserData && Player::onlineUserData->accountName() == online::DeviceAccount::name();
  bool forgetsPassword = !online::Login::storedPassword().empty();
  forms::FormConfirm::show(
      hasNoPassword     ? Text::TEXT_LOGOUT_WAY_BACK
      : forgetsPassword ? Text::TEXT_LOGOUT_PASSWORD
                        : Text::TEXT_ARE_YOU_SURE_TO_LOGOUT,
      {.yes = std::move(yes)});
}

// Draws nothing yet. The first page is built in `onCreate`, after the handlers are registered.
LoginSaveBox::LoginSaveBox(PlayCallback play, std::function<void()> versus, Page page)
    : play_(std::move(play)),
      versus_(std::move(versus)),
      shownPage_(page),
      drawing_(resources::FormLoginResourceManager, "FormLogin") {}

void LoginSaveBox::onCreate() {
  Container::onCreate();
  name = "save box";
  auto on = [&](core::Event<> event, auto method) {
    core::GlobalEventManager::add(this, event, base::handler(this, method));
  };
  on(kLocalDataReset, &LoginSaveBox::handleLocalReset);
  on(Player::EVENT_PLAYER_DIFFICULTY_SELECTED, &LoginSaveBox::rebuild);
  on(profile::kConnected, &LoginSaveBox::handleConnected);
  on(profile::kDisconnected, &LoginSaveBox::rebuild);
  rebuild();
}

// --- pages ---

// Shows the local slot, which is empty now. A player who is logged in stays on the current page, since they could
// mistake the empty slot for the account's game.
void LoginSaveBox::handleLocalReset() { showPage(Player::onlineUserData ? shownPage_ : Page::Local); }

void LoginSaveBox::handleConnected() {
  forms::FormConfirm::remove(forms::FormConfirm::Type::GuestGame);  // the player's own game can be opened now
  // Only the local page is left. `Online` and `OnlineAlone` stay as they are and are just built
  // again with the account's data.
  showPage(shownPage_ == Page::Local ? Page::Online : shownPage_);
}

void LoginSaveBox::showPage(Page page) {
  shownPage_ = page;
  const auto& account = Player::onlineUserData;
  // The state selects the layout in the drawing, so it has to be set before anything is placed.
  // Both online pages share "online" and "no-account".
  drawing_.state = page == Page::Local ? "local" : account ? "online" : "no-account";

  // Removes the old page with all its buttons. On the first call there is none.
  if (page_) page_->removeFromParent(true);
  page_ = base::make<Container>();
  addChild(page_);
  drawing_.picture(*page_, "bgLoginBox");
  buildTab();
  if (page == Page::Local) {
    drawing_.field(*page_, "name", Text::TEXT_LOCAL_USER_SLOT_NAME);
    // An empty value makes `buildPanel` show "new game" instead of a stage.
    buildPanel(Player::localIsNew() ? base::Value() : Player::localLevelInfos(), Player::localGold());
    buildDifficulty(Player::localCurDifficultyMode());
    bind(drawing_.group(*page_, {"play"}), [this] { checkDifficultyBeforePlay(false); });
  } else if (account) {
    drawing_.field(*page_, "name", social::shownName(account->nickName(), account->accountName()));
    drawing_.put(*page_, base::make<media::Bitmap>(social::getSnsIcon(account->socialPlatform())), "network");
    int mode = account->curDifficultyMode();
    // The records are kept apart by difficulty, so the key is made from the kind of record and the
    // account's current mode.
    auto record = [&](int key) { return account->record(Player::modeKey(key, mode)); };
    buildPanel(record(Player::STORAGE_KEY_TYPE_LEVELINFOS), int(record(Player::STORAGE_KEY_TYPE_GOLD).integer()));
    buildDifficulty(mode);
    bind(addMainButton("play"), [this] { login(); });
    if (page == Page::Online) bind(drawing_.group(*page_, {"loginout"}), [this] { registerOrLogout(); });
  } else {
    drawing_.field(*page_, "name", lastAccountName());
    // The last account's progress isn't known before the login, so "new game" would be wrong.
    if (Player::localLastOnlineUserInfo().empty()) buildPanel({}, 0);
    buildDifficulty(-1);
    bind(addMainButton("login"), [this] { login(); });
    if (page == Page::Online) bind(drawing_.group(*page_, {"register"}), [this] { registerOrLogout(); });
  }
  // The guest button is on both online pages, whether or not a player is logged in. Its place is
  // in the layout "no-account", so it is taken from there in each case.
  if (page != Page::Local && ConfigDynamic::IS_GUEST_LOGIN_OPEN)
    bind(drawing_.in("no-account").group(*page_, {"btnGuestLogin"}), [this] { playAsGuest(); });
  // Added after the buttons, so it lies above them. It must not take their taps.
  drawing_.picture(*page_, "cellRight")->setTouchable(false);
  buildVersus();
}

// Adds the tab that switches between the local page and the online page. While a player is logged in, it doesn't lead
// back to the local page; the guest button starts the local game instead.
void LoginSaveBox::buildTab() {
  auto tab = shownPage_ == Page::Local ? drawing_.group(*page_, {"btnLocalRight", "onlinesave_dark", "iconOnlineStar"})
                                       : drawing_.group(*page_, {"btnLocalLeft", "onlinesave", "iconOnlineStar"});
  auto questionMark = drawing_.picture(*page_, "ask");
  auto turnPage = [this] {
    forms::ignoreDoubleTap();  // the second tap would turn back
    if (shownPage_ == Page::Local) return showPage(Page::Online);
    // On `OnlineAlone`, neither condition holds, so a tap on the tab does nothing there.
    if (shownPage_ == Page::Online && !Player::onlineUserData) showPage(Page::Local);
  };
  auto explain = [] {
    constexpr double kSmall = 28;
    forms::FormConfirm::show(Text::TEXT_ONLINE_SAVE_TIPS, {.needBtnCancel = false, .fontSize = kSmall});
  };
  bind(tab, turnPage, Press::None);
  bind(questionMark, explain);
  // The tab and the question mark are separate objects, so the tip is registered for each.
  for (auto* part : std::initializer_list<platform::DisplayObject*>{tab.get(), questionMark.get()})
    forms::SimpleTipsManager::registerDisplayObjTips(
        part, Text::TEXT_ONLINE_SAVE_NAME, Text::TEXT_ONLINE_SAVE_TIPS, 500, 250, platform::Align::Left);
}

// `OnlineAlone` has no second button, so this one is centered as on the local page.
base::Ref<Container> LoginSaveBox::addMainButton(const char* picture) {
  auto button = drawing_.group(*page_, {picture});
  if (shownPage_ != Page::OnlineAlone) return button;
  const base::Rect& middle = drawing_.in("local").at("play").box;
  // If the local button begins at 100 and is 200 wide, a button with a width of 160 is put at 120.
  button->setX(middle.x + (middle.width - button->width()) / 2);
  return button;
}

// Without level data, the panel shows "new game" and `gold` isn't used. With data, it shows the
// stage, the stars and the gold.
void LoginSaveBox::buildPanel(const base::Value& levelInfos, int gold) {
  base::Ref<Container> panel;
  if (!levelInfos) {
    panel = drawing_.in("no-account").group(*page_, {"newGame", "newGame_Zi"});
  } else {
    panel = drawing_.group(*page_, {"newGame", "wordStage", "bule", "wordCp"});
    // Pairs are compared by stage first, then by level, so a position past the end becomes the
    // last level of the last playable stage. Both count from 0: stage 0 and level 2 are shown as
    // "1 - 3".
    auto [stage, level] = std::min(
        Progress::getNewestStageIndex(levelInfos), {Progress::kPlayableStages - 1, Progress::kLevelsPerStage - 1});
    auto figures = drawing_.in("online");
    figures.field(*panel, "stage", std::to_string(stage + 1) + " - " + std::to_string(level + 1));
    figures.field(
        *panel, "stars",
        fmt::format(
            "{}/{}", Progress::getTotalBottleStar(levelInfos), Progress::kPlayableLevels * Progress::kStarsPerLevel));
    figures.field(*panel, "gold", std::to_string(gold));
  }
  // The panel does the same as the main button of its page.
  bind(
      panel,
      [this] {
        if (shownPage_ == Page::Local) {
          checkDifficultyBeforePlay(false);
        } else {
          login();
        }
      },
      Press::Fade);
}

// Shows the figure of the chosen mode, each at its place in one fixed layout, whatever the page.
// The button to change the difficulty appears only after a first choice, since
// `checkDifficultyBeforePlay` asks for that one.
void LoginSaveBox::buildDifficulty(int mode) {
  bool baby = mode == Player::PLAYER_DIFFICULTY_MODE_BABY, chosen = isDifficultyChosen(mode);
  if (chosen)
    drawing_.in(baby ? "local" : "online").picture(*page_, baby ? "mums_baby" : "big_man")->setTouchable(false);
  if (chosen && Player::canChooseDifficulty()) {
    auto choice = drawing_.group(*page_, {"btn_select_difficulty", "btn_select_difficulty_Zi"});
    // No callback is passed, so choosing a difficulty here doesn't start the game.
    bind(choice, [this] { services().chooseDifficulty(false, shownPage_ != Page::Local, nullptr); }, Press::Fade);
  } else if (ConfigDynamic::DISPLAY_ONLINE_USER_BONUS_BTN) {
    drawing_.in("no-account").picture(*page_, "WordOnlineUserBonus")->setTouchable(false);
  }
}

void LoginSaveBox::buildVersus() {
  constexpr std::uint32_t kVersusFigure = 10007;
  auto entry = drawing_.group(*page_, {"WordPVP"});
  if (!Player::onlineUserData) drawing_.picture(*entry, "BtnPVPEnterLock")->setTouchable(false);
  bool canPlay = shownPage_ != Page::Local && Player::onlineUserData;
  // Index 0 puts the figure behind the lock, which was added before it.
  entry->setChildIndex(drawing_.figure(*entry, "versus", kVersusFigure, canPlay ? "QuWei" : "DaiJi").get(), 0);
  // The tap calls `versus_` even while the lock is shown, so its owner has to deal with a player
  // who isn't logged in.
  bind(entry, versus_, Press::Fade);
}

// --- logging in ---

void LoginSaveBox::login() {
  if (Player::onlineUserData) return checkDifficultyBeforePlay(true);
  // The numbers passed to `openLogin` are pages of `FormOnlineLogin`: 0 is `Login` and 1 is
  // `Register`.
  openLogin(0);
}

// Shows the local page first if the player only has a local game, so that this game is visible when the form closes.
void LoginSaveBox::openLogin(int page) {
  if (!online::Login::isAnyAccountKnown() && !Player::localIsNew()) showPage(Page::Local);
  FormOnlineLogin::show(page);
}

void LoginSaveBox::registerOrLogout() {
  if (!Player::onlineUserData) return openLogin(1);
  // Both the answer and the end of the logout can come after this box is gone, so each callback is
  // guarded on its own.
  askBeforeLogout(base::ifAlive(
      scope_, [this] { online::Login::logout(base::ifAlive(scope_, [this] { showPage(Page::Online); })); }));
}

// --- playing ---

// Asks for confirmation if this would begin a new game although the player has one in an account. Otherwise the player
// could think that all progress is lost.
void LoginSaveBox::playAsGuest() {
  auto play = base::ifAlive(scope_, [this] { checkDifficultyBeforePlay(false); });
  const bool isLoggedIn = bool(Player::onlineUserData);
  // A game in the local slot is simply continued. Without one, the question is skipped only if
  // nobody is logged in and no account is known, because then there is no other game to miss.
  if (!Player::localIsNew() || (!isLoggedIn && !online::Login::isAnyAccountKnown())) return play();
  // The type lets `handleConnected` find and remove this question when a login succeeds while it
  // is open.
  forms::FormConfirm::show(
      isLoggedIn ? Text::TEXT_GUEST_NEW_GAME_LOGGED_IN : Text::TEXT_GUEST_NEW_GAME,
      {.yes = play, .type = forms::FormConfirm::Type::GuestGame});
}

// Starts at once if the mode is known. Otherwise the player chooses it first, or gets the mustache
// mode if no choice is offered.
void LoginSaveBox::checkDifficultyBeforePlay(bool isOnlineUser) {
  if (isOnlineUser && !Player::onlineUserData) return;
  int mode = isOnlineUser ? Player::onlineUserData->curDifficultyMode() : Player::localCurDifficultyMode();
  if (isDifficultyChosen(mode)) {
    startToPlay(isOnlineUser);
  } else if (Player::canChooseDifficulty()) {
    // The chosen mode is passed on directly, so `startToPlay` doesn't depend on when it is saved.
    auto chosen = base::ifAlive(scope_, [this, isOnlineUser](int mode) { startToPlay(isOnlineUser, mode); });
    services().chooseDifficulty(true, isOnlineUser, chosen);
  } else {
    startToPlay(isOnlineUser, Player::PLAYER_DIFFICULTY_MODE_MUSTACHE);
  }
}

void LoginSaveBox::startToPlay(bool isOnlineUser, int difficultyMode) {
  if (isOnlineUser && !Player::onlineUserData) return;  // the session ended while the player chose the difficulty
  // An empty account name stands for the local game.
  play_(difficultyMode, isOnlineUser ? Player::onlineUserData->accountName() : "");
}

}  // namespace accounts
