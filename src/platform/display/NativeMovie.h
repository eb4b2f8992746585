#pragma once
// A movie of whole pictures with named parts, from one file of the package. Nothing in the file is run.
#include "platform/display/DisplayObject.h"

namespace platform {

class NativeMovie : public Container {
 public:
  static base::Ref<NativeMovie> fromBytes(const base::Bytes& file);  // none when unreadable
  int currentFrame() const;  // from 1
  int totalFrames() const;
  double framesPerSecond() const;
  void play();
  void stop();                 // nested movies too
  void gotoAndStop(int frame);
  base::Signal<>& entered();   // after every frame
  // Parts are children by name; their `touched` tells presses, leaving and releases.
 private:
  friend struct NativeMovieReader;
  struct State;
  std::shared_ptr<State> state_;
};

}  // namespace platform
