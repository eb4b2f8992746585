/*
 * Shows one line of research and carries out its upgrade. upgradeTech asks Progress to buy the
 * level, then either plays the movie, after which showUpgrade refreshes the box and tells the page
 * through `upgraded`, or reports why nothing was bought. The level and price aren't stored here
 * but read afresh from Progress and priceOf, so refreshBox must run after a purchase.
 */
#include "game/research/TechBox.h"

#include "engine/core/FuncOrderManager.h"
#include "engine/forms/Input.h"
#include "engine/forms/Sound.h"
#include "engine/forms/Toast.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/effects/BattleSpecialUtil.h"
#include "game/effects/FlyItem.h"
#include "game/research/TechUpgradeMovie.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Ui.h"
#include "rules/research/Lines.h"
#include "rules/shop/Purchase.h"
#include "rules/tables/ShopDataManager.h"
#include "rules/tables/TechExcelDataManager.h"

namespace research {

using profile::Progress;
using tables::ShopDataManager;
using texts::Text;

// A line that is missing from the table gets a default entry, so the callers needn't check for
// null.
static tables::TechExcelData wordsOf(int techType) {
  const auto* words = tables::TechExcelDataManager::getTechExcelData(techType);
  return words ? *words : tables::TechExcelData();
}

static bool isForSoldiers(int techType) { return kindOf(techType) == Kind::Soldiers; }

TechBox::TechBox(int techType)
    : techType_(techType), drawing_(resources::HudMenuMainResourceManager, "HudMenuMain-techs") {
  // Must be set before onCreate looks up places and pictures, as the two kinds of box have their
  // own layouts in the same drawing.
  drawing_.state = isForSoldiers(techType) ? "warriors" : "magic";
}

void TechBox::onCreate() {
  View::onCreate();
  setTouchable(false);
  name = "tech-" + std::to_string(techType_);
  addPictures();
  drawing_.field(*this, "name", wordsOf(techType_).name);
  level_ = drawing_.field(*this, "level");
  cost_ = drawing_.field(*this, "cost");
  // The pivot is the middle of the background's bottom edge: for one at (10, 20) of size 200 by
  // 300, it is (110, 320). FormTech gives the carousel the y of that same edge. The background
  // must exist by now.
  setPivot(back_->x() + back_->width() / 2, back_->y() + back_->height());
  refreshBox();
}

void TechBox::addPictures() {
  bool warrior = isForSoldiers(techType_);
  back_ = drawing_.picture(*this, warrior ? "TechWarriorBack" : "TechMagicBack");
  auto icon = base::make<media::Bitmap>();
  // The empty icon takes its place between background and name bar at once, so its depth doesn't
  // depend on when the picture arrives. If there is no picture, it stays empty.
  drawing_.put(*this, icon, "icon");
  resources::DataIconTechResource.getSingleData(
      scope_, std::uint32_t(techType_), [icon](const base::Ref<media::BitmapData>* picture) {
        if (picture) icon->setBitmapData(*picture);
      });
  drawing_.picture(*this, warrior ? "TechWarriorNameBar" : "TechMagicNameBar");
  drawing_.picture(*this, warrior ? "TechWarriorPart_2" : "TechMagic_2");
  drawing_.picture(*this, warrior ? "TechWarriorPart_3" : "TechMagic_3");
  drawing_.picture(*this, "IconLv");
  drawing_.put(*this, base::make<media::Bitmap>(drawing_.atlas().picture("IconCP")), "coin");
}

std::string TechBox::baseDescription() const { return wordsOf(techType_).description; }

void TechBox::refreshBox() {
  const int price = priceOf(techType_);
  // Levels are stored from 0 but shown from 1.
  level_->setText(std::to_string(Progress::getTechLevel(techType_) + 1));
  cost_->setText(price < 0 ? "--" : std::to_string(price));
}

void TechBox::upgradeTech(bool offersGold) {
  // Both are read before the purchase, which changes them: the movie needs the old level, and
  // showUpgrade the price that was paid.
  const int price = priceOf(techType_), level = Progress::getTechLevel(techType_);
  // Popups, such as those for new medals, are held back until the movie is over.
  auto finish = base::ifAlive(scope_, [=, this, popups = core::FuncOrderManager::hold()] { showUpgrade(price); });
  // The hold inside `finish` exists by now, so it also covers popups that the purchase itself
  // causes. Where no movie follows, `finish` is dropped on return, and the hold ends with it.
  const auto result = Progress::upgradeTech(techType_, price);
  if (result == Progress::TOP_LEVEL) return forms::toast(Text::TEXT_TECH_UPGRADE_FAILED_FOR_MAXLV);
  // Counts purchases and also attempts that fail for lack of gold, but not those at the top level.
  if (const int logType = wordsOf(techType_).logType; logType > 0) profile::logUsage(profile::Usage::Research, logType);
  if (result == Progress::UPGRADED) return TechUpgradeMovie::play(techType_, level, finish);
  forms::toast(Text::TEXT_GOLD_NOT_ENOUGH);
  // With a price of 500 and 380 gold, 120 are missing.
  if (offersGold) offerGold(price - profile::Player::gold());
}

void TechBox::showUpgrade(int price) {
  forms::ignoreDoubleTap();  // the second tap would buy another level
  refreshBox();
  // Takes the price as a parameter, because priceOf already gives that of the next level.
  effects::flyCost(effects::FlyItem::GoldSpent, price);
  forms::toast(texts::fill(
      Text::TEXT_TECH_UPGRADE_SUCCESS,
      {{"[%name%]", wordsOf(techType_).name}, {"[%level%]", Progress::getTechLevel(techType_) + 1}}));
  forms::playSound("bgs_purchase_success");
  effects::BattleSpecialUtil::addFlashMask(*this, *back_);
  if (upgraded) upgraded();
}

// Offers the smallest pack that has more gold than is missing, or else the largest pack. Offers nothing if the player
// can't get the diamonds for it. Older tables of goods have only one pack.
void TechBox::offerGold(int missing) {
  constexpr int kFirst = 20, kLast = 24;
  int pack = kFirst;
  // The entry after the last pack tells whether the table has all the packs. If 120 are missing
  // and the packs hold 100, 120 and 300, the third is chosen, since an equal count doesn't
  // suffice. The loop stops at the last pack even if that is too small.
  if (ShopDataManager::getShopData(kLast + 1))
    while (pack < kLast && ShopDataManager::getShopData(pack)->count <= missing) ++pack;
  const auto* goods = ShopDataManager::getShopData(pack);
  if (goods && shop::canGetDiamonds(shop::priceOf(*goods))) shop::offerInShop(scope_, pack);
}

}  // namespace research
