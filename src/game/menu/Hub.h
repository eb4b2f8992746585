#pragma once
// What one sees after the title screen: one page at a time, built anew each time, and the way back.
#include "engine/resources/Drawing.h"
#include "game/scenes/Scenes.h"

namespace menu {

class Hub : public scenes::Scene {
 public:
  explicit Hub(const scenes::Menu& wish) : wish_(wish) {}
  void onCreate() override;

  void showStages();
  void showLevels(int stage);

 private:
  void show(const base::Ref<forms::View>& page);
  void back();

  const scenes::Menu wish_;
  base::Ref<platform::Container> pages_;
  base::Ref<forms::View> page_;
  bool atStages_ = true;
};

void comingSoon();  // says so of what cannot be opened yet

}  // namespace menu
