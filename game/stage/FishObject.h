#pragma once

#include <string>

#include "engine/Animation.h"
#include "game/core/Game.h"
#include "game/stage/Swimmer.h"

namespace game {

class PlayScene;

enum class FishCategory { Normal = 0, Rare = 1, Special = 4, Item = 5, Trash = 6 };

enum SpecialKind {
  kNotSpecial = 0,
  kBlowfish,
  kOctopus,
  kRobot,
  kVillain,
  kGoldbat,
  kSquid,
  kItemFever = 10,
  kItemPotion,
  kItemAddTime,
  kItemBox
};

// What the spawner decides about a swimmer.
struct FishPlan {
  std::string key;  // the name of its figure
  FishCategory category = FishCategory::Normal;
  int hpEffect = 0;
  int score = 0;
  Vec2 start;
  bool right = false;
  float crossing = 0;  // formations: seconds for a canvas's width
  bool summoned = false;
};

// A swimmer: fish, trash or item. It crosses the water, may attack the angler, hangs on the hook or the line,
// and is landed when it falls onto the deck after it has been high enough; otherwise it gets away.
class FishObject : public Swimmer {
 public:
  FishObject(PlayScene* stage, const FishPlan& plan);

  const std::string& key() const { return plan_.key; }
  FishCategory category() const { return plan_.category; }

  // --- caught by the rod
  Rect catchRect() const override { return getFishRect(); }
  void catched(Node* holder, Vec2 offset) override;
  void releasedFish() override;
  Rect getFishRect() const;
  // On the deck, or by a net.
  void takenFish(bool onDeck);

  // --- the stage's orders to all swimmers
  void FishOutMoveDirection(bool right);
  void aniCatch();

  // --- bats cling to the angler until he has shaken them off
  bool isBatAttached() const { return state_ == State::Biting; }
  int shakesLeft() const { return shakesLeft_; }
  void decreaseVampCount();

  // --- nets: the item's, the pet's and the skill's
  void stopFishAction();
  void fishnetAction();
  void centerNetAction();
  void endNetAction();

 private:
  void change(State state) override;
  void swim(const char* animation, float speed = 1, int opacity = 255);
  void face(bool right);
  void startPath();
  void moveToDestination() override;
  void moveToDesInTime(float seconds);
  void squidMove();
  void squidDown();
  bool beyondTheEdge();
  void schUpdate();
  void sitOnAngler();
  void hang();
  void runaway();
  void leaveList() override;

  void arm();
  void countdown(void (FishObject::*attack)());
  void dropCountdown();
  void actRobotAttack();
  void actRobotBoom();
  void actBatAttackStart();
  void actBatAttack();
  void schBatAttack();
  void actBatRemove();
  void actShock();
  void enterNet();
  void fishRemoveWithEffect();

  void FishToGoods();
  void BoxGoods();
  void GoldGoods(int count);
  void boxTreasure(int type, int pieces);

  // What counts down above a robot or a bat.
  static constexpr const char* kCount = "Special_Robot_Count";

  PlayScene* stage_;
  FishPlan plan_;
  Armature* figure_ = nullptr;
  SpecialKind kind_ = kNotSpecial;

  float previousY_ = 0;
  bool high_ = false;  // was above kHigh since it was hooked: only then the deck catches it
  int swoopsLeft_ = 0, shakesLeft_ = 5;
};

}  // namespace game
