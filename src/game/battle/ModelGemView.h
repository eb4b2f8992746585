#pragma once
// One gem as one sees it. It follows its model, and answers what happens to it with stretching, squashing, shaking and
// fading; what others hang on `overlay` moves and goes with it.
#include "engine/forms/View.h"
#include "engine/media/Character_Animation.h"
#include "rules/board/ModelGem.h"

namespace battle {

class ModelGemView : public forms::View {
 public:
  // Its overlay lies in a layer above all gems, so that these are drawn at once.
  ModelGemView(base::Ref<board::ModelGem> gem, platform::Container& overlays)
      : gem_(std::move(gem)), overlay_(base::make<platform::Container>()) {
    overlays.addChild(overlay_);
  }
  void onCreate() override;

  void follow();  // called once a frame
  void setSelected(bool selected);
  void refuse();                        // shakes its head
  int color() const { return color_; }  // the gem's colour, or the one it had until it went
  platform::Container& overlay() const { return *overlay_; }

 private:
  void handle(board::ModelGem::Event event);
  void showKind();
  void showMarks();
  void recoverDeformation();
  void deform(const platform::Member& member, double from);
  void addTips();
  void leave();
  void ended() override { overlay_->removeFromParent(true); }
  void toStand();
  void toHelp();
  // Bombs and colourful gems have one movement, which always runs.
  bool isAlwaysMoving() const { return gem_->isGemLType() || !gem_->isGemGeneral(); }

  base::Ref<board::ModelGem> gem_;
  const base::Ref<platform::Container> overlay_;
  base::Ref<media::Character_Animation> movie_;
  base::Ref<platform::DisplayObject> lock_, help_, tips_;
  int color_ = -1;
  bool selected_ = false, helping_ = false, leaving_ = false;
};

}  // namespace battle
