#pragma once
// What the player holds, and what opens and wins more of it: friends' gifts, medals' gifts, hammers.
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
  static void receive(const tables::Awards& awards);  // gold, diamonds and energy of a new rank
  // Pays diamonds for one thing and adds them to the statistics. `reason` is one of `StatisConst`.
  static void payDiamonds(int price, int reason, int item);

  // A friend's gift: one of these, or a point of energy.
  struct GiftInfo {
    int award;  // -2 gold, -1 diamonds, else an item
    int count, weight;
  };
  static constexpr GiftInfo SOCIAL_PLATFORM_GIFT_INFOS[] = {
      {-2, 300, 15000}, {-1, 1, 15000}, {0, 1, 1000},  {1, 1, 100},   {2, 1, 50},   {3, 2, 10000},
      {4, 2, 10000},    {5, 2, 10000},  {6, 2, 10000}, {7, 2, 10000}, {8, 2, 10000}};
  static void openGift(bool forEnergy = false);
  static void getAchievementGift(
      const tables::AchievementData* achievement, std::function<void(bool taken)> answer = {});

  // A hammer wins looks. A player without one may pay in diamonds, and is asked if he has enough. The answer says what
  // he pays with, or is none when he doesn't.
  enum Hammer { IRON_HAMMER, SILVER_HAMMER, GOLDEN_HAMMER };
  enum Payment { PAY_HAMMER, PAY_DIAMONDS };
  static void choosePayment(
      int hammer, std::function<void(int payment)> confirmed, std::function<void()> diamondsLacking = {});
  // Price and looks change hands together, before anybody sees what was won: nobody can try again. None: not paid.
  static void hammerTheKabiThenGetShow(
      int hammer, int payment, std::function<void(const std::vector<tables::ItemPack>& won)> answer);
  static void consumeHammerWhenConfirmed(int hammer, int payment);
};

}  // namespace profile
