#pragma once
// Base of everything that is drawn on the screen. A parent owns its children. After `dispose`, calls to an object are
// still safe, but it is no longer drawn.
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/Geometry.h"
#include "platform/display/Touch.h"
#include "platform/time/AnimationClock.h"
#include "platform/time/Tween.h"

namespace platform {

class Container;
class Painter;
class Stage;

// An effect that moves only what is drawn of an object, such as a shake. The object's position, its size and its
// touches stay as they are, so whatever is placed relative to it meanwhile is still right afterwards.
struct DrawnOffset : base::Object {
  base::Matrix matrix;  // in the parent's coordinates
};

enum class Blend { Normal, None, Erase, Add, Mask };  // Mask: multiplies what is already drawn by the source's alpha

struct Glow {
  std::uint32_t color = 0;
  double blur = 0, strength = 0, alpha = 1;
  friend bool operator==(const Glow&, const Glow&) = default;
};

class DisplayObject : public Animated {
 public:
  DisplayObject();
  ~DisplayObject() override;

  double x() const { return x_; }
  double y() const { return y_; }
  double pivotX() const { return pivotX_; }
  double pivotY() const { return pivotY_; }
  double scaleX() const { return scaleX_; }
  double scaleY() const { return scaleY_; }
  double scale() const { return scaleX_; }
  double rotation() const { return rotation_; }
  double alpha() const { return alpha_; }
  bool visible() const { return visible_; }
  bool touchable() const { return touchable_; }
  void setX(double value) { replace(x_, value); }
  void setY(double value) { replace(y_, value); }
  void setPosition(double x, double y) {
    setX(x);
    setY(y);
  }
  void setPivotX(double value) { replace(pivotX_, value); }
  void setPivotY(double value) { replace(pivotY_, value); }
  void setPivot(double x, double y) {
    setPivotX(x);
    setPivotY(y);
  }
  void setScaleX(double value) { replace(scaleX_, value); }
  void setScaleY(double value) { replace(scaleY_, value); }
  void setScale(double value) {
    setScaleX(value);
    setScaleY(value);
  }
  void setRotation(double degrees) { replace(rotation_, degrees); }
  void setAlpha(double value) { alpha_ = value; }  // can be less than 0 or more than 1; clamped only for drawing
  void setVisible(bool value) { visible_ = value; }
  // If false, neither this object nor its descendants take touches.
  void setTouchable(bool value) { touchable_ = value; }
  // Like alpha, but setting it also makes the object invisible at 0, and visible above 0.
  double autoAlpha() const { return alpha_; }
  void setAutoAlpha(double value) {
    setAlpha(value);
    setVisible(value > 0);
  }

  // Size in the parent's coordinates, without invisible children. Setting it changes the scale.
  double width() const;
  double height() const;
  virtual void setWidth(double value);
  virtual void setHeight(double value);

  Container* parent() const;
  Stage* stage() const;                             // null if it isn't on a stage
  DisplayObject* root() const;                      // the topmost ancestor, or this object
  bool isInside(const DisplayObject* other) const;  // also true if `other` is this object
  void removeFromParent(bool dispose = false);
  virtual void dispose();  // also disposes of all descendants, but not of textures
  bool disposed() const { return disposed_; }

  // The rectangle that counts for the object's size and for touches, in its own coordinates. Some objects draw outside
  // it, such as particles, for which it is empty.
  virtual base::Rect ownBounds() const = 0;
  // The bounds in the coordinates of `in`, an object of the same tree. If it is null, they are in stage coordinates.
  base::Rect bounds(const DisplayObject* in) const;
  base::Rect stageBounds() const { return bounds(nullptr); }
  base::Point toStage(base::Point local) const;
  const base::Matrix& matrix() const;  // from own to parent coordinates, without the scroll offset
  base::Matrix drawnMatrix() const { return shaking ? shaking->matrix * matrix() : matrix(); }
  base::Matrix stageMatrix() const;  // from own coordinates to those of the stage

  // The frontmost object that takes a touch at a point in own coordinates, or null. Clipped and invisible parts take
  // none. Most classes only compare their bounding rectangle.
  virtual DisplayObject* hit(base::Point local);
  virtual Stage* asStage() { return nullptr; }

  void setBlend(Blend blend);
  void setClip(std::optional<base::Rect> own);  // only the part in this rectangle is drawn and takes touches
  const std::optional<base::Rect>& clip() const;
  // Shows only this rectangle of the content, and moves its upper left corner to (0, 0). Fractions are cut off.
  void setScroll(std::optional<base::Rect> own);
  const std::optional<base::Rect>& scroll() const;
  // Multiplies the content by the alpha of `mask`, which is positioned like a child. Null removes the mask.
  void setMask(base::Ref<DisplayObject> mask);
  void setGlow(std::optional<Glow> glow);  // only text fields draw it
  const std::optional<Glow>& glow() const;

  base::Signal<const TouchEvent&>& touched() { return signals().touched; }
  base::Signal<>& addedToStage() { return signals().added; }
  // Sent before the removal, so `parent` and `stage` still return the old ones.
  base::Signal<>& removedFromStage() { return signals().removed; }
  base::Signal<>& frame();  // sent once per frame, while the object is on a stage and not frozen

  void sendTouch(const TouchEvent& event) const {
    if (signals_) signals_->touched.send(event);
  }
  static void sendFrames();  // called by the main loop

  // If true, all animations and tweens of this object and its descendants are paused.
  bool frozen = false;
  bool isFrozen() const override;

