/*
 * Tests the challenge pages by opening them on a simulated stage, letting time pass with run and
 * tapping buttons by name. The first test opens and closes each page through pairs of functions
 * that endAtAnyMoment receives. The second follows a purchase from the choice of items to the
 * request for a battle and compares gold, hearts and item counts before and after. Both rely on
 * SetUp, which opens a player with energy and a challenge level, because these values live in
 * shared objects and not in the fixture.
 */
#include "Forms.h"
#include "engine/core/GameEnds.h"
#include "game/challenge/ChallengeForms.h"
#include "game/challenge/FormLeaderBoard.h"
#include "game/challenge/FormVSNew.h"
#include "game/menu/FormVS.h"
#include "game/scenes/Services.h"
#include "rules/challenge/ChallengeManager.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/Codes.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Items.h"
#include "rules/profile/Statistics.h"

using namespace challenge;
using forms::Layer, forms::Layers;
using profile::Challenge, profile::ItemConst, profile::Items, profile::Player, profile::Statistics;

namespace {

struct ChallengeForms : Forms {
  void SetUp() override {
    Forms::SetUp();
    install();
    Player::open();
    energy().addEnergyPoints(5, true);
    Challenge::setVSChallengeLevel(20);
    Challenge::setVSChallengeResultInfos(0, 1);
  }
  void TearDown() override {
    core::gameEnds().send();
    // The battle maker that a test installs refers to the local variables of that test, so it must
    // be gone before another test can call it.
    scenes::services() = {};
    Player::destroy();
    Forms::TearDown();
  }
  static profile::EnergyManager& energy() { return profile::EnergyManager::getInstance(); }
  template <class Form>
  static void end() {
    // The form may not exist yet, or no longer, at the moment when it should end. In that case
    // there is nothing to do.
    if (auto* form = Form::getExistInstance()) form->dispose();
  }
  static void openPage() { Layers::add(Layer::Base, base::make<FormVSNew>()); }
  static void closePage() { Layers::empty(Layer::Base); }
};

}  // namespace

TEST_F(ChallengeForms, EndAtAnyMoment) {
  endAtAnyMoment({
      {"board", [] { FormLeaderBoard::show(Ranking::kVersusTotal); }, end<FormLeaderBoard>},
      {"notice", [] { FormVsOpen::announce(Ranking::kChallenges, [] {}); }, end<FormVsOpen>},
      {"help", FormVSHelp::show, end<FormVSHelp>},
      {"ranks", openPage, closePage},
      {"first challenges", [] { Layers::add(Layer::Base, base::make<menu::FormVS>()); }, closePage},
      {"items",
       [this] {
         // The items are a second step of the same page, so the page has to be there before its
         // button can be tapped, and closePage removes both steps.
         openPage();
         run(900);
         tap("BtnStartGame");
       },
       closePage},
  });
}

// An item is free if the player owns it or has never used it. The heart and all items are paid together or not at all.
TEST_F(ChallengeForms, ItemsAndHeartArePaidTogether) {
  constexpr int kBomb = ItemConst::CHALLENGE_ITEM_ID_BOMB_GUY, kScore = ItemConst::CHALLENGE_ITEM_ID_SCORE_UP_1,
                kCombos = ItemConst::CHALLENGE_ITEM_ID_COMBOS_SUPER;
  // This gives each of the three items its own way to be paid. The bomb was used before and isn't
  // owned, so it costs gold. The score item was used too, but two are owned, so one of them is
  // taken. The combos were neither used nor owned, so they are free this time.
  Statistics::addItemUsedStatis(kBomb);
  Statistics::addItemUsedStatis(kScore);
  Items::addItem(kScore, 2);
  std::vector<int> chosenItems;
  scenes::services().battle(arena::Mode::Challenge).make = [&](const scenes::Battle& request,
                                                               const scenes::Done& built) {
    // Reporting the scene as built at once and returning an empty one replaces the battle, so the
    // test sees just the request.
    chosenItems = request.items;
    built();
    return base::make<scenes::Scene>();
  };
  openPage();
  run(900);
  EXPECT_TRUE(find(stage, "score")) << "the player's own row";
  tap("BtnStartGame");
  run(900);
  for (const char* item : {"item3", "item3", "item0", "item1", "item2", "item3", "item5"}) {
    tap(item);
    run(100);
  }
  // The clocks were deselected by the second tap. The third came too late, since the player can take only three items.
  EXPECT_FALSE(ChallengeManager::isChallengeItemSelected(ItemConst::CHALLENGE_ITEM_ID_TIME_FRAG));
  int hearts = energy().getEnergyPoints();

  // The bomb costs 150, so one coin is missing. The heart must then stay too, although the player
  // could afford it.
  Player::setGold(149);
  tap("BtnStartGame");
  run(2000);
  EXPECT_EQ(energy().getEnergyPoints(), hearts);

  Player::setGold(200);
  // The second tap must not pay again: 200 - 150 leaves 50 gold, one heart is gone and one of the
  // two score items is left.
  tap("BtnStartGame");
  tap("BtnStartGame");
  run(6000);
  EXPECT_EQ(chosenItems, (std::vector{kBomb, kScore, kCombos}));
  EXPECT_EQ(Player::gold(), 50);
  EXPECT_EQ(energy().getEnergyPoints(), hearts - 1);
  EXPECT_EQ(Items::getItemCount(kScore), 1);
  EXPECT_EQ(Statistics::getItemUsedStatis(kCombos), 1);
}
