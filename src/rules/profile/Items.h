#pragma once
// The player's items, and some ways to get more: gifts from friends, gifts for medals, and hammers.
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
  // Takes `price` diamonds from the player and updates the statistics of spending. `reason` is a `StatisConst::Reason`.
  static void payDiamonds(int price, int reason, int item);

  // A gift contains one of these, drawn by weight. The player can also exchange the gift for a heart.
  struct GiftInfo {
    int award;  // -2: gold, -1: diamonds, otherwise the id of an item
    int count, weight;
  };
  static constexpr GiftInfo SOCIAL_PLATFORM_GIFT_INFOS[] = {
      {-2, 300, 15000}, {-1, 1, 15000}, {0, 1, 1000},  {1, 1, 100},   {2, 1, 50},   {3, 2, 10000},
      {4, 2, 10000},    {5, 2, 10000},  {6, 2, 10000}, {7, 2, 10000}, {8, 2, 10000}};
  static void openGift(bool forEnergy = false);
  static void getAchievementGift(
      const tables::AchievementData* achievement, std::function<void(bool taken)> answer = {});

  // Players win costumes by striking Kabi with a hammer. `choosePayment` calls `confirmed` immediately if they have the
  // hammer. Otherwise, it asks whether they want to pay diamonds instead, or calls `tooFewDiamonds`. If they refuse to
  // pay, neither function is called.
  enum Hammer { IRON_HAMMER, SILVER_HAMMER, GOLDEN_HAMMER };
  enum Payment { PAY_HAMMER, PAY_DIAMONDS };
  static void choosePayment(
      int hammer, std::function<void(int payment)> confirmed, std::function<void()> tooFewDiamonds = {});
  // Takes the payment and gives the costumes in one deal, before they are shown. So players can't quit the game to get
  // another result. `answer` gets an empty list if the payment failed.
  static void hammerTheKabiThenGetShow(
      int hammer, int payment, std::function<void(const std::vector<tables::ItemPack>& won)> answer);
  static void payForHammer(int hammer, int payment);
};

}  // namespace profile
