#pragma once
// Everything that can be put on the stage. A parent holds its children, a child knows its parent weakly. After
// `dispose` the object is harmless: its operations do nothing.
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

enum class Blend { Normal, None, Erase, Add, Mask };  // Mask: what lies beneath, times the source's alpha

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
  void setAlpha(double value) { alpha_ = value; }  // kept as written, drawn between 0 and 1
  void setVisible(bool value) { visible_ = value; }
  // Off: neither the object nor anything in it takes touches.
  void setTouchable(bool value) { touchable_ = value; }
  // Alpha that also hides the object at 0 and shows it above.
  double autoAlpha() const { return alpha_; }
  void setAutoAlpha(double value) {
    setAlpha(value);
    setVisible(value > 0);
  }

  // Bounds in the parent of what is visible. Writing changes the scale.
  double width() const;
  double height() const;
  virtual void setWidth(double value);
  virtual void setHeight(double value);

  Container* parent() const;
  Stage* stage() const;                             // none when not on one
  DisplayObject* root() const;                      // the topmost object above, or itself
  bool isInside(const DisplayObject* other) const;  // other is this object or holds it
  void removeFromParent(bool dispose = false);
  virtual void dispose();  // children too; never a texture that it shows
  void clear() override { dispose(); }
  bool disposed() const { return disposed_; }

  // What it draws, in its own coordinates. Empty containers and pictures without a texture have none.
  virtual base::Rect ownBounds() const = 0;
  base::Rect bounds(const DisplayObject* in) const;  // in another object of the same tree; none: in the topmost one
  base::Rect stageBounds() const { return bounds(nullptr); }
  base::Point toStage(base::Point local) const;
  base::Point fromStage(base::Point point) const;
  const base::Matrix& matrix() const;  // into the parent, before scrolling
  base::Matrix stageMatrix() const;    // own coordinates into those of the topmost object

  // The topmost object under a point in own coordinates, by drawn rectangles; clipped and invisible parts pass through.
  virtual DisplayObject* hit(base::Point local);
  virtual Stage* asStage() { return nullptr; }

  void setBlend(Blend blend);
  void setClip(std::optional<base::Rect> own);  // only what lies inside is drawn and takes touches
  const std::optional<base::Rect>& clip() const;
  void setScroll(std::optional<base::Rect> own);  // that part alone, in whole units, its corner at the origin
  const std::optional<base::Rect>& scroll() const;
  void setMask(base::Ref<DisplayObject> mask);  // the alpha of one picture, placed in own coordinates; none: off
  void setGlow(std::optional<Glow> glow);       // texts
  const std::optional<Glow>& glow() const;

  base::Signal<const TouchEvent&>& touched() { return signals().touched; }
  base::Signal<>& addedToStage() { return signals().added; }
  // Parent and stage can still be read inside.
  base::Signal<>& removedFromStage() { return signals().removed; }
  base::Signal<>& frame();  // once in each frame, while on the stage and not frozen

  void sendTouch(const TouchEvent& event) const {
    if (signals_) signals_->touched.send(event);
  }
  static void sendFrames();  // called by the main loop

  // Holds the frame movies, figures, particles and tweens of everything in it: a pause, a stun.
  bool frozen = false;
  bool isFrozen() const override;

  // Remembered for the program; they outlive bindings.
  std::string name;
  bool isDown = false, buttonMode = false;
  base::Ref<base::Object> shaking;  // the effect that shakes this object at present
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
  struct Looks {  // rarely used properties, made only for objects that have one
    Blend blend = Blend::Normal;
    std::optional<base::Rect> clip, scroll;
    base::Ref<DisplayObject> mask;
    std::optional<Glow> glow;
  };
  void replace(double& member, double value) {
    member = value;
    placed_ = false;
  }
  Signals& signals();
  Looks& looks();
  void render(Painter& painter);
  base::Rect window() const;                      // what of the own bounds a parent sees, in the parent
  bool toOwn(base::Point& inParent) const;        // false when clipped away there
  void notice(base::Signal<> Signals::* signal);  // to the whole subtree
  bool arrived() const;                           // true when the object is on a stage and isn't being taken off

  double x_ = 0, y_ = 0, pivotX_ = 0, pivotY_ = 0, scaleX_ = 1, scaleY_ = 1, rotation_ = 0, alpha_ = 1;
  mutable base::Matrix matrix_;
  mutable bool placed_ = true;  // the matrix is up to date
  bool visible_ = true, touchable_ = true, disposed_ = false;
  Container* parent_ = nullptr;  // cleared by the parent
  Stage* leaving_ = nullptr;     // the stage that the object is leaving, while its listeners are told
  std::unique_ptr<Signals> signals_;
  std::unique_ptr<Looks> looks_;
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
  // An object that has a parent moves. On top, or at an index from the bottom.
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
  int childIndex(const DisplayObject* child) const;  // -1 when it is none

  void setChildrenTouchable(bool value) { childrenTouchable_ = value; }  // off: touches on them are its own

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

// The root of a tree that is shown. Covers, tooltips and flying pictures lie on the game's own.
class Stage : public Container {
 public:
  static Stage* current();  // the game's own; none before the display is up
  void becomeCurrent();

  Stage(double width = kStageWidth, double height = kStageHeight) : stageWidth_(width), stageHeight_(height) {}
  double stageWidth() const { return stageWidth_; }
  double stageHeight() const { return stageHeight_; }
  void setStageSize(double width, double height) {
    stageWidth_ = width;
    stageHeight_ = height;
  }

  // Off: no touch reaches any listener, the stage's own included; each touch that is down ends once, marked as
  // cancelled. A plain flag: the last writer wins.
  void setInput(bool on);
  bool input() const { return input_; }
  base::Signal<>& inputCut() { return inputCut_; }

  DisplayObject* hit(base::Point local) override;  // the stage itself when nothing else is there
  Stage* asStage() override { return this; }

 private:
  double stageWidth_, stageHeight_;
  bool input_ = true;
  base::Signal<> inputCut_;
};

}  // namespace platform
