/*
 * Takes the shifts from the x positions in the drawing, so they follow any change there.
 */
#include "game/common/MenuBar.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/resources/Places.h"

namespace common {

double menuButtonShift(const std::string& button) {
  if (!config::ConfigDynamic::IS_HUD_MENU_BTN_SETTING_OPEN) return 0;
  const auto& places = resources::Places::of("HudMenuMain-hub");
  auto place = [&](const std::string& name) { return places.at(name + "/BtnSystemBack").box.x; };
  // With "upgrade" at 400 and "shop" at 500, the others get -100.
  return button == "settings" ? place("shop") - place(button) : place("upgrade") - place("shop");
}

}  // namespace common
