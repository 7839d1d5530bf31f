#pragma once

#include <string>

#include "engine/Animation.h"
#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

class PlayScene;

// Stands by a new player in her lessons on the water. In each frame it asks what holds now, and says one
// thing at most: she rows until her throws reach the deck, and pulls when a fish is at the hook; a boss has a
// sentence of his own. A bow shows the way of a catch meanwhile.
class Coach : public Node {
 public:
  explicit Coach(PlayScene* stage);

  // What a lesson asks for, until it wants no more of it.
  struct {
    bool rowing = false, way = false, words = false;
  } lesson;

 private:
  enum class Advice { None, Row, Pull, Boss };
  void watch(float elapsed);
  Advice advice() const;
  bool standsBy() const;
  bool showsWay() const;
  void write(const std::string& sentence);
  void showRowing(float elapsed);
  void keep(Weak<Node>& hint, bool shown, Node* (Coach::*draw)());
  Node* drawBow();
  Node* drawArrow();

  PlayScene* stage_;
  Text* words_;  // the stage's own line
  Armature* hand_ = nullptr;
  Weak<Node> bow_, arrow_;
  Advice now_ = Advice::None;
  float rowed_ = 0;  // of the way that the hand shows, 0 to 1
};

}  // namespace game
