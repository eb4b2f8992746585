#pragma once
// A new level and what it brings, all of it credited before: of the challenge, shown by the next page that has room for
// it, and of versus play.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"
#include "rules/profile/Session.h"
#include "rules/tables/ChallengeLevelDataManager.h"
#include "rules/tables/PVPLevelDataManager.h"

namespace common {

class FormChallengeLevelUp : public forms::Window<FormChallengeLevelUp> {
 public:
  static auto& art() { return resources::FormChallengeLevelUpResourceManager; }
  inline static profile::OfPlayer<int> CHALLENGE_NEED_LEVEL_UP_LEVEL{-1};  // whose form is due; -1: none
  static void showIfDue(const base::Life& life);  // once the menu is seen and medals have been shown

  explicit FormChallengeLevelUp(const tables::ChallengeLevelData& reached)
      : Window("FormChallengeLevelUp"), reached_(reached) {}

 private:
  void build() override;
  void ended() override;
  const tables::ChallengeLevelData reached_;
};

class FormPVPLevelUp : public forms::Window<FormPVPLevelUp> {
 public:
  static auto& art() { return resources::FormChallengeLevelUpResourceManager; }
  explicit FormPVPLevelUp(const tables::PVPLevelData& reached) : Window("FormChallengeLevelUp"), reached_(reached) {}

 private:
  void build() override;
  const tables::PVPLevelData reached_;
};

}  // namespace common
