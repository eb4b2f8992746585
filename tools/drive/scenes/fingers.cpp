// Test scene "fingers": buttons with each visual effect that a press can have, and buttons that are covered or clipped.
// Each tap that reaches a button is logged.
#include "base/Log.h"
#include "drive/Setup.h"
#include "engine/input/DisplayUtil.h"
#include "engine/media/MovieClip.h"
#include "platform/app/App.h"
#include "platform/display/Image.h"
#include "platform/display/TextField.h"

namespace {

using input::Press;
using platform::Container, platform::Quad, platform::Stage;

base::Ref<Container> button(Container& into, const char* name, double x, double y, Press press) {
  auto button = base::make<media::MovieClip>(2);  // `Press::Frame` shows the second frame
  button->name = name;
  for (int frame : {1, 2}) {
    button->addObjToFrame(base::make<Quad>(140, 60, frame == 1 ? 0xFFC83D : 0xFF7A59), frame);
    button->addObjToFrame(base::make<platform::TextField>(140, 60, name, "Verdana", 24, 0x4A1F42), frame);
  }
  button->setPosition(x, y);
  into.addChild(button);
  input::DisplayUtil::registerTouchClick(
      Stage::current(), button.get(), {base::Scope::program(), [=] { base::log("tapped {}", name); }}, press);
  return button;
}

drive::Setup fingers("fingers", [] {
  Stage& stage = *Stage::current();
  stage.addChild(base::make<Quad>(platform::kStageWidth, platform::kStageHeight, 0x1C5B54));
  input::DisplayUtil::setSoundPlayer([](const std::string& name) { base::log("sound {}", name); });
  button(stage, "none", 40, 60, Press::None);
  button(stage, "fade", 220, 60, Press::Fade);
  button(stage, "shrink", 400, 60, Press::Shrink);
  button(stage, "frame", 580, 60, Press::Frame);
  button(stage, "corner", 760, 60, Press::ShrinkFromCorner);

  button(stage, "covered", 40, 220, Press::Fade);  // the next one covers a part of it, and gets touches there
  button(stage, "upper", 100, 240, Press::Fade);
  button(stage, "under", 400, 220, Press::Fade);
  auto veil = base::make<Quad>(180, 100, 0xFFFFFF, 0.3);  // lets touches through
  veil->setPosition(380, 200);
  veil->setTouchable(false);
  stage.addChild(veil);

  auto list = base::make<Container>();  // shows only a part of its content
  list->setPosition(700, 200);
  list->setClip(base::Rect{0, 0, 160, 100});
  stage.addChild(list);
  button(*list, "listed", 10, 10, Press::Fade);
  button(*list, "clipped", 10, 110, Press::Fade);
});

}  // namespace
