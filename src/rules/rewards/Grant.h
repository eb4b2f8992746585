#pragma once
// Gives an award to the player. Taking its price, adding its contents, and noting that it was taken are one deal. Then
// the award is shown piece by piece.
#include <functional>
#include <string>
#include <vector>

#include "base/Scope.h"
#include "rules/tables/ItemPropertyManager.h"

namespace rewards {

struct Terms {
  std::function<void()> claim = {};  // runs in the deal: notes that the award was taken, or calls `Player::refuse`
  int price = 0;                     // in diamonds
  bool countsAsPurchase = false;     // the statistics count the award as a purchase
  bool isLocal = false;              // doesn't wait for the game service, see `Player::dealLocally`
  bool isMail = false;               // from a letter, see `ShownAward`
};

// An award in the form in which it is shown to the player.
struct ShownAward {
  struct Piece {
    int icon, count;  // `icon`: `profile::Ui::Icon`, or -1 for an item
    int item = -1;    // the item's id
  };
  std::vector<Piece> pieces;
  std::string tip;  // the contents as text; "" if they are only costumes, unless they come from a letter
  std::vector<tables::ItemProperty> costumes;
  bool isMail = false;  // the player can go on reading while the pieces fly
};

// Calls `taken` with true once the player has received the award, or with false if the deal has failed. Calls `shown`
// after the last piece has been shown. Neither is called once `life` is over.
void grant(
    const tables::Awards& awards, const Terms& terms, const base::Life& life,
    std::function<void(bool given)> taken = {}, std::function<void()> shown = {});

// Lists the contents: " 'CP *100'  'Gift *1' ".
std::string textOf(const tables::Awards& awards);
std::string textOf(const std::string& name, int amount);  // one entry of the list

}  // namespace rewards
