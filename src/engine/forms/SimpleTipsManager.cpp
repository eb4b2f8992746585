#include "engine/forms/SimpleTipsManager.h"

#include "engine/core/GameEnds.h"
#include "engine/core/Util.h"
#include "engine/forms/Layers.h"
#include "engine/forms/Panel.h"
#include "engine/input/DisplayUtil.h"
#include "engine/media/FontManager.h"
#include "platform/input/Touches.h"

namespace forms {
namespace {

using platform::DisplayObject, platform::TouchPhase;

constexpr double kWidth = 450, kHeight = 134, kGap = 5, kEdge = 5;
// If a finger stays on a button for this many ms, the player is reading the tooltip, and the button isn't tapped.
constexpr double kReadingMs = 1000;

struct DisplayObjTipsInfo {
  base::Weak<DisplayObject> target;
  std::string title, content;
  double width, height;
  platform::Align align;
  std::string font;
  base::Ref<platform::Container> view = {};  // the open tooltip, or null
};

// Moves the tooltip above the center of its target, but not beyond the edges of the stage.
void moveAboveTarget(DisplayObject& tip, const DisplayObjTipsInfo& info) {
  auto inside = [](double wanted, double size, double stage) {
    wanted = base::truncate(wanted);
    return wanted < kEdge ? kEdge : std::min(wanted, stage - size - kEdge);
  };
  base::Point corner = info.target->toStage({0, 0});
  tip.setPosition(
      inside(corner.x + info.target->width() / 2 - info.width / 2, info.width, platform::kStageWidth),
      inside(corner.y - kGap - info.height, info.height, platform::kStageHeight));
}

base::Ref<platform::Container> open(const DisplayObjTipsInfo& info) {
  auto tip = base::make<platform::Container>();
  tip->name = "tooltip";
  tip->setTouchable(false);
  tip->addChild(makePanel(info.width, info.height));  // dark, since the text is white
  auto text = [&](const base::Rect& box, const std::string& words, double size) {
    auto field = base::make<platform::TextField>(box.width, box.height, words, info.font, size, 0xFFFFFF, true);
    field->setPosition(box.x, box.y);
    // The default font has letters with a dark outline. Add one to other fonts.
    if (info.font != media::FontManager::BITMAP_FONT_TIPS_TXT)
      field->setGlow(platform::Glow{.color = 0, .blur = 6, .strength = 2});
    tip->addChild(field);
    return field;
  };
  text({30, 3, info.width - 60, 41}, info.title, 40);
  const double margin = info.align == platform::Align::Left ? 20 : 5;
  text({margin, 40, info.width - 2 * margin, info.height - 40}, info.content, 30)->setAlign(info.align);
  moveAboveTarget(*tip, info);
  auto* below = Layers::of(Layer::Form);  // this layer is below the message boxes
  (below ? below : platform::Stage::current())->addChild(tip);
  return tip;
}

// Opens and closes the tooltips when a finger or the mouse moves on the stage.
class PointerWatcher : public base::Object {
 public:
  std::vector<DisplayObjTipsInfo> infos;

  void listen() {
    stage_ = platform::Stage::current();
    if (stage_) stage_->touched().add(base::handler(this, &PointerWatcher::touched));
  }
  static void close(DisplayObjTipsInfo& info) {
    if (info.view) info.view->removeFromParent(true);
    info.view = nullptr;
  }

 private:
  static bool isOver(const DisplayObject* object, const DisplayObjTipsInfo& info) {
    return object && info.target && object->isInside(info.target.get());
  }
  void touched(const platform::TouchEvent& event) {
    for (const platform::Touch& touch : event.touches) {
      if (touch.phase == TouchPhase::Stationary) continue;
      // Look up the object under the finger. The target of the touch stays the same when the finger slides off it.
      const DisplayObject* object = touch.phase == TouchPhase::Ended ? nullptr : stage_->hit(touch.position);
      const bool isMouse = touch.id == 0, hovers = touch.phase == TouchPhase::Hover;
      if (isMouse == hovers) pointAt(object);
      if (!hovers) watchPress(touch, object);
    }
  }
  void pointAt(const DisplayObject* object) {
    auto isOpen = [](const DisplayObjTipsInfo& info) { return bool(info.view); };
    for (DisplayObjTipsInfo& info : infos) {
      if (!isOver(object, info))
        close(info);
      else if (std::none_of(infos.begin(), infos.end(), isOpen)) {
        info.view = open(info);
        info.view->frame().add(base::handler(this, &PointerWatcher::closeOrphaned));
      }
    }
  }
  // From when a finger reaches an object with a tooltip, it has `kReadingMs` to be lifted for a tap, even if another
  // finger closes the tooltip meanwhile.
  void watchPress(const platform::Touch& touch, const DisplayObject* object) {
    const platform::FingerId finger = touch.id;
    if (touch.phase == TouchPhase::Ended) {
      presses_.erase(finger);
    } else if (!presses_.contains(finger) && std::ranges::any_of(infos, [object](const auto& info) {
                 return isOver(object, info);
               })) {
      core::Util::callFunctionDelay(presses_[finger], kReadingMs, [finger] {
        input::DisplayUtil::cancelPressOf(finger);
        platform::Touches::of(platform::Stage::current())->forget(finger);  // so that the next tap counts
      });
    }
  }
  // Closes the tooltip if its target has disappeared without a touch, for example because the back key closed a form.
  void closeOrphaned() {
    for (DisplayObjTipsInfo& info : infos)
      if (!info.target || !info.target->stage()) close(info);
  }
  base::Weak<platform::Stage> stage_;
  std::map<platform::FingerId, base::Scope> presses_;  // by fingers that have reached an object with a tooltip
};

base::Ref<PointerWatcher> watcher;  // null if no tooltips are registered

}  // namespace

void SimpleTipsManager::registerDisplayObjTips(
    DisplayObject* target, const std::string& title, const std::string& content, int tipsWidth, int tipsHeight,
    platform::Align tipsHAlign, const std::string& fontName) {
  if (!target) return;
  if (!watcher) watcher = base::make<PointerWatcher>();
  watcher->listen();
  core::atGameEnd(&SimpleTipsManager::clear);
  std::erase_if(watcher->infos, [](DisplayObjTipsInfo& info) {
    bool gone = !info.target || info.target->disposed();
    if (gone) PointerWatcher::close(info);
    return gone;
  });
  watcher->infos.push_back(
      {target, title, content, tipsWidth > 0 ? tipsWidth : kWidth, tipsHeight > 0 ? tipsHeight : kHeight, tipsHAlign,
       fontName.empty() ? media::FontManager::BITMAP_FONT_TIPS_TXT : fontName});
}

void SimpleTipsManager::unregisterDisplayObjTips(DisplayObject* target) {
  if (!watcher || !target) return;
  auto& infos = watcher->infos;
  auto info = std::find_if(
      infos.begin(), infos.end(), [&](const DisplayObjTipsInfo& one) { return one.target.get() == target; });
  if (info == infos.end()) return;
  PointerWatcher::close(*info);
  infos.erase(info);
  if (infos.empty()) watcher = nullptr;
}

void SimpleTipsManager::clear() {
  if (!watcher) return;
  for (DisplayObjTipsInfo& info : watcher->infos) PointerWatcher::close(info);
  watcher = nullptr;
}

}  // namespace forms
