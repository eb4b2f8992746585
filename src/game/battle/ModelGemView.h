#pragma once
// Draws one gem. It follows its model, and stretches, squashes or fades when the model reports an event. Everything
// that sits on the gem is a child of `overlay`, which moves and fades with it.
#include "engine/forms/View.h"
#include "engine/media/Character_Animation.h"
#include "rules/arena/Arena.h"
#include "rules/board/ModelGem.h"

namespace battle {

class ModelGemView : public forms::View {
 public:
  // The overlay is added to `overlays`, a layer above all gems, so that all gems can be drawn in one batch.
  ModelGemView(base::Ref<board::ModelGem> gem, const arena::Arena& arena, platform::Container& overlays)
      : gem_(std::move(gem)), arena_(arena), overlay_(base::make<platform::Container>()) {
    overlays.addChild(overlay_);
  }
  void onCreate() override;

  void update();  // called once a frame
  void setSelected(bool selected);
  void refuse();                        // shakes the gem, to show that it can't be moved
  int color() const { return color_; }  // keeps the last color when the gem has been removed
  platform::Container& overlay() const { return *overlay_; }

 private:
  void handle(board::ModelGem::Event event);
  void showType();
  bool isLocked() const { return gem_->isGemMirage() || arena_.isCellLocked(gem_->cell); }
  void showMarks();
  void showIcon(base::Ref<platform::Container>& icon, std::uint32_t key, double offsetY, bool shown);
  void recoverDeformation();
  void deform(const platform::Member& member, double from);
  void addTips();
  void leave();
  void onDisposed() override { overlay_->removeFromParent(true); }
  void toStand();
  void callHelp();
  void pauseHelp();
  // Bombs, rainbow flowers and phantoms have only one animation, which always plays.
  bool isAlwaysMoving() const { return gem_->isGemLType() || !gem_->isGemGeneral(); }

  base::Ref<board::ModelGem> gem_;
  const arena::Arena& arena_;
  const base::Ref<platform::Container> overlay_;
  base::Ref<media::Character_Animation> movie_;
  base::Ref<platform::Container> lock_, help_;
  base::Ref<platform::DisplayObject> tips_;
  int color_ = -1;
  bool isSelected_ = false, isLeaving_ = false;
};

}  // namespace battle
