// Awards that wait to be opened: friends' gifts, the gifts of achievements, and looks won with a hammer.
#include <span>

#include "base/Numbers.h"
#include "engine/core/MathUtil.h"
#include "engine/texts/Text.h"
#include "rules/profile/Codes.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Player.h"
#include "rules/profile/Shown.h"
#include "rules/tables/AchievementDataManager.h"
#include "rules/tables/ItemPropertyManager.h"

namespace profile {

using core::MathUtil::RandomRelativeRatio, core::MathUtil::tenThousandsRandomProbability;
using tables::ItemPropertyManager;
using texts::Text;

// Icon numbers for `flyItem`. `openGift` uses the award plus 2 in the same series, so an award
// with the item id 12 or 13 would show one of these icons.
enum FlyIcon { kGift = 14, kEnergy = 15 };

// Returns null for an id that the table doesn't have, which callers have to check.
static const tables::ItemProperty* property(int item) {
  auto found = ItemPropertyManager::ITEM_PROPERTY_DICT.find(item);
  return found == ItemPropertyManager::ITEM_PROPERTY_DICT.end() ? nullptr : &found->second;
}

// --- gifts ---

static void usage(int subType, int number = 0, const std::string& text = "") {
  // The same number as `Usage::Gifts`. In `subType`, 1 is an opened gift and 2 is one exchanged
  // for a heart.
  constexpr int kGifts = 1001;
  shown().usage(kGifts, subType, number, text);
}

static void exchangeGift() {
  EnergyManager& energy = EnergyManager::getInstance();
  // Checked before the gift is taken, so that a player with full hearts keeps it. `openGift` has
  // already made sure that there is a gift.
  if (energy.getEnergyPoints() >= EnergyManager::PVP_ACTION_POINTS_MAX)
    return shown().toast(Text::TEXT_ENERGY_ALREADY_FULL);
  Player::setGifts(Player::gifts() - 1);
  energy.addEnergyPoints();
  shown().toast(Text::TEXT_EXCHANGE_GIFT_TO_ENERGY);
  shown().flyItem(kEnergy, 1, true);
  usage(2);
}

void Player::openGift(bool forEnergy) {
  if (gifts() <= 0) return;
  platform::Store::Together together;
  if (forEnergy) return exchangeGift();

  setGifts(gifts() - 1);
  // The weights are in the order of the gift table, so the index drawn from them also selects the
  // gift.
  int weights[std::size(SOCIAL_PLATFORM_GIFT_INFOS)];
  std::transform(
      std::begin(SOCIAL_PLATFORM_GIFT_INFOS), std::end(SOCIAL_PLATFORM_GIFT_INFOS), weights,
      [](const GiftInfo& gift) { return gift.weight; });
  const auto& [award, count, weight] = SOCIAL_PLATFORM_GIFT_INFOS[RandomRelativeRatio(weights)];
  // Awards are item ids, except for two negative codes: -2 is gold and -1 is diamonds.
  if (award == -2) {
    setGold(base::addSaturating(gold(), count));
    shown().toast(Text::TEXT_SOCIAL_PLATFORM_GIFT_CP_TIPS);
  } else if (award == -1) {
    setDiamond(base::addSaturating(diamond(), count));
    shown().toast(Text::TEXT_SOCIAL_PLATFORM_GIFT_ELIXIR_TIPS);
  } else {
    addItem(award, count);
    // An item without properties is still added. Only the message is left out, as there is no name
    // for it.
    if (auto* item = property(award))
      shown().toast(texts::fill(Text::TEXT_SOCIAL_PLATFORM_GIFT_ITEM_TIPS, {{"[%name%]", item->name}}));
  }
  // Gold (-2) becomes icon 0, diamonds (-1) icon 1, and item 9 icon 11.
  shown().flyItem(award + 2, count, true);  // the icons follow the awards
  usage(1, award, text(count));
}

void Player::getAchievementGift(const tables::AchievementData* achievement) {
  if (!exists() || !achievement || achievement->awardsGifts <= 0) return;
  platform::Store::Together together;
  int count = achievement->awardsGifts;
  // Type and level share one number: type 3 with level 2 becomes 30002. Levels must stay below
  // 10,000, or they would run into the next type.
  addAchievementInfo(achievement->type * 10000 + achievement->level, true);
  setGifts(base::addSaturating(gifts(), count));
  shown().flyItem(kGift, count, false);
  // Levels count from 0, but the player sees them from 1.
  std::string name = achievement->name + "Lv" + text(achievement->level + 1);
  shown().toast(texts::fill(Text::TEXT_GET_ACHIEVEMENT_AWARD_SUCCESS_TIPS, {{"[%name%]", name}, {"[%count%]", count}}));
}

// --- hammers ---

namespace {

struct Tool {
  int item, price;
};
// `IRON_HAMMER` and `SILVER_HAMMER` are used as indexes, so the order matters. The golden hammer
// must stay at index 2, which `tool` uses for all other numbers.
constexpr Tool kTools[] = {
    {ItemConst::ITEM_ID_IRON_HAMMER, ItemConst::ITEM_PRICE_IRON_HAMMER},
    {ItemConst::ITEM_ID_SILVER_HAMMER, ItemConst::ITEM_PRICE_SILVER_HAMMER},
    {ItemConst::ITEM_ID_GOLDEN_HAMMER, ItemConst::ITEM_PRICE_GOLDEN_HAMMER}};
const Tool& tool(int hammer) {
  return kTools[hammer == Player::IRON_HAMMER || hammer == Player::SILVER_HAMMER ? hammer : 2];
}

// One hammer or its full price in diamonds is needed. Any other kind of payment is refused.
bool canPay(const Tool& tool, int payment) {
  if (payment == Player::PAY_HAMMER) return Player::getItemCount(tool.item) > 0;
  return payment == Player::PAY_DIAMONDS && Player::diamond() >= tool.price;
}

// Looks of neighbouring numbers, each with this weight.
struct Looks {
  int first, last, weight;
};
constexpr Looks KABICELL_HOUSE_SHOW_IRON_HAMMER_INFOS[] = {
    {10001, 10003, 10000}, {11001, 11004, 10000}, {11101, 11104, 10000}, {12002, 12005, 10000}};
// Also used for the golden hammer. The weights add up to 160,000: 15 looks have 2000 each, and the
// 13 that the iron hammer can't win have 10,000 each.
constexpr Looks KABICELL_HOUSE_SHOW_SILVER_HAMMER_INFOS[] = {
    {10001, 10003, 2000},  {10004, 10007, 10000}, {11001, 11004, 2000}, {11101, 11104, 2000},
    {11200, 11204, 10000}, {12002, 12005, 2000},  {12006, 12009, 10000}};

// Lists each look separately, so a range of four looks gets its weight four times. `shows` and
// `weights` must stay parallel, since the index drawn from one is used in the other.
int draw(std::span<const Looks> table) {
  std::vector<int> shows, weights;
  for (const Looks& looks : table)
    for (int show = looks.first; show <= looks.last; ++show) shows.push_back(show), weights.push_back(looks.weight);
  return shows[std::size_t(RandomRelativeRatio(weights))];
}

}  // namespace

// Only finds out how the player will pay, and spends nothing. A hammer the player owns is used
// without a question. `confirmed` gets the kind of payment, which `hammerTheKabiThenGetShow` then
// expects.
void Player::isSatisfyTheHammerMeets(
    int hammer, std::function<void(int payment)> confirmed, std::function<void()> diamondsLacking) {
  if (!exists()) return;
  const Tool& needed = tool(hammer);
  if (canPay(needed, PAY_HAMMER)) return confirmed(PAY_HAMMER);
  auto* item = property(needed.item);
  std::string price = Text::TEXT_ELIXIR_NAME + " * " + text(needed.price);
  shown().ask(
      texts::fill(
          Text::TEXT_NO_ENOUGH_HAMMER_IS_INSTEAD_MONEY_TIPS,
          {{"[%name%]", item ? item->name : ""}, {"[%count%]", price}}),
      [=] {
        // Checked when the player answers, since the number of diamonds may have changed while the
        // question was open.
        if (canPay(needed, PAY_DIAMONDS)) return confirmed(PAY_DIAMONDS);
        shown().toast(Text::TEXT_DIAMOND_NOT_ENOUGH);
        if (diamondsLacking) diamondsLacking();
      },
      [] {});
}

std::vector<tables::ItemPack> Player::hammerTheKabiThenGetShow(int hammer, int payment) {
  std::vector<tables::ItemPack> won;
  if (!canPay(tool(hammer), payment)) return won;  // spent since it was asked for
  platform::Store::Together together;
  bool iron = hammer == IRON_HAMMER;
  // Iron gives one look. The other hammers give one with a chance of 8000 in 10,000, otherwise
  // two. The draws are independent, so both can be the same look.
  int draws = iron || tenThousandsRandomProbability(8000) ? 1 : 2;
  for (int i = 0; i < draws; ++i) {
    int show = iron ? draw(KABICELL_HOUSE_SHOW_IRON_HAMMER_INFOS) : draw(KABICELL_HOUSE_SHOW_SILVER_HAMMER_INFOS);
    auto* item = property(show);
    if (!item) continue;
    won.push_back({show, *item, 1});
    addItem(show, 1);
  }
  comsumeHammerWhenConfirmed(hammer, payment);
  return won;
}

// Doesn't check whether the player can pay. `hammerTheKabiThenGetShow` does this with `canPay`
// before it gives any looks.
void Player::comsumeHammerWhenConfirmed(int hammer, int payment) {
  const Tool& used = tool(hammer);
  if (payment == PAY_HAMMER) useItem(used.item);
  if (payment == PAY_DIAMONDS) payDiamonds(used.price, StatisConst::ELIXIR_CONSUME_TYPE_BUY_HAMMER_DIRECTLY, used.item);
}

}  // namespace profile
