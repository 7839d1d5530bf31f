#pragma once

#include <string>
#include <vector>

#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

class AutoNPC;
class MainScene;

// The jetty behind the lobby's buttons, where the player, the guild's crew and three friends fish by
// themselves. It places them and pays for what they land; when they cast, and what bites, is up to each
// AutoNPC.
class AutoPlayLayer : public Layer {
 public:
  // The lobby counts the fish; there may be none.
  explicit AutoPlayLayer(MainScene* lobby);
  // What has bitten is landed at once.
  void onExit() override;

  // A catch has reached the jetty: the name of a fish, or "gold".
  void catchEffect(Vec2 position, const std::string& fish);
  // With a crew the friends keep to the left end.
  bool crewsShown() const { return crewsShown_; }
  // Whether the next one on that side looks this way, so near that the rods would cross.
  bool isFaced(const AutoNPC* angler, bool right) const;
  // Whether he would come up to somebody there.
  bool isTaken(const AutoNPC* angler, float place) const;
  // Who only looks at the harbour wants to hear it: each sound of the jetty comes now and then, and none
  // while something else lies over it.
  void hear(int sound);

 private:
  void pass(float seconds);
  void drawAniFish();
  void createNPC();
  int addCrew();
  void addRecruitButton(float x);
  void place(Ptr<AutoNPC> angler);
  void schBGCloud();
  bool covered() const;
  void splash(Vec2 position);
  // Pays for it, and gives the number of coins.
  int land(const std::string& fish);
  void catchProcessGold(int amount);
  void dropGold(Vec2 position, int coins);

  MainScene* lobby_;
  Ptr<Widget> root_;
  std::vector<AutoNPC*> anglers_;
  bool crewsShown_ = false;
};

}  // namespace game
