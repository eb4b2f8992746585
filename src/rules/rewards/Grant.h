#pragma once
// Hands an award over: who has had it, what it costs and what it gives are one deal. Then it is shown, piece by piece.
#include <functional>
#include <string>
#include <vector>

#include "base/Scope.h"
#include "rules/tables/ItemPropertyManager.h"

namespace rewards {

struct Terms {
  std::function<void()> claim = {};  // writes down who has had it, or refuses: part of the deal
  int price = 0;                     // diamonds
  bool counted = false;              // what is given counts as bought in the statistics
};

// What the player sees of one piece of an award.
struct ShownAward {
  struct Piece {
    int icon, count;  // as `profile::Ui` numbers them
    int item = -1;    // in place of an icon
  };
  std::vector<Piece> pieces;
  std::string tip;
  std::vector<tables::ItemProperty> shows;
};

// `taken` hears whether the player has got the award, and `shown` is called when its last piece has been shown. Each is
// called only while its life lasts.
void grant(
    const tables::Awards& awards, const Terms& terms, const base::Life& life,
    std::function<void(bool given)> taken = {}, std::function<void()> shown = {});

// "CP x100  Gift x1"
std::string wordsOf(const tables::Awards& awards);

}  // namespace rewards
