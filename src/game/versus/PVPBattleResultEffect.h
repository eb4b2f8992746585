#pragma once
// The big words of a versus battle, in the middle of the screen, one at a time.
#include "engine/forms/View.h"
#include "engine/media/TweenShadowVexel.h"

namespace versus {

class PVPBattleResultEffect : public forms::View {
 public:
  enum Word { Go = 4, Win, Lose, Draw };
  enum Entrance { DropIn, Burst };  // the first stays until `hide`, the second flies apart by itself
  using Done = std::function<void()>;

  // `entered` is also called when the picture can't be loaded.
  static void show(Word word, Entrance entrance, Done entered = {});
  static void hide(Done gone);  // fades

  PVPBattleResultEffect(Word word, Entrance entrance, Done entered)
      : word_(word), entrance_(entrance), entered_(std::move(entered)) {}
  void onCreate() override;

 private:
  void tweenToAppear();
  void tweenShadow();
  void answer();
  void ended() override;

  const Word word_;
  const Entrance entrance_;
  Done entered_;
  base::Ref<media::Bitmap> image_;
  base::Ref<media::TweenShadowVexel> trail_;
};

}  // namespace versus
