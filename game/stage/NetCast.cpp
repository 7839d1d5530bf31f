/*
 * Plays one throw of the net as a row of effects, each started by an event or by the end of the
 * one before. A called throw opens with the cry, whose end brings the thunder; otherwise the
 * thunder comes at once. Its "net_start" brings the net, the net's "move_start" sends it to the
 * deck, and when the net's animation is complete the stage is told to empty it. Ship and angler
 * stand above the veil until end() puts them back.
 */
#include "game/stage/NetCast.h"

#include "engine/Format.h"
#include "game/character/SkinManager.h"
#include "game/core/SoundManager.h"
#include "game/player/UserData.h"
#include "game/stage/FishObject.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"

namespace game {

namespace {

constexpr Color kDark{0, 0, 0, 160};
constexpr float kCallerScale = 2.4f, kCallerSinks = 70;
constexpr double kFlight = 0.5;

}  // namespace

NetCast::NetCast(PlayScene* stage, bool called) : stage_(stage) {
  if (called) cry();
  darken();
  if (!called) thunder();
}

// The effects are children of this node, so they leave the scene with it in end().
Skeleton* NetCast::play(const char* effect) {
  Ptr<Skeleton> made = Skeleton::create(format("Ani/%s.json", effect), format("Ani/%s.atlas", effect));
  made->setPosition(kCentre);
  made->setAnimation("animation", false);
  add(made);
  return made.get();
}

// The angler, as dressed, rides on the band of the cry.
void NetCast::cry() {
  const bool dog = player()->isDog();
  sounds()->playSoundEffect(dog ? Sound::DogSkill : Sound::CatSkill);
  Skeleton* band = play(dog ? "Effect_skill_m" : "Effect_skill_w");
  band->onComplete = [this](const std::string&) { thunder(); };

  Ptr<Armature> caller = make<SkinManager>()->createIdlePlayer();
  caller->setScale(kCallerScale);
  caller->setSpared(true);  // breathes on in a pause
  band->add(caller, 1);
  auto follow = [band, caller = caller.get()](float) {
    caller->setPosition(band->bonePosition("hero") - Vec2{0, kCallerSinks});
  };
  // Called once right away, so that the caller is in place before the band's first tick. The band
  // runs the rest itself, since the function holds plain pointers to it and to its child.
  follow(0);
  band->schedule("caller", 0, follow);
}

// All but the ship, the angler and the fish.
void NetCast::darken() {
  veil_ = make<Panel>();
  veil_->setSize(kCanvas);
  veil_->setFill(kDark);
  veil_->setTouchEnabled(true);
  stage_->add(veil_, StageZ::Veil, -1, "Panel_back");
  stage_->getShip()->setZ(StageZ::AboveVeil);
  stage_->getPlayer()->setZ(StageZ::AboveVeil);
  // Goes over a copy, so the loop stays valid even if a call on a fish changes the stage's list.
  // carry() only sets positions and uses the list itself.
  for (const Ptr<FishObject>& fish : std::vector(stage_->getFishes())) {
    fish->stopFishAction();
    fish->setZ(StageZ::AboveVeil);
  }
}

void NetCast::thunder() {
  sounds()->playSoundEffect(Sound::Thunder);
  play("Effect_skill_thunder")->onEvent = [this](const std::string& event) {
    if (event == "net_start") gather();
  };
  for (const Ptr<FishObject>& fish : std::vector(stage_->getFishes())) {
    fish->stopActions();
    fish->aniCatch();
  }
}

void NetCast::gather() {
  Skeleton* net = play("Effect_skill_net");
  net->onEvent = [this, net](const std::string& event) {
    if (event == "move_start") carry(net);
  };
  net->onComplete = [this](const std::string&) { stage_->emptyNet(); };
  for (const Ptr<FishObject>& fish : std::vector(stage_->getFishes())) fish->centerNetAction();
}

void NetCast::carry(Skeleton* net) {
  // Reads the bone anew at each call and turns its place from the net's space into that of the
  // net's parent.
  auto bag = [net] { return net->toParent() * net->bonePosition("movepoint"); };
  const Vec2 deck = stage_->getShip()->position() + Vec2{0, stage_->getShip()->height() / 2};
  // The curve bends through the side away from the ship: for a deck left of the centre the control
  // point is at x 1036, otherwise at 100.
  const Vec2 bend{deck.x < kCentre.x ? 1036.0f : 100.0f, 640};
  net->run(bezierTo(kFlight, bag(), bend, deck));
  // The net flies by its own action; this tick puts the fish where the bone is by then.
  schedule("carry", 0.01, [this, bag](float) {
    for (const Ptr<FishObject>& fish : stage_->getFishes()) fish->setPosition(bag());
  });
}

void NetCast::end() {
  stage_->getShip()->setZ(StageZ::Ship);
  stage_->getPlayer()->setZ(StageZ::Angler);
  // The veil was added to the stage and not to this node, so it has to be removed separately.
  veil_->removeFromParent();
  removeFromParent();
}

}  // namespace game
