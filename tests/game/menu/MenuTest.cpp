#include "Account.h"
#include "Forms.h"
#include "game/menu/FormChoiceDiffcult.h"
#include "rules/profile/Player.h"

using namespace menu;
using profile::Player;

struct Menu : Forms {
  void SetUp() override {
    Forms::SetUp();
    install();
  }
  void TearDown() override {
    Player::onlineUserData = nullptr;
    Forms::TearDown();
  }
};

TEST_F(Menu, EndAtAnyMoment) {
  endAtAnyMoment({
      {"difficulty", [] { FormChoiceDiffcult::show(false, nullptr); },
       [] { FormChoiceDiffcult::getExistInstance()->dispose(); }},
  });
}

TEST_F(Menu, AnAccountPlaysOnceItsDifficultyIsStored) {
  auto account = base::make<Account>();
  Player::onlineUserData = account;
  FormChoiceDiffcult::show(true, [this](int mode) { note(std::to_string(mode)); });
  run(700);
  tap("hard"), tap("btnConfirm");
  key(platform::key::kBack);  // waits for the service
  account->answer(false);
  run(700);
  EXPECT_EQ(log, "");
  tap("btnConfirm");
  account->answer(true);
  run(700);
  EXPECT_EQ(log, "1 ");
  EXPECT_EQ(account->curDifficultyMode(), 1);
}
