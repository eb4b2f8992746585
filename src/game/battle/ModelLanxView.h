#pragma once
// A soldier on the lane as one sees it: it walks, strikes, is thrown back, and shows what acts on it.
#include "engine/forms/View.h"
#include "engine/media/Character_Animation.h"
#include "rules/lane/ModelLanx.h"

namespace battle {

class ModelLanxView : public forms::View {
 public:
  // Effects are added to `effects`. With `mirrored` it is a rival's soldier: blue, and looking
  // the other way.
  ModelLanxView(base::Ref<lane::ModelLanx> unit, base::Ref<platform::Container> effects, bool mirrored = false)
      : unit_(std::move(unit)), effects_(std::move(effects)), mirrored_(mirrored) {}
  void onCreate() override;
  void follow();  // called once a frame
  void cheer();   // the soldier cheers until the battle's scene ends

 private:
  void handle(lane::UnitEvent sign);
  void flash(std::uint32_t key, double lift);
  void showBuff();
  double overHead(const media::BitmapMovie& sign) const;
  void addHalo();
  void addMark();
  void land(std::function<void()> then);
  void die();
  void ended() override;

  base::Ref<lane::ModelLanx> unit_;
  base::Ref<platform::Container> effects_;
  const bool mirrored_;
  base::Ref<media::Character_Animation> movie_;
  base::Ref<platform::DisplayObject> buff_;
  int shownBuff_ = -1;
  bool left_ = false;  // the soldier has died or cheers, and takes no further part in the battle
};

// Shows the ghost of a unit that has died at this point.
void raiseGhost(const base::Ref<platform::Container>& into, base::Point at);

}  // namespace battle
