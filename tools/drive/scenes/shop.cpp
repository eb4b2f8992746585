// Test scene "shop": the menu of a player with some gold and elixir, on a device with an app store.
//
//   key P                      takes all elixir from the player
//   key C                      makes the store refuse purchases, or accept them again
//   key R                      records a purchase of 200 elixir
//   key S                      shows a list of sixty goods
//   key W                      shows two costumes that the player has won
//   date 2026 1 10 23 59 55    sets the clock
#include <fmt/ranges.h>

#include "StoreKey.h"
#include "drive/Setup.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GameEnds.h"
#include "engine/core/TimeUtil.h"
#include "engine/forms/Layers.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/common/Carousel.h"
#include "game/effects/PopOutShow.h"
#include "game/scenes/Services.h"
#include "game/shop/ShopBox.h"
#include "platform/app/App.h"
#include "platform/time/Clock.h"
#include "rules/profile/ExternalServices.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Statistics.h"
#include "rules/shop/StoreManager.h"
#include "rules/tables/ExcelFileDataManager.h"
#include "rules/tables/ShopDataManager.h"
#include "service/Web.h"

namespace {

using config::ConfigDynamic, profile::Player, profile::Progress, profile::Statistics;
using shop::StoreManager;

// Simulates the device's app store, and a game service that checks its receipts.
class TestStore : public shop::IProductStore {
 public:
  void initialize(const std::string& publicKey, std::function<void(bool)> answer) override {
    answer(publicKey == this->publicKey());
  }
  void restore(const std::vector<std::string>&) override {}  // it knows its purchases already
  void getProductInfo(const std::string& product, std::function<void(const ProductInfo&)> answer) override {
    const tables::ShopData* goods = tables::ShopDataManager::getShopDataByShopId(product);
    answer({.price = goods ? "$" + goods->price : ""});
  }
  void purchaseProduct(const std::string& product, std::function<void(const Receipt&)> answer) override {
    if (!acceptsPurchases) return answer({.error = "no card"});
    std::string& order = unfinished_[product];
    if (order.empty())
      order = fmt::format(R"({{"orderId":"{}","productId":"{}","purchaseState":0}})", ++orders_, product);
    answer({order, key_.sign(order), ""});
  }
  void consume(const std::string& product, std::function<void(bool)> answer) override {
    unfinished_.erase(product);
    answer(true);
  }
  std::string publicKey() const { return key_.publicKey(); }
  std::string address() const { return fmt::format("http://127.0.0.1:{}/order/check/", web_.port()); }
  void runOnce() { web_.runOnce(0); }
  bool acceptsPurchases = true;

 private:
  const StoreKey key_;
  service::Service service_{{.storeKey = key_.publicKey()}};
  service::Web web_{service_, {}};
  std::map<std::string, std::string> unfinished_;
  int orders_ = 0;
};

// Simulates an advertising service that gives the player seven points for looking at its offers.
struct Advertiser : profile::IAdvertise {
  bool isOfferWallSupported() override { return true; }
  void showOfferWall(Earned closed) override { closed(7); }
  void spendPoints(int, Balance spent) override { spent(0, "points", ""); }
};

TestStore& testStore() { return static_cast<TestStore&>(*StoreManager::store); }

void recharge() {
  Statistics::addElixirRechargeStatis(200);
  Statistics::addElixirRechargeDateStatis(200);
  Player::addDiamond(200);
}

// Shows sixty goods in place of the shop's 25.
void showSixty() {
  resources::Drawing drawing(resources::HudMenuMainResourceManager, "HudMenuMain-shop");
  common::Carousel::Boxes boxes;
  for (int i = 0; i < 60; ++i) boxes.push_back(base::make<shop::ShopBox>(i % 25, drawing));
  const base::Rect& box = drawing.at("ShopBoxBack").box;
  forms::Layers::add(
      forms::Layer::Form,
      base::make<common::Carousel>(
          std::move(boxes), common::Carousel::Options{.width = box.width, .y = box.y + box.height}));
}

drive::Command date("date", [](drive::ScriptRunner&, const std::vector<std::string>& words) {
  std::string text = fmt::format("{}", fmt::join(words, ","));
  platform::Clock::setWall(core::TimeUtil::getDateFromString(text));
  return true;
});

drive::Setup scene("shop", [] {
  drive::applySettings();
  ConfigDynamic::IS_FORM_CONFIRM_SHOP_OPEN = ConfigDynamic::LOCAL_ACCOUNT_CAN_PAYMENT = true;
  ConfigDynamic::PROMOTION_APPEAR_INTERVAL_COUNT = 0;
  StoreManager::store = base::make<TestStore>();
  profile::externalServices().advert = std::make_unique<Advertiser>();
  StoreManager::publicKey = testStore().publicKey();
  core::atGameEnd([] { StoreManager::store = nullptr; });
  ConfigDynamic::GOOGLE_PLAY_CHECK_ORDER_URL = testStore().address();
  platform::App::frame().add({base::Scope::program(), [] { testStore().runOnce(); }});
  drive::onKey('P', [] { Player::setDiamond(0); });
  drive::onKey('C', [] { testStore().acceptsPurchases = !testStore().acceptsPurchases; });
  drive::onKey('R', recharge);
  drive::onKey('S', showSixty);
  drive::onKey(
      'W', [] { effects::PopOutShow::setShowView({{1, 10001, "Scene", "", 10, 0}, {2, 11001, "Doctor", "", 10, 1}}); });
  drive::prepareGame([] {
    StoreManager::begin();
    tables::ExcelFileDataManager::loadExcelPromotionData([] {
      Player::open(Player::PLAYER_DIFFICULTY_MODE_BABY);
      Player::setGold(2000);
      Player::setDiamond(100);
      Progress::setStageLevel(0, 0, 3, 1);
      Progress::openStageLevel(0, 1);
      scenes::gotoHudMenuMain({});
    });
  });
});

}  // namespace
