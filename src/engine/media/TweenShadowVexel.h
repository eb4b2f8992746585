#pragma once
// Leaves a trail behind an image or a frame animation: copies of it that fade out. They can have another color, and
// grow. They only add light, because many copies of a dark outline would become a black smear. If the image itself is
// invisible, only its copies show it, so they are solid.
#include <functional>

#include "engine/media/BitmapMovie.h"

namespace media {

class TweenShadowVexel : public base::Object {
 public:
  explicit TweenShadowVexel(
      platform::DisplayObject* target, double intervalTime = 80, double fadeOutTime = 400, double shadowScale = 1,
      std::uint32_t shadowColor = 0xFFFFFF)
      : target_(target), interval_(intervalTime), fade_(fadeOutTime), scale_(shadowScale), color_(shadowColor) {}

  struct Options {                                   // times in ms
    double duration = 0;                             // 0: until stopped
    double interval = -1, fadeOut = -1, scale = -1;  // -1: no change; after the second, copies are 2 × `interval` apart
    double loopInterval = -1, loopDuration = -1;     // only the first `loopDuration` of each `loopInterval` has copies
    std::uint32_t color = 0xFFFFFF;                  // white: no change
    std::function<void()> completed = {};            // called when `duration` has passed
  };
  void start(Options options);
  void start() { start(Options()); }
  void shadowOnce(Options options);  // `start` without loop options; restarts the duration of a running trail
  void stop();                       // existing copies still fade out
  bool isShadowing() const { return running_; }
  void setTarget(platform::DisplayObject* target);

 private:
  void set(Options& options);
  void run(bool restart);
  void onFrame();
  void makeImage();

  base::Weak<platform::DisplayObject> target_;
  double interval_, fade_, scale_;
  std::uint32_t color_;
  double duration_ = 0, loopInterval_ = 0, loopDuration_ = 0, start_ = 0, next_ = 0;
  bool running_ = false;
  std::function<void()> completed_;
};

}  // namespace media
