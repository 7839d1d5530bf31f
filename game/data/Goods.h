#pragma once

#include <span>
#include <string_view>

namespace game {

// The shop's tabs.
enum ShopTab { kTabPackage = 1, kTabGacha, kTabMileage, kTabDia, kTabGold, kTabConsume, kTabHeart };

enum SummonBoxKind { kBoxMap = 1, kBoxMileage, kBoxNormal, kBoxRare, kBoxTovel, kBoxGuild };

// A box with a draw. It is opened on the hub; elsewhere it waits in the mail.
struct SummonBox {
  int kind = 0, count = 1;
  const char* mail = "";
  bool again = false;  // offers the next one
};

// Something for a receiver whom the player chooses: pieces for a treasure or a pet, catches for the fish
// book, or clothes for the player.
struct PieceGift {
  const char* kind = nullptr;
  int count = 0;
  const char* grade = "";
};

// A product: where it lies in the shop, how it looks and what it holds. What it costs, and how often it can
// be had, is the server's to say.
struct Goods {
  std::string_view name;
  int tab = 0;  // none: it is sold elsewhere, or only given
  const char* picture = "";
  std::string_view texts = {};  // whose name and description it shares
  bool money = false;           // paid for with real money
  bool choice = false;  // with something to choose: it comes as mail, and opening that asks the player
  PieceGift pieces = {};
  int dia = 0, tstone = 0, heart = 0;
  int gold = 0;  // on the first map; grows with the player's progress
  int net = 0, sweep = 0, chat = 0;
  int goldHours = 0, moveHours = 0;  // of boosts
  SummonBox box = {};
};

// Nothing else has them but the package "p_navy".
constexpr const char* kNavyClothes[] = {"Costume_21", "Hair_21"};

// In the order in which purchases are saved, and the rows of a tab are numbered in its layout.
std::span<const Goods> allGoods();
// Null for a product that the game doesn't know.
const Goods* findGoods(std::string_view name);

}  // namespace game
