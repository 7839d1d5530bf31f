#pragma once

#include <optional>
#include <string>

#include "engine/Widget.h"
#include "game/core/Game.h"
#include "game/player/DataBuild.h"

namespace game {

class TileCastleLayer;
enum class Purse;

// A free site of n x n tiles, to be seen while the player builds. Its tile is the lower left one.
class BluePrintObject : public Node {
 public:
  BluePrintObject(int size, Tile tile);
  Rect getBluePrintRect() const;
  int siteSize() const { return size_; }
  Tile tile() const { return tile_; }

 private:
  int size_;
  Tile tile_;
};

// A building on the island. What it makes is paid once a period, to whoever comes and takes it; the next
// period begins then.
class BuildObject : public Node {
 public:
  BuildObject(TileCastleLayer* owner, ObjBuild* kind, int copy, Tile tile);

  // Takes what is due, or shows what can be done with it.
  void clickBuilding();
  void hideButton();
  // What hangs over it, to be touched and read.
  Node* signs() const { return signs_.get(); }
  Rect getBuildRect() const;
  Tile tile() const { return tile_; }

 private:
  void initBuilding();
  void initButton();
  Ptr<Button> makeButton(const char* picture, float y, void (BuildObject::*act)());
  Ptr<Label> makeLabel(float size, float outline, float y);
  void schGetReward();
  int64_t secondsLeft() const;
  bool checkReward() const;
  void getReward();
  void showButton(Node* button);
  void upgrade();
  void removeBuilding();
  ObjBuild::Copy& copy() const { return kind_->copies[copy_]; }

  TileCastleLayer* owner_;
  ObjBuild* kind_;
  int copy_;
  Tile tile_;
  bool produces_;
  Ptr<Node> picture_, signs_;
  Ptr<Button> collect_, upgrade_, store_;
  Ptr<Label> name_, time_;
};

// Its name, and the level where it has one to speak of.
std::string titleOf(const ObjBuild& building);

// What a building makes in a period; nothing when none of its effects, as in "gph:500|luck:2", is a
// production.
struct Production {
  Purse purse;
  const char* icon;
  float iconScale;
  int amount;
};
std::optional<Production> productionOf(const std::string& options);

}  // namespace game
