#pragma once
// Shows what the player has gained or paid. `FlyItem` shows a gain, which pops up and flies to its counter or button in
// the menu. `FlyAward` shows a number that rises and fades, such as a payment. Neither reacts to touches, and both
// remove themselves.
#include <functional>
#include <string>

#include "platform/display/DisplayObject.h"

namespace effects {

class FlyItem {
 public:
  // Keys of the icons. Items have their own keys, see `getItemType`.
  enum Key { Gold = 0, Diamonds = 1, GoldSpent = 11, DiamondsSpent = 12, Score = 13, Gift = 14, Hearts = 15 };
  static int getItemType(int itemID);  // the key of a consumable's icon, or -1 for other items

  // `over` is called when the icon has landed, or if it can't be loaded. With a negative `itemType`, the call does
  // nothing.
  static void show(int itemType, int count, bool isCenter = false, std::function<void()> over = {});
};

class FlyAward {
 public:
  struct Options {
    std::string prefixStr = {};
    base::Weak<platform::Container> parent = {};  // null: the top layer
    bool toStageCenter = false;                   // `pt` is an offset from the middle of the stage
  };
  static void show(int itemType, int count, base::Point pt, Options options);
};

// The usual way to show a gain or a payment. The content of an opened gift starts further left than other gains, and
// input is off until it has landed.
void flyGain(int icon, int count, bool isFromGift = false);
void flyCost(int icon, int count);

}  // namespace effects
