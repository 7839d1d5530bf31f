#include "game/castle/JumpPointSearch.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace game {

namespace {

// Bounds the time of a tap on a large map.
constexpr int kMostSteps = 5000;

int sign(int number) { return (number > 0) - (number < 0); }

}  // namespace

JumpPointSearch::JumpPointSearch(int columns, int rows)
    : columns_(columns), rows_(rows), open_(static_cast<size_t>(columns) * rows) {}

std::vector<Tile> JumpPointSearch::findPath(Tile from, Tile to) {
  std::vector<Tile> way;
  if (!inside(from) || !inside(to) || !search(from, to)) return way;
  // Jump points lie on straight or diagonal lines: fill the gaps, from the end to the start.
  way.push_back(to);
  for (const Spot* spot = spots_[index(to)].parent; spot; spot = spot->parent) {
    while (way.back() != spot->tile) {
      const Tile last = way.back();
      way.push_back(
          {last.column + sign(spot->tile.column - last.column), last.row + sign(spot->tile.row - last.row)});
    }
  }
  std::ranges::reverse(way);
  return way;
}

bool JumpPointSearch::search(Tile from, Tile to) {
  spots_.assign(open_.size(), {});
  for (int row = 0; row < rows_; ++row) {
    for (int column = 0; column < columns_; ++column) spots_[index({column, row})].tile = {column, row};
  }
  end_ = to;
  spots_[index(from)].opened = true;
  waiting_ = {&spots_[index(from)]};
  for (int step = 0; step < kMostSteps && !waiting_.empty(); ++step) {
    Spot& best = *waiting_.front();
    waiting_.erase(waiting_.begin());
    best.closed = true;
    if (best.tile == to) return true;
    expand(best);
    std::ranges::stable_sort(waiting_, {}, &Spot::f);
  }
  return false;
}

// What is found goes to the front, in its order: among equals the newest way is followed first.
void JumpPointSearch::expand(Spot& spot) {
  neighbours(spot);
  size_t front = 0;
  for (Tile tile : next_) {
    Tile found;
    if (!jump(tile.column, tile.row, tile.column - spot.tile.column, tile.row - spot.tile.row, found))
      continue;
    Spot& target = spots_[index(found)];
    if (target.closed) continue;
    const float dx = static_cast<float>(found.column - spot.tile.column);
    const float dy = static_cast<float>(found.row - spot.tile.row);
    const int cost = spot.g + static_cast<int>(std::hypot(dx, dy) * 10);
    if (target.opened && cost >= target.g) continue;
    target.g = cost;
    // This guess is meant to overrate slanting ways, though a boat may then take a detour.
    if (target.h == 0)
      target.h = (std::abs(found.column - end_.column) + std::abs(found.row - end_.row)) * 10;
    target.parent = &spot;
    if (!target.opened) {
      target.opened = true;
      waiting_.insert(waiting_.begin() + static_cast<std::ptrdiff_t>(front++), &target);
      continue;
    }
    // A shorter way to one that waits: sort again. Equals keep the order that begins after the newest one and
    // goes round to it.
    const Spot* newest = front ? waiting_[front - 1] : nullptr;
    std::rotate(waiting_.begin(), waiting_.begin() + static_cast<std::ptrdiff_t>(front), waiting_.end());
    std::ranges::stable_sort(waiting_, {}, &Spot::f);
    if (newest) front = static_cast<size_t>(std::ranges::find(waiting_, newest) - waiting_.begin()) + 1;
  }
}

// Only the directions in which a shortest way can go on; some of these tiles may be closed.
void JumpPointSearch::neighbours(const Spot& spot) {
  const auto [x, y] = spot.tile;
  next_.clear();
  auto add = [this](bool when, int column, int row) {
    if (when) next_.push_back({column, row});
  };
  if (!spot.parent) {
    const bool up = open(x, y - 1), right = open(x + 1, y), down = open(x, y + 1), left = open(x - 1, y);
    add(up, x, y - 1);
    add(right, x + 1, y);
    add(down, x, y + 1);
    add(left, x - 1, y);
    add(open(x - 1, y - 1) && (up || left), x - 1, y - 1);
    add(open(x + 1, y - 1) && (up || right), x + 1, y - 1);
    add(open(x + 1, y + 1) && (right || down), x + 1, y + 1);
    add(open(x - 1, y + 1) && (down || left), x - 1, y + 1);
    return;
  }
  const int dx = sign(x - spot.parent->tile.column), dy = sign(y - spot.parent->tile.row);
  if (dx != 0 && dy != 0) {
    const bool vertical = open(x, y + dy), horizontal = open(x + dx, y);
    add(vertical, x, y + dy);
    add(horizontal, x + dx, y);
    add(vertical || horizontal, x + dx, y + dy);
    add(!open(x - dx, y) && vertical, x - dx, y + dy);
    add(!open(x, y - dy) && horizontal, x + dx, y - dy);
  } else if (dx != 0 && open(x + dx, y)) {
    add(true, x + dx, y);
    add(!open(x, y + 1), x + dx, y + 1);
    add(!open(x, y - 1), x + dx, y - 1);
  } else if (dy != 0 && open(x, y + dy)) {
    add(true, x, y + dy);
    add(!open(x + 1, y), x + 1, y + dy);
    add(!open(x - 1, y), x - 1, y + dy);
  }
}

// From (x, y) on in one direction to the next tile where the way may turn.
bool JumpPointSearch::jump(int x, int y, int dx, int dy, Tile& found) const {
  if (dx == 0 || dy == 0) return jumpStraight(x, y, dx, dy, found);
  for (; open(x, y); x += dx, y += dy) {
    Tile turn;
    if (Tile{x, y} == end_ || (open(x - dx, y + dy) && !open(x - dx, y)) ||
        (open(x + dx, y - dy) && !open(x, y - dy)) || jumpStraight(x + dx, y, dx, 0, turn) ||
        jumpStraight(x, y + dy, 0, dy, turn)) {
      found = {x, y};
      return true;
    }
    if (!open(x + dx, y) && !open(x, y + dy)) return false;
  }
  return false;
}

bool JumpPointSearch::jumpStraight(int x, int y, int dx, int dy, Tile& found) const {
  // The tiles to both sides: one that opens behind a closed one is a corner to turn at.
  const int sx = dy != 0, sy = dx != 0;
  for (; open(x, y); x += dx, y += dy) {
    if (Tile{x, y} == end_ || (open(x + dx + sx, y + dy + sy) && !open(x + sx, y + sy)) ||
        (open(x + dx - sx, y + dy - sy) && !open(x - sx, y - sy))) {
      found = {x, y};
      return true;
    }
  }
  return false;
}

}  // namespace game
