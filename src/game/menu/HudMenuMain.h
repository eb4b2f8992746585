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
  explicit HudMenuMain(const scenes::Menu& request) : request_(request), level_(request.level) {}
  void onCreate() override;
  void shown() override;
  void interrupted() override { page_->interrupted(); }
  void leaving() override { page_->leaving(); }
  static HudMenuMain* getExistInstance();

  // Opens a page in place of the present one, which fades first. While one page gives way to another, a further call
  // does nothing. Some pages stay closed to some players, who are told why. `detail` means something else for each
  // page; for the levels it is the stage, which the other pages lead back to.
  void open(scenes::Page page, int detail = -1);
  bool isChanging() const { return changing_; }  // one page gives way to another
  void buyDiamonds();
  void back();
  void onReturn();
  // Switches all buttons of both bars but the way back and the gifts for invitations.
  void setBtnMouseAll(bool able) {
    top_->setBtnMouse(able);
    bottom_->setBtnMouse(able);
  }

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

  const scenes::Menu request_;
  int stage_ = -1;  // the stage whose levels the other pages lead back to; -1 leads back to the stages
  int level_;       // for the first page, if that has the levels: the one whose information opens
  const Row* row_ = nullptr;
  base::Ref<platform::Container> pages_;
  base::Ref<common::MenuPage> page_;
  base::Ref<HudTopInfos> top_;
  base::Ref<HudBottomBtns> bottom_;
  bool changing_ = false;
};

void comingSoon();            // tells the player that something can't be opened yet
void logButton(int subType);  // notes in the usage log that this button was pressed

}  // namespace menu
