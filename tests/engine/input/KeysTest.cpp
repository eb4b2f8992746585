/*
 * Presses keys through the platform layer and reads from a log which screen answered. A key goes
 * to the latest screen registered for it and falls back to an earlier one when that registration
 * ends. The manager's state is static, so the fixture clears it after each test.
 */
#include "Sandbox.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/input/KeyboardManager.h"

using input::KeyboardManager;
using platform::Keys;
namespace key = platform::key;

namespace {

struct Screen : base::Object {
  Screen(std::string& l, char n) : log(l), name(n) {}
  void back() { log += name; }
  void ask() {  // opens a box that handles the same key
    log += name;
    KeyboardManager::regKeyBackFuncSoft(box.get(), base::handler(box.get(), &Screen::close));
  }
  void close() {
    log += name;
    core::MasterEventManager::clearHeap(this);
  }
  std::string& log;
  char name;
  base::Ref<Screen> box;
};

struct KeyRouting : testing::Test {
  void SetUp() override { KeyboardManager::init(); }
  void TearDown() override {
    core::MasterEventManager::clearAll();
    // Forgets keys that still count as held, which the next test would otherwise see as repeats.
    KeyboardManager::mouseLeave();
  }
  std::string press(int code) {
    log.clear();
    Keys::press({code});
    Keys::press({code});  // key repeat, which is ignored
    Keys::release(code);
    return log;
  }
  std::string log;
};

}  // namespace

TEST_F(KeyRouting, OnlyTheLatestScreenHandlesAKey) {
  auto menu = base::make<Screen>(log, 'm'), form = base::make<Screen>(log, 'f');
  form->box = base::make<Screen>(log, 'b');
  KeyboardManager::regKeyBackFuncSoft(menu.get(), base::handler(menu.get(), &Screen::back));
  KeyboardManager::regKeyBackFuncSoft(form.get(), base::handler(form.get(), &Screen::ask));
  KeyboardManager::regKeyBackFuncSoft(menu.get(), base::handler(menu.get(), &Screen::back));  // stays behind the form
  EXPECT_EQ(press(key::kBack), "f");
  EXPECT_EQ(press(key::kBackspace), "b");
  EXPECT_EQ(press(key::kBack), "f");
  // A handler built anew matches the registered one by object and method. The box opened by the
  // last press stays registered, so it still answers first.
  KeyboardManager::removeKeyBackFuncSoft(base::handler(form.get(), &Screen::ask));
  EXPECT_EQ(press(key::kBackspace), "b");
  form = nullptr;  // also destroys its box
  EXPECT_EQ(press(key::kBack), "m");
  EXPECT_EQ(press(key::kEnter), "");
}

TEST_F(KeyRouting, KeyWorksAgainAfterALostRelease) {
  auto menu = base::make<Screen>(log, 'm');
  KeyboardManager::regFuncSoft(menu.get(), 'D', base::handler(menu.get(), &Screen::back));
  Keys::press({'D'});
  // No release arrives between the two presses, so without this call the second would count as a
  // repeat.
  KeyboardManager::mouseLeave();
  Keys::press({'D'});
  EXPECT_EQ(log, "mm");
}

TEST_F(KeyRouting, SystemNeverGetsTheBackKey) {
  platform::KeyEvent back{key::kBack}, other{key::kBackspace};
  // No screen is registered here, so the back key is withheld even when nothing handles it.
  Keys::press(back);
  Keys::press(other);
  EXPECT_TRUE(back.defaultPrevented);
  EXPECT_FALSE(other.defaultPrevented);
}
