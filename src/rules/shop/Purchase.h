#pragma once
// The one way to buy what the shop's table sells: asks, pays, delivers, and answers once.
#include <functional>
#include <string>

#include "base/Scope.h"

namespace tables {
struct ShopData;
}

namespace shop {

enum class Outcome { Bought, Poor, Cancelled, Failed };
void purchaseInShop(const base::Life& life, int goodsID, std::function<void(Outcome)> answer = {});
// The same for what the player has not chosen himself: he sees goods and price before anything else, also where the
// settings have it that nobody is asked.
void offerInShop(const base::Life& life, int goodsID, std::function<void(Outcome)> answer = {});

// Offers diamonds for sale. On a device without a store the player only hears that he has too few.
void offerDiamonds(std::function<void()> closed);
void sayDiamondsLack(const std::function<void()>& closed);
// Goes on once the player has so many diamonds. If he has too few he is offered more, and if he still has too few after
// that, `poor` is called.
void withDiamonds(const base::Life& life, int count, std::function<void()> then, std::function<void()> poor = {});
bool canHaveDiamonds(int count);  // the player has so many, or there is a store that sells them

int priceOf(const tables::ShopData& goods);
bool isBoughtForever(const tables::ShopData& goods);  // sold once, and the player has it

// For whoever has been paid by other means: the records of a delivery, within a deal, and what is seen of it.
void deliver(const tables::ShopData& goods);
void showDelivery(const tables::ShopData& goods);

}  // namespace shop
