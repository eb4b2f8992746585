#pragma once
// Shows a player's costume: the character and the flower in front of a scene.
#include "engine/media/Bitmap.h"
#include "game/common/HeartFlowerViewSpine.h"

namespace common {

class BoxCellShow : public forms::View {
 public:
  struct Costume {  // keys of the images; -1 shows none
    int scene = -1, character = -1, flower = -1;
  };
  explicit BoxCellShow(bool mirrored = false) : mirrored_(mirrored) {}
  void onCreate() override;

  const Costume& costume() const { return costume_; }
  void setCostume(const Costume& costume);

  void toIdle();    // idles, and plays a funny animation now and then
  void toFun();     // plays the funny animation immediately
  void toCheer();   // the player has won
  void toDefeat();  // the player has lost

 private:
  void showScene();
  template <class Figure>
  void replace(base::Ref<Figure>& figure, int id, base::Point position);
  void maybeFun();

  const bool mirrored_;
  Costume costume_;
  base::Ref<media::Bitmap> scene_;
  base::Ref<PVPCharacterShowMovie> character_;
  base::Ref<HeartFlowerViewSpine> flower_;
  bool isPlayingWinOrLoseAction_ = false;
};

}  // namespace common
