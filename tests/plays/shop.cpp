// The shop of a player with some money, on a device that has a store. Key P: his diamonds are spent.
#include "base/Join.h"
#include "drive/Scene.h"
#include "engine/config/ConfigDynamic.h"
#include "game/scenes/Services.h"
#include "platform/input/Keys.h"
#include "rules/profile/Progress.h"
#include "rules/shop/StoreManager.h"
#include "rules/tables/ExcelFileDataManager.h"

namespace {

using config::ConfigDynamic, profile::Player, profile::Progress;

struct Till : shop::IProductStore {
  void purchaseProduct(const std::string&, std::function<void(const Receipt&)> answer) override {
    answer({.error = "no card"});
  }
  void consume(const std::string&, std::function<void(bool)> answer) override { answer(true); }
};

drive::Scene scene("shop", [] {
  ConfigDynamic::IS_FORM_CONFIRM_SHOP_OPEN = ConfigDynamic::LOCAL_ACCOUNT_CAN_PAYMENT = true;
  ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = "http://127.0.0.1:9/order";
  shop::StoreManager::store = base::make<Till>();
  platform::Keys::down().add({base::Scope::program(), [](const platform::KeyEvent& key) {
                                if (key.code == 'P') Player::setDiamond(0);
                              }});
  drive::begin([] {
    base::Join join(base::Scope::program(), "tables", [] {
      Player::getInstance(Player::PLAYER_DIFFICULTY_MODE_MONS_BABY);
      Player::setGold(2000), Player::setDiamond(100);
      Progress::setStageLevel(0, 0, 3, 1), Progress::openStageLevel(0, 1);
      scenes::gotoHudMenuMain({});
    });
    tables::ExcelFileDataManager::load(join);
    join.go();
  });
});

}  // namespace
