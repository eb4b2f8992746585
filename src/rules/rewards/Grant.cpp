/*
 * Gives an award in one deal and then has it shown. `grant` runs `giveAward` inside the deal, and
 * after success it builds a `ShownAward` from the same data for the screen. Giving, showing and
 * describing all loop over `kMoney`, so a currency added there takes part in all three.
 */
#include "rules/rewards/Grant.h"

#include <fmt/format.h>

#include "engine/texts/Text.h"
#include "rules/profile/Codes.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Items.h"
#include "rules/profile/Statistics.h"
#include "rules/profile/Ui.h"

namespace rewards {

using profile::EnergyManager, profile::Items, profile::Player, profile::Ui, profile::Statistics;
using tables::Awards;
using texts::Text;

namespace {

// One currency: where `Awards` keeps its amount, and how to add, count and show it. `count` is
// null if purchases of it aren't counted.
struct Money {
  int Awards::* amount;
  void (*add)(int amount);
  void (*count)(int amount);  // adds it to the statistics of purchases
  int icon;
  // A pointer, so the text is read when it is needed and not when the table is built.
  const std::string* name;
};
const Money kMoney[] = {
    {&Awards::awardsCP, Player::addGold, Statistics::addCPRechargeStatis, Ui::Gold, &Text::TEXT_CP_NAME},
    {&Awards::awardsElixir, Player::addDiamond,
     [](int diamonds) {
       Statistics::addElixirRechargeStatis(diamonds);
       Statistics::addElixirRechargeDateStatis(diamonds);
     },
     Ui::Diamonds, &Text::TEXT_ELIXIR_NAME},
    {&Awards::awardsGifts, Player::addGifts, nullptr, Ui::Gift, &Text::TEXT_GIFT_NAME},
    {&Awards::awardsEnergy, [](int points) { EnergyManager::getInstance().addEnergyPoints(points, true); }, nullptr,
     Ui::Hearts, &Text::TEXT_ENERGY_NAME},
};

void giveAward(const Awards& awards, const Terms& terms) {
  // The claim runs before the price is paid, so it still sees the full balance. The claim of
  // promotions relies on that when it compares the diamonds with the price.
  if (terms.claim) terms.claim();
  if (terms.price > 0) Items::payDiamonds(terms.price, profile::StatisConst::ELIXIR_CONSUME_TYPE_BUY_IN_PROMOTION);
  for (const Money& money : kMoney) {
    int amount = awards.*money.amount;
    // Negative amounts are skipped too, so an award can't take money away.
    if (amount <= 0) continue;
    if (terms.countsAsPurchase && money.count)
      money.count(amount);  // before `add`, whose event has listeners that read the count
    money.add(amount);
  }
  for (const tables::ItemPair& item : awards.awardsItems) {
    Items::addItem(item.ID, item.count);
    if (terms.countsAsPurchase) Statistics::addItemPurchasedStatis(item.ID, item.count);
  }
}

ShownAward shownAwardOf(const Awards& awards, const Terms& terms) {
  constexpr std::size_t kMaxCostumes = 12;  // as many as fit on the screen
  ShownAward award{.isMail = terms.isMail};
  if (terms.price > 0) award.pieces.push_back({Ui::DiamondPrice, terms.price});
  for (const Money& money : kMoney)
    if (int amount = awards.*money.amount; amount > 0) award.pieces.push_back({money.icon, amount});
  for (const tables::ItemPair& item : awards.awardsItems) {
    const auto* property = tables::propertyOf(item.ID);
    // Costumes are shown as such, one entry for each copy. The clamp keeps a negative or huge
    // count from becoming the size of the insertion. Two items with 10 and 5 copies still add up
    // to 15, which the `resize` below cuts to 12. An item without a property is shown as an
    // ordinary piece.
    if (property && property->type == profile::ItemConst::ITEM_TYPE_CELL_SHOW)
      award.costumes.insert(award.costumes.end(), std::size_t(std::clamp(item.count, 0, int(kMaxCostumes))), *property);
    else
      award.pieces.push_back({-1, item.count, item.ID});
  }
  if (award.costumes.size() > kMaxCostumes) award.costumes.resize(kMaxCostumes);
  // The price is a piece as well, so costumes that cost diamonds do get a tip.
  if (terms.isMail || !award.pieces.empty()) award.tip = textOf(awards);
  return award;
}

}  // namespace

// The deal belongs to the whole program, so closing the screen doesn't stop it; `life` only
// silences the callbacks. The lambdas copy `awards` and `terms`, since the caller's objects may be
// gone when the deal is answered.
void grant(
    const Awards& awards, const Terms& terms, const base::Life& life, std::function<void(bool given)> taken,
    std::function<void()> shown) {
  (terms.isLocal ? Player::dealLocally : Player::deal)(
      base::Scope::program(), [=] { giveAward(awards, terms); },
      [=](bool given) {
        if (given)
          profile::ui().award(shownAwardOf(awards, terms), [life, shown] {
            if (shown && !life.over()) shown();
          });
        if (taken && !life.over()) taken(given);
      });
}

std::string textOf(const std::string& name, int amount) { return fmt::format(" '{} *{}' ", name, amount); }

std::string textOf(const Awards& awards) {
  std::string words;
  for (const Money& money : kMoney)
    if (int amount = awards.*money.amount; amount > 0) words += textOf(*money.name, amount);
  // Items without a property have no name to print and are left out.
  for (const tables::ItemPair& item : awards.awardsItems)
    if (const auto* property = tables::propertyOf(item.ID)) words += textOf(property->name, item.count);
  return words;
}

}  // namespace rewards
