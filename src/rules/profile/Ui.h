#pragma once
// Functions by which the rules show messages and animations, play sounds, ask the player, and write to the usage log.
// They are for what no single screen asked for, and for purchases. Otherwise, rules return what happened, and the
// screen that called them tells the player.
//
// `game/shell/Wiring.cpp` sets these functions. By default, as in tests of the rules, nothing is shown, and the answer
// to every question is no.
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
  using Done = std::function<void()>;
  // Icons of things that aren't items.
  enum Icon { Gold, Diamonds, GoldPrice = 11, DiamondPrice = 12, Gift = 14, Hearts = 15 };

  std::function<void(const std::string& text)> toast = [](const std::string&) {};
  // Blocks input and shows that the game is busy, for as long as the caller keeps the returned object.
  std::function<std::shared_ptr<void>(const std::string& text)> waiting = [](const std::string&) { return nullptr; };
  // Shows a cost, such as "- 20", that rises on the screen.
  std::function<void(int icon, int count)> flyCost = [](int, int) {};
  std::function<void(const char* name)> sound = [](const char*) {};
  std::function<void(int before)> versusRankRose = [](int) {};
  std::function<void(Usage type, int subType, int number, const std::string& text)> usage = [](Usage, int, int,
                                                                                               const std::string&) {};

  // --- the shop ---
  // The question stays open until `endQuestion` is called, or until the player says no.
  std::function<void(int goodsID, const std::string& question, Done yes, Done no)> askToBuy =
      [](int, const std::string&, Done, Done no) { no(); };
  std::function<void()> endQuestion = [] {};
  std::function<void(Done closed)> sellDiamonds;  // for `shop::offerDiamonds`; always calls `closed`
  std::function<void(const tables::ShopData& goods)> delivered = [](const tables::ShopData&) {};

  // --- rewards; `done` is always called ---
  std::function<void(const rewards::ShownAward& award, Done done)> award = [](const rewards::ShownAward&, Done done) {
    done();
  };
  std::function<void(const tables::AchievementData& medal, Done done)> medal;  // unset: there are no popups for medals
};
inline Ui& ui() {
  static Ui instance;
  return instance;
}

inline void logUsage(Usage type, int subType, int number = 0, const std::string& text = "") {
  ui().usage(type, subType, number, text);
}

}  // namespace profile
