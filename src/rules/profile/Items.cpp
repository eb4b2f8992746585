/*
 * Keeps the player's item counts and carries out what changes them: using items, opening gifts,
 * claiming gifts for medals, and striking with hammers. The counts are in one record of `Player`,
 * keyed by item id, and changes to them go through `setCount`. Gifts for medals and hammer strikes
 * run as deals, whose change function is called twice, so anything random or derived is settled
 * before the deal begins. Other functions change the records directly and check beforehand what
 * they need.
 */
#include "rules/profile/Items.h"

#include <span>

#include "base/Numbers.h"
#include "engine/core/MathUtil.h"
#include "rules/profile/Codes.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Statistics.h"
#include "rules/profile/Ui.h"
#include "rules/tables/AchievementDataManager.h"
#include "rules/tables/ItemPropertyManager.h"
#include "rules/tables/ShopDataManager.h"

namespace profile {

using base::Value;
using core::MathUtil::RandomRelativeRatio, core::MathUtil::tenThousandsRandomProbability;
using platform::Store;

// --- items ---

static Value items() { return Player::record(Player::STORAGE_KEY_TYPE_ITEMINFOS); }
// A count of zero or less removes the entry, so a missing id means that the player has none.
static void setCount(int item, int count) {
  Player::change(Player::STORAGE_KEY_TYPE_ITEMINFOS, [&](Value& all) {
    if (count > 0)
      all.set(std::to_string(item), count);
    else
      all.remove(std::to_string(item));
  });
  Player::send(Player::EVENT_ITEM_COUNT_CHANGED, item);
}

Value Items::itemInfos() { return items(); }
int Items::getItemCount(int item) { return std::max(0, toInt(items()[std::to_string(item)])); }
void Items::addItem(int item, int count) { setCount(item, base::addSaturating(getItemCount(item), count)); }

void Items::useItem(int item, int count, bool counted) {
  // Using 5 when only 2 are held counts 2 as used and removes the entry.
  int held = getItemCount(item), used = std::min(held, count);
  if (held <= 0) return;
  Store::BatchWrite batch;
  if (counted) Statistics::addItemUsedStatis(item, used);
  setCount(item, held - used);
}

void Items::receive(const tables::Awards& awards) {
  if (awards.awardsCP > 0) Player::addGold(awards.awardsCP);
  if (awards.awardsElixir > 0) Player::addDiamond(awards.awardsElixir);
  if (awards.awardsEnergy > 0) EnergyManager::getInstance().addEnergyPoints(awards.awardsEnergy, true);
}

// Doesn't check the balance. In the trial of a deal, a price of 8 with 5 diamonds gives -3, which
// makes the deal fail. Outside a deal the amount would just stop at 0, so check there first.
void Items::payDiamonds(int price, std::optional<int> reason, std::optional<int> item) {
  Store::BatchWrite batch;
  Player::addDiamond(-price);
  Statistics::addElixirConsumeStatis(price);
  if (reason) Statistics::addElixirConsumeDateStatis(price, *reason);
  if (item) Statistics::addItemPurchasedStatis(*item);
}

// --- gifts ---

static std::optional<Items::GiftInfo> exchangeGift() {
  EnergyManager& energy = EnergyManager::getInstance();
  // Must come before the gift is taken, or a player with full hearts would lose it for nothing.
  if (energy.getEnergyPoints() >= EnergyManager::PVP_ACTION_POINTS_MAX) return {};
  Player::addGifts(-1);
  energy.addEnergyPoints();
  logUsage(Usage::Gifts, 2);
  return Items::GiftInfo{.award = -3, .count = 1, .weight = 0};
}

std::optional<Items::GiftInfo> Items::openGift(bool forEnergy) {
  if (Player::gifts() <= 0) return {};
  Store::BatchWrite batch;
  if (forEnergy) return exchangeGift();

  Player::addGifts(-1);
  // The weights are relative and add up to 91150, so gold, with 15000, comes up in about 16 of 100
  // gifts. Don't call this within a deal, since its second run could draw something else.
  const GiftInfo& gift = SOCIAL_PLATFORM_GIFT_INFOS[RandomRelativeRatio(SOCIAL_PLATFORM_GIFT_INFOS, &GiftInfo::weight)];
  if (gift.award == -2) {
    Player::addGold(gift.count);
  } else if (gift.award == -1) {
    Player::addDiamond(gift.count);
  } else {
    addItem(gift.award, gift.count);
  }
  logUsage(Usage::Gifts, 1, gift.award, std::to_string(gift.count));
  return gift;
}

void Items::getAchievementGift(const tables::AchievementData* achievement, std::function<void(bool taken)> answer) {
  if (!achievement || achievement->awardsGifts <= 0) return answer(false);
  // Type 3 at level 2 gives 30002. Keys stay distinct as long as levels are below 10000.
  int key = achievement->type * 10000 + achievement->level, count = achievement->awardsGifts;
  auto take = [=] {
    // Checked inside the deal, so a second request that was queued behind the first is refused.
    if (Statistics::isAchievementAwardGotten(key)) return Player::refuse();
    Statistics::addAchievementInfo(key, true);
    Player::addGifts(count);
  };
  Player::dealLocally(base::Scope::program(), take, std::move(answer));
}

// --- hammers ---

namespace {

int itemOf(int hammer) {
  if (hammer == Items::IRON_HAMMER) return ItemConst::ITEM_ID_IRON_HAMMER;
  return hammer == Items::SILVER_HAMMER ? ItemConst::ITEM_ID_SILVER_HAMMER : ItemConst::ITEM_ID_GOLDEN_HAMMER;
}

bool canPay(int hammer, int payment) {
  if (payment == Items::PAY_HAMMER) return Items::getItemCount(itemOf(hammer)) > 0;
  return payment == Items::PAY_DIAMONDS && Player::diamond() >= Items::getHammerPrice(hammer);
}

// Costumes with consecutive ids. Each of them has this weight when one is drawn at random.
struct CostumeRange {
  int first, last, weight;
};
constexpr CostumeRange KABICELL_HOUSE_SHOW_IRON_HAMMER_INFOS[] = {
    {10001, 10003, 10000}, {11001, 11004, 10000}, {11101, 11104, 10000}, {12002, 12005, 10000}};
// Weights count per costume, not per range. If the item table has all ids, the costumes of the
// iron table together weigh 30000 of 160000 here, just under a fifth.
constexpr CostumeRange KABICELL_HOUSE_SHOW_SILVER_HAMMER_INFOS[] = {
    {10001, 10003, 2000},  {10004, 10007, 10000}, {11001, 11004, 2000}, {11101, 11104, 2000},
    {11200, 11204, 10000}, {12002, 12005, 2000},  {12006, 12009, 10000}};

// Draws a costume at random. Skips ids that the item table doesn't have.
int drawCostume(std::span<const CostumeRange> table) {
  struct Candidate {
    int show, weight;
  };
  std::vector<Candidate> candidates;
  for (const CostumeRange& range : table)
    for (int show = range.first; show <= range.last; ++show)
      if (tables::propertyOf(show)) candidates.push_back({show, range.weight});
  // -1 stands for an empty draw. `drawCostumes` looks the id up again and leaves out what it
  // doesn't find.
  return candidates.empty() ? -1 : candidates[std::size_t(RandomRelativeRatio(candidates, &Candidate::weight))].show;
}

}  // namespace

static std::vector<tables::ItemPack> drawCostumes(bool iron) {
  std::vector<tables::ItemPack> won;
  // Silver and golden hammers share a table and win a second costume in about 20 of 100 strikes.
  // The draws are independent, so both can give the same one.
  int draws = iron || tenThousandsRandomProbability(8000) ? 1 : 2;
  for (int i = 0; i < draws; ++i) {
    int show = iron ? drawCostume(KABICELL_HOUSE_SHOW_IRON_HAMMER_INFOS)
                    : drawCostume(KABICELL_HOUSE_SHOW_SILVER_HAMMER_INFOS);
    if (auto* item = tables::propertyOf(show)) won.push_back({show, *item, 1});
  }
  return won;
}

void Items::hammerTheKabiThenGetShow(
    int hammer, int payment, std::function<void(const std::vector<tables::ItemPack>& won)> answer) {
  // Drawn before the deal, so that its trial and its final run give the same costumes.
  auto won = drawCostumes(hammer == IRON_HAMMER);
  auto change = [=] {
    // The hammer or the diamonds may have been spent while the question was on the screen.
    if (!canPay(hammer, payment)) return Player::refuse();
    for (const tables::ItemPack& pack : won) addItem(pack.ID, pack.count);
    payForHammer(hammer, payment);
  };
  Player::deal(
      base::Scope::program(), change, [=](bool made) { answer(made ? won : std::vector<tables::ItemPack>()); });
}

int Items::getHammerPrice(int hammer) {
  using tables::ShopDataManager;
  if (hammer == IRON_HAMMER) return ShopDataManager::getPrice(ShopDataManager::kCostumeDraw);
  return hammer == SILVER_HAMMER ? ItemConst::ITEM_PRICE_SILVER_HAMMER : ItemConst::ITEM_PRICE_GOLDEN_HAMMER;
}

// Relies on `canPay` having been checked, since `useItem` silently does nothing when no hammer is
// held. Paying with diamonds counts the hammer as purchased, but never adds it to the items.
void Items::payForHammer(int hammer, int payment) {
  if (payment == PAY_HAMMER) useItem(itemOf(hammer));
  if (payment == PAY_DIAMONDS)
    payDiamonds(getHammerPrice(hammer), StatisConst::ELIXIR_CONSUME_TYPE_BUY_HAMMER_DIRECTLY, itemOf(hammer));
}

}  // namespace profile
