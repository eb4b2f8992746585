#pragma once
// A soldier on the lane as one sees it: it walks, strikes, is thrown back, and shows what acts on it.
#include "engine/forms/View.h"
#include "engine/media/Character_Animation.h"
#include "rules/lane/ModelLanx.h"

namespace battle {

class ModelLanxView : public forms::View {
 public:
  // Effects are shown beside it, in what holds it. `mirrored`: its picture looks the other way.
  ModelLanxView(base::Ref<lane::ModelLanx> unit, base::Ref<platform::Container> effects, bool mirrored = false)
      : unit_(std::move(unit)), effects_(std::move(effects)), mirrored_(mirrored) {}
  void onCreate() override;
  void follow();  // once a frame
  void cheer();   // until the end

 private:
  void hear(lane::Sign sign);
  void flash(std::uint32_t key, double lift);
  void showBuff();
  void addHalo();
  void addMark();
  void die();
  void ended() override;

  base::Ref<lane::ModelLanx> unit_;
  base::Ref<platform::Container> effects_;
  const bool mirrored_;
  base::Ref<media::Character_Animation> movie_;
  base::Ref<platform::DisplayObject> buff_;
  int shownBuff_ = -1;
  bool left_ = false;  // the lane; the view ends by itself
};

void raiseGhost(const base::Ref<platform::Container>& into, base::Point at);  // of who has died there

}  // namespace battle
