#pragma once

#include <string>

#include "engine/Animation.h"
#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

class PlayScene;

// Stands by a new player on the water. In each frame it asks what holds now, and says one thing at most: she
// rows until her throws reach the deck, and pulls when a fish is at the hook; a boss has a sentence of his
// own, and so have her nets when there is much to catch. A bow shows the way of a catch meanwhile. A net's
// show, a duel and the pause menu are never talked over.
class Coach : public Node {
 public:
  explicit Coach(PlayScene* stage);

  // What a lesson asks for, until it wants no more of it.
  struct {
    bool rowing = false, way = false, words = false;
  } lesson;
  // Something that has just happened, in a word at its place.
  void say(const char* what, Vec2 position);

 private:
  enum class Advice { None, Row, Pull, Boss, Nets };
  void watch(float elapsed);
  Advice advice() const;
  bool mayTalk() const;
  bool standsBy() const;
  bool showsWay() const;
  bool showsNets() const;
  int fishInSight() const;
  void write(const std::string& sentence);
  void showRowing(float elapsed);
  void keep(Weak<Node>& hint, bool shown, Node* (Coach::*draw)());
  Node* drawBow();
  Node* drawArrow();
  Node* drawNets();

  PlayScene* stage_;
  Text* words_;  // the stage's own line
  Armature* hand_ = nullptr;
  Weak<Node> bow_, arrow_, nets_;
  Advice now_ = Advice::None;
  float rowed_ = 0;    // of the way that the hand shows, 0 to 1
  double fished_ = 0;  // seconds of this run
};

}  // namespace game
