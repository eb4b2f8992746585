/*
 * Turns touches on buttons into taps, and animates displayed objects. `registerTouchClick` stores
 * a `Binding` per owner and button in `Bindings`; it listens to the button's touches, but acts on
 * them only while it is the newest one for that button. A press sets the button's own `isDown`,
 * which its bindings share; slipping, cancelling or lifting the finger clears it, and only lifting
 * can lead to the sound and the listener. The animations work without this registry: they use
 * tweens or a frame handler, and skip `done` once `life` is over.
 */
#include "engine/input/DisplayUtil.h"

#include <algorithm>
#include <cmath>

#include "base/Log.h"
#include "base/Random.h"
#include "engine/core/Registry.h"
#include "engine/core/TickManager.h"
#include "engine/media/Bitmap.h"
#include "engine/media/BitmapMovie.h"
#include "engine/media/MovieClip.h"
#include "platform/display/TextField.h"

namespace input::DisplayUtil {
namespace {

using platform::DisplayObject, platform::TouchEvent, platform::TouchPhase;
namespace prop = platform::prop;

constexpr double kMaxSlip = 50, kPressedScale = 0.9, kPressedAlpha = 0.85;

std::function<void(const std::string&)> playSound;

void gotoFrame(DisplayObject& button, int frame) {
  if (auto* clip = dynamic_cast<media::MovieClip*>(&button)) clip->gotoAndStop(frame);
  if (auto* movie = dynamic_cast<media::BitmapMovie*>(&button)) movie->gotoAndStop(frame);
}

// Only the sign of the old scale survives: 0.9 on a button with a `scaleX` of -1.2 gives -0.9.
void resize(DisplayObject& button, double scale) {  // mirrored buttons stay mirrored
  button.setScaleX(std::copysign(scale, button.scaleX()));
  button.setScaleY(std::copysign(scale, button.scaleY()));
}

// Shows a button as pressed or released. A released button always gets its normal appearance, and the position that it
// had when it was bound, even if it looked different before it was pressed.
void showPressed(DisplayObject& button, Press press, bool pressed) {
  double scale = pressed ? button.scaleWhenDown : 1;
  switch (press) {
    case Press::None:
      return;
    case Press::Fade:
      button.setAlpha(pressed ? kPressedAlpha : 1);
      return;
    case Press::Frame:
      gotoFrame(button, pressed ? 2 : 1);
      return;
    case Press::Shrink: {
      // The matrix used below must already have the new scale, so this comes first. The offset
      // then keeps the center in place: if a button 100 wide has its origin at the left edge, its
      // center is 45 from `x` at scale 0.9, and 45 * (1 / 0.9 - 1) = 5, so it moves right by 5 and
      // the center is at 50 again. At scale 1 the offset is 0.
      resize(button, scale);
      base::Rect box = button.ownBounds();
      base::Point middle = button.matrix().apply({box.x + box.width / 2, box.y + box.height / 2});
      base::Point offset = (middle - base::Point{button.x(), button.y()}) * (1 / scale - 1);
      button.setPosition(button.oriX + offset.x, button.oriY + offset.y);
      return;
    }
    case Press::ShrinkFromCorner:
      if (!pressed) button.setPosition(button.oriX, button.oriY);
      resize(button, scale);
      return;
  }
}

class Binding;
bool isNewest(const Binding& binding);  // false while a later owner has bound the same button

// Handles the touches of a button for one of the owners that have bound it.
class Binding : public base::Object {
 public:
  Binding(DisplayObject* button, base::Handler<const TouchEvent&> listener, Press press, std::string sound)
      : button_(button), listener_(std::move(listener)), press_(press), sound_(std::move(sound)) {}
  void onCreate() override { button_->touched().add(base::handler(this, &Binding::touched)); }
  DisplayObject* button() const { return button_.get(); }
  // Runs neither the sound nor the listener. As `isDown` is cleared, the later end of the touch is
  // ignored.
  void cancel() {
    if (button_ && button_->isDown) releaseButton(*button_.get());
  }
  bool isPressedBy(platform::FingerId finger) const { return finger_ == finger; }

