#pragma once
// The menu, which follows the title screen. It shows one page at a time, between an upper and a lower bar.
#include "engine/resources/Drawing.h"
#include "game/common/MenuPage.h"
#include "game/menu/HudBottomBtns.h"
#include "game/menu/HudTopInfos.h"
#include "game/scenes/Scenes.h"

namespace menu {

class HudMenuMain : public scenes::Scene {
 public:
  explicit HudMenuMain(const scenes::Menu& request) : request_(request) {}
  void onCreate() override;
  void shown() override;
  void interrupted() override { page_->interrupted(); }
  void leaving() override { page_->leaving(); }
  static HudMenuMain* getExistInstance();

  // Replaces the current page with another one. Does nothing while pages are already changing. If the player can't open
  // the page yet, a message says why. The meaning of `detail` depends on the page; for `Page::Levels`, it is the stage.
  void open(scenes::Page page, int detail = -1);
  void buyDiamonds();
  common::Counter counter() const;  // the counter that the upper bar shows for this page
  void back();

 private:
  struct Row;
  static const Row kPages[];
  static const Row& rowOf(scenes::Page page);
  static bool exists(const Row& row);
  const Row& homeRow() const;
  void changePage(const Row& row, int detail);
  void replacePage(const Row& row, int detail);
  void show(const Row& row, int detail);
  void updateButtons();
  void leaveMenu();

  const scenes::Menu request_;
  int stage_ = -1;  // other pages return to the levels of this stage; -1: to the list of stages
  const Row* row_ = nullptr;
  base::Ref<platform::Container> pages_;
  base::Ref<common::MenuPage> page_;
  base::Ref<HudTopInfos> top_;
  base::Ref<HudBottomBtns> bottom_;
  bool changing_ = false;  // one page is being replaced with another
};

void comingSoon();            // tells the player that something can't be opened yet
void logButton(int subType);  // adds a press of this button to the usage log

}  // namespace menu
