#pragma once
// The menu's page with all medals, eight at a time.
#include "engine/forms/LoadingAction.h"
#include "game/common/Carousel.h"
#include "game/common/MenuPage.h"

namespace rewards {

class FormAchievement : public common::MenuPage {
 public:
  void onCreate() override;

 private:
  void build();
  void onDisposed() override;
  forms::LoadingAction loading_;
};

}  // namespace rewards