 private:
  void touched(const TouchEvent& event) {
    DisplayObject* button = button_.get();
    if (!button || !isNewest(*this)) return;
    for (const platform::Touch* touch : event.all(event.currentTarget)) {
      if (touch->phase == TouchPhase::Began) {
        if (touch->isSecondTap && ignoresSecondTaps(*button)) continue;
        if (!button->isDown) showPressed(*button, press_, true);
        button->isDown = true;
        finger_ = touch->id;  // the latest finger counts; an earlier one may still rest on the button
      } else if (button->isDown && (finger_ == kAnyFinger || finger_ == touch->id)) {
        // As this clears `isDown`, the finger can't tap by sliding back; it has to press again.
        if (touch->phase == TouchPhase::Moved && hasSlipped(*button, touch->position)) releaseButton(*button);
        if (touch->phase == TouchPhase::Ended) return handleRelease(*button, *touch, event);
      }
    }
  }
  static bool hasSlipped(const DisplayObject& button, base::Point p) {
    // The limits still count as on the button: one from x 100 to 200 keeps its press from 50 to
    // 250.
    base::Rect b = button.stageBounds();
    return p.x < b.x - kMaxSlip || p.y < b.y - kMaxSlip || p.x > b.right() + kMaxSlip || p.y > b.bottom() + kMaxSlip;
  }
  static bool ignoresSecondTaps(const DisplayObject& button) {
    for (const DisplayObject* at = &button; at; at = at->parent())
      if (at->ignoresSecondTaps) return true;
    return false;
  }
  // If two buttons are released at the same time, the action of the first may have hidden or disabled the second.
  static bool isDisabled(const DisplayObject& button) {
    for (const DisplayObject* at = &button; at; at = at->parent())
      if (!at->visible() || !at->touchable()) return true;
    return !button.stage() || !button.stage()->input();
  }
  void handleRelease(DisplayObject& button, const platform::Touch& touch, const TouchEvent& event) {
    // Comes before the checks, so that a cancelled touch or a disabled button is released too, and
    // before the listener, which finds the button in its normal state.
    releaseButton(button);
    if (touch.cancelled || isDisabled(button)) return;
    if (playSound && !sound_.empty()) playSound(sound_);
    listener_(event);
  }
  void releaseButton(DisplayObject& button) {
    showPressed(button, press_, false);
    button.isDown = false;
    finger_ = kAnyFinger;
  }

  // Also the state of a binding whose button was pressed through another owner's binding. `isDown`
  // is shared, so if this binding becomes the newest during the press, any finger can complete it.
  static constexpr platform::FingerId kAnyFinger = -1;
  base::Weak<DisplayObject> button_;
  base::Handler<const TouchEvent&> listener_;
  Press press_;
  std::string sound_;
  platform::FingerId finger_ = kAnyFinger;  // the finger that presses the button
};

// Stores the buttons that each owner has bound. They are removed together with the owner's event handlers.
class Bindings : public core::OwnerRegistry {
 public:
  bool add(const base::Object* owner, const base::Ref<Binding>& binding) {
    // Bindings hold their button weakly, and entries their owner, so neither is kept alive.
    // Entries that have lost one of them are dropped at the next `add`.
    std::erase_if(all_, [](const Entry& entry) { return !entry.owner || !entry.binding->button(); });
    for (const Entry& entry : all_)
      if (entry.owner.get() == owner && entry.binding->button() == binding->button()) return false;
    all_.push_back({const_cast<base::Object*>(owner), binding});
    return true;
  }
  // Searches from the back, where `add` appends. Entries without an owner are skipped, so when a
  // later owner goes away, the button works for the earlier one again.
  const Binding* newest(const DisplayObject* button) const {
    auto binds = [&](const Entry& entry) { return entry.owner && entry.binding->button() == button; };
    auto found = std::find_if(all_.rbegin(), all_.rend(), binds);
    return found == all_.rend() ? nullptr : found->binding.get();
  }
  void remove(const base::Object* owner, const DisplayObject* button) {
    removeWhere([&](const Entry& entry) { return entry.owner.get() == owner && entry.binding->button() == button; });
  }
  void cancel(const DisplayObject* inside) {
    for (const Entry& entry : all_)
      if (entry.binding->button() && entry.binding->button()->isInside(inside)) entry.binding->cancel();
  }
  void cancel(platform::FingerId finger) {
    for (const Entry& entry : all_)
      if (entry.binding->isPressedBy(finger)) entry.binding->cancel();
  }
  void clearHeap(const base::Object* owner) override {
    removeWhere([&](const Entry& entry) { return entry.owner.get() == owner; });
  }
  void clearAll() override {
    removeWhere([](const Entry&) { return true; });
  }

