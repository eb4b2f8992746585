// Test scene "inputs": text fields like those of the login. After each key, their contents are logged.
#include "base/Log.h"
#include "drive/Setup.h"
#include "platform/app/App.h"
#include "platform/display/Image.h"
#include "platform/input/Keys.h"
#include "platform/input/TextInput.h"

namespace {

using namespace platform;

// Puts four text fields on a plain background and logs the contents of three of them, with the key
// code, after a key goes down. The device field has a preset text and is not logged.
base::Ref<TextInput> add(const char* name, double y, TextInput::Options options) {
  // The box goes to the stage and the field to the native overlay, so both need the same size and
  // position for the box to mark the field's area.
  auto box = base::make<Quad>(options.width, options.height, 0xFFFFFF, 0.8);
  box->setPosition(330, y);
  Stage::current()->addChild(box);
  auto input = base::make<TextInput>(options);
  input->name = name;
  input->setPosition(330, y);
  NativeStage::overlay()->addChild(input);
  return input;
}

drive::Setup inputs("inputs", [] {
  Stage::current()->addChild(base::make<Quad>(kStageWidth, kStageHeight, 0x35b9a8));
  auto user = add("user", 100, {.characters = "0-9a-zA-Z", .limit = 12});
  auto password = add("password", 170, {.characters = "0-9a-zA-Z", .limit = 12, .masked = true});
  auto nickname = add("nickname", 240, {.width = 340, .height = 50, .size = 38, .limit = 12});
  add("device", 320, {})->setText("bumble0123456789abcdef0123456789abcdef0");  // as long as an automatic user name
  nickname->propose("Dr. Bumble");
  // Captures the references by value, since the handler outlives this function's local variables.
  auto logTexts = [user, password, nickname](const KeyEvent& event) {
    base::log("{}|{}|{}|{}", event.code, user->text(), password->text(), nickname->text());
  };
  Keys::down().add({base::Scope::program(), logTexts});
});

}  // namespace
