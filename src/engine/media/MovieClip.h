#pragma once
// A clip with numbered frames, each a container of its own: buttons with a pressed look, icons read and unread. It may
// also play them, one step for each displayed frame. Frame numbers count from 1.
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
  void setRepeat(int steps) { repeat_ = std::max(1, steps); }  // steps that each frame lasts

  platform::DisplayObject* childByName(std::string_view name) const override;  // in the frame that is shown
  Sprite* frameAt(int frame) const;                                            // clamped; none without frames
  void addObjToFrame(const base::Ref<platform::DisplayObject>& object, int frame, double x = 0, double y = 0);

  // Plays from the start. `process` runs when its step (from 0; by default the middle) is reached, `complete` one step
  // after the last was shown. The first one then begins anew, the second stops.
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
