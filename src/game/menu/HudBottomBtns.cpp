#include "game/menu/HudBottomBtns.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/forms/FormConfirm.h"
#include "engine/resources/Drawing.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/menu/HudMenuMain.h"
#include "game/scenes/Services.h"
#include "rules/profile/Player.h"

namespace menu {

using scenes::Page;
using texts::Text;

namespace {

void openSettings(HudMenuMain&) { scenes::ask(scenes::services().settings, Text::TEXT_COMING_SOON); }

void openAchievements(HudMenuMain& menu) {
  if (profile::Player::curDifficultyMode() > profile::Player::PLAYER_DIFFICULTY_MODE_MONS_BABY)
    return menu.open(Page::Achievements);
  forms::FormConfirm::show(Text::TEXT_FORM_ACHIEVEMENT_WARNING_WHEN_SIMPLE_MODE, {.yes = [weak = base::Weak(&menu)] {
                             if (weak) weak->open(Page::Achievements);
                           }});
}

struct Button {
  const char *place, *icon, *word;
  void (*press)(HudMenuMain& menu);
};
constexpr Button kButtons[] = {
    {"shop", "IconShop", "TxtShop", [](HudMenuMain& menu) { menu.open(Page::Shop); }},
    {"upgrade", "IconUpgrade", "TxtUpgrade", [](HudMenuMain& menu) { menu.open(Page::Techs); }},
    {"bestiary", "IconFunBook", "TxtFunBook", [](HudMenuMain& menu) { menu.open(Page::Bestiary); }},
    {"versus", "IconWar", "TxtVs", [](HudMenuMain&) { comingSoon(); }},  // its card on the stages' rope leads there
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
  for (const Button& button : kButtons) {
    if (button.press == openSettings && !config::ConfigDynamic::IS_HUD_MENU_BTN_SETTING_OPEN) continue;
    auto view = drawing.of(button.place).group(*functions_, {"BtnSystemBack", button.icon, button.word});
    view->name = button.place;
    bind(view, [this, &button] { button.press(menu_); });
  }
}

}  // namespace menu
