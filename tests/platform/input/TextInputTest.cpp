/*
 * Drives text inputs in an invisible window with taps, keys, typed text and the unfinished text of
 * input methods, and checks what ends up in them. Keys and typed text are sent straight to their
 * listeners, while taps and unfinished text pass through an iteration of the program. Keys that no
 * input has used are collected in `keys`, which shows whether an input had the focus.
 */
#include "platform/input/TextInput.h"

#include <SDL2/SDL.h>

#include "Sandbox.h"
#include "platform/app/App.h"
#include "platform/display/TextField.h"
#include "platform/input/Keys.h"

using namespace platform;

namespace {

struct Typing : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    ASSERT_TRUE(App::open({.width = 960, .height = 640, .visible = false}));
    Keys::down().add({scope, [this](const KeyEvent& event) { keys.push_back(event.code); }});
  }
  void TearDown() override {
    App::close();
    Sandbox::TearDown();
  }
  base::Ref<TextInput> add(double y, TextInput::Options options = {}) {
    auto input = base::make<TextInput>(options);
    input->setY(y);
    NativeStage::overlay()->addChild(input);
    return input;
  }
  static void runOnce() {
    Clock::step(16);
    App::runOnce();
  }
  static void tap(double x, double y) {
    App::touch(0, Finger::Down, {x, y});
    runOnce();
    App::touch(0, Finger::Up, {x, y});
    runOnce();
  }
  static void type(const char* text) { Keys::typed().send(text); }
  // Some input methods first pass on the key that was pressed, and only then the text that they had composed before it.
  static void press(int code, const char* text, const char* composed) {
    Keys::press({code});
    type(text);
    type(composed);
    compose("");
  }
  // Short text must leave room for the final zero in the 32 bytes of the event. "녕하세요 박사님 오늘도" has
  // ten syllables of 3 bytes and two spaces, exactly 32, so it takes the longer form. That form
  // holds an allocated copy, which the receiver has to free. `SDL_strdup` reads up to a zero, so
  // `text` must be a whole literal and not a part of one.
  static void compose(std::string_view text) {  // sends unfinished text of an input method, as the system does
    SDL_Event event{};
    event.type = text.size() < sizeof event.edit.text ? SDL_TEXTEDITING : SDL_TEXTEDITING_EXT;
    if (event.type == SDL_TEXTEDITING)
      text.copy(event.edit.text, text.size());
    else
      event.editExt.text = SDL_strdup(text.data());
    SDL_PushEvent(&event);
    runOnce();
  }
  std::vector<int> keys;
  base::Scope scope;
};

}  // namespace

TEST_F(Typing, IsVisibleUnlessItIsAPassword) {
  for (bool isMasked : {false, true}) {
    auto input = add(0, {.masked = isMasked});
    input->focus();
    type("a b");
    // The field only shows the text: a space appears as a no-break space, and each masked
    // character as a dot.
    EXPECT_EQ(static_cast<TextField*>(input->childAt(0))->text(), isMasked ? "•••" : "a\u00a0b");
  }
}

TEST_F(Typing, StopsAtItsLimits) {
  auto input = add(0, {.characters = "0-9a-zA-Z", .limit = 12});
  type("lost");  // nothing has the focus
  input->focus();
  type("Bumble");
  type("é");
  // Only "09" gets in, because the "-" in `characters` marks a range and is not itself allowed.
  // That makes 8 characters, so 4 of the next 7 fit.
  type("0-9_ \n中");
  type("abcdefg");
  EXPECT_EQ(input->text(), "Bumble09abcd");
  SDL_SetClipboardText("é1");
  Keys::press({'V', true});
  EXPECT_EQ(input->text(), "Bumble09abcd");
  // Leaves the "B". Pasted text passes the same filter as typed text, so only the "1" of "é1" is
  // added.
  for (int i = 0; i < 11; ++i) Keys::press({key::kBackspace});
  Keys::press({'V', true});
  EXPECT_EQ(input->text(), "B1");
  input->setText("a name that the program gives, é");  // `setText` ignores the limits
  type("x");
  EXPECT_EQ(input->text(), "a name that the program gives, é");

  auto unrestricted = add(100, {.limit = 3});
  unrestricted->focus();
  // The three characters that fit take 8 bytes. Each backspace must remove a whole character, or
  // broken UTF-8 would remain.
  type("小é明天");
  EXPECT_EQ(unrestricted->text(), "小é明");  // characters, not bytes
  Keys::press({key::kBackspace});
  Keys::press({key::kBackspace});
  EXPECT_EQ(unrestricted->text(), "小");
}

