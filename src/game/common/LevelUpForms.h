#pragma once
// The forms that announce a new level in the challenge or in versus play, and show the awards for it, which the player
// has already received. After a run of the challenge, the form waits until a page of the menu calls `showIfDue`.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "rules/profile/Session.h"
#include "rules/tables/ChallengeLevelDataManager.h"
#include "rules/tables/PVPLevelDataManager.h"

namespace common {

inline resources::ScreenAtlas FormChallengeLevelUpResourceManager{
    "gemui_vexel/formchallengelevelup/FormChallengeLevelUp"};

class FormChallengeLevelUp : public forms::Window<FormChallengeLevelUp> {
 public:
  static auto& art() { return FormChallengeLevelUpResourceManager; }
  // The new level whose form is still to be shown, or -1.
  inline static profile::PerPlayer<int> CHALLENGE_NEED_LEVEL_UP_LEVEL{-1};
  // Adds the form to the queue of popups. `life` is that of the page: if the page closes before it is the form's turn,
  // the form isn't shown.
  static void showIfDue(const base::Life& life);

  FormChallengeLevelUp(const tables::ChallengeLevelData& reached, std::function<void()> closed)
      : Window("FormChallengeLevelUp", {.onClosed = std::move(closed)}), reached_(reached) {}

 private:
  void build() override;
  void onDisposed() override;
  const tables::ChallengeLevelData reached_;
};

class FormPVPLevelUp : public forms::Window<FormPVPLevelUp> {
 public:
  static auto& art() { return FormChallengeLevelUpResourceManager; }
  FormPVPLevelUp(const tables::PVPLevelData& reached, std::function<void()> closed)
      : Window("FormChallengeLevelUp", {.onClosed = std::move(closed)}), reached_(reached) {}

 private:
  void build() override;
  const tables::PVPLevelData reached_;
};

}  // namespace common
