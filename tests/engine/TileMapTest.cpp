/*
 * Loads a small map from a scratch folder and checks the answers about tiles, properties, sizes
 * and positions, with no window open. The fixture points the file root at that folder and fills it
 * with the map, its second tileset and both pictures. Later the same two texts are damaged at
 * random, to show that loading either fails with an empty pointer or gives a map that can be
 * walked through.
 */
#include "engine/TileMap.h"

#include <gtest/gtest.h>

#include <random>

#include "engine/Files.h"
#include "engine/SourceDir.h"
#include "tests/engine/Picture.h"
#include "tests/engine/Scratch.h"

using namespace engine;

namespace {

// Three by two tiles of 80 points; numbers 1-4 are cut out of one picture, 11 and 12 have their own.
const std::string kMap = R"(<?xml version="1.0"?>
<map version="1.10" orientation="orthogonal" width="3" height="2" tilewidth="80" tileheight="80">
 <tileset firstgid="1" name="Sea" tilewidth="80" tileheight="80" tilecount="4" columns="2">
  <image source="../Sea.png" width="160" height="160"/>
  <tile id="1"><properties><property name="Portal" type="int" value="3"/></properties></tile>
 </tileset>
 <tileset firstgid="11" source="Deco.tsx"/>
 <layer id="1" name="Water" width="3" height="2"><data encoding="csv">
1,2,0,
3,1,4
</data></layer>
 <layer id="2" name="Start" visible="0" width="3" height="2"><data encoding="csv">0,0,0,0,0,2147483649</data></layer>
 <layer id="3" name="Deco" opacity="0" offsetx="4" offsety="10" width="3" height="2"><data encoding="csv">0,12,0,0,0,0</data></layer>
</map>)";
// This set starts at 11 in the map, so its tiles 0 and 1 are the numbers 11 and 12 there.
const std::string kDeco = R"(<tileset name="Deco" tilewidth="80" tileheight="140" tilecount="2" columns="0">
 <tile id="0"><image width="80" height="140" source="Tree.png"/></tile>
 <tile id="1"><properties><property name="Portal" value="x"/></properties>
  <image width="80" height="140" source="Tree.png"/></tile></tileset>)";

class TileMapTest : public testing::Test {
 protected:
  TileMapTest() {
    Files::setRoot(scratch_.path());
    scratch_.put("Map/Map.tmx", kMap);
    scratch_.put("Map/Deco.tsx", kDeco);
    // The map names ../Sea.png from inside Map, so the picture lies in the root.
    putPicture(scratch_.path() + "Sea.png", {kWhite}, 160, 160);
    putPicture(scratch_.path() + "Map/Tree.png", {kWhite}, 80, 140);
  }
  // The root is shared by all tests and must not stay on a folder of this one.
  ~TileMapTest() override { Files::setRoot(sourceDir() + "/assets"); }
  Scratch scratch_;
};

TEST_F(TileMapTest, AnswersWithoutAWindow) {
  Ptr<TileMap> map = TileMap::create("Map/Map.tmx");
  ASSERT_TRUE(map);
  EXPECT_EQ(map->size(), (Size{240, 160}));
  TileLayer* water = map->layer("Water");
  ASSERT_TRUE(water);
  // Column by column, each from row 0 at the top: the game's rules go by this order.
  EXPECT_EQ(water->tiles(), (std::vector<Tile>{{0, 0}, {0, 1}, {1, 0}, {1, 1}, {2, 1}}));
  // Cell {1, 0} holds number 2. Its set starts at 1, so that is tile 1, the one with the Portal.
  EXPECT_EQ(water->intProperty({1, 0}, "Portal"), 3);
  EXPECT_TRUE(water->hasProperties({1, 0}));
  EXPECT_EQ(water->property({0, 0}, "Portal"), "");
  // Outside the map, to the right or above, counts as empty and not as an error.
  EXPECT_EQ(water->tileAt({3, 0}), 0);
  EXPECT_EQ(water->tileAt({0, -1}), 0);
  EXPECT_EQ(water->pictureSize({2, 1}), (Size{80, 80}));
  // Rows count from the top and points from the bottom: the middle of row 0 is at 160 - 40 = 120.
  EXPECT_EQ(map->centreOf({0, 0}), (Vec2{40, 120}));
  EXPECT_EQ(map->tileAt({239, 1}), (Tile{2, 1}));
  EXPECT_EQ(map->layer("Fog"), nullptr);
}

TEST_F(TileMapTest, HiddenAndTransparentLayersAnswer) {
  Ptr<TileMap> map = TileMap::create("Map/Map.tmx");
  TileLayer *start = map->layer("Start"), *deco = map->layer("Deco");
  EXPECT_FALSE(start->visible());
  // 2147483649 is 2^31 + 1. The highest bit is the flag, and 1 remains.
  EXPECT_EQ(start->tileAt({2, 1}), 1) << "without the flag that mirrors it";
  EXPECT_EQ(deco->opacity(), 0);
  // The file measures offsety downwards, so 10 becomes -10.
  EXPECT_EQ(deco->position(), (Vec2{4, -10}));
  EXPECT_EQ(deco->pictureSize({1, 0}), (Size{80, 140}));
  // The property is there, but "x" is no number, so the default comes back.
  EXPECT_EQ(deco->intProperty({1, 0}, "Portal", 7), 7);
  deco->removeTile({1, 0});
  EXPECT_FALSE(deco->has({1, 0}));
  map->removeLayer("Deco");
  EXPECT_EQ(map->layer("Deco"), nullptr);
  EXPECT_EQ(map->layers().size(), 2u);
}

TEST_F(TileMapTest, DamagedMapsEndInALine) {
  testing::internal::CaptureStderr();
  EXPECT_FALSE(TileMap::create("Map/None.tmx").get());
  std::mt19937 random(5);
  int read = 0;
  for (int round = 0; round < 300; ++round) {
    std::string map = kMap, deco = kDeco;
    for (std::string* text : {&map, &deco}) {
      // Changes up to two characters in each text. A digit becomes another digit, a minus or a
      // comma, so that many maps can still be read but hold wrong numbers, which reach deeper into
      // the loader than broken markup.
      for (unsigned n = random() % 3; n-- > 0;) {
        char& c = (*text)[random() % text->size()];
        c = std::isdigit(static_cast<unsigned char>(c)) ? "0123456789-,"[random() % 12]
                                                        : static_cast<char>(random());
      }
    }
    // Writing a file anew each time is much faster than writing over one.
    std::string folder = "Bad" + std::to_string(round) + "/";
    scratch_.put(folder + "Map.tmx", map);
    scratch_.put(folder + "Deco.tsx", deco);
    Ptr<TileMap> bad = TileMap::create(folder + "Map.tmx");
    if (!bad) continue;
    ++read;
    for (TileLayer* layer : bad->layers()) {
      // Nothing is compared here; wrong numbers just have to get through these calls.
      for (Tile tile : layer->tiles()) {
        layer->pictureSize(tile);
        layer->intProperty(tile, "Portal");
      }
    }
  }
  testing::internal::GetCapturedStderr();
  takeWarnings();
  // Enough of the 300 maps must load, or the loop over layers would have tested next to nothing.
  EXPECT_GT(read, 30);
}

}  // namespace
