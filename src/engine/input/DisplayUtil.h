#pragma once
// The one button binding of the program, and small effects on display objects.
#include <functional>
#include <string>

#include "platform/display/DisplayObject.h"

namespace input {

enum class Press {  // how a button looks while it is pressed
  None = -1,
  Fade = 0,    // alpha 0.85
  Shrink = 1,  // about its middle
  Frame = 2,   // second frame of a clip or movie
  ShrinkFromCorner = 3,
};

constexpr const char* kPressSound = "bgs_btn_pressed";

namespace DisplayUtil {

// A tap: pressed and let go, at most 50 units outside. Look, flag, sound, then the listener. An owner has one binding
// for each button; a second one is refused. Of several owners the newest is called. Goes with `clearHeap` of the owner.
void registerTouchClick(
    const base::Object* owner, platform::DisplayObject* button, base::Handler<const platform::TouchEvent&> listener,
    Press press = Press::None, std::string sound = kPressSound);
void unregisterTouchClick(const base::Object* owner, platform::DisplayObject* button);

// Buttons in it that are pressed look let go of, and no tap comes.
void cancelPresses(const platform::DisplayObject* inside);

// The sound manager hands itself in.
void setSound(std::function<void(const std::string& name)> play);

// Effects run to their end in any case. A caller who wants to be told of the end passes his life first.
using Done = std::function<void()>;

// Shakes about its place for so many frames, less and less.
struct Shake {
  int times = 15;
  double amp = 10;
  bool regular = false, x = true, y = true;  // regular: to and fro instead of at random
  bool covers = false;                       // the whole stage: so much larger meanwhile that nothing shows behind it
};
void shakeObj(const base::Life& life, platform::DisplayObject* object, const Shake& shake, Done done);
inline void shakeObj(platform::DisplayObject* object, const Shake& shake) { shakeObj({}, object, shake, {}); }

struct Bounce {
  double seconds = 0.5, from = 0.6, to = 1;  // scales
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

// Fades, and is disposed.
void fadeAway(const base::Life& life, platform::DisplayObject* object, double seconds, Done done);
inline void fadeAway(platform::DisplayObject* object, double seconds) { fadeAway({}, object, seconds, {}); }

void tweenLoopBetweenTwoPoint(platform::DisplayObject* object, base::Point target, double seconds = 0.6);
void keepOnStage(platform::DisplayObject* object);  // 5 units inside the stage; not called by the game today

}  // namespace DisplayUtil
}  // namespace input
