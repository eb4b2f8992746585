/*
 * Carries a window from `open` to its removal. `open` builds the content, registers the back key
 * and tweens the form down to `finalY_`; `close` tweens it away and disposes of it in the tween's
 * completion. Both keep input disabled through `hold_`, and `onDisposed` releases that hold and
 * the backdrop however the form ends.
 */
#include "engine/forms/Form.h"

#include "engine/forms/FormConfirm.h"
#include "engine/forms/Sound.h"
#include "engine/forms/Toast.h"
#include "engine/input/KeyboardManager.h"
#include "engine/texts/Text.h"

namespace forms {
namespace {
namespace prop = platform::prop;
}  // namespace

void showImagesMissing() { toastOnce(texts::Text::TEXT_PICTURES_MISSING); }

void Form::open(std::function<void()> opened) {
  // A form that has a parent is open already, so a second call changes nothing.
  if (disposed() || parent()) return;
  build();
  if (disposed()) return;  // `build` may have closed the form because there is nothing to show
  finalY_ = y();
  Layers::add(options_.layer, this);
  if (options_.backdrop) backdrop_ = Layers::addBackdrop(*this);
  input::KeyboardManager::regKeyBackFuncSoft(this, base::handler(this, &Form::backPressed));
  FormConfirm::takeBackKey();
  keepToastsLow(scope_);
  if (!options_.silent) playSound("bgs_cut_in");
  hold_ = InputHold::take();
  // With the default slide of 400, a form that rests at y = 500 starts at 100.
  setY(base::truncate(finalY_ - options_.slide));
  platform::Tween::to(
      this, options_.seconds, {{prop::y, finalY_}}, platform::ease::backOut,
      {.life = scope_, .completed = [this, opened] {
         hold_.release();
         onOpened();
         if (opened) opened();
       }});
}

void Form::close(std::function<void()> closed) {
  if (closing_ || disposed()) return;
  closing_ = true;
  if (!options_.silent) playSound("bgs_cut_out");
  // The new hold counts before the assignment drops an earlier one, so input isn't enabled in
  // between.
  hold_ = InputHold::take();
  constexpr double kSmallScale = 0.2;
  double size = options_.shrinkTo ? kSmallScale : scale();
  base::Point end{x(), y() - options_.slide};
  if (options_.shrinkTo) {  // the upper left corner of the form's visible part ends up at `shrinkTo`
    base::Rect visibleArea = stageBounds();
    // If the visible part begins 50 to the left of the form's origin, the origin ends 50 * 0.2 =
    // 10 to the right of `shrinkTo`.
    end = *options_.shrinkTo - base::Point{visibleArea.x - x(), visibleArea.y - y()} * kSmallScale;
  }
  platform::Tween::to(
      this, options_.seconds, {{prop::x, end.x}, {prop::y, end.y}, {prop::scale, size}}, platform::ease::backIn,
      {.life = scope_, .completed = [this, closed] {
         // Keeps the form alive during its own `dispose`, even if nothing else refers to it.
         base::Ref<Form> self(this);
         dispose();
         if (closed) closed();
       }});
}

void Form::setShown(bool shown) {
  setVisible(shown);
  // The old backdrop goes in both cases, so repeated calls with true don't stack several.
  Layers::fadeBackdrop(std::exchange(backdrop_, nullptr));
  if (shown && options_.backdrop) backdrop_ = Layers::addBackdrop(*this);
}

// While touches are disabled, for example during a purchase, the back key does nothing either.
void Form::backPressed() {
  if (!closing_ && stage() && stage()->input()) back();
}

void Form::bind(
    const base::Ref<platform::DisplayObject>& button, std::function<void()> action, input::Press press,
    const std::string& sound) {
  auto handler = [this, action = std::move(action)] {
    // Checked at each press, because `closing_` can change after the button is bound.
    if (!closing_) action();
  };
  View::bind(button, handler, press, sound);
}

void Form::onDisposed() {
  hold_.release();
  Layers::fadeBackdrop(std::exchange(backdrop_, nullptr));
  // Emptied before the call, so the callback can't run twice.
  if (auto onClosed = std::exchange(options_.onClosed, nullptr)) onClosed();
}

}  // namespace forms
