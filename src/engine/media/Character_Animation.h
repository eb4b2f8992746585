#pragma once
// A character with several actions, such as walking and attacking. It can face left or right.
#include "engine/media/BitmapMovie.h"

namespace media {

class Character_Animation : public BitmapMovie_Timer {
 public:
  explicit Character_Animation(double delay = 40, ActionTable table = {}, bool orientation = true)
      : BitmapMovie_Timer(delay), table_(std::move(table)), forward_(orientation) {}
  void onCreate() override;

  void setActionResAllArr(ActionTable table);  // keeps the current action, and stops at its first frame
  bool isResLoaded() const override { return bool(table_); }

  bool orient() const { return forward_; }
  void setOrient(bool forward);

  void gotoAction(int index, bool isStop = false, int frame = 1);
  // Plays action `startIndex`. At its end, changes to action `returnIndex`, unless that is -1, and calls `complete`.
  void gotoActionThenChangeDo(
      int startIndex, int returnIndex, Callback complete = {}, Callback process = {},
      std::string_view processLabel = "", int processFrameOffset = 0);
  int currentAction() const { return action_; }

  void recycle() override;
  void dispose() override;

 protected:
  int action_ = 0;

 private:
  AnimationRes actionAt(int index) const;
  void show(const AnimationRes& action);
  ActionTable table_;
  bool forward_;
};

}  // namespace media