TEST_F(Typing, KeepsTextOfAnInputMethod) {
  auto name = add(0, {.limit = 4}), next = add(100);
  name->focus();
  // Sends text that an input method commits only after the input has already kept it, because of a
  // tap or a lost focus. It must not be entered twice. The same text typed once more later is new
  // and does count.
  auto commitLate = [](const char* text) {
    compose("");
    type(text);
  };
  // The steps build on each other, and `texts` shows both inputs after each one, with "|" between
  // them.
  const struct {
    std::function<void()> happens;
    const char* texts;
  } steps[] = {
      {[] { compose("ㅇ"); }, "ㅇ|"},
      {[] { compose("안"); }, "안|"},
      {[] { compose(""); }, "|"},  // composing is canceled
      {[] { compose("안"); }, "안|"},
      {[] { Keys::press({key::kEnter}); }, "안|"},  // only confirms the composed text
      {[] { Keys::press({key::kBackspace}); }, "안|"},
      {[] { type("안"); }, "안|"},
      {[] { compose("녕하세요 박사님 오늘도"); }, "안녕하세|"},  // cut off at the limit
      {[] { type("녕"); }, "안녕|"},
      {[] { compose("하"); }, "안녕하|"},
      {[] { tap(10, 110); }, "안녕하|"},
      {[&] { commitLate("하"); }, "안녕하|"},
      {[] { compose("하"); }, "안녕하|하"},
      {[] { Keys::focusLost().send(); }, "안녕하|하"},
      {[&] { commitLate("하"); }, "안녕하|하"},
      {[] { type("하"); }, "안녕하|하하"},
      {[] { compose("오"); }, "안녕하|하하오"},
      {[] { press('2', "2", "오"); }, "안녕하|하하오2"},
      {[] { compose("살"); }, "안녕하|하하오2살"},
      {[] { press(key::kSpace, " ", "살"); }, "안녕하|하하오2살 "}};
  for (const auto& step : steps) {
    step.happens();
    EXPECT_EQ(name->text() + "|" + next->text(), step.texts) << &step - steps;
  }
  // Enter, Backspace, "2" and the space were all pressed while an input had the focus, so none may
  // reach the rest of the program.
  EXPECT_TRUE(keys.empty());
}

TEST_F(Typing, GoesToTheInputThatWasTappedLast) {
  auto first = add(0), second = add(100);
  tap(10, 10);
  type("a");
  tap(10, 110);
  type("b");
  tap(10, 10);
  type("c");
  EXPECT_EQ(first->text() + "," + second->text(), "ac,b");

  // The input uses up the letter key and Backspace, which turns "ac" into "a". Enter and Back are
  // passed on, since no text is being composed.
  Keys::press({'A'});
  Keys::press({key::kBackspace});
  Keys::press({key::kEnter});
  Keys::press({key::kBack});
  EXPECT_EQ(keys, (std::vector{key::kEnter, key::kBack}));
  tap(10, 300);  // outside both inputs
  type("d");
  Keys::press({'A'});
  EXPECT_EQ(first->text(), "a");
  EXPECT_EQ(keys.back(), 'A');
}

TEST_F(Typing, ReplacesAProposalWithThePlayersOwnText) {
  auto input = add(0, {.limit = 4});
  // A proposal stays until the player enters something. Typing or composing replaces all of it and
  // a tap clears it, but Backspace edits it, so "Dr.7" becomes "Dr." and then "Dr.8". Once
  // replaced, it is normal text that a tap leaves alone.
  const struct {
    std::function<void()> happens;
    const char* text;
  } cases[] = {
      {[] { compose(""); }, "Dr.7"},  // some input methods send this when they start
      {[] { type("\n"); }, "Dr.7"},
      {[] { type("Bee"); }, "Bee"},
      {[] { compose("안"), type("안녕"); }, "안녕"},
      {[] { Keys::press({key::kBackspace}), type("8"); }, "Dr.8"},
      {[] { tap(10, 10); }, ""},
      {[] { type("Bee"), tap(10, 10); }, "Bee"},
  };
  for (const auto& c : cases) {
    input->propose("Dr.7");
    input->focus();
    c.happens();
    EXPECT_EQ(input->text(), c.text) << &c - cases;
  }
}

TEST_F(Typing, ReopensAKeyboardThatThePlayerHasClosed) {
  auto input = add(0);
  EXPECT_FALSE(SDL_IsTextInputActive());  // input methods get no keys yet
  tap(10, 10);
  SDL_StopTextInput();  // as the back key of a phone does
  // The input still has the focus, so the keyboard must open on a tap even without a change of
  // focus.
  tap(10, 10);
  EXPECT_TRUE(SDL_IsTextInputActive());
}

TEST_F(Typing, MovesToTheNextInputWithTab) {
  auto first = add(0), hidden = add(100), second = add(200), third = add(300);
  hidden->setVisible(false);
  first->focus();
  // Tab skips the hidden input and goes from the third back to the first, which gets "a" and "d".
  // The last Tab leads to the second input, and Shift+Tab returns to the first for the "e".
  for (const char* text : {"a", "b", "c", "d"}) {
    type(text);
    Keys::press({key::kTab});
  }
  Keys::press({.code = key::kTab, .shift = true});
  type("e");
  EXPECT_EQ(first->text() + "," + second->text() + "," + third->text(), "ade,b,c");
}

TEST_F(Typing, EndsWhenTheInputIsHiddenOrGone) {
  auto form = base::make<Container>();
  NativeStage::overlay()->addChild(form);
  auto input = add(0);
  form->addChild(input);
  // `dispose` comes last because it can't be undone. The loop reverses the other two by adding and
  // showing the form again.
  for (auto& leave :
       {std::function<void()>([&] { form->setVisible(false); }), {[&] { form->removeFromParent(); }}, {[&] {
          input->dispose();
        }}}) {
    NativeStage::overlay()->addChild(form);
    form->setVisible(true);
    input->focus();
    ASSERT_TRUE(input->focused());
    leave();
    // Tab has no valid starting point now, and must not bring the focus back to the input that is
    // gone.
    Keys::press({key::kTab});
    runOnce();
    EXPECT_FALSE(input->focused());
    Keys::press({'A'});
    EXPECT_EQ(keys.back(), 'A');
    keys.clear();
  }
  // A disposed input may still be called through a remaining reference, but it no longer takes the
  // focus.
  input->focus();
  input->setText("x");
  EXPECT_FALSE(input->focused());
}
