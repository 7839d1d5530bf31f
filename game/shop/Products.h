#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/core/Game.h"
#include "game/data/Goods.h"

namespace game {

class ShopInfo;

// How the shop presents its products: where they lie, how they are called, pictured and priced.

// In the order of the layout's rows.
std::vector<std::string> productsOf(int tab);

std::string productName(const std::string& product);
// What is in it, and what it does.
std::string productInfo(const std::string& product);
std::string productPicture(const std::string& product);

constexpr const char* kFree = "FREE";  // on the shelves, in English in every language
// "$ 9.99" in the player's money, "2,250" in the game's.
std::string priceText(const ShopInfo& product);
std::string storePrice(int tier);
// The picture of a currency; nothing for real money.
std::string purseIcon(std::string_view moneyType);

// Until its limit begins anew, or for good: who has no use for it can't buy it.
bool isSoldOut(const ShopInfo& product);
// How often it can still be had, or when it is free again; empty where nothing limits it.
std::string limitText(const ShopInfo& product);

}  // namespace game