 private:
  struct Entry {
    base::Weak<base::Object> owner;
    base::Ref<Binding> binding;
  };
  template <class Condition>
  void removeWhere(Condition&& condition) {
    // Keeps the bindings alive until `all_` has been updated, since their destructors may remove further bindings.
    std::vector<Entry> dropped;
    // Copied, not moved: `erase_if` tests the same entries again and needs their owner and
    // binding.
    for (Entry& entry : all_)
      if (condition(entry)) dropped.push_back(entry);
    std::erase_if(all_, condition);
  }
  std::vector<Entry> all_;
};

Bindings& bindings() {
  static Bindings instance;
  return instance;
}

bool isNewest(const Binding& binding) { return bindings().newest(binding.button()) == &binding; }

// Checks `life` when the result is called, not when it is made. The result can be called even if
// `done` is empty, so the animations call it without a check.
Done whileAlive(const base::Life& life, Done done) {
  return [life, done = std::move(done)] {
    if (done && !life.over()) done();
  };
}

class ShakeAnimation : public platform::DrawnOffset {
 public:
  ShakeAnimation(DisplayObject* object, const Shake& shake, Done done)
      : object_(object), shake_(shake), done_(std::move(done)), amp_(shake_.amp), framesLeft_(shake_.times) {}
  void frame() {
    // Clearing `object->shaking` below may drop the last other reference while `done_` is still to
    // be called.
    base::Ref<ShakeAnimation> self(this);
    DisplayObject* object = object_.get();
    // Frozen frames aren't counted, so the shake continues later with the frames it had left.
    if (object && object->isFrozen()) return;
    if (!object || --framesLeft_ <= 0) {
      core::OEFManager::remove(object);
      if (!object) return;
      // Cleared before `done_`, which may start a new shake: while it is set, `shakeObj` only
      // calls back.
      object->shaking = nullptr;
      done_();
      return;
    }
    // With 15 frames and an `amp` of 10, the first offset uses about 9.33 and the 14th about 0.67.
    // The 15th frame draws no offset, but ends the shake.
    amp_ -= shake_.amp / shake_.times;
    side_ = -side_;
    auto randomOffset = [&] {
      double random = base::Random::views().next();
      return (shake_.alternates ? random * side_ : (0.5 - random) * 2) * amp_;
    };
    matrix.tx = shake_.x ? randomOffset() : 0;
    matrix.ty = shake_.y ? randomOffset() : 0;
  }

