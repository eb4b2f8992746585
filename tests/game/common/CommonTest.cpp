/*
 * Tests shared windows and effects together with the loading and freeing of their images.
 * Callbacks write words into the log through note, so one comparison shows which callbacks ran,
 * how often and in which order. Several tests work without image files on purpose, while others
 * first create tiny ones with put or putAtlas. Loaded images, the item table and the log listener
 * are shared by the whole program, so the tests that depend on them clean up before they start or
 * restore them at the end.
 */
#include "Forms.h"
#include "base/Log.h"
#include "engine/forms/Toast.h"
#include "engine/resources/AssetTables.h"
#include "game/battle/EffectHeartBroken.h"
#include "game/common/AssetsManager.h"
#include "game/common/FormConfirmShop.h"
#include "game/effects/FlyItem.h"
#include "game/effects/PopOutShow.h"
#include "platform/input/Touches.h"
#include "rules/profile/Codes.h"
#include "rules/tables/ItemPropertyManager.h"

using namespace common;
using namespace effects;
using battle::EffectHeartBroken;

constexpr const char* kPurchase = "assets/gemui_vexel/formconfirmshop/FormConfirmShop";

struct Common : Forms {};

TEST_F(Common, EndAtAnyMoment) {
  putAtlas(kPurchase);
  endAtAnyMoment({
      {"purchase", [] { FormConfirmShop::show("?", {}, {}, {}); }, FormConfirmShop::removeForm},
      {"heart", [] { EffectHeartBroken::show(); }, EffectHeartBroken::destroy},
      {"won costumes", [] { PopOutShow::setShowView({{1, 0, "a", "", 10}, {1, 0, "a", "", 10}}); },
       [] { forms::Layers::empty(forms::Layer::Form); }},
  });
}

TEST_F(Common, WonCostumesStayOnTheStage) {
  constexpr double kHalfWidth = 131;
  for (int count : {1, 2, 3, 4, 9}) {
    // The braces after the count describe one costume, which the vector repeats count times.
    PopOutShow::setShowView(std::vector<tables::ItemProperty>(std::size_t(count), {1, 0, "a", "", 10}));
    run(1500);
    const auto* shows = dynamic_cast<platform::Container*>(find(stage, "wonShows"));
    // The loop below uses this pointer, so the test has to stop here if the container is missing.
    ASSERT_TRUE(shows);
    for (int i = 0; i < count; ++i) {
      const platform::DisplayObject* box = shows->childAt(i);
      const double distanceFromMiddle = std::abs(box->x() - platform::kStageWidth / 2);
      // The distance of the box's center from the middle plus its scaled half width must not
      // exceed half the stage. This holds for both sides at once because the distance is absolute.
      EXPECT_LE(distanceFromMiddle + kHalfWidth * box->scale(), platform::kStageWidth / 2) << count << ' ' << i;
    }
    forms::Layers::empty(forms::Layer::Form);
  }
}

TEST_F(Common, DoubleTapBuysOnlyOnce) {
  putAtlas(kPurchase);
  auto show = [&] { FormConfirmShop::show("?", [&] { note("buy"); }, [&] { note("cancel"); }, {}); };
  show();
  show();  // ignored: the window is already open
  run(500);
  EXPECT_NEAR(FormConfirmShop::getExistInstance()->y(), 100, 30);  // centered
  forms::toast("You don't have any");
  tap("btnYes");
  // This tap comes within the double tap time and is ignored, so the log has one "buy". The window
  // stays open after a purchase, which is why a later tap can add a second one and the back key
  // can still cancel.
  tap("btnYes");
  EXPECT_EQ(log, "buy ");
  EXPECT_FALSE(find(stage, "toast")) << "the message would contradict the next one";
  run(platform::kDoubleTapMs);
  tap("btnYes");  // the first attempt may have failed
  pressKey(platform::key::kBack);
  EXPECT_EQ(log, "buy buy cancel ");
  EXPECT_FALSE(FormConfirmShop::getExistInstance());
}

