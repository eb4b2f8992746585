#pragma once
// In this window, the player places heroes on the lane, or casts their magic. It opens before a battle, and when the
// player taps the lane during the battle. It covers the board, but not the lane, where `LanxTouch` handles the touches.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "game/battle/LanxTouch.h"

namespace battle {

inline resources::ScreenAtlas FormLanxResourceManager{"brenlowres/lanx/FormLanx"};

// Shows one hero, or the hero's magic while the hero is on the lane.
class HeroBoxLanx : public forms::View {
 public:
  HeroBoxLanx(const LanxTouch& touch, lane::HeroPlacement& heroes, const resources::Drawing& drawing, int number);
  void onCreate() override;

  void setBoxContent(lane::HeroDataLanx* hero);  // null empties the box
  lane::HeroDataLanx* heroData() const { return heroData_; }
  void bindClick(std::function<void()> clicked);

 private:
  void update();
  // Adds an image. The drawing contains it only for the first box, so its position is shifted to this box.
  base::Ref<platform::DisplayObject> put(const char* picture);

  const LanxTouch& touch_;
  lane::HeroPlacement& heroes_;
  const resources::Drawing drawing_;
  const std::string group_;
  lane::HeroDataLanx* heroData_ = nullptr;
  base::Ref<platform::DisplayObject> selected_, icon_back_, icon_skill_, img_hero_;
};

class FormLanx : public forms::Window<FormLanx> {
 public:
  static constexpr int HERO_BOXES_PER_PAGE = 10;
  static auto& art() { return FormLanxResourceManager; }
  // When the window closes, it calls `start` to begin or continue the battle, or `giveUp` to leave it.
  FormLanx(
      base::Ref<Battle> battle, base::Ref<LanxTouch> touch, std::function<void()> start, std::function<void()> giveUp);

 private:
  void build() override;
  void back() override { closeThen(start_); }
  void onDisposed() override;
  void appear();
  void initHeroDatas();
  void turnPage(int by);
  void clickBox(HeroBoxLanx& box);
  void toggle(LanxTouch::Task task);
  void update();
  void startBattle();
  void closeThen(const std::function<void()>& then);

  const base::Ref<Battle> battle_;
  const base::Ref<LanxTouch> touch_;
  const std::function<void()> start_, giveUp_;
  int cur_page_ = 0, max_page_ = 0;
  std::vector<base::Ref<HeroBoxLanx>> hero_boxes_;
  base::Ref<platform::DisplayObject> mc_rope_1_, mc_rope_2_, btn_prev_, btn_next_, btn_remove_, btn_drag_,
      btn_start_battle_, btn_giveup_battle_;
};

}  // namespace battle