 private:
  base::Weak<DisplayObject> object_;
  const Shake shake_;
  const Done done_;
  double amp_, side_ = -1;
  int framesLeft_;
};

}  // namespace

void setSoundPlayer(std::function<void(const std::string&)> play) { playSound = std::move(play); }

void registerTouchClick(
    const base::Object* owner, DisplayObject* button, base::Handler<const TouchEvent&> listener, Press press,
    std::string sound) {
  if (!owner || !button) return;
  // If the owner already has a binding, that one stays in force. The refused one is in no list, so
  // `isNewest` rejects its touches.
  if (!bindings().add(owner, base::make<Binding>(button, std::move(listener), press, std::move(sound))))
    base::log(
        "a second binding of {} was ignored: its owner already has one",
        button->name.empty() ? "a button" : button->name);
  bool shrinks = press == Press::Shrink || press == Press::ShrinkFromCorner;
  // Once the scale is 0.9, the position counts as stored. A later owner that binds the button
  // while it is pressed therefore doesn't save the shifted position.
  if (shrinks && button->scaleWhenDown == 1) {  // store the button's normal position only once
    button->scaleWhenDown = kPressedScale;
    button->oriX = button->x();
    button->oriY = button->y();
  }
  if (press != Press::None) button->buttonMode = true;
}

void unregisterTouchClick(const base::Object* owner, DisplayObject* button) {
  if (!button) return;
  button->buttonMode = false;
  bindings().remove(owner, button);
}

void cancelPresses(const DisplayObject* inside) { bindings().cancel(inside); }
void cancelPressOf(platform::FingerId finger) { bindings().cancel(finger); }

void shakeObj(const base::Life& life, DisplayObject* object, const Shake& shake, Done done) {
  // Returns without calling `done`, even if `life` goes on.
  if (!object || shake.times < 1) return;
  auto callback = whileAlive(life, std::move(done));
  if (object->shaking) return callback();  // it is already shaking, so only call back
  auto shaking = base::make<ShakeAnimation>(object, shake, callback);
  if (core::OEFManager::add(object, base::handler(shaking.get(), &ShakeAnimation::frame))) object->shaking = shaking;
}

void bounceDisplayObject(const base::Life& life, DisplayObject* object, const Bounce& bounce, Done done) {
  if (!object) return;
  if (dynamic_cast<platform::TextField*>(object)) media::VexelUtil::pivotInMiddle(*object);  // grows from its center
  // Replaces the present scale at once; by default the object then grows from 0.6 to 1.
  object->setScale(bounce.from);
  platform::Tween::to(
      object, bounce.seconds, {{prop::scale, bounce.to}}, platform::ease::bounceOut,
      {.replaceAll = true, .completed = whileAlive(life, std::move(done))});
}

void raiseThenDisappearObj(const base::Life& life, DisplayObject* object, const Rise& rise, Done done) {
  if (!object) return;
  double startY = base::truncate(object->y());
  // The second part of the movement, started when the first is complete. By default the object
  // rises 75 units in 1.5 seconds, then the last 25 in 0.5 seconds while it fades, so its speed
  // stays the same. Both targets are computed from `startY`, and the captured reference keeps the
  // object alive until `done` has been called.
  auto fade = [object = base::Ref(object), rise, startY, done = whileAlive(life, std::move(done))] {
    platform::Tween::to(
        object.get(), rise.seconds / 4, {{prop::y, startY - rise.distance}, {prop::alpha, 0}}, platform::ease::linear,
        {.completed = [object, done] {
          object->removeFromParent();
          done();
        }});
  };
  platform::Tween::to(
      object, rise.seconds * 3 / 4, {{prop::y, startY - rise.distance * 3 / 4}}, platform::ease::linear,
      {.completed = fade});
}

void fadeAway(const base::Life& life, DisplayObject* object, double seconds, Done done) {
  auto gone = [object = base::Ref(object), done = whileAlive(life, std::move(done))] {
    object->removeFromParent(true);
    done();
  };
  platform::Tween::to(object, seconds, {{prop::alpha, 0}}, platform::ease::quadOut, {.completed = gone});
}

void tweenLoopBetweenTwoPoint(DisplayObject* object, base::Point target, double seconds) {
  if (object)
    platform::Tween::to(
        object, seconds, {{prop::x, target.x}, {prop::y, target.y}}, platform::ease::quadOut, {.endless = true});
}

void keepOnStage(DisplayObject* object) {
  if (!object) return;
  constexpr double kEdge = 5;
  // The upper limit is applied last, so it wins if the object is too large: one as wide as the
  // stage gets an `x` of -5.
  object->setX(std::min(std::max(object->x(), kEdge), platform::kStageWidth - object->width() - kEdge));
  object->setY(std::min(std::max(object->y(), kEdge), platform::kStageHeight - object->height() - kEdge));
}

}  // namespace input::DisplayUtil
