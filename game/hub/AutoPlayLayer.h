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
  bool crewsShown() const { return members_ > 1; }
  // As far as the crew and the plus beside them reach.
  float width() const;
  // Whether a charge is left for one more fish. A fish costs its charge when it is landed, so that no charge
  // is gone without a fish; one is set aside for each on a hook.
  bool hasBait() const;

 private:
  void countSecond();
  void drawAniFish();
  void createNPC();
  void addCrew();
  void addRecruitButton(float x);
  void place(Ptr<AutoNPC> angler);
  void schBGCloud();
  void splash(Vec2 position);
  // Pays for it, and gives the number of coins.
  int land(const std::string& fish);
  void catchProcessGold(int amount);
  void dropGold(Vec2 position, int coins);

  MainScene* lobby_;
  Ptr<Widget> root_;
  std::vector<AutoNPC*> anglers_;
  int members_ = 0;  // of the guild; the first is the player
};

}  // namespace game
