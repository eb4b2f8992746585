/*
 * Shows a panel with one text field and a button, and sends the entered nickname to the service.
 * The field starts with the account's nickname, or with a random one if no account is there. After
 * a success, or a repeated network error, the form announces the event for a selected difficulty,
 * closes, and hands over to `FormLogin::checkDifficultLogin`.
 */
#include "game/accounts/FormSetNickName.h"

#include "base/Random.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/forms/Panel.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/accounts/FormLogin.h"
#include "game/online/Login.h"
#include "rules/online/Client.h"
#include "rules/profile/Player.h"

namespace accounts {

using profile::Player;

void FormSetNickName::show() {
  if (auto form = create()) form->open();
}

std::string FormSetNickName::getRandomNickName() {
  // The longest result, such as "Dr.9999999", has 10 characters, so it fits into the field's limit
  // of 12.
  return "Dr." + std::to_string(base::Random::views().below(NICK_NAME_RANDOM_MAX));
}

void FormSetNickName::build() {
  name = "FormSetNickName";
  const auto& places = resources::Places::of("nickname");
  auto put = [&](const base::Ref<platform::DisplayObject>& object, const char* place) {
    addChild(object);
    places.put(*object, place);
  };
  const base::Rect &box = places.at("box").box, &fieldBox = places.at("nickName").box;
  put(forms::makePanel(box.width, box.height), "box");
  put(places.field("title", "", texts::Text::TEXT_SET_NICK_NAME_TITLE), "title");
  auto paper = base::make<platform::Shape>();
  paper->lineStyle(3, 0xFFCD9B);
  paper->beginFill(0xFFF6E5);
  paper->drawRoundRect(0, 0, fieldBox.width, fieldBox.height, 12, 12);
  put(paper, "nickName");
  auto yes = forms::makeAnswerButton(forms::Answer::Ok, 0, 0);
  yes->setPosition(box.x + (box.width - yes->width()) / 2, places.at("yes").box.y);
  addChild(yes);
  bind(yes, [this] { confirm(); });

  auto& input = input_.add("nickName", places.at("nickName"), {.size = 38, .limit = 12});
  const auto& account = Player::onlineUserData;
  // A proposal differs from a typed text: `Inputs` doesn't put the cursor into it by itself on a
  // touch screen.
  input.propose(account ? account->nickName() : getRandomNickName());
}

// The player can't go on without a nickname, so the back key asks whether to exit the game.
void FormSetNickName::back() { FormLogin::askToExit(); }

void FormSetNickName::confirm() {
  if (input_.text(0).empty()) return;
  forms::clearToasts();  // errors of the last attempt
  input_.setTouchable(false);
  // When the service can't be reached for the second time, the player goes on with the name that was proposed.
  auto renamed = base::ifAlive(scope_, [this](int code) {
    input_.setTouchable(true);
    bool isUnreachable = code == online::Client::REQUEST_RESULT_NETWORK_ERROR;
    // The first network error only sets the flag and returns, so the player can try again; the
    // second finds it set and goes on. Other codes up to 0 return without touching the flag.
    if (code <= 0 && !(isUnreachable && std::exchange(hasFailedOnce_, true))) return;
    core::GlobalEventManager::dispatchEvent(Player::EVENT_PLAYER_DIFFICULTY_SELECTED);
    input_.show(false);
    close([] { FormLogin::checkDifficultLogin(true); });
  });
  online::Login::rename(input_.text(0), renamed);
}

void FormSetNickName::onDisposed() {
  // The field isn't a child of the form, so it has to be hidden here too if the form goes away
  // without `confirm`.
  input_.show(false);
  Single::onDisposed();
}

}  // namespace accounts
