#pragma once
// A player's look in one picture, as wide as its scene: before it stand his character and his flower.
#include "engine/media/Bitmap.h"
#include "game/common/HeartFlowerViewSpine.h"

namespace common {

class BoxCellShow : public forms::View {
 public:
  struct Shows {  // numbers of the pictures; -1 shows none
    int scene = -1, character = -1, flower = -1;
  };
  explicit BoxCellShow(bool mirrored = false) : mirrored_(mirrored) {}
  void onCreate() override;

  const Shows& shows() const { return shows_; }
  void setShows(const Shows& shows);

  void toIdle();    // idles, and has some fun from time to time
  void toFun();     // has some fun at once
  void toCheer();   // has won
  void toDefeat();  // has lost

 private:
  void showScene();
  template <class Figure>
  void replace(base::Ref<Figure>& figure, int id, base::Point place);
  void maybeFun();

  const bool mirrored_;
  Shows shows_;
  base::Ref<media::Bitmap> scene_;
  base::Ref<PVPCharacterShowMovie> character_;
  base::Ref<HeartFlowerViewSpine> flower_;
  bool isPlayingWinOrLoseAction_ = false;
};

}  // namespace common
