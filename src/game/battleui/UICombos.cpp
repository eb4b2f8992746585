/*
 * Queues the combo counts that arrive as events and shows them one after another. `handle` fills
 * the queue, `showNext` takes from it, and the end of each pop calls `showNext` again. While
 * `isPopping_` is set, new counts just wait.
 */
#include "game/battleui/UICombos.h"

#include <algorithm>

#include "engine/core/GlobalEventManager.h"
#include "engine/media/SoundManager.h"

namespace battleui {

using platform::Tween;
namespace ease = platform::ease;
namespace prop = platform::prop;

void UICombos::onCreate() {
  View::onCreate();
  setTouchable(false);
  auto drawing = drawing_.in("combos");
  const base::Rect& word = drawing.at("ui_combos").box;
  // The counter is scaled around the middle of the word.
  setPosition(word.x + word.width / 2, word.y + word.height / 2);
  inner_ = base::make<platform::Container>();
  addChild(inner_);
  drawing.picture(*inner_, "ui_combos");
  count_ = drawing.field(*inner_, "combos", "0");
  inner_->setAutoAlpha(0);
  core::GlobalEventManager::add(
      this, board::CombosManager::SYNC_COMBOS_VIEW_CHANGED, base::handler(this, &UICombos::handle));
}

void UICombos::handle(int count) {
  if (count > 0) media::SoundManager::getInstance().playCombosBgs(count);
  // A first combo has its sound, but no number.
  if (count == 1) return;
  pending_.push_back(count);
  if (!isPopping_) showNext();
}

// A 0 is dropped if another count waits behind it: with 0 and 3 in the queue, 3 pops up without a
// fade in between.
void UICombos::showNext() {
  while (pending_.size() > 1 && pending_.front() == 0) pending_.pop_front();
  if (pending_.empty()) return;
  int count = pending_.front();
  pending_.pop_front();
  if (count == 0) {
    if (std::exchange(isShown_, false) || board_.isOver())
      Tween::to(
          inner_.get(), board_.isOver() ? 0.3 : 3, {{prop::autoAlpha, 0}}, ease::quadOut,
          {.life = scope_, .replaceAll = true});
    return;
  }
  count_->setText(std::to_string(count));
  isPopping_ = isShown_ = true;
  // A slow fade may still be running and would go on lowering the alpha of the new number.
  Tween::stopAll(inner_.get());
  inner_->setAutoAlpha(1);
  inner_->setScale(1);
  // Runs from these values to the scale and alpha set above. The start scale is 0.6 for 2 combos,
  // 0.3 for 5, and 0 from 8 on.
  Tween::to(
      inner_.get(), 0.2, {{prop::scale, std::max(0.6 - 0.1 * (count - 2), 0.)}, {prop::alpha, 0.6}}, ease::backOut,
      {.life = scope_, .from = true, .completed = [this] {
         isPopping_ = false;
         showNext();
       }});
}

}  // namespace battleui
