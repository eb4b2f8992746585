/*
 * Fills the menu's lower bar: a return button, a table of buttons for other pages, and, if the
 * settings and the player's state allow, a social network and a crier. The table's functions
 * receive the menu and mostly call `HudMenuMain::open`, which decides whether the page may open.
 * These buttons and the network's share the parent `functions_`, so the menu can hide or disable
 * them together without touching the return button.
 */
#include "game/menu/HudBottomBtns.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/forms/FormConfirm.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/common/MenuBar.h"
#include "game/menu/HudMenuMain.h"
#include "game/menu/Mascots.h"
#include "game/scenes/Services.h"
#include "game/social/FormGifts.h"
#include "game/social/Friends.h"
#include "game/social/Networks.h"
#include "rules/profile/Player.h"
#include "rules/shop/Promotions.h"

namespace menu {

using config::ConfigDynamic;
using scenes::Page;
using texts::Text;

namespace {

void openSettings(HudMenuMain&) { scenes::services().settings(); }

// Opens the page at once in modes above `PLAYER_DIFFICULTY_MODE_BABY`; otherwise the player has to
// accept a warning first.
void openAchievements(HudMenuMain& menu) {
  if (profile::Player::curDifficultyMode() > profile::Player::PLAYER_DIFFICULTY_MODE_BABY)
    return menu.open(Page::Achievements);
  // The menu may be gone when the player answers, so the callback holds it only weakly and then
  // does nothing.
  auto open = [weak = base::Weak(&menu)] {
    if (weak) weak->open(Page::Achievements);
  };
  forms::FormConfirm::show(Text::TEXT_FORM_ACHIEVEMENT_WARNING_WHEN_SIMPLE_MODE, {.yes = open});
}

// `place` names the button's part of the drawing and also becomes the name of its view. `press` is
// a plain function pointer, so the lambdas in the table can't capture anything.
struct Button {
  const char *place, *icon, *label;
  void (*press)(HudMenuMain& menu);
};
constexpr Button kButtons[] = {
    {"shop", "IconShop", "TxtShop", [](HudMenuMain& menu) { menu.open(Page::Shop); }},
    {"upgrade", "IconUpgrade", "TxtUpgrade", [](HudMenuMain& menu) { menu.open(Page::Techs); }},
    {"bestiary", "IconFunBook", "TxtFunBook", [](HudMenuMain& menu) { menu.open(Page::Bestiary); }},
    {"versus", "IconWar", "TxtVs", [](HudMenuMain& menu) { menu.open(Page::Versus); }},
    {"achievements", "IconAcheivement", "TxtAcheivement", openAchievements},
    {"settings", "btnSetting", "txtSetting", openSettings},
};

}  // namespace

void HudBottomBtns::onCreate() {
  View::onCreate();
  resources::Drawing drawing(resources::HudMenuMainResourceManager, "HudMenuMain-hub");
  return_ = drawing.picture(*this, "BtnReturn");
  bind(return_, [this] { menu_.back(); });
  functions_ = media::VexelUtil::put(*this, base::make<media::Sprite>());
  addFunctions(drawing);
  addNetwork(drawing);
  addPromotionMovie();  // comes last, since the crier's close button has to be above the corners of the other buttons
}

void HudBottomBtns::addFunctions(const resources::Drawing& drawing) {
  for (const Button& button : kButtons) {
    // The row is recognized by its function, so the settings button has to keep using
    // `openSettings` itself rather than a lambda.
    if (button.press == openSettings && !ConfigDynamic::IS_HUD_MENU_BTN_SETTING_OPEN) continue;
    auto view = drawing.of(button.place).group(*functions_, {"BtnSystemBack", button.icon, button.label});
    view->setX(view->x() + common::menuButtonShift(button.place));
    view->name = button.place;
    // Capturing the row by reference works because `kButtons` is static and outlasts the buttons.
    bind(view, [this, &button] { button.press(menu_); });
  }
}

// Adds the crier if there are offers. He then skips the next `PROMOTION_APPEAR_INTERVAL_COUNT` visits to the menu.
void HudBottomBtns::addPromotionMovie() {
  // Static, so that the count carries over from one menu to the next. With an interval of 2, the
  // crier appears on the first visit, which sets 2; the next two visits lower it to 1 and 0, and
  // the fourth shows him again.
  static int promotionAppearCount = 0;
  int interval = ConfigDynamic::PROMOTION_APPEAR_INTERVAL_COUNT;
  // Returns before the count changes, so visits without offers don't use up the pause. A negative
  // interval turns the crier off; 0 shows him on each visit with offers.
  if (interval < 0 || shop::Promotions::offered().empty()) return;
  bool due = promotionAppearCount <= 0;
  promotionAppearCount = due ? interval : promotionAppearCount - 1;
  if (due) promotion_ = media::VexelUtil::put(*this, base::make<HudPromotionMovie>());
}

void HudBottomBtns::setBtnMouse(bool enabled) { enableButtons(*functions_, enabled); }

void HudBottomBtns::onPromotionMovieView(bool shown) {
  // There is no crier on visits that skip him.
  if (promotion_) promotion_->setVisible(shown);
}

// Adds a button for the social network that the settings name. It opens `FormGifts` for this network.
void HudBottomBtns::addNetwork(const resources::Drawing& drawing) {
  social::Network network = social::getSnsTypeByName(ConfigDynamic::DISPLAY_HUD_BOTTOM_SNS_BTN_TYPE);
  if (!social::friendNetworks().contains(network) || !social::canSeeFriends()) return;
  const base::Rect& back = drawing.at("BtnReturn").box;
  // Sits directly to the right of the return button: if that is at x = 10 and 90 wide, this one
  // starts at x = 100, at the same height.
  auto button = media::VexelUtil::put(
      *functions_, base::make<media::Bitmap>(social::getSnsBigIcon(network)), {back.x + back.width, back.y});
  bind(button, [network] { social::FormGifts::getInstance({.network = network}); });
}

}  // namespace menu
