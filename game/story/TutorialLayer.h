#pragma once

#include <string>

#include "engine/TileMap.h"
#include "game/story/ScriptPlayer.h"

namespace game {

class FishBowlScene;
class UpgradeLayer;

// The nine lessons of a new player. A lesson talks, points at the real button, and does with the game what
// the button would have done, so that nobody can get lost; its last deed leads to the next one. Which lesson
// comes next is kept on the device, and each begins from whatever state the game was left in. Shown again
// from the menu, a lesson only talks.
class TutorialLayer : public ScriptPlayer {
 public:
  TutorialLayer(ScriptHost host, int step);
  // "Tutorial_3", once more.
  TutorialLayer(MasterScene* hub, const std::string& name);

 private:
  struct Deed {
    int step, id;
    void (*act)(TutorialLayer& my);
    Tile goal = {};  // of the boat, which sails there first
  };
  static const Deed kDeeds[];

  TutorialLayer(ScriptHost host, int step, bool replay);
  void begin() override;
  void perform(int id) override;
  void skip() override;
  void close() override;
  void touched() override;
  void hearAgain(int id);

  // --- what deeds are made of
  MasterScene* hub() const { return host_.hub; }
  PlayScene* stage() const { return host_.stage; }
  // Goes on by itself once the boat has arrived, or sooner with a touch.
  void waitForBoat();
  void makeSureAt(Tile tile);
  void leadOn();
  void leaveForStage();
  UpgradeLayer* equipment() const;
  FishBowlScene* aquarium() const;
  template <class T>
  T* panel() const;
  void grow();

  const int step_;
};

}  // namespace game
