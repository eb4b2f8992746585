/*
 * Fills the shop once its icon texture has loaded: one box for each row of the table that is sold
 * here, moved by a carousel. Callers and tabs name goods by row, but the carousel counts boxes,
 * and boxIndexOf translates between the two because unsold rows have no box. The box at which the
 * carousel stands decides the description and what the buy button buys. Until the carousel exists,
 * turning and buying do nothing. Changes in the player's items come back as events that refresh
 * the boxes concerned.
 */
#include "game/shop/FormShop.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/MathUtil.h"
#include "engine/forms/Toast.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/common/AssetsManager.h"
#include "game/common/DescriptionBoard.h"
#include "game/shop/FormShowPurchase.h"
#include "game/shop/OfferWallButton.h"
#include "rules/profile/ExternalServices.h"
#include "rules/profile/Player.h"
#include "rules/profile/Ui.h"
#include "rules/shop/OfferWall.h"
#include "rules/shop/StoreManager.h"
#include "rules/tables/ShopDataManager.h"

namespace shop {
namespace {

using config::ConfigDynamic;
using media::VexelUtil::put;
using tables::ShopData, tables::ShopDataManager;

struct Tab {
  const char *place, *icon, *word;
  int first, last;  // the tab goes to one of these goods, chosen at random
};
constexpr Tab kTabs[] = {
    {"tab-recharge", "IconRecharge", "TxtRecharge", FormShop::kDiamondGoods, FormShop::kDiamondGoods},
    {"tab-exchange", "IconExchange", "TxtExchange", FormShop::kGoldGoods, FormShop::kGoldGoods},
    {"tab-treasure", "IconTreasure", "TxtTreasure", 5, 13},
    {"tab-warriors", "IconShopWarrior", "TxtShopWarrior", 14, 19}};

// Whether the shop has these goods. Those that cost real money are left out if the game has no store, and the choice of
// difficulty if all players have it for free.
bool isSold(int goods) {
  const ShopData* row = ShopDataManager::getShopData(goods);
  if (!row || (row->soldInStore() && !StoreManager::isOpen())) return false;
  return row->goodsType != ShopData::DifficultySelector || !ConfigDynamic::SUPPLY_DIFFICULTY_SELECTION_FUNCTION;
}

}  // namespace

FormShop::FormShop(int goods)
    : firstGoods_(goods), drawing_(resources::HudMenuMainResourceManager, "HudMenuMain-shop") {}

void FormShop::onCreate() {
  View::onCreate();
  name = "FormShop";
  forms::keepToastsLow(scope_);
  loading_ = forms::LoadingAction::start(0);
  common::AssetsManager::preloadIconShopTexture(scope_, [this] {
    loading_.end();
    build();
  });
}

void FormShop::build() {
  drawing_.put(*this, base::make<common::DescriptionBoard>(), "DiscriptionBoard");
  auto row = put(*this, base::make<platform::Container>());
  description_ = drawing_.field(*this, "description");
  auto buy = drawing_.group(*this, {"BtnUpgrade", "WordBuy"});
  buy->name = "buy";
  bind(buy, [this] { buyGoods(); });
  addTabs();
  if (profile::externalServices().advert->isOfferWallSupported()) {
    auto wall = base::make<OfferWallButton>();
    wall->name = "offerWall";
    drawing_.put(*this, wall, "offerWall");
    bind(wall, &openOfferWall, input::Press::Fade);
  }
  // The boxes must be in ascending order of goods, because boxIndexOf takes the first box that
  // isn't below the goods it looks for.
  for (int goods = 0; goods < int(ShopDataManager::GAME_ITEM_INFO_DETAILS.size()); ++goods)
    if (isSold(goods)) shopBoxes_.push_back(base::make<ShopBox>(goods, drawing_));
  // With nothing to sell, carousel_ stays null, which turnTo and buyGoods test before they use it.
  if (shopBoxes_.empty()) return;
  const base::Rect& box = drawing_.at("ShopBoxBack").box;
  carousel_ = put(
      *row, base::make<common::Carousel>(
                common::Carousel::Boxes(shopBoxes_.begin(), shopBoxes_.end()),
                common::Carousel::Options{
                    .width = box.width, .y = box.y + box.height, .first = boxIndexOf(firstGoods_), .rested = [this] {
                      showDescription();
                    }}));
  carousel_->addHandle(*buy);
  core::GlobalEventManager::add(
      this, profile::Player::EVENT_ITEM_COUNT_CHANGED, base::handler(this, &FormShop::handleItemCount));
}

void FormShop::addTabs() {
  for (const Tab& tab : kTabs) {
    // The first goods stand for the whole range here. If the tab later picks some that aren't
    // sold, boxIndexOf goes to a neighbour.
    if (!isSold(tab.first)) continue;
    addTab(drawing_, tab.place, tab.icon, tab.word, [this, &tab] {
      // The upper bound is exclusive: the treasure tab passes 5 and 14 to get 5 to 13. The tab can
      // be captured by reference because kTabs lives as long as the program.
      turnTo(core::MathUtil::getRandomIntByRange(tab.first, tab.last + 1, base::Random::views()));
    });
  }
}

int FormShop::boxIndexOf(int goods) const {
  // With boxes for goods 1, 2 and 5, goods 3 give index 2, the box of goods 5. Goods 9 are past
  // the end and give the last box, which is also index 2.
  auto found = std::ranges::find_if(shopBoxes_, [goods](const auto& box) { return box->goodsID() >= goods; });
  return found == shopBoxes_.end() ? int(shopBoxes_.size()) - 1 : int(found - shopBoxes_.begin());
}

void FormShop::turnTo(int goods) {
  if (carousel_ && goods >= 0) carousel_->slideTo(boxIndexOf(goods));
}

void FormShop::showDescription() {
  const ShopData* goods = ShopDataManager::getShopData(shopBoxes_[std::size_t(carousel_->index())]->goodsID());
  if (goods) description_->setText(goods->description);
}

void FormShop::buyGoods() {
  if (!carousel_ || carousel_->isFlung()) return;
  auto& box = shopBoxes_[std::size_t(carousel_->index())];
  const ShopData* goods = ShopDataManager::getShopData(box->goodsID());
  if (!goods) return;
  if (isBoughtForever(*goods)) return purchaseInShop(scope_, box->goodsID());  // only shows a message
  int log = goods->logType;
  if (goods->goodsType == ShopData::HammerDraw) {
    FormShowPurchase::show(common::AssetsManager::disposeShows);
  } else {
    box->flash();
    // The callback holds the box itself, not its index, so the box that was bought is refreshed
    // even if the carousel has moved on.
    purchaseInShop(scope_, box->goodsID(), [box](bool) { box->refreshBox(); });
  }
  // A negative logType means that the goods aren't logged.
  if (log >= 0) profile::logUsage(profile::Usage::Shop, log);
}

void FormShop::handleItemCount(int item) {
  // More than one box can have the same item, so the loop goes on after a match.
  for (const auto& box : shopBoxes_)
    if (box->itemType() == item) box->refreshBox();
}

}  // namespace shop
