/*
 * Decides what comes out of the summon boxes. drawSummonBoxes() asks drawOne() once for each box,
 * drawOne() picks the table that belongs to the kind, draw() picks a row by weight, and take()
 * settles the amount within the row's bounds. Nothing is paid, given or saved here: the result is
 * a list of slots, and the player's data is only read, for the chat items held, the land and the
 * gold factor.
 */
#include "game/shop/SummonBoxDraw.h"

#include <numeric>

#include "engine/Random.h"
#include "game/core/Chance.h"
#include "game/player/UserData.h"
#include "game/sync/MapManager.h"

namespace game {

namespace {

constexpr int kChatFull = 100;

// One line of a table. The weight counts against the sum of its own table, and low and high are
// the smallest and largest amount, both for whole numbers.
struct Row {
  float weight;
  BoxPrize prize;
  int low, high;
};

using Prize = BoxPrize;

// Players read these odds before they pay: in each language's m_box_info, g_normal_info, g_rare_info and
// g_guildbox_info.
const std::vector<Row> kMileage = {{6, {Prize::Equipment}, 1, 1},
                                   {5, {Prize::Treasure, Prize::Legend}, 1, 1},
                                   {10, {Prize::Treasure, Prize::Hero}, 1, 1},
                                   {7, {Prize::Blueprint}, 1, 1},
                                   {7, {Prize::Spirit}, 1, 1},
                                   {10, piecesOf(Prize::Treasure, Prize::Legend), 1, 5},
                                   {55, piecesOf(Prize::Treasure, Prize::Hero), 3, 15}};

// Where a prize has several rows, the larger amounts have the smaller weights: pieces of a pet
// come as 5 to 25 with weight 1, but as 1 to 5 with weight 15.
const std::vector<Row> kNormal = {{1, piecesOf(Prize::Treasure, Prize::Hero), 1, 5},
                                  {5, piecesOf(Prize::Treasure, Prize::Rare), 3, 15},
                                  {10, piecesOf(Prize::Treasure, Prize::Normal), 5, 25},
                                  {5, piecesOf(Prize::Fish, Prize::Hero), 1, 10},
                                  {5, piecesOf(Prize::Fish, Prize::Rare), 3, 30},
                                  {15, piecesOf(Prize::Fish, Prize::Normal), 5, 50},
                                  {1, piecesOf(Prize::Pet), 5, 25},
                                  {3, piecesOf(Prize::Pet), 3, 15},
                                  {15, piecesOf(Prize::Pet), 1, 5},
                                  {25, {Prize::Gold}, 100, 1000},
                                  {5, {Prize::TovelStone}, 1, 3},
                                  {2.5f, {Prize::Speaker}, 1, 10},
                                  {2.5f, {Prize::Net}, 3, 3},
                                  {5, {Prize::Heart}, 1, 1},
                                  {5, {Prize::Sweep}, 1, 1}};

// These weights add up to 100 and can be read as per cent: a whole legendary treasure, at 0.1,
// comes once in a thousand draws. Changing one weight shifts the odds of all the others.
const std::vector<Row> kRare = {{0.3f, {Prize::Equipment}, 1, 1},
                                {0.1f, {Prize::Treasure, Prize::Legend}, 1, 1},
                                {1, {Prize::Treasure, Prize::Hero}, 1, 1},
                                {5, {Prize::Treasure, Prize::Rare}, 1, 1},
                                {0.25f, {Prize::Blueprint}, 1, 1},
                                {0.25f, {Prize::Spirit}, 1, 1},
                                {0.5f, {.kind = Prize::Pet, .level = 2}, 1, 1},
                                {1.6f, {.kind = Prize::Pet, .level = 1}, 1, 1},
                                {1, piecesOf(Prize::Treasure, Prize::Legend), 1, 5},
                                {5, piecesOf(Prize::Treasure, Prize::Hero), 3, 15},
                                {15, piecesOf(Prize::Treasure, Prize::Rare), 5, 25},
                                {1, piecesOf(Prize::Fish, Prize::Legend), 5, 50},
                                {5, piecesOf(Prize::Fish, Prize::Hero), 10, 100},
                                {15, piecesOf(Prize::Fish, Prize::Rare), 20, 200},
                                {1, piecesOf(Prize::Pet), 30, 50},
                                {5, piecesOf(Prize::Pet), 10, 30},
                                {10, piecesOf(Prize::Pet), 1, 10},
                                {10, {Prize::Gold}, 5000, 15000},
                                {1, {Prize::Gold}, 10000, 50000},
                                {10, {Prize::TovelStone}, 10, 15},
                                {1, {Prize::TovelStone}, 20, 50},
                                {0.5f, {Prize::Net}, 10, 10},
                                {0.5f, {Prize::Speaker}, 5, 20},
                                {5, {Prize::Heart}, 5, 10},
                                {5, {Prize::Sweep}, 1, 3}};

// What a box holds in place of chat items from kChatFull on. The shop and letters still bring more.
Row goldForChat(int kind) {
  // The weight of 0 is never read, because the row has already been drawn when this one takes its
  // place. The bounds are those of the box's own gold row, and take() scales them in the same way.
  if (kind == kBoxMap) return {0, {Prize::Gold}, 50, 500};
  if (kind == kBoxNormal) return {0, {Prize::Gold}, 100, 1000};
  return {0, {Prize::Gold}, 5000, 15000};
}

// The chest of a land gives what swims around it.
std::vector<Row> mapTable() {
  std::vector<Row> rows = {{50, {Prize::Gold}, 50, 500},  // times the land's number
                           {2.5f, {Prize::Dia}, 1, 3},
                           {10, {Prize::Speaker}, 1, 5},
                           {2.5f, {Prize::Net}, 1, 3},
                           {5, {Prize::Heart}, 1, 1},
                           {15, piecesOf(Prize::LocalFish, Prize::Normal), 5, 25}};
  // The table is built anew for each draw, since the last two rows depend on the land. Without
  // them the weights add up to 85 and gold comes in 50 of 85 draws, about 59 per cent; with both
  // it is 50 of 100.
  const SpawnMapData& sea = *maps()->getMapData();
  if (!SpawnMapData::any(sea.rare).empty())
    rows.push_back({10, piecesOf(Prize::LocalFish, Prize::Rare), 3, 15});
  // kNothing is among them, too: when that is drawn, the chest has no pieces of a special fish.
  if (!SpawnMapData::any(sea.special).empty())
    rows.push_back({5, piecesOf(Prize::LocalFish, Prize::Hero), 1, 3});
  return rows;
}

// Equal bounds mean a fixed amount and return before the gold is scaled. A gold row must therefore
// have two different bounds if the land is to count.
SummonSlot take(int kind, const Row& row) {
  if (row.low == row.high) return {row.prize, row.low};
  if (row.prize.kind == Prize::Gold) return {row.prize, drawSummonGold(kind, row.low, row.high)};
  return {row.prize, Random::range(row.low, row.high)};
}

// Lays the weights end to end and takes the row in which a random point falls. In the mileage
// table a point at 12 passes 6 and 11 and stops at 21, the third row: a heroic treasure.
SummonSlot draw(int kind, const std::vector<Row>& rows) {
  float sum =
      std::accumulate(rows.begin(), rows.end(), 0.0f, [](float all, const Row& r) { return all + r.weight; });
  float at = Random::real(0, sum), reached = 0;
  for (const Row& row : rows) {
    reached += row.weight;
    // Rounding may leave the draw at the very end: the last row has it.
    if (reached <= at && &row != &rows.back()) continue;
    // Looked at only after the row is chosen, so a full stock of chat items doesn't change the
    // odds of the other prizes. The stock isn't raised between the draws of one call, so several
    // boxes together may still bring it above kChatFull.
    bool full = row.prize.kind == Prize::Speaker && player()->getItem("chat") >= kChatFull;
    return take(kind, full ? goldForChat(kind) : row);
  }
  // Reached only with an empty table, as the last row always takes the draw.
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
      // This box has no table: it always holds these stones, and only their number is drawn.
      return take(kind, {0, {Prize::TovelStone}, 5, 20});
    default:
      break;
  }
  // The guild's box has no case of its own above and draws from the rare table. The bonus has its
  // own prizes only for the rare box; for the other kinds it is one more ordinary draw.
  if (!bonus || kind != kBoxRare) return draw(kind, kRare);
  return take(kind, chance(10) ? Row{0, piecesOf(Prize::Treasure, Prize::Legend), 1, 5}
                               : Row{0, piecesOf(Prize::Treasure, Prize::Hero), 3, 15});
}

}  // namespace

// The chest of a land multiplies the bounds before drawing: on land 3, 50 to 500 become 150 to
// 1500, and every number between can come. The other boxes draw first and multiply after, and the
// fraction is cut off: 5001 at a factor of 1.5 gives 7501.
int drawSummonGold(int kind, int low, int high) {
  if (kind == kBoxMap) return Random::range(low * player()->getMap(), high * player()->getMap());
  return static_cast<int>(static_cast<float>(Random::range(low, high)) * player()->getGoldIncreaseMap());
}

std::vector<SummonSlot> drawSummonBoxes(int kind, int count) {
  std::vector<SummonSlot> slots;
  // An unknown kind gives no slots; without this it would fall through to the rare table in
  // drawOne().
  if (kind < kBoxMap || kind > kBoxGuild) return slots;
  for (int i = 0; i < count; ++i) slots.push_back(drawOne(kind, false));
  // Only a call for exactly ten gets the extra one, so the list then has eleven slots, the bonus
  // last. A call for twenty returns twenty.
  if (count == 10) slots.push_back(drawOne(kind, true));
  return slots;
}

}  // namespace game
