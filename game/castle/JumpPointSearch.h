#pragma once

#include <cstdint>
#include <vector>

#include "engine/TileMap.h"
#include "game/core/Game.h"

namespace game {

// Finds the way between two tiles: straight or diagonal steps, past one corner but not between two. It knows
// only which tiles are open; whoever owns it keeps that up to date.
class JumpPointSearch {
 public:
  JumpPointSearch(int columns, int rows);
  void setOpen(Tile tile, bool open) { open_[index(tile)] = open; }
  // Every tile from start to end, both included; empty when there is no way.
  std::vector<Tile> findPath(Tile from, Tile to);

 private:
  // A tile in the search that runs.
  struct Spot {
    Tile tile;
    int g = 0, h = 0;  // tenths of a tile: from the start, and about as many to the end
    bool opened = false, closed = false;
    Spot* parent = nullptr;
    int f() const { return g + h; }
  };

  size_t index(Tile tile) const { return static_cast<size_t>(tile.row) * columns_ + tile.column; }
  bool inside(Tile t) const { return t.column >= 0 && t.row >= 0 && t.column < columns_ && t.row < rows_; }
  bool open(int column, int row) const { return inside({column, row}) && open_[index({column, row})]; }
  bool search(Tile from, Tile to);
  void expand(Spot& spot);
  void neighbours(const Spot& spot);
  bool jump(int x, int y, int dx, int dy, Tile& found) const;
  bool jumpStraight(int x, int y, int dx, int dy, Tile& found) const;

  int columns_, rows_;
  std::vector<uint8_t> open_;
  std::vector<Spot> spots_;
  std::vector<Spot*> waiting_;  // the best first
  std::vector<Tile> next_;
  Tile end_;
};

}  // namespace game
