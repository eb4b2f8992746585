// The shop of a player with some money, on a device that has a store.
#include "base/Join.h"
#include "drive/Scene.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GameEnds.h"
#include "game/scenes/Services.h"
#include "game/shop/FormFirstRechageAwards.h"
#include "game/shop/FormPromotion.h"
#include "platform/input/Keys.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Statistics.h"
#include "rules/shop/StoreManager.h"
#include "rules/tables/ExcelFileDataManager.h"

namespace {

using config::ConfigDynamic, profile::Player, profile::Progress, profile::Statistics;

// Both answers come before the call returns. Purchases fail, so the dialogs can be seen handling
// an error, and diamonds have to come from the keys below.
struct Till : shop::IProductStore {
  void purchaseProduct(const std::string&, std::function<void(const Receipt&)> answer) override {
    answer({.error = "no card"});
  }
  void consume(const std::string&, std::function<void(bool)> answer) override { answer(true); }
};

// No purchase succeeds here, so this records by hand what one would leave behind: the total, the
// entry for the day, and the diamonds themselves.
void recharge() {
  Statistics::addElixirRechargeStatis(200), Statistics::addElixirRechargeDateStatis(200);
  Player::addDiamond(200);
}

// The actions are plain function pointers, so the lambdas in the table can't capture anything.
struct Key {
  char code;
  void (*act)();
} const kKeys[] = {
    {'P', [] { Player::setDiamond(0); }},  // spent
    {'R', recharge},
    {'O', [] { shopview::FormPromotion::show(); }},
    {'F', [] { shopview::FormFirstRechageAwards::show([] {}); }},
};

drive::Scene scene("shop", [] {
  ConfigDynamic::IS_FORM_CONFIRM_SHOP_OPEN = ConfigDynamic::LOCAL_ACCOUNT_CAN_PAYMENT = true;
  ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = "http://127.0.0.1:9/order";
  shop::StoreManager::store = base::make<Till>();
  // The store is static and would otherwise hold the till beyond the end of the game.
  core::atGameEnd([] { shop::StoreManager::store = nullptr; });
  platform::Keys::down().add({base::Scope::program(), [](const platform::KeyEvent& event) {
                                for (const Key& key : kKeys)
                                  if (key.code == event.code) key.act();
                              }});
  drive::begin([] {
    base::Join join(base::Scope::program(), "tables", [] {
      // The profile is opened first, since the money and the progress set next belong to it. The
      // first level then counts as won once with three stars, and the second is open.
      Player::getInstance(Player::PLAYER_DIFFICULTY_MODE_MONS_BABY);
      Player::setGold(2000), Player::setDiamond(100);
      Progress::setStageLevel(0, 0, 3, 1), Progress::openStageLevel(0, 1);
      scenes::gotoHudMenuMain({});
    });
    tables::ExcelFileDataManager::load(join);
    // The offers are a part of their own in the join, taken before go(), so that the menu waits
    // for them as well as for the tables.
    tables::ExcelFileDataManager::loadExcelPromotionData([end = join.part("offers")] { end(true); });
    join.go();
  });
});

}  // namespace
