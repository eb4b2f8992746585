// Test scene "guide": six buttons, and the masks of lessons that cover them.
//
//   key M   shows a mask with holes over two of the buttons
//   key E   sends two events, of which the mask waits for one
//   key T   replaces the mask with one that has two halves
//   key R   shows a toast
#include "base/Log.h"
#include "drive/Setup.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/GuideEvents.h"
#include "engine/core/TickManager.h"
#include "engine/forms/Toast.h"
#include "engine/input/DisplayUtil.h"
#include "game/guide/ScreenBlock.h"
#include "platform/app/App.h"
#include "platform/display/Image.h"
#include "platform/input/Keys.h"

namespace {

using base::Scope;
using ::guide::ScreenBlock, platform::Quad, platform::Stage;

base::Ref<ScreenBlock> block;

void handleKey(const platform::KeyEvent& event) {
  Stage& stage = *Stage::current();
  if (event.code == 'M') {
    block = base::make<ScreenBlock>([](int status) { base::log("guide {}", status); });
    stage.addChild(block);
    block->addHole(230, 200, 120, 80);
    block->addHoleSimply(640, 300, 120, 80);
    block->addTarget("sync_form_closed", 2);
  } else if (event.code == 'E') {
    for (const char* message : {"sync_gem_eye_clicked", "sync_form_closed"})
      core::GlobalEventManager::dispatchEvent(core::kGuideActionDone, message);
  } else if (event.code == 'T') {
    block->removeFromParent(true);
    block = nullptr;
    auto two = base::make<::guide::ScreenTwoBlock>(0.8);
    stage.addChild(two);
    two->left().addHole(355, 372, 600, 454);
    two->right().addHole(143, 247, 74, 74);
    two->left().registerMouseTouch([] { base::log("cancelled"); });
  } else if (event.code == 'R') {
    static int count = 0;
    forms::toast("toast " + std::to_string(++count));
  }
}

drive::Setup guide("guide", [] {
  Stage& stage = *Stage::current();
  stage.addChild(base::make<Quad>(platform::kStageWidth, platform::kStageHeight, 0x7FD1B9));
  platform::App::frame().add({Scope::program(), core::OEFManager::frame});
  platform::Keys::down().add({Scope::program(), handleKey});
  for (int i = 0; i < 6; ++i) {
    auto button = base::make<Quad>(100, 60, 0xFFC83D);
    button->setPosition(180 + i % 3 * 205, 170 + i / 3 * 100);
    stage.addChild(button);
    input::DisplayUtil::registerTouchClick(
        &stage, button.get(), {Scope::program(), [i] { base::log("button {}", i); }}, input::Press::Fade);
  }
});

}  // namespace
