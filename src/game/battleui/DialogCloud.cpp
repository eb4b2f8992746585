/*
 * Shows one wish and compares its texts with the model once a frame, so that a field is written
 * only when its text changes. The cloud is created at scale 0 and stays invisible until moveTo()
 * makes it grow. leave() stops the updates and removes the cloud when its last animation ends.
 */
#include "game/battleui/DialogCloud.h"

#include "game/battleui/GoalView.h"
#include "game/effects/Effects.h"

namespace battleui {

using hazards::CancelRequire;
using platform::Tween;
namespace prop = platform::prop;

void DialogCloud::onCreate() {
  View::onCreate();
  setTouchable(false);
  const base::Point foot = drawing_.point("cloud1of1");
  setPosition(foot.x, foot.y);
  for (const char* part : {"DialogCloud_1", "DialogCloud_2", "DialogCloud_3"}) drawing_.picture(*this, part);
  count_ = drawing_.field(*this, "requestCount", amount());
  time_ = drawing_.field(*this, "requestTime", std::to_string((wish_->timeLeft() + 999) / 1000));
  showIcon();
  if (wish_->kind == CancelRequire::Forbid) drawing_.picture(*this, "IconStatis_07");
  frame().add(base::handler(this, &DialogCloud::update));
  setScale(0);
}

void DialogCloud::moveTo(const resources::Place& foot) {
  if (scaleX() == 0) setPosition(foot.box.x, foot.box.y);
  Tween::to(
      this, 0.5, {{prop::x, foot.box.x}, {prop::y, foot.box.y}, {prop::scale, foot.scaleX}}, platform::ease::backOut,
      {.life = scope_, .replaceAll = true});
}

void DialogCloud::showIcon() {
  auto picture = goalIcon(wish_->icon());
  if (!picture) return;
  auto icon = base::make<media::Bitmap>(picture);
  drawing_.put(*this, icon, wish_->kind == CancelRequire::Shape ? "requestShape" : "requestIcon");
  // Moves the icon from the top to just below the count, which would otherwise be covered.
  setChildIndex(icon.get(), childIndex(count_.get()));
}

std::string DialogCloud::amount() const {
  // A shape has no count, and combos show only their target. Other wishes show progress, such as
  // 3/10.
  if (wish_->kind == CancelRequire::Shape) return "";
  if (wish_->kind == CancelRequire::Combos) return std::to_string(wish_->requireCount);
  return fmt::format("{}/{}", wish_->curCount, wish_->requireCount);
}

void DialogCloud::update() {
  if (isLeaving_) return;
  if (std::string now = amount(); now != count_->text()) count_->setText(now);
  // Rounds up, so 1001 ms show 2, 1 ms shows 1, and 0 appears only when the time is up.
  std::string seconds = std::to_string((std::max(wish_->timeLeft(), 0) + 999) / 1000);
  if (seconds == time_->text()) return;
  time_->setText(seconds);
  input::DisplayUtil::bounceDisplayObject(time_.get());
}

void DialogCloud::leave(bool isMet) {
  update();  // shows the final count
  // The flag is set after update(), which does nothing once it is set. A second call ends here.
  if (std::exchange(isLeaving_, true)) return;
  // The burst belongs to the parent and to the program's scope, because it has to outlast the
  // cloud, which is gone after 0.15 s. Its offset shrinks with the cloud: at scale 0.5, 40 becomes
  // 20.
  if (auto* into = parent(); into && !isMet)
    effects::playEffect(
        base::Scope::program(), resources::CloudBurst, base::Ref<platform::Container>(into),
        base::Point{x(), y()} + (drawing_.point("cloudBursts") - drawing_.point("cloud1of1")) * scaleX(),
        {.scaleX = scaleX(), .scaleY = scaleY()});
  Tween::to(
      this, isMet ? 0.5 : 0.15, {{isMet ? prop::scale : prop::alpha, 0}},
      isMet ? platform::ease::backIn : platform::ease::quadOut,
      {.life = scope_, .replaceAll = true, .completed = [this] { removeFromParent(true); }});
}

}  // namespace battleui
