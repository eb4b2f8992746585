/*
 * Implements the display tree: transforms, bounds, membership, touch targets and drawing. Points
 * and bounds go up the tree through `stageMatrix` and `visibleBounds`, while `toLocal` takes a
 * touch down one level at a time for `hit`. Adding, removing and disposing run listeners that can
 * change the same tree, so these methods hold references to the objects they work on and check the
 * state again after each signal. Objects that asked for `frame` are kept in a list shared by the
 * whole process, which `sendFrames` walks and prunes.
 */
#include "platform/display/DisplayObject.h"

#include <algorithm>

#include "base/Log.h"
#include "platform/display/Painter.h"

namespace platform {
namespace {

// Weak, so that listening for frames doesn't keep an object alive. `sendFrames` removes entries
// that are gone or have no listener left.
base::ReentrantList<base::Weak<DisplayObject>> frameListeners;
base::Weak<Stage> currentStage;

}  // namespace

DisplayObject::DisplayObject() = default;
DisplayObject::~DisplayObject() = default;

// Computed on demand: the setters only clear the flag, so several changes in a row cost one
// calculation.
const base::Matrix& DisplayObject::matrix() const {
  if (!isMatrixCurrent_) {
    isMatrixCurrent_ = true;
    double cos = 1, sin = 0;
    if (rotation_ != 0) {
      double angle = rotation_ * base::kPi / 180;
      cos = std::cos(angle);
      sin = std::sin(angle);
    }
    matrix_.a = cos * scaleX_;
    matrix_.b = sin * scaleX_;
    matrix_.c = -sin * scaleY_;
    matrix_.d = cos * scaleY_;
    // Places the pivot at (x, y). With x 100, pivotX 10 and scaleX 2, tx is 80, and the pivot
    // lands at 10 * 2 + 80 = 100.
    matrix_.tx = x_ - pivotX_ * matrix_.a - pivotY_ * matrix_.c;
    matrix_.ty = y_ - pivotX_ * matrix_.b - pivotY_ * matrix_.d;
  }
  return matrix_;
}

double DisplayObject::width() const { return matrix().bounds(ownBounds()).width; }
double DisplayObject::height() const { return matrix().bounds(ownBounds()).height; }

void DisplayObject::setWidth(double value) {
  // At scale 0 the natural width can't be measured, so the scale is reset first. Otherwise an
  // object once set to width 0 could never grow again.
  if (scaleX_ == 0) setScaleX(1);
  // `natural` is the width at scale 1. A width of 50 at scale 0.5 gives 100, so setting 200
  // results in scale 2. An object without content has 0 here and keeps its scale.
  if (double natural = width() / scaleX_) setScaleX(value / natural);
}
void DisplayObject::setHeight(double value) {
  if (scaleY_ == 0) setScaleY(1);
  if (double natural = height() / scaleY_) setScaleY(value / natural);
}

Container* DisplayObject::parent() const { return parent_; }

DisplayObject* DisplayObject::root() const {
  auto* top = const_cast<DisplayObject*>(this);
  while (top->parent_) top = top->parent_;
  return top;
}

// While `removedFromStage` is being sent, a listener may already have detached the object. The
// remembered stage then still answers for its whole subtree.
Stage* DisplayObject::stage() const {
  DisplayObject* top = root();
  return top->stageBeingLeft_ ? top->stageBeingLeft_ : top->asStage();
}

// Differs from `stage` during a removal: it stops at the first ancestor that is being removed and
// returns false, although the subtree is still attached.
bool DisplayObject::isOnStage() const {
  const DisplayObject* top = this;
  for (; !top->stageBeingLeft_ && top->parent_; top = top->parent_) {
  }
  return !top->stageBeingLeft_ && const_cast<DisplayObject*>(top)->asStage();
}

bool DisplayObject::isInside(const DisplayObject* other) const {
  for (const DisplayObject* at = this; at; at = at->parent_)
    if (at == other) return true;
  return false;
}

bool DisplayObject::isFrozen() const {
  for (const DisplayObject* at = this; at; at = at->parent_)
    if (at->frozen) return true;
  return false;
}

void DisplayObject::removeFromParent(bool dispose) {
  // The parent may hold the last reference, and `dispose` still has to run after the removal.
  base::Ref<DisplayObject> self(this);
  if (parent_) parent_->removeChild(this);
  if (dispose) this->dispose();
}

void DisplayObject::dispose() {
  if (disposed_) return;
  base::Ref<DisplayObject> self(this);
  // Set before the removal, so that a listener that disposes of the object again returns at once,
  // and `addChildAt` refuses to take it back.
  disposed_ = true;
  removeFromParent();
  extra_ = nullptr;
  shaking = nullptr;  // the effect may hold a reference to this object
  // Cleared only after the removal, whose listeners must still be called. The `Signals` object
  // itself stays, so references to its signals that callers hold remain valid.
  if (signals_) {
    signals_->touched.clear();
    signals_->added.clear();
    signals_->removed.clear();
    signals_->frame.clear();
  }
  AnimationClock::remove(this);
}

base::Matrix DisplayObject::stageMatrix() const {
  base::Matrix result = matrix();
  // The scroll offset applies to own coordinates, before the object's matrix: with scroll x 30,
  // content at x 30 appears at the object's own origin. `toLocal` does the reverse.
  if (extra_ && extra_->scroll) result = result * base::Matrix{1, 0, 0, 1, -extra_->scroll->x, -extra_->scroll->y};
  return parent_ ? parent_->stageMatrix() * result : result;
}

base::Point DisplayObject::toStage(base::Point local) const { return stageMatrix().apply(local); }

base::Rect DisplayObject::bounds(const DisplayObject* in) const {
  if (!in) return stageMatrix().bounds(ownBounds());
  // Goes up to the top of the tree and from there down into `in`, which is why both must share a
  // tree.
  return (in->stageMatrix().inverse() * stageMatrix()).bounds(ownBounds());
}

// Clip and scroll are both given in content coordinates, so the shift comes after both
// intersections. Content 200 wide with a scroll rectangle at x 30, width 100, ends up at x 0 with
// width 100. `Container::ownBounds` uses this, so hidden parts don't enlarge the parent.
base::Rect DisplayObject::visibleBounds() const {
  base::Rect own = ownBounds();
  if (extra_) {
    if (extra_->clip) own = own.intersection(*extra_->clip);
    if (extra_->scroll) {
      own = own.intersection(*extra_->scroll);
      own.x -= extra_->scroll->x;
      own.y -= extra_->scroll->y;
    }
  }
  return own.empty() ? base::Rect() : matrix().bounds(own);
}

// Changes `point` even if it returns false, so callers pass a copy they can discard.
bool DisplayObject::toLocal(base::Point& point) const {
  point = matrix().inverse().apply(point);
  if (!extra_) return true;
  if (extra_->scroll) {
    point = point + base::Point{extra_->scroll->x, extra_->scroll->y};
    if (!extra_->scroll->contains(point)) return false;
  }
  if (extra_->clip && !extra_->clip->contains(point)) return false;
  // The mask is positioned like a child, so the point in own coordinates is what its `toLocal`
  // expects. Only its bounding rectangle counts here, not its alpha.
  if (extra_->mask) {
    base::Point inMask = point;
    if (!extra_->mask->toLocal(inMask) || !extra_->mask->ownBounds().contains(inMask)) return false;
  }
  return true;
}

DisplayObject* DisplayObject::hit(base::Point local) { return ownBounds().contains(local) ? this : nullptr; }

DisplayObject::ExtraProperties& DisplayObject::extra() {
  if (!extra_) extra_ = std::make_unique<ExtraProperties>();
  return *extra_;
}

const std::optional<base::Rect>& DisplayObject::clip() const {
  // The method returns a reference, so the empty value must outlive the call.
  static const std::optional<base::Rect> none;
  return extra_ ? extra_->clip : none;
}
const std::optional<base::Rect>& DisplayObject::scroll() const {
  static const std::optional<base::Rect> none;
  return extra_ ? extra_->scroll : none;
}
const std::optional<Glow>& DisplayObject::glow() const {
  static const std::optional<Glow> none;
  return extra_ ? extra_->glow : none;
}
void DisplayObject::setBlend(Blend blend) { extra().blend = blend; }
void DisplayObject::setClip(std::optional<base::Rect> own) { extra().clip = own; }
void DisplayObject::setScroll(std::optional<base::Rect> own) {
  if (own) {
    auto whole = [](double value) { return double(base::truncate(value)); };
    own = base::Rect{whole(own->x), whole(own->y), whole(own->width), whole(own->height)};
  }
  extra().scroll = own;
}
void DisplayObject::setMask(base::Ref<DisplayObject> mask) { extra().mask = std::move(mask); }
void DisplayObject::setGlow(std::optional<Glow> glow) { extra().glow = glow; }

DisplayObject::Signals& DisplayObject::signals() {
  if (!signals_) signals_ = std::make_unique<Signals>();
  return *signals_;
}

// Calling this is what registers the object for `sendFrames`. Once its last listener is gone it is
// dropped from the list, so call this again to listen again instead of keeping the reference.
base::Signal<>& DisplayObject::frame() {
  frameListeners.add(this);
  return signals().frame;
}

void DisplayObject::sendFrames() {
  frameListeners.each([](const base::Weak<DisplayObject>& listener) {
    base::Ref<DisplayObject> object = listener.lock();
    if (object && object->signals_ && !object->signals_->frame.empty()) {
      // An object that is frozen or off the stage is passed over but stays registered, so its
      // frames resume by themselves.
      if (object->stage() && !object->isFrozen()) base::guarded("frame", [&] { object->signals_->frame.send(); });
    } else {
      frameListeners.remove(listener);
    }
  });
}

void DisplayObject::sendToSubtree(base::Signal<> Signals::* signal) {
  // Collect the listeners first, since a callback can change the tree. Objects that a callback removes are skipped,
  // since they have already been notified of that removal.
  std::vector<base::Ref<DisplayObject>> listeners;
  // Collects an object before its children, so parents are notified first.
  auto collect = [&](auto& self, DisplayObject* object) -> void {
    if (object->signals_ && !(object->signals_.get()->*signal).empty()) listeners.push_back(object);
    if (auto* container = dynamic_cast<Container*>(object))
      for (auto& child : container->children_) self(self, child.get());
  };
  collect(collect, this);
  // During a removal `isOnStage` is false for the whole subtree, since its top is marked as
  // leaving, so that check applies only to `added`.
  for (auto& listener : listeners)
    if (listener->signals_ && listener->isInside(this) && (signal == &Signals::removed || listener->isOnStage()))
      (listener->signals_.get()->*signal).send();
}

void DisplayObject::render(Painter& painter) {
  if (!visible_ || alpha_ <= 0 || disposed_) return;
  Painter::State before = painter.state();
  // Uses the matrix with the shake effect, which bounds and touches ignore.
  painter.enter(drawnMatrix(), alpha_);
  if (!extra_) {
    draw(painter);
  } else {
    base::Ref<DisplayObject> self(this);
    // Scroll comes before clip, because the clip rectangle is in content coordinates, as in
    // `toLocal`.
    if (extra_->scroll) painter.scroll(*extra_->scroll);
    if (extra_->clip) painter.clip(*extra_->clip);
    if (extra_->blend != Blend::Normal) painter.setBlend(extra_->blend);
    if (extra_->mask)
      painter.drawMasked(*extra_->mask, [&] { draw(painter); });
    else
      draw(painter);
  }
  painter.restore(before);
}

Container::~Container() {
  // Children can outlive the container through other references, and would otherwise keep a
  // dangling pointer to it.
  for (auto& child : children_) child->parent_ = nullptr;
}

void Container::addChildAt(const base::Ref<DisplayObject>& given, int index) {
  base::Ref<DisplayObject> child = given;  // a copy, since a listener may clear the caller's reference
  // The last condition prevents cycles: a container can't take itself or one of its ancestors as a
  // child.
  if (!child || disposed() || child->disposed() || isInside(child.get())) return;
  // Moving within the same parent only changes the order and sends no signals.
  if (child->parent_ == this) {
    setChildIndex(child.get(), index);
    return;
  }
  child->removeFromParent();
  // A listener of the removal may have moved the child elsewhere, or disposed of it or of this container.
  if (child->parent_ || child->disposed() || disposed()) return;
  // Clamped only now, since the removal may have changed the number of children. Index 9 with 3
  // children becomes 3, the front.
  index = std::clamp(index, 0, numChildren());
  children_.insert(children_.begin() + index, child);
  child->parent_ = this;
  // Sent after the child is attached, so that its listeners can already use `parent` and `stage`.
  if (isOnStage()) child->sendToSubtree(&Signals::added);
}

void Container::removeChild(DisplayObject* child, bool dispose) {
  if (!child || child->parent_ != this) return;
  // Erasing the child may drop its last reference, and a listener may drop the last one to this
  // container.
  base::Ref<DisplayObject> kept(child), self(this);
  // A listener of `removedFromStage` can remove the child itself. That inner call then does the removal, without
  // sending the signal again.
  base::Ref<Stage> from = child->stage();
  if (from && !child->stageBeingLeft_) {
    child->stageBeingLeft_ = from.get();
    child->sendToSubtree(&Signals::removed);
    child->stageBeingLeft_ = nullptr;
  }
  // The index is looked up only after the signal, since listeners may have reordered the children
  // or already removed this one.
  if (child->parent_ == this) {
    children_.erase(children_.begin() + childIndex(child));
    child->parent_ = nullptr;
  }
  if (dispose) child->dispose();
}

void Container::removeChildren(bool dispose) {
  while (!children_.empty()) {
    std::size_t before = children_.size();
    removeChild(children_.back().get(), dispose);
    if (children_.size() >= before) break;  // a listener has added a child again, so this might never end
  }
}

void Container::setChildIndex(DisplayObject* child, int index) {
  int from = childIndex(child);
  if (from < 0) return;
  // `index` is the position after the move; the children in between shift by one. In A B C D,
  // moving A to 2 gives B C A D, and moving D to 1 gives A D B C.
  index = std::clamp(index, 0, numChildren() - 1);
  auto at = [&](int i) { return children_.begin() + i; };
  if (from < index)
    std::rotate(at(from), at(from + 1), at(index + 1));
  else
    std::rotate(at(index), at(from), at(from + 1));
}

void Container::swapChildren(DisplayObject* a, DisplayObject* b) {
  int i = childIndex(a), j = childIndex(b);
  if (i >= 0 && j >= 0) std::swap(children_[std::size_t(i)], children_[std::size_t(j)]);
}

DisplayObject* Container::childAt(int index) const {
  return index >= 0 && index < numChildren() ? children_[std::size_t(index)].get() : nullptr;
}

DisplayObject* Container::childByName(std::string_view name) const {
  for (auto& child : children_)
    if (child->name == name) return child.get();
  return nullptr;
}

int Container::childIndex(const DisplayObject* child) const {
  auto found = std::find(children_.begin(), children_.end(), child);
  return found == children_.end() ? -1 : int(found - children_.begin());
}

void Container::dispose() {
  if (disposed()) return;
  base::Ref<Container> self(this);
  removeFromParent();  // first, so that listeners of the removal still find the whole subtree
  // A container that has left its stage by now has descendants without a stage, so these removals
  // don't notify them a second time.
  removeChildren(true);
  DisplayObject::dispose();
}

// Only `visible` decides whether a child counts; one with alpha 0 still adds to the size.
base::Rect Container::ownBounds() const {
  base::Rect all;
  for (auto& child : children_)
    if (child->visible()) all = all.united(child->visibleBounds());
  return all;
}

DisplayObject* Container::hit(base::Point local) {
  // Children are drawn from first to last, so the search runs backwards to find the frontmost. A
  // child that returns null, such as a container touched in a gap, lets the touch through to those
  // behind it.
  for (auto child = children_.rbegin(); child != children_.rend(); ++child) {
    base::Point own = local;
    if (!(*child)->visible() || !(*child)->touchable() || !(*child)->toLocal(own)) continue;
    if (DisplayObject* target = (*child)->hit(own)) return childrenTouchable_ ? target : this;
  }
  return nullptr;
}

void Container::draw(Painter& painter) {
  // Drawing never adds or removes children, so the list needn't be copied.
  for (auto& child : children_) child->render(painter);
}

Stage* Stage::current() { return currentStage.get(); }

void Stage::becomeCurrent() { currentStage = this; }

void Stage::setInput(bool on) {
  if (on == input_) return;
  // Changed before the signal, so listeners already see input as off.
  input_ = on;
  if (!on) touchesInterrupted_.send();
}

// Never null, so a touch on an empty spot still has a target.
DisplayObject* Stage::hit(base::Point local) {
  DisplayObject* target = Container::hit(local);
  return target ? target : this;
}

// Returns the first match in the order of `touches`, including touches on descendants of `object`.
// The pointer leads into this event, so don't keep it longer than the event.
const Touch* TouchEvent::touch(const DisplayObject* object, std::optional<TouchPhase> phase) const {
  for (const Touch& touch : touches)
    if (touch.target && touch.target->isInside(object) && (!phase || touch.phase == *phase)) return &touch;
  return nullptr;
}

std::vector<const Touch*> TouchEvent::all(const DisplayObject* object, std::optional<TouchPhase> phase) const {
  std::vector<const Touch*> found;
  for (const Touch& touch : touches)
    if (touch.target && touch.target->isInside(object) && (!phase || touch.phase == *phase)) found.push_back(&touch);
  return found;
}

}  // namespace platform
