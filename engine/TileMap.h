#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Node.h"
#include "engine/Sprite.h"

namespace engine {

// Column and row; row 0 is at the top.
struct Tile {
  int column = 0, row = 0;
  bool operator==(const Tile&) const = default;
  auto operator<=>(const Tile&) const = default;
};

class TileLayer : public Node {
 public:
  TileLayer();
  ~TileLayer() override;
  // 0 is no tile. Hidden and transparent layers answer, too.
  int tileAt(Tile tile) const;
  bool has(Tile tile) const { return tileAt(tile) != 0; }
  void removeTile(Tile tile);
  // Its lowest row is drawn again and again all around the map. Only to look at: no tile answers there.
  void setEndless(bool endless) { endless_ = endless; }
  // Column by column from the left, each from row 0 down: the game's rules depend on this order.
  std::vector<Tile> tiles() const;
  Size pictureSize(Tile tile) const;
  // Whether the tile has any property of its own; a property's text is empty when it has none of that name.
  bool hasProperties(Tile tile) const;
  std::string property(Tile tile, std::string_view name) const;
  int intProperty(Tile tile, std::string_view name, int otherwise = 0) const;
  void draw(Renderer& renderer, const Affine& transform, Color tint) override;

 private:
  friend class TileMap;
  struct Sets;
  size_t indexOf(Tile tile) const { return static_cast<size_t>(tile.row) * columns_ + tile.column; }
  std::shared_ptr<Sets> sets_;
  std::vector<int> gids_;          // row by row; the file's numbers without their flags
  std::vector<uint8_t> mirrored_;  // 1 from left to right, 2 upside down
  int columns_ = 0, rows_ = 0;
  Size tile_;
  bool endless_ = false;
};

// An orthogonal map out of a `.tmx`. Other nodes may stand between its layers, by z: the first layer has z 0,
// the next 1, and so on.
class TileMap : public Node {
 public:
  // Null when the file can't be read. Needs no window.
  static Ptr<TileMap> create(std::string_view file);
  int columns() const { return columns_; }
  int rows() const { return rows_; }
  Size tileSize() const { return tile_; }
  TileLayer* layer(std::string_view name) const;  // may be null
  void removeLayer(std::string_view name);
  const std::vector<Ptr<TileLayer>>& layers() const { return layers_; }
  bool inside(Tile tile) const {
    return tile.column >= 0 && tile.row >= 0 && tile.column < columns_ && tile.row < rows_;
  }
  // Points of the map, from its lower-left corner. Centres are whole numbers.
  Vec2 centreOf(Tile tile) const;
  Tile tileAt(Vec2 point) const;

 private:
  int columns_ = 0, rows_ = 0;
  Size tile_;
  std::vector<Ptr<TileLayer>> layers_;
};

}  // namespace engine
