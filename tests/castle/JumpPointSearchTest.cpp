/*
 * Runs the path search on small drawn maps with known answers, then on 300 random maps against a
 * plain flood fill. Field turns a drawing into a search and its two ends, and its isStep holds the
 * rule for one move, used both to fill the map and to check the way found. Whether a way is the
 * shortest is not asked on the random maps.
 */
#include "game/castle/JumpPointSearch.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <random>
#include <set>
#include <string>

namespace game {
namespace {

// '#' is closed, all else open; A and B are the ends.
struct Field {
  // The width is that of the first row, so a drawing needs at least one row and none shorter than
  // the first.
  explicit Field(std::vector<std::string> drawn)
      : rows(std::move(drawn)), search(static_cast<int>(rows[0].size()), static_cast<int>(rows.size())) {
    for (int row = 0; row < static_cast<int>(rows.size()); ++row) {
      for (int column = 0; column < static_cast<int>(rows[0].size()); ++column) {
        const char sign = rows[row][column];
        search.setOpen({column, row}, open(column, row));
        if (sign == 'A') a = {column, row};
        if (sign == 'B') b = {column, row};
      }
    }
  }
  bool open(int column, int row) const {
    // The bounds come first, as isStep asks about tiles off the map too.
    return row >= 0 && column >= 0 && row < static_cast<int>(rows.size()) &&
           column < static_cast<int>(rows[0].size()) && rows[row][column] != '#';
  }
  // One tile on, and not between two closed ones.
  bool isStep(Tile from, Tile to) const {
    // On a straight step one of the two side tiles is the target itself, so the last condition
    // matters for diagonals alone.
    return std::max(std::abs(from.column - to.column), std::abs(from.row - to.row)) == 1 &&
           open(to.column, to.row) && (open(from.column, to.row) || open(to.column, from.row));
  }
  std::string way() { return draw(search.findPath(a, b)); }
  // The steps as keys of a number pad, 8 is up.
  std::string draw(const std::vector<Tile>& path) const {
    std::string keys;
    for (size_t i = 1; i < path.size(); ++i) {
      EXPECT_TRUE(isStep(path[i - 1], path[i]));
      const int dx = path[i].column - path[i - 1].column, dy = path[i].row - path[i - 1].row;
      // Rows grow downwards: right and down is 5 + 1 - 3 = 3, and up is 5 + 3 = 8.
      keys += static_cast<char>('5' + dx - 3 * dy);
    }
    return keys;
  }

  // Has to stay before search, which is built from its size.
  std::vector<std::string> rows;
  JumpPointSearch search;
  Tile a, b;
};

TEST(JumpPointSearch, FindsTheWay) {
  // Some have several ways of one length: "963" above the wall is as short as "369" below it.
  // Another choice among equals would fail here.
  const struct {
    const char* what;
    std::vector<std::string> field;
    const char* keys;
  } kCases[] = {
      {"straight", {"A...B"}, "6666"},
      {"diagonal", {"A..", "...", "..B"}, "33"},
      {"past one corner", {"A.", "#B"}, "3"},
      {"not between two", {"A#", "#B"}, ""},
      {"round a wall", {"....", "A##B", "...."}, "963"},
      {"round one tile", {".....", "A.#.B", "###.#"}, "9636"},
      {"closed in", {"A.#.", "..#B", "###."}, ""},
  };
  for (const auto& [what, field, keys] : kCases) EXPECT_EQ(Field(field).way(), keys) << what;

  Field field({"A..", "...", "..#"});
  EXPECT_EQ(field.search.findPath(field.a, field.a), std::vector<Tile>{field.a});
  EXPECT_TRUE(field.search.findPath(field.a, {3, 0}).empty()) << "outside";
  EXPECT_TRUE(field.search.findPath({0, -1}, field.a).empty()) << "outside";
  EXPECT_TRUE(field.search.findPath(field.a, {2, 2}).empty()) << "closed";
}

// Whatever the map: a way is found exactly where there is one, and every step of it can be gone.
TEST(JumpPointSearch, ReachesWhatCanBeReached) {
  std::mt19937 draw(7);
  for (int round = 0; round < 300; ++round) {
    std::vector<std::string> rows(12, std::string(16, '.'));
    for (std::string& row : rows)
      for (char& sign : row)
        if (draw() % 100 < 38) sign = '#';
    // Set after the filling, so that the ends are open.
    rows[0][0] = 'A';
    rows[11][15] = 'B';
    Field field(rows);
    std::set<Tile> reached{field.a};
    std::vector<Tile> edge{field.a};
    while (!edge.empty()) {
      const Tile from = edge.back();
      edge.pop_back();
      // i = 4 is the tile itself, which isStep refuses; i = 5 is its right neighbour.
      for (int i = 0; i < 9; ++i) {
        const Tile to{from.column + i % 3 - 1, from.row + i / 3 - 1};
        if (field.isStep(from, to) && reached.insert(to).second) edge.push_back(to);
      }
    }
    const std::vector<Tile> path = field.search.findPath(field.a, field.b);
    // Called for the checks inside it; the keys are dropped.
    field.draw(path);
    ASSERT_EQ(!path.empty(), reached.contains(field.b)) << "round " << round;
    EXPECT_TRUE(path.empty() || (path.front() == field.a && path.back() == field.b));
  }
}

}  // namespace
}  // namespace game
