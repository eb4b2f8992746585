#pragma once
// A clip whose frames are containers, of which one is visible: for example, a button with a normal and a pressed state.
// The clip can also play its frames, by default one for each frame that the game draws. Frames are counted from 1.
#include <functional>

#include "engine/media/Bitmap.h"

namespace media {

class MovieClip : public Sprite {
 public:
  explicit MovieClip(int totalFrames = 0) : frames_(std::size_t(std::max(0, totalFrames))) {}
  void onCreate() override;

  void play();
  void stop();
  void gotoAndPlay(int frame);
  void gotoAndStop(int frame);
  void nextFrame();
  int currentFrame() const { return step_ + 1; }
  int totalFrames() const { return int(frames_.size()) * repeat_; }
  bool isPlaying() const { return playing_; }
  void setRepeat(int steps) {  // shows each frame for this many steps; all frame numbers then count steps
    repeat_ = std::max(1, steps);
  }

  platform::DisplayObject* childByName(std::string_view name) const override;  // in the visible frame
  Sprite* frameAt(int frame) const;  // `frame` is clamped; null if there are none
  void addObjToFrame(const base::Ref<platform::DisplayObject>& object, int frame, double x = 0, double y = 0);

  // Both functions play the clip from the start. They call `process` at step `processFrame`, counted from 0 and by
  // default in the middle, but never at step 0. They call `complete` one step after the last one. Then
  // `goStartToEndThenDo` starts over, and `goStartToEndThenStopDo` stops.
  using Callback = std::function<void()>;
  void goStartToEndThenDo(Callback complete = {}, Callback process = {}, int processFrame = -1);
  void goStartToEndThenStopDo(
      bool isEndRemoved = false, Callback complete = {}, Callback process = {}, int processFrame = -1);

  void dispose() override;

 private:
  void show(int step);
  std::vector<base::Ref<Sprite>> frames_;
  int step_ = 0, repeat_ = 1, processStep_ = 0;
  bool playing_ = false;
  Callback complete_, process_;
};

}  // namespace media
