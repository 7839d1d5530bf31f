/*
 * Reads an orthogonal map from XML into layers of tile numbers and draws them. TileMap::create
 * reads the tile sets first, sorts them by first number and shares them among all layers; each
 * layer then keeps its numbers and mirror flags row by row. A number leads through Sets to its
 * set, and from there to properties or to a picture, which is loaded on first request and then
 * kept. Rows count down from the top while points count up from the bottom, so the conversions
 * between them turn the row around.
 */
#include "engine/TileMap.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <map>
#include <pugixml.hpp>

#include "engine/Files.h"

namespace engine {

namespace {

constexpr int kLargest = 2000;           // columns, rows and pictures of a set
constexpr int kBeyond = 20, kShift = 7;  // how far an endless layer goes, and where its next row begins
constexpr uint32_t kMirrorX = 0x80000000, kMirrorY = 0x40000000, kFlags = 0xf0000000;

using Properties = std::map<std::string, std::string, std::less<>>;

// What a tile file says about one of its tiles.
struct TileInfo {
  std::string picture;  // of its own; empty when it is cut out of the set's picture
  Properties properties;
};

// A range of tile numbers that share a file. Pictures are loaded when first drawn, so that a map can be
// opened for its data alone.
struct TileSet {
  int first = 1, count = 0, columns = 0, spacing = 0, margin = 0;
  int width = 0, height = 0;
  Vec2 offset;
  std::string picture;
  // Both maps go by the number within the set, which is the map's number less `first`.
  std::map<int, TileInfo> tiles;
  std::map<int, FramePtr> frames;
};

// A text stands either in the `value` attribute, which counts even when empty, or between the
// tags. Of two properties with one name the later wins.
Properties readProperties(pugi::xml_node node) {
  Properties properties;
  for (pugi::xml_node property : node.child("properties").children("property")) {
    pugi::xml_attribute value = property.attribute("value");
    properties[property.attribute("name").as_string()] =
        value ? value.as_string() : property.text().as_string();
  }
  return properties;
}

bool parse(pugi::xml_document& document, std::string_view file, std::string_view what) {
  std::optional<std::string> text = Files::need(file, what);
  if (!text) return false;
  if (document.load_buffer(text->data(), text->size())) return true;
  warn("damaged " + std::string(what) + ": " + std::string(file));
  return false;
}

TileSet readSet(pugi::xml_node node, std::string file) {
  TileSet set;
  set.first = node.attribute("firstgid").as_int(1);
  // Declared out here because `node` points into this document until the function ends.
  pugi::xml_document own;
  if (pugi::xml_attribute source = node.attribute("source")) {
    file = Files::beside(file, source.as_string());
    // The set is returned with its first number alone. It still claims its range, so its tiles
    // show nothing instead of being taken for tiles of the set before it.
    if (!parse(own, file, "tile set")) return set;
    node = own.child("tileset");
  }
  set.count = node.attribute("tilecount").as_int();
  set.columns = node.attribute("columns").as_int();
  set.spacing = std::clamp(node.attribute("spacing").as_int(), 0, kLargest);
  set.margin = std::clamp(node.attribute("margin").as_int(), 0, kLargest);
  set.width = std::clamp(node.attribute("tilewidth").as_int(), 0, kLargest);
  set.height = std::clamp(node.attribute("tileheight").as_int(), 0, kLargest);
  pugi::xml_node offset = node.child("tileoffset");
  // The file measures y downwards, nodes measure it upwards.
  set.offset = {offset.attribute("x").as_float(), -offset.attribute("y").as_float()};
  if (pugi::xml_node image = node.child("image")) {
    set.picture = Files::beside(file, image.attribute("source").as_string());
  }
  for (pugi::xml_node tile : node.children("tile")) {
    TileInfo& info = set.tiles[tile.attribute("id").as_int()];
    info.properties = readProperties(tile);
    if (pugi::xml_node image = tile.child("image")) {
      info.picture = Files::beside(file, image.attribute("source").as_string());
    }
  }
  return set;
}

FramePtr cut(const TileSet& set, int id) {
  Ptr<Texture> texture = Textures::load(set.picture);
  if (!texture || set.width <= 0 || set.height <= 0) return nullptr;
  int stepX = set.width + set.spacing, stepY = set.height + set.spacing;
  // The last column has no spacing after it, hence one spacing is added back. With margin 1,
  // spacing 2 and tiles 32 wide, a picture of 136 pixels has (136 - 2 + 2) / 34 = 4 columns; tile
  // 5 is then in column 1 of row 1 and begins at x = 1 + 34 = 35.
  int columns = set.columns > 0 ? set.columns : (texture->width() - 2 * set.margin + set.spacing) / stepX;
  if (columns <= 0) return nullptr;
  Rect pixels{static_cast<float>(set.margin + id % columns * stepX),
              static_cast<float>(set.margin) + static_cast<float>(id / columns) * static_cast<float>(stepY),
              static_cast<float>(set.width), static_cast<float>(set.height)};
  // These pixels count from the upper left, so top() is the tile's lower edge in the picture. A
  // number past the end of the picture gets no frame.
  if (pixels.right() > static_cast<float>(texture->width()) ||
      pixels.top() > static_cast<float>(texture->height())) {
    return nullptr;
  }
  return Sheets::part(texture, pixels);
}

// Row by row from the top; false when it isn't exactly `count` numbers.
bool readNumbers(std::string_view text, size_t count, std::vector<uint32_t>& numbers) {
  const char* at = text.data();
  const char* end = at + text.size();
  while (at != end) {
    // Commas and blanks are skipped alike, so an empty place between two commas isn't counted as a
    // tile.
    if (*at == ',' || static_cast<unsigned char>(*at) <= ' ') {
      ++at;
      continue;
    }
    uint32_t number = 0;
    auto [next, error] = std::from_chars(at, end, number);
    // Letters, a minus sign and numbers beyond 32 bits fail here, and so does the first number too
    // many, before it is stored.
    if (error != std::errc() || numbers.size() == count) return false;
    numbers.push_back(number);
    at = next;
  }
  return numbers.size() == count;
}

}  // namespace

struct TileLayer::Sets {
  std::vector<TileSet> sets;  // by their first number
  Size largest;               // picture, at most

