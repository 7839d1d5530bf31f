#include "game/shop/SummonBoxDraw.h"

#include <numeric>

#include "engine/Random.h"
#include "game/core/UtilManager.h"
#include "game/player/MapManager.h"
#include "game/player/UserData.h"

namespace game {

namespace {

constexpr int kChatFull = 100;

// How an amount grows with the player's way through the lands.
enum class Grows { No, WithProgress, WithMap };

struct Row {
  float weight;
  const char* item;
  int low, high;
  Grows grows = Grows::No;
};

constexpr const char *kGold = "Icon_Get_Gold", *kChat = "Item_Chat", *kTovel = "Icon_Get_TovelStone";

const std::vector<Row> kMileage = {{6, "Equip", 1, 1},
                                   {5, "Treasure_Legend", 1, 1},
                                   {10, "Treasure_Hero", 1, 1},
                                   {7, "Item_Ship", 1, 1},
                                   {7, "Item_Spirit", 1, 1},
                                   {10, "Treasure_Legend_Piece", 1, 5},
                                   {55, "Treasure_Hero_Piece", 3, 15}};

const std::vector<Row> kNormal = {{1, "Treasure_Hero_Piece", 1, 5},
                                  {5, "Treasure_Rare_Piece", 3, 15},
                                  {10, "Treasure_Normal_Piece", 5, 25},
                                  {5, "Fish_Hero_Piece", 1, 10},
                                  {5, "Fish_Rare_Piece", 3, 30},
                                  {15, "Fish_Normal_Piece", 5, 50},
                                  {1, "Pet_Piece", 5, 25},
                                  {3, "Pet_Piece", 3, 15},
                                  {15, "Pet_Piece", 1, 5},
                                  {25, kGold, 100, 1000, Grows::WithProgress},
                                  {5, kTovel, 1, 3},
                                  {2.5f, kChat, 1, 10},
                                  {2.5f, "Item_Net", 3, 3},
                                  {5, "Icon_Get_Heart", 1, 1},
                                  {5, "Icon_Get_Sweep", 1, 1}};

const std::vector<Row> kRare = {{0.3f, "Equip", 1, 1},
                                {0.1f, "Treasure_Legend", 1, 1},
                                {1, "Treasure_Hero", 1, 1},
                                {5, "Treasure_Rare", 1, 1},
                                {0.25f, "Item_Ship", 1, 1},
                                {0.25f, "Item_Spirit", 1, 1},
                                {0.5f, "Pet_2", 1, 1},
                                {1.6f, "Pet_1", 1, 1},
                                {1, "Treasure_Legend_Piece", 1, 5},
                                {5, "Treasure_Hero_Piece", 3, 15},
                                {15, "Treasure_Rare_Piece", 5, 25},
                                {1, "Fish_Legend_Piece", 5, 50},
                                {5, "Fish_Hero_Piece", 10, 100},
                                {15, "Fish_Rare_Piece", 20, 200},
                                {1, "Pet_Piece", 30, 50},
                                {5, "Pet_Piece", 10, 30},
                                {10, "Pet_Piece", 1, 10},
                                {10, kGold, 5000, 15000, Grows::WithProgress},
                                {1, kGold, 10000, 50000, Grows::WithProgress},
                                {10, kTovel, 10, 15},
                                {1, kTovel, 20, 50},
                                {0.5f, "Item_Net", 10, 10},
                                {0.5f, kChat, 5, 20},
                                {5, "Icon_Get_Heart", 5, 10},
                                {5, "Icon_Get_Sweep", 1, 3}};

// What stands for chat items when the player can't carry more.
Row goldForChat(int kind) {
  if (kind == kBoxMap) return {0, kGold, 50, 500, Grows::WithMap};
  if (kind == kBoxNormal) return {0, kGold, 100, 1000, Grows::WithProgress};
  return {0, kGold, 5000, 15000, Grows::WithProgress};
}

bool lives(const std::vector<std::string>& fish) { return !fish.empty() && Random::any(fish) != "No"; }

// The chest of a land gives what swims around it.
std::vector<Row> mapTable() {
  std::vector<Row> rows = {{50, kGold, 50, 500, Grows::WithMap},
                           {2.5f, "Icon_Get_Dia", 1, 3},
                           {10, kChat, 1, 5},
                           {2.5f, "Item_Net", 1, 3},
                           {5, "Icon_Get_Heart", 1, 1},
                           {15, "LOCAL_Fish_Normal_Piece", 5, 25}};
  const SpawnMapData& sea = *maps()->getMapData();
  if (lives(sea.rare)) rows.push_back({10, "LOCAL_Fish_Rare_Piece", 3, 15});
  if (lives(sea.special)) rows.push_back({5, "LOCAL_Fish_Hero_Piece", 1, 3});
  return rows;
}

SummonSlot take(const Row& row) {
  if (row.low == row.high) return {row.item, row.low, "", ""};
  const int growth = row.grows == Grows::WithMap ? player()->getMap() : 1;
  int count = Random::range(row.low * growth, row.high * growth);
  if (row.grows == Grows::WithProgress)
    count = static_cast<int>(static_cast<float>(count) * player()->getGoldIncreaseMap());
  return {row.item, count, "", ""};
}

SummonSlot draw(int kind, const std::vector<Row>& rows) {
  float sum =
      std::accumulate(rows.begin(), rows.end(), 0.0f, [](float all, const Row& r) { return all + r.weight; });
  float at = static_cast<float>(Random::draw()) * (1.0f / 4294967296.0f) * sum, reached = 0;
  for (const Row& row : rows) {
    reached += row.weight;
    // Rounding may leave the draw at the very end: the last row has it.
    if (reached <= at && &row != &rows.back()) continue;
    bool full = std::string_view(row.item) == kChat && player()->getItem("chat") >= kChatFull;
    return take(full ? goldForChat(kind) : row);
  }
  return {};
}

SummonSlot drawOne(int kind, bool bonus) {
  switch (kind) {
    case kBoxMap:
      return draw(kind, mapTable());
    case kBoxMileage:
      return draw(kind, kMileage);
    case kBoxNormal:
      return draw(kind, kNormal);
    case kBoxTovel:
      return take({0, kTovel, 5, 20});
    default:
      break;
  }
  if (!bonus || kind != kBoxRare) return draw(kind, kRare);
  return take(chance(10) ? Row{0, "Treasure_Legend_Piece", 1, 5} : Row{0, "Treasure_Hero_Piece", 3, 15});
}

}  // namespace

std::vector<SummonSlot> drawSummonBoxes(int kind, int count) {
  std::vector<SummonSlot> slots;
  if (kind < kBoxMap || kind > kBoxGuild) return slots;
  for (int i = 0; i < count; ++i) slots.push_back(drawOne(kind, false));
  if (count == 10) slots.push_back(drawOne(kind, true));
  return slots;
}

}  // namespace game