  std::string name;
  // Data of the button and shake effects in `engine/input`.
  bool isDown = false, buttonMode = false;
  bool ignoresSecondTaps = false;  // buttons in this object ignore the second tap of a double tap
  base::Ref<DrawnOffset> shaking;  // the running shake effect, if any
  double scaleWhenDown = 1, oriX = 0, oriY = 0;

 protected:
  virtual void draw(Painter& painter) = 0;

 private:
  friend class Container;
  friend class Painter;
  struct Signals {
    base::Signal<const TouchEvent&> touched;
    base::Signal<> added, removed, frame;
  };
  struct ExtraProperties {  // rarely used properties, allocated only for objects that set one
    Blend blend = Blend::Normal;
    std::optional<base::Rect> clip, scroll;
    base::Ref<DisplayObject> mask;
    std::optional<Glow> glow;
  };
  void replace(double& member, double value) {
    member = value;
    isMatrixCurrent_ = false;
  }
  Signals& signals();
  ExtraProperties& extra();
  void render(Painter& painter);
  base::Rect visibleBounds() const;           // bounds of the visible part, in the parent's coordinates
  bool toLocal(base::Point& inParent) const;  // converts parent to own coordinates; false if clipped there
  void sendToSubtree(base::Signal<> Signals::* signal);
  bool isOnStage() const;  // true if it is on a stage and isn't being removed

  double x_ = 0, y_ = 0, pivotX_ = 0, pivotY_ = 0, scaleX_ = 1, scaleY_ = 1, rotation_ = 0, alpha_ = 1;
  mutable base::Matrix matrix_;
  mutable bool isMatrixCurrent_ = true;
  bool visible_ = true, touchable_ = true, disposed_ = false;
  Container* parent_ = nullptr;      // not owned; the parent resets it
  Stage* stageBeingLeft_ = nullptr;  // while `removedFromStage` is being sent: the stage that the object leaves
  std::unique_ptr<Signals> signals_;
  std::unique_ptr<ExtraProperties> extra_;
};

namespace prop {
inline constexpr const Member& x = member<&DisplayObject::x, &DisplayObject::setX>;
inline constexpr const Member& y = member<&DisplayObject::y, &DisplayObject::setY>;
inline constexpr const Member& scaleX = member<&DisplayObject::scaleX, &DisplayObject::setScaleX>;
inline constexpr const Member& scaleY = member<&DisplayObject::scaleY, &DisplayObject::setScaleY>;
inline constexpr const Member& scale = member<&DisplayObject::scale, &DisplayObject::setScale>;
inline constexpr const Member& rotation = member<&DisplayObject::rotation, &DisplayObject::setRotation>;
inline constexpr const Member& alpha = member<&DisplayObject::alpha, &DisplayObject::setAlpha>;
inline constexpr const Member& autoAlpha = member<&DisplayObject::autoAlpha, &DisplayObject::setAutoAlpha>;
inline constexpr const Member& width = member<&DisplayObject::width, &DisplayObject::setWidth>;
inline constexpr const Member& height = member<&DisplayObject::height, &DisplayObject::setHeight>;
}  // namespace prop

class Container : public DisplayObject {
 public:
  // Adds a child in front of all others, or at an index counted from the back. The child leaves its previous parent.
  void addChild(const base::Ref<DisplayObject>& child) { addChildAt(child, numChildren()); }
  void addChildAt(const base::Ref<DisplayObject>& child, int index);
  void removeChild(DisplayObject* child, bool dispose = false);
  void removeChildren(bool dispose = false);
  void setChildIndex(DisplayObject* child, int index);
  void swapChildren(DisplayObject* a, DisplayObject* b);

  ~Container() override;
  int numChildren() const { return int(children_.size()); }
  DisplayObject* childAt(int index) const;
  virtual DisplayObject* childByName(std::string_view name) const;
  int childIndex(const DisplayObject* child) const;  // -1 if it isn't a child

  // If false, a touch on a child has this container as its target.
  void setChildrenTouchable(bool value) { childrenTouchable_ = value; }

  void dispose() override;
  base::Rect ownBounds() const override;
  DisplayObject* hit(base::Point local) override;

 protected:
  void draw(Painter& painter) override;

 private:
  friend class DisplayObject;
  std::vector<base::Ref<DisplayObject>> children_;
  bool childrenTouchable_ = true;
};

constexpr double kStageWidth = 960, kStageHeight = 640;
constexpr base::Rect kStageArea{0, 0, kStageWidth, kStageHeight};
constexpr base::Point kStageMiddle{kStageWidth / 2, kStageHeight / 2};

// The root of a display tree. There are two: the game's stage, and `NativeStage` above it.
class Stage : public Container {
 public:
  static Stage* current();  // the game's stage; null until `DisplayPlatform` has set it
  void becomeCurrent();

  Stage(double width = kStageWidth, double height = kStageHeight) : stageWidth_(width), stageHeight_(height) {}
  double stageWidth() const { return stageWidth_; }
  double stageHeight() const { return stageHeight_; }
  void setStageSize(double width, double height) {
    stageWidth_ = width;
    stageHeight_ = height;
  }

  // While input is off, no listener receives touches, not even one of the stage itself. Touches in progress end, marked
  // as cancelled. Calls aren't counted: a single call turns input on again.
  void setInput(bool on);
  bool input() const { return input_; }
  base::Signal<>& touchesInterrupted() { return touchesInterrupted_; }

  DisplayObject* hit(base::Point local) override;  // the stage itself if there is no other object
  Stage* asStage() override { return this; }

 private:
  double stageWidth_, stageHeight_;
  bool input_ = true;
  base::Signal<> touchesInterrupted_;
};

}  // namespace platform
