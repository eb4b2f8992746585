#pragma once
// Binds buttons to their actions, and has small animations for displayed objects.
#include <functional>
#include <string>

#include "platform/display/DisplayObject.h"

namespace input {

enum class Press {  // how a button looks while it is pressed
  None = -1,
  Fade = 0,    // alpha 0.85
  Shrink = 1,  // towards the center
  Frame = 2,   // second frame of a clip or movie
  ShrinkFromCorner = 3,
};

constexpr const char* kPressSound = "bgs_btn_pressed";

namespace DisplayUtil {

// Calls `listener` when the button is tapped. The finger may slip off the button by up to 50 units. Place a button
// before you bind it: a button that shrinks remembers its position, and returns there when it is released.
//
// An owner can bind a button only once. If several owners bind the same button, only the last binding counts. Bindings
// are removed together with their owner's event handlers.
void registerTouchClick(
    const base::Object* owner, platform::DisplayObject* button, base::Handler<const platform::TouchEvent&> listener,
    Press press = Press::None, std::string sound = kPressSound);
void unregisterTouchClick(const base::Object* owner, platform::DisplayObject* button);  // not called by the game today

// Releases all pressed buttons in this object without a tap, for example because a drag has begun.
void cancelPresses(const platform::DisplayObject* inside);
// Releases the button that this finger presses, without a tap.
void cancelPressOf(platform::FingerId finger);

// Sets the function that plays the sounds of buttons.
void setSoundPlayer(std::function<void(const std::string& name)> play);

// The following animations run to their end even if `life` ends before that; only `done` isn't called then.
using Done = std::function<void()>;

// Shakes an object around its position, less and less. `times` is the number of frames. If the object is already
// shaking, only `done` is called, immediately. Only the drawing shakes: `x`, `y` and `toStage` return positions at
// rest.
struct Shake {
  int times = 15;
  double amp = 10;
  bool alternates = false, x = true, y = true;  // `alternates`: from side to side instead of at random
};
void shakeObj(const base::Life& life, platform::DisplayObject* object, const Shake& shake, Done done);
inline void shakeObj(platform::DisplayObject* object, const Shake& shake) { shakeObj({}, object, shake, {}); }

struct Bounce {
  double seconds = 0.5, from = 0.6, to = 1;  // `from` and `to` are scales
};
void bounceDisplayObject(const base::Life& life, platform::DisplayObject* object, const Bounce& bounce, Done done);
inline void bounceDisplayObject(platform::DisplayObject* object) { bounceDisplayObject({}, object, {}, {}); }

struct Rise {
  double seconds = 2, distance = 100;
};
void raiseThenDisappearObj(const base::Life& life, platform::DisplayObject* object, const Rise& rise, Done done);
inline void raiseThenDisappearObj(platform::DisplayObject* object, const Rise& rise) {
  raiseThenDisappearObj({}, object, rise, {});
}

// Fades an object out and disposes of it.
void fadeAway(const base::Life& life, platform::DisplayObject* object, double seconds, Done done);
inline void fadeAway(platform::DisplayObject* object, double seconds) { fadeAway({}, object, seconds, {}); }

// Moves an object back and forth between its position and `target`, endlessly.
void tweenLoopBetweenTwoPoint(platform::DisplayObject* object, base::Point target, double seconds = 0.6);
void keepOnStage(platform::DisplayObject* object);  // at least 5 units from the edges; currently unused

}  // namespace DisplayUtil
}  // namespace input
