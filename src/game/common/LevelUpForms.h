#pragma once
// The forms that show a new level, of the challenge or of versus play, and what it brings. Everything has been credited
// before. The challenge's form waits for the next page that has room for it.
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
  inline static profile::OfPlayer<int> CHALLENGE_NEED_LEVEL_UP_LEVEL{-1};
  static void showIfDue(const base::Life& life);  // as the next popup, if the page lasts until then

  FormChallengeLevelUp(const tables::ChallengeLevelData& reached, std::function<void()> closed)
      : Window("FormChallengeLevelUp", {.gone = std::move(closed)}), reached_(reached) {}

 private:
  void build() override;
  void ended() override;
  const tables::ChallengeLevelData reached_;
};

class FormPVPLevelUp : public forms::Window<FormPVPLevelUp> {
 public:
  static auto& art() { return FormChallengeLevelUpResourceManager; }
  FormPVPLevelUp(const tables::PVPLevelData& reached, std::function<void()> closed)
      : Window("FormChallengeLevelUp", {.gone = std::move(closed)}), reached_(reached) {}

 private:
  void build() override;
  const tables::PVPLevelData reached_;
};

}  // namespace common
