#pragma once
// Buying goods from the shop's table. All screens use these functions, which ask the player, take the money and deliver
// the goods. Then they call `answer` once, unless `life` is over, and say whether the player has bought the goods.
#include <functional>
#include <string>

#include "base/Scope.h"

namespace tables {
struct ShopData;
}

namespace shop {

void purchaseInShop(const base::Life& life, int goodsID, std::function<void(bool bought)> answer = {});
// The same for goods that the game suggests. It always asks the player first, even if the settings turn off such
// questions in the shop. If money is missing, the player can try again, so `answer` is called once the goods are bought
// or the player says no.
void offerInShop(const base::Life& life, int goodsID, std::function<void(bool bought)> answer = {});

// Offers diamonds for sale. Without a store, it only shows a message that the player has too few.
void offerDiamonds(std::function<void()> closed);
void showTooFewDiamonds(const std::function<void()>& closed);
// Calls `then` if the player has `count` diamonds. Otherwise, first offers diamonds for sale, and calls `tooFew` if the
// player still has too few after that.
void ensureDiamonds(const base::Life& life, int count, std::function<void()> then, std::function<void()> tooFew = {});
bool canGetDiamonds(int count);  // the player has that many, or could buy them

int priceOf(const tables::ShopData& goods);
// "Buy 'Pocket Money' for Elixir x10?" The type of money is one of `ShopData::Money`, but not real money.
std::string purchaseQuestion(const std::string& name, int moneyType, int price);
bool isBoughtForever(const tables::ShopData& goods);  // it can be bought only once, and the player has it

// For goods that were paid for in another way. `deliver` gives them to the player and must run in a deal.
// `showDelivery` then shows them.
void deliver(const tables::ShopData& goods);
void showDelivery(const tables::ShopData& goods);

}  // namespace shop
