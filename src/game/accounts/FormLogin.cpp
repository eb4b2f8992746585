/*
 * Builds and runs the title screen, whose only instance is held by `screen`. `getInstance` creates
 * it and loads its pictures; then `formLoaded` builds the view, which stays invisible and
 * untouchable until `initToShow` runs, either at once or on `kSplashGone`. From there the player
 * enters a game through the save box or the versus handler, which both end in
 * `services().enterGame`, or opens the system menu in the corner. `onDisposed` clears `screen`, so
 * that the next `getInstance` starts afresh.
 */
#include "game/accounts/FormLogin.h"

#include <cmath>

#include "engine/config/ConfigDynamic.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/Toast.h"
#include "engine/input/KeyboardManager.h"
#include "engine/media/FontManager.h"
#include "engine/media/SoundManager.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/accounts/FormCredits.h"
#include "game/accounts/FormSelectLanguage.h"
#include "game/accounts/FormSetting.h"
#include "game/accounts/LoginSaveBox.h"
#include "game/accounts/NetworkButtons.h"
#include "game/accounts/TitleDecorations.h"
#include "game/online/Login.h"
#include "game/scenes/Services.h"
#include "game/social/FormInviteDescription.h"
#include "platform/app/App.h"
#include "rules/profile/Progress.h"

