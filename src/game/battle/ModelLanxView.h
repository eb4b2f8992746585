#pragma once
// Draws one unit on the lane: it walks, strikes, is knocked back, and shows the effects that act on it.
#include "engine/forms/View.h"
#include "engine/media/Character_Animation.h"
#include "rules/lane/ModelLanx.h"

namespace battle {

class ModelLanxView : public forms::View {
 public:
  // `effects` is the layer for effects that outlast the unit. `mirrored` is for the rival's soldiers in versus play,
  // which are blue and face the other way. The unit fades in after `delay` seconds.
  ModelLanxView(
      base::Ref<lane::ModelLanx> unit, base::Ref<platform::Container> effects, bool mirrored = false, double delay = 0)
      : unit_(std::move(unit)), effects_(std::move(effects)), mirrored_(mirrored), delay_(delay) {}
  void onCreate() override;
  bool update();  // called once a frame; returns whether the unit was frozen or has thawed
  bool isInIce() const;

 private:
  void handle(lane::UnitEvent event);
  void flash(std::uint32_t key, double lift);
  void showBuff();
  double signY(const media::BitmapMovie& sign) const;
  void addHalo();
  void addMark();
  void die();
  void onDisposed() override;

  base::Ref<lane::ModelLanx> unit_;
  base::Ref<platform::Container> effects_;
  const bool mirrored_;
  const double delay_;
  base::Ref<media::Character_Animation> movie_;
  base::Ref<platform::DisplayObject> buff_, mark_;
  int shownBuff_ = -1;
  bool isDetached_ = false;  // the unit has died, and no longer follows its model
};

// Shows a ghost that rises from this point.
void raiseGhost(const base::Ref<platform::Container>& into, base::Point at);

}  // namespace battle
