#pragma once
// Frame animations. A `BitmapMovie` contains a `BitmapMovieClip`, which shows the frames. Views move, scale and tint
// the movie, never the clip. `gotoAndPlay`, `gotoAndStop` and `gotoFrame2` count frames from 1, all other functions
// from 0. A movie without frames shows nothing, and never calls back.
#include <functional>

#include "engine/media/Bitmap.h"

namespace media {

class BitmapMovieClip : public platform::Image {
 public:
  using Callback = std::function<void()>;
  using Frames = std::vector<base::Ref<BitmapData>>;

  const Frames& frames() const { return animation_ ? animation_->frames : noFrames(); }
  void setFrames(AnimationRes animation);  // stops at the first frame; null: shows nothing
  int currentFrame() const { return current_; }
  int numFrames() const { return int(frames().size()); }
  BitmapData* currentBitmapFrameInfo() const;

  void play() { playing_ = true; }
  void stop() { playing_ = false; }
  double delay() const { return frameDuration_ * 1000; }  // ms per frame
  void setDelay(double milliseconds);                     // doesn't change the current frame

  void gotoFrame(int index);  // `index` is clamped to the existing frames; calls no callbacks
  void nextFrame();
  // Plays from the frame before `startFrame` on. Calls `process` at `funcFrame`, and `complete` at `endFrame`. If both
  // are the same frame, `process` is never called.
  void gotoThenDo(int startFrame, int endFrame, int funcFrame, Callback complete = {}, Callback process = {});
  void goStartToEndThenDo(Callback complete = {}, Callback process = {}, int processFrame = -1);
  // The callback runs once, when playback shows this frame. A late step can skip any frame but the last, and then the
  // callback has to wait for the next round.
  void setFrameFunc(int index, Callback callback);
  void clearFrameFunc() { callbacks_.clear(); }

  void advanceTime(double seconds) override;

 private:
  static const Frames& noFrames();
  bool hasCallback(int index) const;
  bool runCallback(int index);
  void show();

  AnimationRes animation_;
  double frameDuration_ = 1 / 24., time_ = 0;  // s
  int current_ = 0;
  bool playing_ = false;
  std::vector<std::pair<int, Callback>> callbacks_;
};

class BitmapMovie : public Sprite {
 public:
  using Callback = BitmapMovieClip::Callback;
  explicit BitmapMovie(AnimationRes frames = {}) : initialFrames_(std::move(frames)) {}
  void onCreate() override;

  void play();
  void stop();
  // True from `play` to `stop`, even if there are no frames, or if `setFrameInfo` has halted the movie.
  bool isPlaying() const { return playing_; }
  void nextFrame();
  void gotoAndPlay(int frame);
  void gotoAndStop(int frame);
  void gotoFrame2(int frame);  // keeps playing, or stays stopped
  void gotoThenDo(int startFrame, int endFrame, int funcFrame, Callback complete = {}, Callback process = {});
  // Plays from the first frame. Calls `process` at frame `processFrame`, by default in the middle, and `complete` at
  // the last frame. Then the movie continues in a loop. Use `process` only for what may be left out: a late step can
  // skip its frame, and a movie with one or two frames has no middle.
  void goStartToEndThenDo(Callback complete = {}, Callback process = {}, int processFrame = -1);
  // The same, but the movie stops at the last frame. With `isEndRemoved`, it is removed after showing that frame.
  void goStartToEndThenStopDo(
      bool isEndRemoved = false, Callback complete = {}, Callback process = {}, int processFrame = -1);
  void clearFrameFunc();

  double timerDelay() const;  // ms per frame; 0, and can't be set, until the movie gets its first frames
  void setTimerDelay(double milliseconds);
  std::optional<base::Point> relativeOffsetPt() const;
  void setRelativeOffsetPt(std::optional<base::Point> offset);
  base::Point totalOffsetPt() const;  // position of the current frame, including its trimmed border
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

  virtual void recycle();  // resets the movie, so that a pool can reuse it
  void dispose() override;

 protected:
  virtual void init(AnimationRes frames);  // creates the clip when the first frames are set
  void updatePlayStatus();

 private:
  AnimationRes initialFrames_;
  base::Ref<BitmapMovieClip> clip_;
  bool playing_ = false;
};

// A movie that also applies the offset and the delay of its animation. Its labels are used only in a
// `Character_Animation`; otherwise `getActionLabelFrame` finds none.
class BitmapMovie_Timer : public BitmapMovie {
 public:
  explicit BitmapMovie_Timer(double delay = 40, AnimationRes frames = {})
      : BitmapMovie(std::move(frames)), constructorDelay_(delay) {}

  const AnimationRes& resInfo() const { return resInfo_; }
  void setResInfo(AnimationRes info);
  virtual bool isResLoaded() const { return totalFrames() > 0; }
  int getActionLabelFrame(std::string_view label) const;  // frame index, or -1 if there is no such label
  void goStartToEndThenDoByLabel(
      Callback complete, Callback process = {}, std::string_view processLabel = "", int processFrameOffset = 0);
  void recycle() override;

 protected:
  void init(AnimationRes frames) override;
  void apply(const Animation& animation);  // sets offset and delay, if the animation has them
  AnimationRes labels_;                    // the animation whose labels are used

 private:
  double constructorDelay_;
  AnimationRes resInfo_;
};

}  // namespace media
