#pragma once
// The large banners of a versus battle: "Go" at the start, and the result at the end. Only one is visible at a time.
#include "engine/forms/View.h"
#include "engine/media/TweenShadowVexel.h"

namespace versus {

class PVPBattleResultEffect : public forms::View {
 public:
  enum Banner { Go = 4, Win, Lose, Draw };
  enum Entrance { DropIn, Burst };  // `DropIn` stays until `hide`; `Burst` disappears by itself
  using Done = std::function<void()>;

  // Calls `entered` when the banner has appeared, or if its image can't be loaded.
  static void show(Banner banner, Entrance entrance, Done entered = {});
  static void hide(Done gone);  // fades it out

  PVPBattleResultEffect(Banner banner, Entrance entrance, Done entered)
      : banner_(banner), entrance_(entrance), entered_(std::move(entered)) {}
  void onCreate() override;

 private:
  void tweenToAppear();
  void tweenShadow();
  void finishEntrance();
  void onDisposed() override;

  const Banner banner_;
  const Entrance entrance_;
  Done entered_;
  base::Ref<media::Bitmap> image_;
  base::Ref<media::TweenShadowVexel> trail_;
};

}  // namespace versus
