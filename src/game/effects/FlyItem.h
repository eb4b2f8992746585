#pragma once
// What the player just gained pops up and flies to where it is kept; what was just paid rises and fades. Both
// lie on the topmost layer, take no touches and go by themselves.
#include <functional>
#include <string>

#include "engine/core/Event.h"
#include "platform/display/DisplayObject.h"

namespace effects {

class FlyItem {
 public:
  // Keys of the icons; items have keys of their own.
  enum Key { Gold = 0, Diamonds = 1, GoldSpent = 11, DiamondsSpent = 12, Score = 13, Gift = 14, Hearts = 15 };
  static constexpr core::Event<int> LANDED{"fly_item_landed"};  // tells the icon's key
  static int getItemType(int itemID);                           // the key of the item's icon, or -1 when it has none

  // `over` is called at the end, also when there is no icon; with a negative key never.
  static void show(int itemType, int count, bool isCenter = false, std::function<void()> over = {});
};

class FlyAward {
 public:
  struct Options {
    std::string prefixStr = {};
    base::Weak<platform::Container> parent = {};  // without a parent it flies on the topmost layer
    bool toStageCenter = false;                   // the point counts from the middle of the stage
  };
  static void show(int itemType, int count, base::Point pt, Options options);
};

// The usual ways. If it `waits`, the player can't go on until his gain has arrived.
void flyGain(int icon, int count, bool waits = false);
void flyCost(int icon, int count);  // "- 20"

}  // namespace effects
