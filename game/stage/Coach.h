#pragma once

#include <functional>
#include <string>

#include "engine/Animation.h"
#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

class PlayScene;

// Stands by a new player on the water: one sentence says what to do next, and a hand shows it. She rows until
// her throws reach the deck, and pulls when a fish is at the hook: once she has landed one, she knows that. A
// boss has a sentence of his own.
class Coach : public Node {
 public:
  // The stage's own line of text shows what is said.
  Coach(PlayScene* stage, Text* words);

  // Until then she only rows: runs once, as soon as her throws reach the deck.
  std::function<void()> onArrival;
  // Something that has just happened, before the next advice.
  void tell(const std::string& sentence);

 private:
  enum class Advice { None, Row, Pull, Boss, News };
  void watch(float elapsed);
  Advice advice();
  void say(const std::string& sentence);
  void showRowing(float elapsed);
  void onExit() override;

  PlayScene* stage_;
  Weak<Text> words_;
  Armature* hand_ = nullptr;
  Advice now_ = Advice::None;
  float rowed_ = 0;      // of the way that the hand shows, 0 to 1
  double newsLeft_ = 0;  // seconds
};

}  // namespace game
