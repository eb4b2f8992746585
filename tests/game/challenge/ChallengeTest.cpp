#include "Forms.h"
#include "engine/forms/GameEnds.h"
#include "game/challenge/FormLeaderBoard.h"
#include "rules/profile/Player.h"

using namespace challenge;

namespace {

struct ChallengeForms : Forms {
  void SetUp() override {
    Forms::SetUp();
    install();
  }
  void TearDown() override {
    forms::gameEnds().send();
    profile::Player::destroy();
    Forms::TearDown();
  }
  template <class Form>
  static void end() {
    if (auto* form = Form::getExistInstance()) form->clear();
  }
};

}  // namespace

TEST_F(ChallengeForms, EndAtAnyMoment) {
  endAtAnyMoment({
      {"board", [] { FormLeaderBoard::show(Ranking::kVersusTotal); }, end<FormLeaderBoard>},
  });
}
