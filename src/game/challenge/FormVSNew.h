#pragma once
// The menu's page for the challenge. It first shows the ranking, then the items that the player can take along, and
// then starts the run.
#include "engine/forms/LoadingAction.h"
#include "game/challenge/PageVSItem.h"
#include "game/challenge/PageVSRank.h"
#include "game/common/MenuPage.h"

namespace challenge {

class FormVSNew : public common::MenuPage {
 public:
  void onCreate() override;
  bool back() override;

 private:
  void build();
  void turnPage(bool toItems);
  void start();
  void pay();
  void startRun(int price, const std::vector<int>& items);
  void onDisposed() override;

  forms::LoadingAction loading_;
  base::Ref<PageVSRank> pageVSRank_;
  base::Ref<PageVSItem> pageVSItem_;  // created when it is first shown
  bool showsItems_ = false;
};

}  // namespace challenge
