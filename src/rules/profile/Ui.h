#pragma once
// What the rules need of the floors above them: to show and sound what happens, to ask the player, and to tell the
// usage log. The screens hand themselves in; without them nothing is seen and a question counts as answered with no.
#include <functional>
#include <memory>
#include <string>

#include "rules/profile/Codes.h"

namespace rewards {
struct ShownAward;
}
namespace tables {
struct AchievementData;
struct ShopData;
}  // namespace tables

namespace profile {

struct Ui {
  using Over = std::function<void()>;
  // Icons beside those of the items.
  enum Icon { Gold, Diamonds, GoldPrice = 11, DiamondPrice = 12, Gift = 14, Hearts = 15 };

  std::function<void(const std::string& text)> toast = [](const std::string&) {};
  std::function<void(const std::string& question, Over yes, Over no)> ask = [](const std::string&, Over, Over no) {
    no();
  };
  // Switches input off and shows a busy cover for as long as the caller keeps the returned object.
  std::function<std::shared_ptr<void>(const std::string& text)> waiting = [](const std::string&) { return nullptr; };
  // Lets an icon of what was won fly to its place. If `waits` is true, the player can't go on until it has arrived.
  std::function<void(int icon, int count, bool waits)> flyItem = [](int, int, bool) {};
  // Lets a cost such as "- 20" rise from the middle of the screen.
  std::function<void(int icon, int count)> flyCost = [](int, int) {};
  std::function<void(const char* name)> sound = [](const char*) {};
  // Shows how a line of research rises. `over` is called in any case, even if the screen is closed meanwhile.
  struct Rise {
    int tech, level;  // before
    int maxHp, nextMaxHp;
  };
  std::function<void(const Rise& rise, Over over)> techRises = [](const Rise&, Over over) { over(); };
  std::function<void(int before)> versusRankRose = [](int) {};
  std::function<void(Usage type, int subType, int number, const std::string& text)> usage = [](Usage, int, int,
                                                                                               const std::string&) {};

  // --- the shop ---
  std::function<void(int goodsID, const std::string& question, Over yes, Over no)> askToBuy =
      [](int, const std::string&, Over, Over no) { no(); };
  std::function<void(Over closed)> sellDiamonds;  // asked by `shop::offerDiamonds`, and always comes back
  std::function<void(const tables::ShopData& goods)> delivered = [](const tables::ShopData&) {};

  // --- rewards: `over` comes in any case ---
  std::function<void(const rewards::ShownAward& award, Over over)> award = [](const rewards::ShownAward&, Over over) {
    over();
  };
  std::function<void(const tables::AchievementData& medal, Over over)> medal;  // none: the popup waits for ever
};
inline Ui& ui() {
  static Ui screens;
  return screens;
}

inline void logUsage(Usage type, int subType, int number = 0, const std::string& text = "") {
  ui().usage(type, subType, number, text);
}

}  // namespace profile