TEST_F(Common, MissingImagesDontPreventCallbacks) {
  AssetsManager::disposeUnnecessaryResWhenEnterHud();  // frees what earlier tests have loaded
  FormConfirmShop::show("?", {}, [this] { note("purchase"); }, {});
  run(500);
  tap("btnNo");
  EffectHeartBroken::show([this] {
    note("heart");
    // The log has 15 characters here, "purchase " and "heart ", so the next heart is shown. The
    // limit keeps the callback from showing hearts again and again if it were called repeatedly.
    if (log.size() < 20) EffectHeartBroken::show([this] { note("next"); });  // a callback can show the next heart
  });
  run(100);
  FlyItem::show(FlyItem::Gold, 1, false, [this] { note("over"); });
  // There is no item -1, so nothing flies and the callback isn't called. The gold above has a
  // valid type and reports its end even without images.
  FlyItem::show(-1, 1, false, [this] { note("no"); });
  run(100);
  EXPECT_EQ(log, "purchase heart next over ");
  run(4000);  // until the error message has faded
  // Effects may block input while they run. An effect that fails halfway must not leave the stage
  // blocked or objects behind.
  EXPECT_TRUE(stage->input());
  EXPECT_EQ(countShownObjects(), 0);
}

TEST_F(Common, ImagesAreFreedWithTheirScene) {
  auto leaveBattle = &AssetsManager::disposeUnnecessaryResWhenEnterHud,
       leaveMenu = &AssetsManager::disposeUnnecessaryResWhenEnterBattle;
  leaveBattle();
  leaveMenu();  // both free what earlier tests have loaded
  putAtlas("assets/icons/IconShop");
  put("assets/gemstagebackground/StageBackground_0.jpg", base::asText(encodePng(platform::Picture(8, 8))));
  auto memory = &platform::TextureRoot::memory;
  run(1000);  // until the texture for letters exists, which stays
  std::size_t before = memory();
  resources::DataIconShopTextureResource.getSingleData(base::Scope::program(), 0, {});
  resources::DataLanxSceneResource.getSingleData(base::Scope::program(), 0, {});
  run(100);
  // The atlas takes 4 bytes and the background 8 * 8 pixels of 4 bytes each, 260 in all. Leaving
  // the menu frees just the 4 bytes of the icons, and leaving the battle frees the other 256.
  EXPECT_EQ(memory(), before + 4 + 8 * 8 * 4);
  leaveMenu();
  EXPECT_EQ(memory(), before + 8 * 8 * 4);
  leaveBattle();
  EXPECT_EQ(memory(), before);
}

TEST_F(Common, ItemsHaveTheirOwnIcons) {
  auto& items = tables::ItemPropertyManager::ITEM_PROPERTY_DICT;
  // Item 9 gives its icon 23. Item 10002 has an icon too, but its type makes the result -1, the
  // same as for an item that isn't in the table.
  items = {{9, {.icon = 23}}, {10002, {.icon = 10002, .type = profile::ItemConst::ITEM_TYPE_CELL_SHOW}}};
  for (auto [item, icon] : {std::pair(9, 23), {10002, -1}, {999999, -1}})
    EXPECT_EQ(FlyItem::getItemType(item), icon) << item;
  // The table belongs to the whole program, so later tests would otherwise find these items.
  items.clear();
}

TEST_F(Common, PreloadingContinuesWithoutMissingFiles) {
  // The previous listener is kept and set again at the end, because the new one writes into this
  // fixture and must not outlive it.
  auto before = base::listenToLog([this](const std::string& line) { note(line); });
  int done = 0;
  AssetsManager::preloadStageBattleAssets(base::Scope::program(), 2, 7, [&] { ++done; });
  // The callback must wait for the loading, even if each file turns out to be missing. The names
  // of missing files reach the log, which shows what was requested.
  EXPECT_EQ(done, 0);
  run(200);
  EXPECT_EQ(done, 1);
  EXPECT_NE(log.find("patientmovie/WangXiangZheng"), log.npos);  // the patient of this level
  EXPECT_EQ(log.find("patientmovie/YiZhuangPi"), log.npos);
  AssetsManager::preloadHudSpecialRes(base::Scope::program(), [&] { ++done; });  // nothing to load without a new level
  EXPECT_EQ(done, 2);
  base::listenToLog(before);
}
