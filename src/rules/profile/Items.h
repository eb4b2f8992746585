#pragma once
// The player's items, and some ways to get more: gifts from friends, gifts for medals, and hammers.
#include <optional>
#include <vector>

#include "rules/profile/Player.h"

namespace tables {
struct AchievementData;
struct Awards;
struct ItemPack;
}  // namespace tables

namespace profile {

class Items {
 public:
  static base::Value itemInfos();
  static int getItemCount(int item);
  static void addItem(int item, int count);
  static void useItem(int item, int count = 1, bool counted = true);
  static void receive(const tables::Awards& awards);  // gold, diamonds and hearts for a new rank or level
  // Takes `price` diamonds from the player and updates the statistics of spending. `reason` is a `StatisConst::Reason`;
  // without one, offers that reward spending don't count the price. With `item`, the statistics also count it as
  // purchased.
  static void payDiamonds(int price, std::optional<int> reason, std::optional<int> item = {});

  // A gift contains one of these, drawn by weight. The player can also exchange the gift for a heart.
  struct GiftInfo {
    int award;  // -3: a heart, -2: gold, -1: diamonds, otherwise the id of an item
    int count, weight;
  };
  static constexpr GiftInfo SOCIAL_PLATFORM_GIFT_INFOS[] = {
      {-2, 300, 15000}, {-1, 1, 15000}, {0, 1, 1000},  {1, 1, 100},   {2, 1, 50},   {3, 2, 10000},
      {4, 2, 10000},    {5, 2, 10000},  {6, 2, 10000}, {7, 2, 10000}, {8, 2, 10000}};
  // Opens a gift and returns what was in it, or exchanges it for a heart. Returns nothing if the player has no gift, or
  // already has all hearts.
  static std::optional<GiftInfo> openGift(bool forEnergy = false);
  static void getAchievementGift(const tables::AchievementData* achievement, std::function<void(bool taken)> answer);

  // Players win costumes by striking Kabi with a hammer. If they have none, they can pay diamonds instead.
  enum Hammer { IRON_HAMMER, SILVER_HAMMER, GOLDEN_HAMMER };
  enum Payment { PAY_HAMMER, PAY_DIAMONDS };
  static int getHammerPrice(int hammer);  // in diamonds
  // Takes the payment and gives the costumes in one deal, before they are shown. So players can't quit the game to get
  // another result. `answer` gets an empty list if the payment failed.
  static void hammerTheKabiThenGetShow(
      int hammer, int payment, std::function<void(const std::vector<tables::ItemPack>& won)> answer);
  static void payForHammer(int hammer, int payment);
};

}  // namespace profile
