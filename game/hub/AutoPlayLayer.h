#pragma once

#include <string>

#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

class MainScene;

// The jetty behind the lobby's buttons, where the player, the guild's crew and three friends fish by
// themselves. It places them and pays for what they land; when they cast, and what bites, is up to each
// AutoNPC.
class AutoPlayLayer : public Layer {
 public:
  // The lobby counts the fish; there may be none.
  explicit AutoPlayLayer(MainScene* lobby);

  // A catch has reached the jetty: the name of a fish, or "gold".
  void catchEffect(Vec2 position, const std::string& fish);
  // With a crew the friends keep to the left end.
  bool crewsShown() const { return crewsShown_; }

 private:
  void drawAniFish();
  void createNPC();
  int addCrew();
  void addRecruitButton(float x);
  void schBGCloud();
  void splash(Vec2 position);
  void dropGold(Vec2 position, const std::string& fish);
  void catchProcessGold(int amount);

  MainScene* lobby_;
  Ptr<Widget> root_;
  bool crewsShown_ = false;
};

}  // namespace game
