#pragma once
// What the player just gained pops up and flies to where it is kept; what was just paid rises and fades. Both
// lie on the topmost layer, take no touches and go by themselves.
#include <functional>
#include <limits>
#include <string>

#include "platform/display/DisplayObject.h"

namespace effects {

class FlyItem {
 public:
  // Keys of the icons; items have keys of their own.
  enum Key { Gold = 0, Diamonds = 1, GoldSpent = 11, DiamondsSpent = 12, Score = 13, Gift = 14, Energy = 15 };
  static int getItemType(int itemID);  // the key of the item's icon, or -1 when it has none

  // `initCallback` runs within this call and `overCallback` once at the end, even when there is no icon. With a
  // negative key neither is called.
  static void show(
      int itemType, int count, std::function<void()> initCallback = {}, std::function<void()> overCallback = {},
      double flyDuration = 0.6, bool isCenter = false);
};

class FlyAward {
 public:
  static constexpr int kNoText = std::numeric_limits<int>::min();
  struct Options {
    std::string prefixStr = {};
    base::Weak<platform::Container> parent = {};  // without a parent it flies on the topmost layer
    bool toStageCenter = false;                   // the point counts from the middle of the stage
    double txtOffsetX = 0, txtOffsetY = 0, txtFontSize = 40;
  };
  static void show(int itemType, int count, base::Point pt, Options options);
};

// The usual ways. If it `waits`, the player can't go on until his gain has arrived.
void flyGain(int icon, int count, bool waits = false);
void flyCost(int icon, int count);  // "- 20"

}  // namespace effects
