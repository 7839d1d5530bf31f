// Robots, bats and villains fight back; nets move fish by force.
#include "engine/Random.h"
#include "game/core/SoundManager.h"
#include "game/stage/FishObject.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"

namespace game {

namespace {

// Damage as a part of the angler's full health.
constexpr float kBlast = 0.3f, kBite = 0.05f, kShock = 0.1f;
// Side lengths of the boxes laid round a robot or a bat. A blow counts when the angler's collision
// rectangle meets that box, so a larger number makes him easier to hit.
constexpr float kBlastSize = 100, kBiteSize = 160;
constexpr double kCountdown = 5, kCharge = 1, kBlastSeconds = 2, kShockSeconds = 2, kBiteEvery = 1;
constexpr int kSwoops = 4;  // the last of them is the retreat

}  // namespace

// --- robots and bats count down before they attack

void FishObject::arm() {
  // The child's name is the only mark of a running countdown. Without this test a second call
  // would start a second one, with an attack of its own.
  if (child(kCount)) return;  // it counts already
  if (kind_ == kRobot) countdown(&FishObject::actRobotAttack);
  if (kind_ == kGoldbat) countdown(&FishObject::actBatAttackStart);
}

// The attack is a member function chosen by arm(), so robots and bats share one countdown. The
// dives are refilled here, which gives a bat that counts down again its full number.
void FishObject::countdown(void (FishObject::*attack)()) {
  Ptr<Armature> count = Armature::create(kCount);
  count->setName(kCount);
  count->setAnchor({0, 0});
  count->setPosition(plan_.right ? 20 : -40, 25);
  count->play("Animation1", Armature::Loop::Yes);
  add(count);
  swoopsLeft_ = kSwoops;
  run(sequence({delay(kCountdown), call([this, attack] {
                  stage_->soundEffectLookup();
                  // The counter goes before the attack begins; from then on arm() finds no
                  // countdown.
                  dropCountdown();
                  (this->*attack)();
                })}));
}

void FishObject::dropCountdown() {
  if (Node* count = child(kCount)) count->removeFromParent();
}

void FishObject::actRobotAttack() {
  // Ends the swimming path, which would otherwise move the robot at the same time as the charge.
  stopActions();
  figure_->play("Animation_Attack", Armature::Loop::Yes);
  Vec2 angler = stage_->getPlayer()->position();
  figure_->setScaleX(angler.x <= x() ? 1 : -1);
  // The target is where the angler stood when the charge began. He has a little over a second to
  // move away, since actRobotBoom() measures against his place at the blast.
  run(sequence({easeIn(moveTo(kCharge, angler), 2), delay(0.1), call([this] { actRobotBoom(); })}));
}

// The state changes first, so a net that comes during the blast removes the robot at once instead
// of carrying it off. Otherwise it goes when the animation has had its two seconds.
void FishObject::actRobotBoom() {
  change(State::Gone);
  sounds()->playSoundEffect(Sound::Blast);
  figure_->play("Animation_Bomb", Armature::Loop::Yes);
  Player* angler = stage_->getPlayer();
  if (angler->getCollisionRect().meets(Rect::around(position(), {kBlastSize, kBlastSize})))
    stage_->CatchProcess_HP(-kBlast * angler->getMaxHP(), false);
  run(sequence({delay(kBlastSeconds), call([this] { removeProcess(); })}));
}

// A dive at the angler, three times; then it gives up.
void FishObject::actBatAttackStart() {
  // Counted down before the test: from 4 the calls leave 3, 2 and 1, which dive, and then 0, which
  // retreats.
  if (--swoopsLeft_ <= 0) {
    Vec2 away{static_cast<float>(Random::range(-200, 200)), -static_cast<float>(Random::range(200, 400))};
    run(sequence({moveBy(0.75, away), call([this] { runaway(); })}));
    return;
  }
  stopActions();
  figure_->play("Animation_AttackStart", Armature::Loop::Yes);
  Vec2 angler = stage_->getPlayer()->position();
  bool right = angler.x > x();
  figure_->setScaleX(right ? -1 : 1);
  // The dive ends 15 short of the angler, on the bat's side, and 15 above him. A bat at x 100 with
  // the angler at 500 aims for 485 and bends through x 292.5 at height -50.
  Vec2 end = angler + Vec2{right ? -15.0f : 15.0f, 15};
  run(sequence({bezierTo(Random::real(0.5f, 1), position(), {(end.x + x()) / 2, -50}, end),
                call([this] { actBatAttack(); })}));
}

void FishObject::actBatAttack() {
  Player* angler = stage_->getPlayer();
  // A miss leads straight into the next dive, which uses up one more swoop, so misses can't go on
  // for ever.
  if (!angler->getCollisionRect().meets(Rect::around(position(), {kBiteSize, kBiteSize})))
    return actBatAttackStart();
  change(State::Biting);
  figure_->play("Animation_Attack", Armature::Loop::Yes);
  setZ(z() - 4);
  // The first bite comes at once, and the timer repeats it every second.
  schBatAttack();
  schedule("schBatAttack", kBiteEvery, [this](float) { schBatAttack(); });
}

void FishObject::schBatAttack() {
  // The timer isn't held by a pause, so without this test the angler would lose health while the
  // game stands still.
  if (stage_->isPaused()) return;
  stage_->CatchProcess_HP(-kBite * stage_->getPlayer()->getMaxHP(), false);
  sounds()->playSoundEffect(Sound::Bite);
}

void FishObject::sitOnAngler() {
  // A bat with a negative scale looks to the right and is put on the angler's left, so that it
  // faces him from either side.
  const Vec2 besideHead{figure_->scaleX() < 0 ? -70.0f : 70.0f, 110};
  setPosition(stage_->getPlayer()->position() + besideHead);
}

void FishObject::decreaseVampCount() {
  // Counting starts at 5, so the fifth shake throws it off.
  if (--shakesLeft_ <= 0) actBatRemove();
}

// Shaken off, it falls onto the deck.
void FishObject::actBatRemove() {
  // In this state stopFishAction() leaves the bat alone, so its fall isn't turned back into
  // swimming.
  change(State::ShakenOff);
  figure_->play("Animation_AttackStart", Armature::Loop::Yes);
  Vec2 ship = stage_->getShip()->position();
  figure_->setScaleX(x() <= ship.x ? -1 : 1);
  run(sequence(
      {bezierTo(0.5, position(), {(x() + ship.x) / 2, 700}, ship), call([this] { takenFish(false); })}));
}

// The angler loses a tenth of his full health at once. The attack animation and the stage's shock
// last equally long, and only then does aniCatch() follow.
void FishObject::actShock() {
  stage_->soundEffectLookup();
  figure_->play("Animation_Attack", Armature::Loop::Yes);
  stage_->CatchProcess_HP(-kShock * stage_->getPlayer()->getMaxHP(), false);
  stage_->shockEffect(kShockSeconds);
  run(sequence({delay(kShockSeconds), call([this] { aniCatch(); })}));
}

// --- nets

void FishObject::stopFishAction() {
  if (kind_ != kRobot && kind_ != kGoldbat) return;
  if (state_ == State::ShakenOff || state_ == State::Gone) return;
  // Breaks off a countdown or an attack by going back to swimming. One that is already in a net
  // stays netted, or another net could take it again.
  change(state_ == State::Netted ? State::Netted : State::Swimming);
  moveToDestination();
}

void FishObject::enterNet() {
  change(State::Netted);
  figure_->setScaleX(stage_->getShip()->x() > x() ? -1 : 1);
}

// The pet's net flings it onto the deck, in all colours.
void FishObject::fishnetAction() {
  if (state_ == State::Gone) return removeProcess();
  // Only free swimmers are taken; whatever hangs on the hook, bites or is in a net already stays
  // where it is.
  if (state_ != State::Swimming) return;
  enterNet();
  constexpr Color kColors[] = {{255, 0, 0}, {255, 127, 0}, {255, 255, 0}, {0, 255, 0}, {0, 0, 255}};
  Actions tints;
  for (Color color : kColors) tints.push_back(tintTo(0.1, color));
  // The colours run on the figure and the flight on the fish itself, so neither disturbs the
  // other. A round takes half a second, which gives three during the flight.
  figure_->run(forever(sequence(tints)));
  Vec2 end = stage_->getShip()->position() + Vec2{static_cast<float>(Random::range(-25, 25)), 0};
  Vec2 dip{(end.x + x()) / 2, -static_cast<float>(Random::range(50, 100))};
  run(sequence({bezierTo(1.5, position(), dip, end), call([this] {
                  plan_.category == FishCategory::Trash ? fishRemoveWithEffect() : takenFish(false);
                })}));
}

void FishObject::centerNetAction() {
  if (state_ == State::Gone) return removeProcess();
  // Unlike the pet's net, this one takes swimmers in other states too, such as a biting bat.
  if (state_ == State::Netted) return;
  enterNet();
  int dip = Random::range(-10, 10), across = Random::range(-50, 50), up = Random::range(-50, 50);
  // Gathers the catch within 50 of the point (568, 200), scattered so that the fish don't lie
  // exactly on each other. They stay netted until endNetAction() lands them.
  run(bezierTo(0.5, position(), {(x() + 568) / 2, -static_cast<float>(dip)}, {568.0f + across, 200.0f + up}));
}

void FishObject::endNetAction() {
  if (state_ == State::Gone) return removeProcess();
  // Trash vanishes with an effect and never goes through takenFish(), so a net brings no reward
  // for it.
  plan_.category == FishCategory::Trash ? fishRemoveWithEffect() : takenFish(false);
}

void FishObject::fishRemoveWithEffect() {
  change(State::Gone);
  stage_->showDeadEffect(position(), false);
  removeProcess();
}

}  // namespace game
