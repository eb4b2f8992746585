/*
 * Opens the windows for settings, credits, languages, login and nickname on their own, and checks
 * how they react to taps, keys and a missing service. A test installs the game's files, shows a
 * window and lets time pass with `run` until its buttons accept taps. Text inputs are looked up in
 * the native overlay and not on the stage. Static settings that a test replaces are put back at
 * its end.
 */
#include "Forms.h"
#include "game/accounts/FormCredits.h"
#include "game/accounts/FormOnlineLogin.h"
#include "game/accounts/FormSelectLanguage.h"
#include "game/accounts/FormSetNickName.h"
#include "game/accounts/FormSetting.h"
#include "platform/input/Keys.h"
#include "platform/input/TextInput.h"
#include "rules/online/Client.h"
#include "rules/profile/Player.h"

using namespace accounts;

struct AccountWindows : Forms {};

TEST_F(AccountWindows, EndAtAnyMoment) {
  install();
  // An entry consists of a name, a function that opens the window and one that removes it. The
  // instance is looked up at the time of removal, since it doesn't exist yet when the list is
  // made.
  endAtAnyMoment({
      {"settings", [] { FormSetting::show(); }, [] { FormSetting::getExistInstance()->dispose(); }},
      {"credits", [] { FormCredits::show(); }, [] { FormCredits::getExistInstance()->dispose(); }},
      {"languages", [] { FormSelectLanguage::show(nullptr); },
       [] { FormSelectLanguage::getExistInstance()->dispose(); }},
      {"logging in", [] { FormOnlineLogin::show(); }, [] { FormOnlineLogin::getExistInstance()->dispose(); }},
      {"nickname", FormSetNickName::show, [] { FormSetNickName::getExistInstance()->dispose(); }},
      {"progress", [] { LanguageLoadingProgress::showProgress("kr"); }, LanguageLoadingProgress::removeProgress},
  });
}

TEST_F(AccountWindows, DoubleTapOnASwitchCountsOnce) {
  using profile::Player;
  install();
  Player::initCommonSystemInfo(true);
  FormSetting::show(FormSetting::Menu);
  run(1000);
  // The first tap turns the music off. The second follows at once and is ignored, or else the
  // music would be on again.
  for (const char* button : {"music", "music", "volume"}) tap(button);
  EXPECT_EQ(Player::bgMusicVolume(), 0);
  EXPECT_EQ(Player::effectMusicVolume(), 0) << "the other switch works immediately";
  run(300);
  tap("music");
  EXPECT_EQ(Player::bgMusicVolume(), 1);
  FormSetting::getExistInstance()->dispose();
}

TEST_F(AccountWindows, TitleHasOneSwitchForMusicAndEffects) {
  using profile::Player;
  install();
  Player::initCommonSystemInfo(true);
  // Without an argument, the window has the form for the title, where "volume" controls both the
  // music and the effects.
  FormSetting::show();
  run(1000);
  tap("volume");
  EXPECT_EQ(Player::bgMusicVolume(), 0);
  EXPECT_EQ(Player::effectMusicVolume(), 0);
  FormSetting::getExistInstance()->dispose();
}

TEST_F(AccountWindows, LanguageChoiceCanBeCanceled) {
  install();
  FormSelectLanguage::show(nullptr);
  run(2000);
  tap("btnNo");
  run(1000);
  EXPECT_FALSE(FormSelectLanguage::getExistInstance());
}

TEST_F(AccountWindows, EachConfiguredLanguageHasAButton) {
  install();
  // The list is static, so the old one is kept and put back at the end.
  auto offered = std::exchange(config::ConfigDynamic::LANGUAGE_TYPES, {"en", "cn", "kr", "fr", "de"});
  std::string chosen;
  FormSelectLanguage::show([&](const std::string& code) { chosen = code; });
  run(2000);
  // The player changes their mind before confirming, so only the last language counts.
  for (const char* button : {"fr", "de", "btnYes"}) tap(button);
  run(1000);
  EXPECT_EQ(chosen, "de");
  config::ConfigDynamic::LANGUAGE_TYPES = offered;
}

TEST_F(AccountWindows, QuestionHidesTextInputs) {
  install();
  FormSetNickName::show();
  run(1000);
  auto isInputVisible = [] { return find(platform::NativeStage::overlay(), "nickName") != nullptr; };
  EXPECT_TRUE(isInputVisible());
  // The back key opens a question above the window. The input lies in the overlay, which the
  // question can't cover, so it has to be hidden.
  pressKey(platform::key::kBack);
  EXPECT_FALSE(isInputVisible());
  run(300);
  tap("btnNo");
  EXPECT_TRUE(isInputVisible());
  FormSetNickName::getExistInstance()->dispose();
}

TEST_F(AccountWindows, OfflinePlayerKeepsTheProposedNicknameAfterTwoAttempts) {
  install();
  // Each request is answered at once with an empty response, as if there were no connection.
  auto before =
      std::exchange(online::Client::gameTransport(), [](auto&, auto&, const auto& callback) { callback({}); });
  online::Client::destroy();  // the next client will use the transport above
  FormSetNickName::show();
  run(1000);
  // The second attempt closes the window and destroys its input. The weak pointer is then empty,
  // so the check below doesn't touch a dead object.
  base::Weak<platform::TextInput> input =
      dynamic_cast<platform::TextInput*>(find(platform::NativeStage::overlay(), "nickName"));
  input->focus();
  // The first failure leaves the window open with the cursor in the input, so that the player can
  // try again. The second one closes it.
  for (bool staysOpen : {true, false}) {
    tap("btnYes");
    run(1000);
    EXPECT_EQ(bool(FormSetNickName::getExistInstance()), staysOpen);
    EXPECT_EQ(input && input->focused(), staysOpen);
  }
  online::Client::gameTransport() = before;
}

// On a touch screen, a keyboard that opens by itself would cover the proposed name and the button.
TEST_F(AccountWindows, NicknameHasTheCursorUnlessItWouldOpenAKeyboard) {
  install();
  for (int finger : {0, 1}) {  // 0 is the mouse
    // A complete tap away from the window tells the game which device the player uses.
    for (auto change : {platform::Finger::Down, platform::Finger::Up}) platform::App::touch(finger, change, {10, 10});
    FormSetNickName::show();
    run(1000);
    auto* input = dynamic_cast<platform::TextInput*>(find(platform::NativeStage::overlay(), "nickName"));
    ASSERT_TRUE(input);
    EXPECT_EQ(input->focused(), finger == 0);
    FormSetNickName::getExistInstance()->dispose();
  }
}

TEST_F(AccountWindows, NicknameAcceptsOnlyVisibleCharacters) {
  install();
  FormSetNickName::show();
  run(1000);
  auto* input = dynamic_cast<platform::TextInput*>(find(platform::NativeStage::overlay(), "nickName"));
  ASSERT_TRUE(input);
  // Removes the proposed name, so that the input contains only what is typed below.
  input->setText("");
  input->focus();
  // The three characters arrive as one piece of text. Only the emoji is dropped, and its neighbors
  // stay.
  platform::Keys::typed().send("小\U0001F600é");
  EXPECT_EQ(input->text(), "小é");
  FormSetNickName::getExistInstance()->dispose();
}
