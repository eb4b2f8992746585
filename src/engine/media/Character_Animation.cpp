/*
 * Shows one action of a table at a time, and faces the figure by the sign of its horizontal scale.
 * Changes of action go through `show`, which swaps labels and frames together. The chosen index is
 * kept even without a table, so a table that arrives later shows that action.
 */
#include "engine/media/Character_Animation.h"

#include <cmath>

namespace media {

void Character_Animation::onCreate() {
  BitmapMovie_Timer::onCreate();
  setActionResAllArr(table_);
  setOrient(forward_);
}

AnimationRes Character_Animation::actionAt(int index) const {
  return table_ && index >= 0 && index < int(table_->size()) ? (*table_)[std::size_t(index)] : nullptr;
}

void Character_Animation::show(const AnimationRes& action) {
  labels_ = action;
  setFrameInfo(action);
  // Follows `setFrameInfo`, which may first have to create the clip that takes the offset and
  // delay.
  if (action) apply(*action);
}

void Character_Animation::setActionResAllArr(ActionTable table) {
  table_ = table && !table->empty() ? std::move(table) : nullptr;
  show(actionAt(action_));
}

void Character_Animation::setOrient(bool forward) {
  forward_ = forward;
  // The absolute value keeps repeated calls from flipping the figure back.
  setScaleX(forward ? std::abs(scaleX()) : -std::abs(scaleX()));
}

void Character_Animation::gotoAction(int index, bool isStop, int frame) {
  clearFrameFunc();
  action_ = index;
  AnimationRes action = actionAt(index);
  show(action);
  if (!action) return;
  if (isStop)
    gotoAndStop(frame);
  else
    gotoAndPlay(frame);
}

void Character_Animation::gotoActionThenChangeDo(
    int startIndex, int returnIndex, Callback complete, Callback process, std::string_view processLabel,
    int processFrameOffset) {
  // Comes first, because the label lookup below uses the labels of the new action.
  gotoAction(startIndex, true);
  goStartToEndThenDoByLabel(
      [this, returnIndex, complete = std::move(complete)] {
        // The switch precedes `complete`, which can therefore choose yet another action.
        if (returnIndex > -1) gotoAction(returnIndex);
        if (complete) complete();
      },
      std::move(process), processLabel, processFrameOffset);
}

void Character_Animation::recycle() {
  table_ = nullptr;
  action_ = 0;
  BitmapMovie_Timer::recycle();
}

void Character_Animation::dispose() {
  table_ = nullptr;
  action_ = 0;
  BitmapMovie_Timer::dispose();
}

}  // namespace media
