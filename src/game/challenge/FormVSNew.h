#pragma once
// The challenge in the menu: the week's ranks, then what to pack, then the run.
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
  void turn(bool toItems);
  void start();
  void pay();
  void enter(int price, const std::vector<int>& items);
  void ended() override;

  forms::LoadingAction loading_;
  base::Ref<PageVSRank> pageVSRank_;
  base::Ref<PageVSItem> pageVSItem_;  // made when it is first wanted
  bool onItems_ = false;
};

}  // namespace challenge