  // Takes the last set that begins at or before the number. With sets from 1 and from 101, number
  // 100 belongs to the first and 101 to the second. Needs `sets` sorted; null for 0 and for
  // numbers before the first set.
  TileSet* of(int gid) {
    auto after = std::ranges::upper_bound(sets, gid, {}, &TileSet::first);
    return gid <= 0 || after == sets.begin() ? nullptr : &*(after - 1);
  }
  const TileInfo* info(int gid) {
    TileSet* set = of(gid);
    if (!set) return nullptr;
    auto found = set->tiles.find(gid - set->first);
    return found == set->tiles.end() ? nullptr : &found->second;
  }
  // A tile's own picture goes before a cut from the set's. A null result is kept as well, so a
  // missing picture is looked for once and not in every frame. The pointer belongs to the set.
  const Frame* frame(int gid) {
    TileSet* set = of(gid);
    if (!set) return nullptr;
    int id = gid - set->first;
    auto [found, fresh] = set->frames.try_emplace(id);
    if (fresh) {
      const TileInfo* own = info(gid);
      if (own && !own->picture.empty())
        found->second = Sheets::find(own->picture);
      else if (!set->picture.empty())
        found->second = cut(*set, id);
    }
    return found->second.get();
  }
};

TileLayer::TileLayer() { setAnchor({0, 0}); }
TileLayer::~TileLayer() = default;

int TileLayer::tileAt(Tile tile) const {
  bool inside = tile.column >= 0 && tile.row >= 0 && tile.column < columns_ && tile.row < rows_;
  return inside ? gids_[indexOf(tile)] : 0;
}

// The mirror flag stays behind, which does no harm as it is only read for a tile that has a
// number. A tile taken from the lowest row also vanishes from its repeats in an endless layer.
void TileLayer::removeTile(Tile tile) {
  if (has(tile)) gids_[indexOf(tile)] = 0;
}

std::vector<Tile> TileLayer::tiles() const {
  std::vector<Tile> found;
  for (int column = 0; column < columns_; ++column) {
    for (int row = 0; row < rows_; ++row) {
      if (has({column, row})) found.push_back({column, row});
    }
  }
  return found;
}

// May load the picture, if nothing has asked for it before.
Size TileLayer::pictureSize(Tile tile) const {
  const Frame* frame = has(tile) ? sets_->frame(tileAt(tile)) : nullptr;
  return frame ? frame->size : Size{};
}

bool TileLayer::hasProperties(Tile tile) const {
  const TileInfo* info = has(tile) ? sets_->info(tileAt(tile)) : nullptr;
  return info && !info->properties.empty();
}

std::string TileLayer::property(Tile tile, std::string_view name) const {
  const TileInfo* info = has(tile) ? sets_->info(tileAt(tile)) : nullptr;
  if (!info) return {};
  auto found = info->properties.find(name);
  return found == info->properties.end() ? std::string() : found->second;
}

// The whole text has to be a number: "12" gives 12, while "12px", "+12" and an empty text give
// `otherwise`.
int TileLayer::intProperty(Tile tile, std::string_view name, int otherwise) const {
  std::string text = property(tile, name);
  int number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() && !text.empty() ? number : otherwise;
}

// Only what the canvas shows; pictures may be larger than their tile, up and to the right.
void TileLayer::draw(Renderer& renderer, const Affine& transform, Color tint) {
  if (tint.a == 0 || !sets_ || tile_.width <= 0 || tile_.height <= 0) return;
  // The canvas seen from within the layer, so that only rows and columns near it are walked
  // through.
  const Rect seen = transform.inverse() * Rect{0, 0, kCanvas.width, kCanvas.height};
  Size reach = sets_->largest;
  const int beyond = endless_ ? kBeyond : 0;
  // Clamped while still a float, since casting one that doesn't fit into an int is undefined. The
  // range reaches one cell past the edge, so a layer wholly out of sight gives an empty loop.
  auto cell = [beyond](float points, float size, int count) {
    return static_cast<int>(
        std::clamp(std::floor(points / size), -1.0f - beyond, static_cast<float>(count + beyond)));
  };
  // Widened by the largest picture, or a tile beyond the edge would vanish while its picture still
  // reached into view. With 10 rows of height 32, a reach of 32 and a lower edge at 70, the cell
  // is floor(38 / 32) = 1 and the last row is 10 - 1 - 1 = 8.
  int left = std::max(cell(seen.left() - reach.width, tile_.width, columns_), -beyond);
  int right = std::min(cell(seen.right() + reach.width, tile_.width, columns_), columns_ - 1 + beyond);
  int top = std::max(rows_ - 1 - cell(seen.top() + reach.height, tile_.height, rows_), -beyond);
  int bottom =
      std::min(rows_ - 1 - cell(seen.bottom() - reach.height, tile_.height, rows_), rows_ - 1 + beyond);

  for (int row = top; row <= bottom; ++row) {
    for (int column = left; column <= right; ++column) {
      Tile tile{column, row};
      // Adding kBeyond keeps the left side of % from going negative, as column and row are never
      // below -20. With 10 columns, column 0 of row 10 shows (20 + 30 * 7) % 10 = 0 and column 0
      // of row 11 shows column 7.
      const bool outside = column < 0 || row < 0 || column >= columns_ || row >= rows_;
      // Each row begins elsewhere, or the same pictures would stand in columns.
      if (outside) tile = {(column + kBeyond + (row + kBeyond) * kShift) % columns_, rows_ - 1};
      // From here on `tile` says which picture is shown, while `column` and `row` say where.
      int gid = tileAt(tile);
      const Frame* frame = gid ? sets_->frame(gid) : nullptr;
      if (!frame) continue;
      Vec2 offset = sets_->of(gid)->offset;
      Affine place{1,
                   0,
                   0,
                   1,
                   static_cast<float>(column) * tile_.width + offset.x,
                   static_cast<float>(rows_ - 1 - row) * tile_.height + offset.y};
      int mirrored = mirrored_[indexOf(tile)];
      renderer.frame(*frame, transform * place, tint, Blend::Normal, mirrored & 1, mirrored & 2);
    }
  }
}

// Gives a whole map or null: a wrong size, another encoding or a bad count of tiles in one layer
// refuses everything. A tile set that can't be read doesn't; its tiles just have no pictures.
Ptr<TileMap> TileMap::create(std::string_view file) {
  std::string name(file);
  pugi::xml_document document;
  if (!parse(document, name, "map")) return nullptr;
  auto damaged = [&](std::string_view why) {
    warn("map " + name + ": " + std::string(why));
    return Ptr<TileMap>();
  };
  pugi::xml_node root = document.child("map");
  int columns = root.attribute("width").as_int(), rows = root.attribute("height").as_int();
  Size tile{root.attribute("tilewidth").as_float(), root.attribute("tileheight").as_float()};
  if (std::string_view(root.attribute("orientation").as_string()) != "orthogonal") {
    return damaged("not orthogonal");
  }
  if (columns <= 0 || rows <= 0 || columns > kLargest || rows > kLargest || !(tile.width > 0) ||
      !(tile.height > 0)) {
    return damaged("its size makes no sense");
  }

  auto sets = std::make_shared<TileLayer::Sets>();
  sets->largest = tile;
  for (pugi::xml_node node : root.children("tileset")) sets->sets.push_back(readSet(node, name));
  // The search in Sets::of relies on this order, whatever order the file has.
  std::ranges::stable_sort(sets->sets, {}, &TileSet::first);
  for (const TileSet& set : sets->sets) {
    sets->largest = {std::max(sets->largest.width, static_cast<float>(set.width)),
                     std::max(sets->largest.height, static_cast<float>(set.height))};
  }

  Ptr<TileMap> map = make<TileMap>();
  map->columns_ = columns;
  map->rows_ = rows;
  map->tile_ = tile;
  map->setAnchor({0, 0});
  map->setSize({static_cast<float>(columns) * tile.width, static_cast<float>(rows) * tile.height});
  for (pugi::xml_node node : root.children("layer")) {
    pugi::xml_node data = node.child("data");
    std::vector<uint32_t> numbers;
    if (std::string_view(data.attribute("encoding").as_string()) != "csv")
      return damaged("its data is no CSV");
    // The exact count matters because the layers index their numbers by row and column after
    // checking only against the map's size.
    if (!readNumbers(data.text().as_string(), static_cast<size_t>(columns) * rows, numbers)) {
      return damaged("a layer has too many tiles or too few");
    }
    Ptr<TileLayer> layer = make<TileLayer>();
    layer->sets_ = sets;
    layer->columns_ = columns;
    layer->rows_ = rows;
    layer->tile_ = tile;
    layer->setSize(map->size());
    for (uint32_t number : numbers) {
      // The four highest bits are flags, and two of them are used: 0x80000003 is tile 3, mirrored
      // from left to right.
      layer->gids_.push_back(static_cast<int>(number & ~kFlags));
      layer->mirrored_.push_back((number & kMirrorX ? 1 : 0) | (number & kMirrorY ? 2 : 0));
    }
    layer->setName(node.attribute("name").as_string());
    layer->setPosition(node.attribute("offsetx").as_float(), -node.attribute("offsety").as_float());
    // Cut down to a whole number: 0.5 gives 127. Without the attribute the layer is opaque.
    layer->setOpacity(static_cast<int>(std::clamp(node.attribute("opacity").as_float(1), 0.0f, 1.0f) * 255));
    layer->setVisible(node.attribute("visible").as_bool(true));
    map->layers_.push_back(layer);
    // The layer is in the list already, so its z is the size less one.
    map->add(layer, static_cast<int>(map->layers_.size()) - 1);
  }
  return map;
}

TileLayer* TileMap::layer(std::string_view name) const {
  for (const Ptr<TileLayer>& layer : layers_) {
    if (layer->name() == name) return layer;
  }
  return nullptr;
}

// Takes the first layer of that name. `gone` keeps it alive until both the list and the node tree
// have let go of it. The others keep their z, so nodes placed between them stay where they were.
void TileMap::removeLayer(std::string_view name) {
  Ptr<TileLayer> gone(layer(name));
  if (!gone) return;
  std::erase_if(layers_, [&](const Ptr<TileLayer>& layer) { return layer.get() == gone.get(); });
  remove(gone);
}

// With tiles of 25 by 25 and 10 rows, column 2 of row 3 has its centre at 62.5, 162.5, which
// becomes 62, 162. tileAt leads from there back to the same tile.
Vec2 TileMap::centreOf(Tile tile) const {
  float x = static_cast<float>(tile.column) * tile_.width + tile_.width / 2;
  float y = static_cast<float>(rows_ - tile.row) * tile_.height - tile_.height / 2;
  return {std::trunc(x), std::trunc(y)};
}

// Rounded down, not towards zero: x = -5 gives column -1 and not 0. The result may lie outside the
// map, which `inside` tells.
Tile TileMap::tileAt(Vec2 point) const {
  return {static_cast<int>(std::floor(point.x / tile_.width)),
          rows_ - 1 - static_cast<int>(std::floor(point.y / tile_.height))};
}

}  // namespace engine
