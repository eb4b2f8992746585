#include "Forms.h"
#include "game/rewards/FormAchievement.h"
#include "game/rewards/FormAchievementNotice.h"
#include "game/rewards/FormDailyAward.h"
#include "game/rewards/FormFunBookNew.h"
#include "game/rewards/FormHelp.h"
#include "game/rewards/FormSignIn.h"

using namespace rewards;

struct Rewards : Forms {
  void SetUp() override {
    Forms::SetUp();
    install();
  }
  void TearDown() override {
    forms::gameEnds().send();
    Forms::TearDown();
  }
  static void endPage() { forms::Layers::of(forms::Layer::Base)->removeChildren(true); }
};

TEST_F(Rewards, EndAtAnyMoment) {
  int told = 0, closed = 0;
  auto next = [&] { ++closed; };
  auto month = [] { return base::make<SignInMonth>(core::TimeUtil::LocalDate{2031, 3, 7}, std::set{1, 2}); };
  endAtAnyMoment({
      {"medal", [&] { ++told, FormAchievementNotice::show(tables::AchievementData(), next); },
       [] { FormAchievementNotice::getExistInstance()->dispose(); }},
      {"tasks", [&] { ++told, FormDailyAward::show(next); }, [] { FormDailyAward::getExistInstance()->dispose(); }},
      {"calendar", [&] { ++told, FormSignIn::show(month(), next); }, FormSignIn::destroy},
      {"medals", [] { forms::Layers::add(forms::Layer::Base, base::make<FormAchievement>()); }, endPage},
      {"help", [] { FormHelp::show(0); }, FormHelp::destroy},
      {"book", [] { forms::Layers::add(forms::Layer::Base, base::make<FormFunBookNew>()); }, endPage},
  });
  EXPECT_EQ(closed, told);  // the next popup comes in any case
}
