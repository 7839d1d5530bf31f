#pragma once

#include <string>
#include <utility>

#include "engine/Animation.h"
#include "game/core/Game.h"
#include "game/hub/LineDraw.h"

namespace game {

class AutoHook;
class AutoPlayLayer;
class DataCrew;

enum AutoNPCKind { kNpcPlayer = 1, kNpcLavi, kNpcRuza, kNpcRevu, kNpcCrew };

// An angler on the jetty. Every few seconds he casts, rests or takes a few steps; each fish costs the player
// a charge, and without charges there is only gold in the water.
class AutoNPC : public Node {
 public:
  AutoNPC(AutoNPCKind kind, AutoPlayLayer* dock);

  // These dress the figure, which may then face the other way, and let it begin to fish.
  void setPlayerSkin();
  void setCrewDataAndSkin(const DataCrew& crew);
  // Lets one of the three friends begin, who come dressed.
  void runActionSchedule();
  bool facesRight() const { return scaleX() < 0; }
  // On his hook: the name of a fish, or "gold"; empty when nothing is.
  const std::string& bitten() const { return bitten_; }
  std::string takeCatch() { return std::exchange(bitten_, ""); }

  void visit(Renderer& renderer, const Affine& parent, Color tint) override;

 private:
  enum Request { kIdle, kMove, kFish };
  enum Feeling { kHappy = 1, kSad = 3 };

  void begin(double secondsBetween);
  void schAction();
  void GoToFishing();
  void GoToIdle();
  void GoToMove();
  void finishAction();
  // What bites; empty when nothing does.
  std::string drawBite() const;
  std::string drawCatch() const;
  void createFishEffect();

  bool isDressed() const { return kind_ == kNpcPlayer || kind_ == kNpcCrew; }
  void face(bool right) { setScaleX(right ? -1 : 1); }
  void playAnimation(Request request);
  void onAnimEndEvent(const std::string& animation);
  void effectEmoticon(Feeling feeling);
  Vec2 getPolePoint() const;

  AutoNPCKind kind_;
  AutoPlayLayer* dock_;
  Ptr<Armature> figure_, emoticon_;
  Ptr<AutoHook> hook_;
  Ptr<LineDraw> line_;
  std::string bitten_;
  bool busy_ = false;
};

}  // namespace game
