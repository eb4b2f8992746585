#pragma once
// What one sees after the title screen: a page between two bars, and the way back.
#include "engine/resources/Drawing.h"
#include "game/common/MenuPage.h"
#include "game/menu/HudBottomBtns.h"
#include "game/menu/HudTopInfos.h"
#include "game/scenes/Scenes.h"

namespace menu {

class HudMenuMain : public scenes::Scene {
 public:
  explicit HudMenuMain(const scenes::Menu& wish) : wish_(wish) {}
  void onCreate() override;
  void shown() override { top_->tweenBtnInviteGiftToAppear(); }
  void interrupted() override { page_->interrupted(); }
  void leaving() override { page_->leaving(); }
  static HudMenuMain* getExistInstance();

  // In place of the present page, which fades first; while one gives way to another, nothing happens. Some pages stay
  // closed to some players, who are told. `detail` is the page's own matter; of the levels it is the stage, to which
  // one comes back from other pages.
  void open(scenes::Page page, int detail = -1);
  void buyDiamonds();
  void back();
  void onReturn();
  void setBtnMouseAll(bool able) { top_->setBtnMouse(able), bottom_->setBtnMouse(able); }  // all but the way back

 private:
  struct Row;
  static const Row kPages[];
  static const Row& rowOf(scenes::Page page);
  static bool exists(const Row& row);
  const Row& home() const;
  void change(const Row& row, int detail);
  void replace(const Row& row, int detail);
  void show(const Row& row, int detail);
  void leaveMenu();

  const scenes::Menu wish_;
  int stage_ = -1;  // whose levels lie behind the other pages; -1: all stages
  const Row* row_ = nullptr;
  base::Ref<platform::Container> pages_;
  base::Ref<common::MenuPage> page_;
  base::Ref<HudTopInfos> top_;
  base::Ref<HudBottomBtns> bottom_;
  bool changing_ = false;
};

void comingSoon();            // says so of what cannot be opened yet
void logButton(int subType);  // of the usage log

}  // namespace menu
