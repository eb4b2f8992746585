/*
 * Queues short messages, stacks them and lets them fade. `toast` puts a message in `shown` at
 * once, moves the visible ones up, and adds the new one to the container when they have had time
 * to rise. `show` then starts the timer for `fade`, which takes the message out of `shown` before
 * it disappears. `moveToasts` computes positions from the order of `shown` and the newest living
 * entry of `lowScopes`, so it runs after each addition to either.
 */
#include "engine/forms/Toast.h"

#include <algorithm>

#include "engine/core/GameEnds.h"
#include "engine/core/Util.h"
#include "engine/forms/View.h"
#include "engine/media/FontManager.h"
#include "platform/display/Shape.h"
#include "platform/display/TextField.h"

namespace forms {
namespace {

using platform::Container, platform::Tween;
namespace prop = platform::prop;

constexpr double kHeight = 40, kMiddleY = (platform::kStageHeight - kHeight) / 2, kLowY = 600;
constexpr double kStayMs = 3000, kRiseMs = 300, kFontSize = 30;

// See `keepToastsLow`.
struct LowScope {
  base::Life life;
  ToastBar bar;
};
std::vector<LowScope> lowScopes;
base::Weak<Container> layer;
Container* container() { return layer ? layer.get() : platform::Stage::current(); }

class Toast : public View {
 public:
  explicit Toast(std::string text) : text_(std::move(text)) {}
  void onCreate() override;
  const std::string& text() const { return text_; }
  void showAfter(double wait) {
    if (wait == 0) return show();
    core::Util::callFunctionDelay(scope_, wait, [this] { show(); });
  }
  void moveTo(double to) {
    // A message that still waits has no parent and is skipped; `show` places it by calling
    // `moveToasts` again.
    if (parent() && y() != to) Tween::to(this, kRiseMs / 1000, {{prop::y, to}});
  }

 private:
  void show();
  void fade();
  void onDisposed() override;
  std::string text_;
};

std::vector<base::Ref<Toast>> shown;  // oldest first; the newest may not be visible yet

// Returns the newest scope that keeps messages low, or null.
const LowScope* lowScope() {
  // Ended scopes are dropped here, so messages return to an older scope or to the middle. The
  // returned pointer is valid until `lowScopes` next changes.
  std::erase_if(lowScopes, [](const LowScope& scope) { return scope.life.over(); });
  return lowScopes.empty() ? nullptr : &lowScopes.back();
}
double newestY() { return lowScope() ? kLowY : kMiddleY; }

// Moves each message up, so that it is just above the next newer one.
void moveToasts() {
  // With three messages and a `newestY()` of 600, `y` starts at 480 and the targets are 520, 560
  // and 600.
  double y = newestY() - kHeight * double(shown.size());
  for (auto& toast : shown) toast->moveTo(y += kHeight);
}

void Toast::onCreate() {
  View::onCreate();
  name = "toast";
  setTouchable(false);
  const ToastBar look = lowScope() ? lowScope()->bar : ToastBar();
  setPosition(look.left, newestY());
  auto bar = base::make<platform::Shape>();
  bar->beginFill(look.color);
  bar->drawRoundRect(0, 0, look.width, kHeight, look.round, look.round);
  bar->setAlpha(look.alpha);
  addChild(bar);
  auto field = base::make<platform::TextField>(
      look.width, kHeight, text_, media::FontManager::BITMAP_FONT_TIPS_TXT, kFontSize, 0xFFFFFF);
  field->setShrink(true);
  addChild(field);
}

void Toast::show() {
  if (!container()) return;
  container()->addChild(this);
  moveToasts();
  core::Util::callFunctionDelay(scope_, kStayMs, [this] { fade(); });
}

void Toast::fade() {
  // Leaves the list first, so that `moveToasts` gives it no new position during the tween.
  std::erase(shown, this);
  Tween::to(
      this, 0.5, {{prop::autoAlpha, 0}, {prop::y, y() - 50}}, platform::ease::linear,
      {.life = scope_, .completed = [this] { dispose(); }});
}

void Toast::onDisposed() { std::erase(shown, this); }

}  // namespace

void setToastLayer(base::Ref<Container> next) { layer = next; }

void toast(const std::string& text) {
  // The stage may be gone: loads that are aborted at the end of the game still report errors.
  if (text.empty() || !container() || container()->disposed()) return;
  double wait = shown.empty() ? 0 : kRiseMs;
  auto next = base::make<Toast>(text);
  shown.push_back(next);
  core::atGameEnd(&clearToasts);
  moveToasts();
  next->showAfter(wait);
}

void toastOnce(const std::string& text) {
  if (std::ranges::find(shown, text, [](const auto& one) { return one->text(); }) == shown.end()) toast(text);
}

// Visible messages move at once but keep their bar, which `onCreate` has drawn. The end of `life`
// moves nothing until the next `moveToasts`.
void keepToastsLow(const base::Life& life, ToastBar bar) {
  lowScopes.push_back({life, bar});
  moveToasts();
}

// The loop ends because `dispose` erases the message from `shown` through `onDisposed`.
void clearToasts() {
  while (!shown.empty()) base::Ref(shown.back())->dispose();
}

}  // namespace forms