namespace accounts {

using config::ConfigDynamic;
using core::GlobalEventManager;
using input::Press;
using platform::Tween;
using profile::Player;
using scenes::services;
using texts::Text;
namespace prop = platform::prop;
namespace ease = platform::ease;

static base::Ref<FormLogin> screen;

const resources::ScreenAtlas& FormLogin::art() { return resources::FormLoginResourceManager; }

FormLogin* FormLogin::getInstance(bool showDirectly, std::function<void()> initCallback, Page page) {
  if (!screen) {
    screen = base::make<FormLogin>();
    screen->showDirectly_ = showDirectly;
    screen->initCallback_ = std::move(initCallback);
    screen->page_ = page;
    // The fields above are set first because `formLoaded` and the methods it calls read them. The
    // logo's pictures are requested only after those of the form have arrived.
    resources::FormLoginResourceManager.initResource(
        screen->scope_, [] { GameLogo::initResource(screen->scope_, [] { screen->formLoaded(); }); });
  }
  return screen.get();
}

FormLogin* FormLogin::getExistInstance() { return screen.get(); }
void FormLogin::destroy() {
  if (screen) screen->dispose();
}

// The box doesn't exist until the pictures are loaded, so an earlier call has no effect.
void FormLogin::changeLocalOnlineTab(Page page) {
  if (screen && screen->box_) screen->box_->showPage(page);
}
void FormLogin::checkDifficultLogin(bool isOnlineLogin) {
  if (screen && screen->box_) screen->box_->checkDifficultyBeforePlay(isOnlineLogin);
}
void FormLogin::leaving() {
  if (box_) scenes::CACHE_LOGIN_TYPE = box_->page();
}

void FormLogin::onDisposed() {
  screen = nullptr;
  // If the settings stayed open, the player could delete the local game while it starts.
  FormSetting::destroy();
  resources::FormLoginResourceManager.clear();
  resources::OtherLogosResourceManager.clear();
}

// --- building ---

void FormLogin::formLoaded() {
  // Keeps the form alive to the end of this method, even if the callback disposes of it and
  // `screen` lets go.
  base::Ref<FormLogin> self(this);
  autoInitView();
  setInitBehavior();
  // The member is emptied before the call, so the callback can't run a second time.
  if (auto built = std::exchange(initCallback_, nullptr)) built();
}

void FormLogin::autoInitView() {
  name = "FormLogin";
  forms::keepToastsLow(scope_);  // so that messages don't cover the save box
  drawing_.picture(*this, "ImageBack");
  buildSystemMenu();
  if (ConfigDynamic::DISPLAY_FORM_LOGIN_INVITE_BTN)
    bind(drawing_.picture(*this, "btn_invite_friends"), [] { social::FormInviteDescription::show(); });
  if (const std::string& notice = ConfigDynamic::FORM_LOGIN_COPYRIGHT_VIEW_STR; !notice.empty())
    drawing_.put(
        *this,
        base::make<platform::TextField>(900, 30, notice, media::FontManager::BITMAP_FONT_BLACK_BOLD_TXT, 18, 0xFFFFFF),
        "notice");
  logo_ = base::make<GameLogo>();
  addChild(logo_);
  auto enter = [](int mode, const std::string& account) { services().enterGame({.mode = mode, .account = account}); };
  box_ = base::make<LoginSaveBox>(enter, [this] { onPVPEnterHandler(); }, page_);
  addChild(box_);
  if (ConfigDynamic::IS_LANGUAGE_BTN_OPEN)
    bind(
        drawing_.figure(*this, "language", resources::LANGUAGE_SELECT_BUTTON_RESOURCE_ID, "YuYanXuanZe"),
        [this] { selectLanguage(); }, Press::Fade);
  if (ConfigDynamic::DISPLAY_QR_CODE_IN_LOGIN && !ConfigDynamic::QR_CODE_LINK_URL.empty())
    addChild(base::make<BarQRCode>());
  if (ConfigDynamic::DISPLAY_SNS_BTNS_IN_LOGIN) {
    networks_ = base::make<NetworkButtons>(drawing_.at("networks"), [] { checkDifficultLogin(true); });
    addChild(networks_);
  }
  setVisible(false);
}

namespace {

// The bounding boxes of these round buttons overlap. A touch goes to the button whose circle is nearest.
struct RoundButtons : platform::Container {
  // Compares all children instead of taking the first match. The distance is measured from the
  // circle's edge and is negative inside: a touch 30 from the center of a button 80 wide gives
  // -10, and 25 from the center of one 60 wide gives -5, so the first button gets it. A touch in
  // the corner of a box, outside the circle, still counts if no other button is nearer. On a tie
  // the earlier child wins.
  platform::DisplayObject* hit(base::Point local) override {
    platform::DisplayObject* found = nullptr;
    double nearest = 0;
    for (int i = 0; i < numChildren(); ++i) {
      platform::DisplayObject* button = childAt(i);
      base::Rect box = button->bounds(this);
      if (!button->visible() || !button->touchable() || !box.contains(local)) continue;
      double distance = std::hypot(local.x - box.x - box.width / 2, local.y - box.y - box.height / 2) - box.width / 2;
      if (found && distance >= nearest) continue;
      found = button;
      nearest = distance;
    }
    return found;
  }
};

}  // namespace

void FormLogin::buildSystemMenu() {
  auto buttons = media::VexelUtil::put(*this, base::make<RoundButtons>());
  // The buttons grow from their centers when they appear.
  auto add = [&](const char* name, const char* state, Press press, std::function<void()> action) {
    auto button = drawing_.in(state).picture(*buttons, name);
    // From here on the button's position is that of its center, which `btnTweenView` relies on.
    media::VexelUtil::pivotInMiddle(*button);
    bind(button, std::move(action), press);
    return button;
  };
  exit_ = add("BtnExit", "open", Press::ShrinkFromCorner, &FormLogin::askToExit);
  setting_ = add("BtnSetting", "open", Press::ShrinkFromCorner, [] { FormSetting::show(); });
  staff_ = add("BtnStaff", "open", Press::ShrinkFromCorner, [] { FormCredits::show(); });
  for (const auto& button : {exit_, setting_, staff_}) button->setAutoAlpha(0);
  system_ = add("BtnSystem", "online", Press::Fade, [this] { onButtonSystem(); });
  // Without this button the menu can't be opened, so the other three stay hidden.
  system_->setVisible(ConfigDynamic::IS_FORM_LOGIN_BTN_SETTING_OPEN);
}

void FormLogin::setSnsButtonsVisible(bool visible) {
  if (networks_) networks_->setVisible(visible);
}

void FormLogin::setInitBehavior() {
  input::KeyboardManager::regKeyBackFuncSoft(this, base::handler(this, &FormLogin::onKeyboardBackHandler));
  // Until `initToShow` the form takes no touches, and the back handler does nothing because the
  // form is invisible.
  setTouchable(false);
  if (showDirectly_)
    initToShow();
  else
    GlobalEventManager::add(this, kSplashGone, base::handler(this, &FormLogin::initToShow));
}

void FormLogin::initToShow() {
  setTouchable(true);
  setVisible(true);
  media::SoundManager::getInstance().playLogInBGM();
  logo_->tweenToAppear();
  if (!Player::onlineUserData) online::Login::loginAutomatically();
}

// --- system menu ---

void FormLogin::onButtonSystem() {
  constexpr double kMenuButtonShift = 10;
  forms::ignoreDoubleTap();
  // Flipped first, because the shift and the calls of `btnTweenView` below use the new state.
  isSystemBtnsOpen_ = !isSystemBtnsOpen_;
  double shift = isSystemBtnsOpen_ ? kMenuButtonShift : -kMenuButtonShift;
  // The move is relative to the current position: opening takes the button from x = 900 to 890,
  // and closing takes it back. A tap during these 0.3 seconds would start from a point in between,
  // and the button would drift from its place.
  system_->setTouchable(false);
  Tween::to(
      system_.get(), 0.3, {{prop::x, system_->x() - shift}, {prop::y, system_->y() + shift}}, ease::quadOut,
      {.life = scope_, .completed = [this] { system_->setTouchable(true); }});
  system_->setScale(0.5);
  Tween::to(system_.get(), 0.5, {{prop::scale, 1}}, ease::bounceOut, {.life = scope_});

  btnTweenView(exit_, isSystemBtnsOpen_, 0);
  btnTweenView(setting_, isSystemBtnsOpen_, 0.1);
  if (ConfigDynamic::DISPLAY_GAME_START_LOGO_AND_STAFF) btnTweenView(staff_, isSystemBtnsOpen_, 0.2);
}

void FormLogin::btnTweenView(const base::Ref<media::Bitmap>& button, bool out, double delay) {
  constexpr base::Point kCorner{platform::kStageWidth, 0};
  const base::Rect& box = drawing_.in("open").at(button->name).box;
  // The drawing gives the top left corner, but the pivot is in the middle: a box at x = 800 with a
  // width of 60 leads to 830.
  base::Point position{box.x + box.width / 2, box.y + box.height / 2};
  // The menu can be toggled again after 0.3 seconds, but a button with a delay of 0.2 needs 0.2 +
  // 0.2 + 0.5 = 0.9 seconds to come out. Its old tweens must stop, or they would work against the
  // new ones. The scale is reset below because a stopped bounce can leave it under 1.
  Tween::stopAll(button.get());
  // Opening starts in the corner even if an interrupted closing left the button elsewhere. Closing
  // starts from wherever the button is.
  if (out) button->setPosition(kCorner.x, kCorner.y);
  base::Point target = out ? position : kCorner;
  button->setScale(1);
  Tween::to(
      button.get(), 0.2, {{prop::x, target.x}, {prop::y, target.y}, {prop::autoAlpha, out ? 1. : 0.}}, ease::quadOut,
      {.life = scope_, .delay = delay, .completed = [this, button, out] {
         if (!out) return;
         button->setScale(0.5);
         Tween::to(button.get(), 0.5, {{prop::scale, 1}}, ease::bounceOut, {.life = scope_});
       }});
}

void FormLogin::askToExit() {
  if (ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX == "ios")
    forms::toast(Text::TEXT_EXIT_TIPS_WHEN_IOS_SYSTEM);
  else
    forms::FormConfirm::show(Text::TEXT_ARE_YOU_SURE_TO_EXIT, {.yes = [] { platform::App::exit(); }});
}

void FormLogin::onKeyboardBackHandler() {
  // The key is ignored while a confirmation is open, so that a second press doesn't put another
  // question on top of it.
  if (visible() && stage()->input() && forms::FormConfirm::curConfirmNum() == 0) askToExit();
}

// --- versus and language ---

// Whether the player has won a level of the campaign, in either difficulty mode.
static bool hasWonLevel(const profile::PlayerDataOnline& account) {
  auto hasWon = [&](int mode) {
    auto levels = account.record(Player::modeKey(Player::STORAGE_KEY_TYPE_LEVELINFOS, mode));
    // Pairs are compared by their first number, then by the second: (0, 1) and (1, 0) count as a
    // win, (0, 0) doesn't.
    return profile::Progress::getNewestStageIndex(levels) > std::pair(0, 0);
  };
  // If the difficulty mode is negative, the answer is no and the records aren't read.
  return account.curDifficultyMode() >= 0 &&
         (hasWon(Player::PLAYER_DIFFICULTY_MODE_BABY) || hasWon(Player::PLAYER_DIFFICULTY_MODE_MUSTACHE));
}

void FormLogin::onPVPEnterHandler() {
  const auto& account = Player::onlineUserData;
  // On the local page versus is refused even if there is an online account. The null check must
  // come before the branches that dereference `account`.
  if (box_->page() == Page::Local || !account) {
    forms::toast(Text::TEXT_PVP_FORM_LOGIN_ENTER_ONLINE_USER_LIMIT);
  } else if (!hasWonLevel(*account)) {
    forms::toast(Text::TEXT_PVP_FORM_LOGIN_ENTER_NEW_PLAYER_FORBBIDEN);
  } else {
    services().enterGame(
        {.mode = account->curDifficultyMode(), .account = account->accountName(), .page = scenes::Page::Versus});
  }
}

void FormLogin::selectLanguage() {
  FormSelectLanguage::show([](const std::string& code) {
    // The callback captures nothing from the form, so it doesn't need the form to exist when the
    // player chooses.
    FormSetting::log(FormSetting::Language, 0, code);
    services().switchLanguage(code);
  });
}

}  // namespace accounts
