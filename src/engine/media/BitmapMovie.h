#pragma once
// Frame animations. A movie wraps one clip, which the animation clock advances; views move, scale, tint and mirror the
// movie, never the clip. Frame numbers of the gotos count from 1, indices elsewhere from 0. A movie without frames
// shows nothing and its ranged plays never call back.
#include <functional>

#include "engine/media/Bitmap.h"

namespace media {

class BitmapMovieClip : public platform::FrameClipBase {
 public:
  using Callback = std::function<void()>;
  using Frames = std::vector<base::Ref<BitmapData>>;

  const Frames& frames() const { return animation_ ? animation_->frames : noFrames(); }
  void setFrames(AnimationRes animation);  // shows the first one, stopped; none: shows nothing
  int currentFrame() const { return current_; }
  int numFrames() const { return int(frames().size()); }
  BitmapData* currentBitmapFrameInfo() const;

  double delay() const { return duration_ * 1000; }  // ms for each frame
  void setDelay(double milliseconds);                // keeps the place within the animation

  void gotoFrame(int index);  // clamped; callbacks stay silent
  void nextFrame();
  void gotoThenDo(int startFrame, int endFrame, int funcFrame, Callback complete = {}, Callback process = {});
  void goStartToEndThenDo(Callback complete = {}, Callback process = {}, int processFrame = -1);
  void setFrameFunc(int index, Callback callback);  // runs once, when a step lands on that frame
  void clearFrameFunc() { callbacks_.clear(); }

  void advanceTime(double seconds) override;
  void clear() override;

 private:
  static const Frames& noFrames();
  bool isAwaited(int index) const;
  bool runCallback(int index);
  void show();

  AnimationRes animation_;
  double duration_ = 1 / 24., time_ = 0;  // s
  int current_ = 0;
  std::vector<std::pair<int, Callback>> callbacks_;
};

class BitmapMovie : public Sprite {
 public:
  using Callback = BitmapMovieClip::Callback;
  explicit BitmapMovie(AnimationRes frames = {}) : first_(std::move(frames)) {}
  void onCreate() override;

  void play();
  void stop();
  bool isPlaying() const { return playing_; }  // as asked for
  void nextFrame();
  void gotoAndPlay(int frame);
  void gotoAndStop(int frame);
  void gotoFrame2(int frame);  // play state unchanged
  void gotoThenDo(int startFrame, int endFrame, int funcFrame, Callback complete = {}, Callback process = {});
  // From the start: `process` in the middle or at a given index, `complete` on the last frame; then it loops on.
  void goStartToEndThenDo(Callback complete = {}, Callback process = {}, int processFrame = -1);
  // The same, then it stops; with `isEndRemoved` the last picture stands as long as the others, and the movie goes.
  void goStartToEndThenStopDo(
      bool isEndRemoved = false, Callback complete = {}, Callback process = {}, int processFrame = -1);
  void clearFrameFunc();

  double timerDelay() const;  // ms; 0 without a clip
  void setTimerDelay(double milliseconds);
  std::optional<base::Point> relativeOffsetPt() const;
  void setRelativeOffsetPt(std::optional<base::Point> offset);
  base::Point totalOffsetPt() const;  // offset and trimmed border of the current frame, whole
  int realWidth() const;              // of the current frame; 0 without one
  int realHeight() const;
  base::Point getRealCenterPoint(
      double offsetX = 0, double offsetY = 0, double divideX = 0.5, double divideY = 0.5) const;

  void setFrameInfo(AnimationRes frames);
  int currentFrame() const { return clip_ ? clip_->currentFrame() : 0; }
  int totalFrames() const { return clip_ ? clip_->numFrames() : 0; }
  BitmapData* currentBitmapFrameInfo() const { return clip_ ? clip_->currentBitmapFrameInfo() : nullptr; }
  BitmapMovieClip* bitmapMovieClip() const { return clip_.get(); }
  void setSmoothing(bool smooth);

  virtual void recycle();  // back to a state in which a pool can hand it out again
  void dispose() override;

 protected:
  virtual void init(AnimationRes frames);  // the first frames make the clip
  void updatePlayStatus();

 private:
  AnimationRes first_;
  base::Ref<BitmapMovieClip> clip_;
  bool playing_ = false;
};

// Takes offset, delay and labels along with the frames.
class BitmapMovie_Timer : public BitmapMovie {
 public:
  explicit BitmapMovie_Timer(double delay = 40, AnimationRes frames = {})
      : BitmapMovie(std::move(frames)), firstDelay_(delay) {}

  const AnimationRes& resInfo() const { return resInfo_; }
  void setResInfo(AnimationRes info);
  virtual bool isResLoaded() const { return totalFrames() > 0; }
  int getActionLabelFrame(std::string_view label) const;  // index, or -1
  void goStartToEndThenDoByLabel(
      Callback complete, Callback process = {}, std::string_view processLabel = "", int processFrameOffset = 0);
  void recycle() override;

 protected:
  void init(AnimationRes frames) override;
  void apply(const Animation& animation);  // offset and delay, where given
  AnimationRes labels_;                    // searched for labels

 private:
  double firstDelay_;
  AnimationRes resInfo_;
};

}  // namespace media
