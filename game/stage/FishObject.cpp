// How it swims, hangs and is landed.
#include "game/stage/FishObject.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/Random.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"
#include "game/sync/AchManager.h"
#include "game/ui/Effects.h"

namespace game {

namespace {

// The heights that decide about a landing: it must have been above kHigh, and fall above kLow.
constexpr float kLow = 400, kHigh = 500;
constexpr int kFastest = 250;  // points a second
constexpr double kSummonSeconds = 0.7;
constexpr float kVillainSlimmer = 60;

SpecialKind kindOf(const std::string& key) {
  static const std::pair<const char*, SpecialKind> kKinds[] = {
      {"Special_Blowfish", kBlowfish}, {"Special_Octopus", kOctopus},  {"Special_Robot", kRobot},
      {"Special_Villain", kVillain},   {"Special_Goldbat", kGoldbat},  {"Special_Squid", kSquid},
      {"Item_Fever", kItemFever},      {"Item_HPpotion", kItemPotion}, {"Item_AddTime", kItemAddTime},
      {"Item_Box", kItemBox}};
  for (const auto& [name, kind] : kKinds)
    if (key == name) return kind;
  return kNotSpecial;
}

}  // namespace

FishObject::FishObject(PlayScene* stage, const FishPlan& plan)
    : stage_(stage), plan_(plan), kind_(kindOf(plan.key)) {
  figure_ = add(Armature::create(plan.key));
  setPosition(plan.start);
  face(plan.right);
  startPath();
  schedule("schUpdate", 0.01, [this](float) { schUpdate(); });
  if (!plan.summoned) return;
  showSummoning(this);
  // Comes after startPath, because swim sets the opacity too and would undo it. The fish already
  // moves while it fades in.
  figure_->setOpacity(0);
  figure_->run(fadeIn(kSummonSeconds));
}

// The pictures face left; the fever's is never mirrored here.
void FishObject::face(bool right) {
  figure_->setScaleX(right && plan_.key.find("Fever") == std::string::npos ? -1 : 1);
}

void FishObject::swim(const char* animation, float speed, int opacity) {
  figure_->setOpacity(opacity);
  figure_->setSpeed(speed);
  // Kinds from kItemFever on play Animation1 whatever is asked for, so this rests on the order of
  // SpecialKind.
  figure_->play(kind_ >= kItemFever ? "Animation1" : animation, Armature::Loop::Yes);
}

// --- paths

void FishObject::startPath() {
  // These two climb and sink even when a crossing time is planned; for the others a crossing above
  // zero asks for the even pace of a formation.
  if (kind_ == kOctopus || kind_ == kSquid)
    squidMove();
  else if (plan_.crossing > 0)
    moveToDesInTime(plan_.crossing);
  else
    moveToDestination();
}

void FishObject::moveToDestination() {
  swim("Animation_Move");
  float height = Random::plain() % 270 + 20.0f;
  int speed = drawSpeed(kFastest);
  Vec2 end{plan_.right ? kRightEnd : kLeftEnd, height};
  double seconds = std::abs(end.x - x()) / speed;
  Ptr<Action> way;
  if (Random::range(0, 2) == 0) {
    way = moveTo(seconds, end);
  } else {
    float bow = (end.x - x()) / 10 * Random::real(-1, 1);
    way = bezierTo(seconds, position(), {(end.x + x()) / 2, (end.y + y()) / 2 + bow}, end);
  }
  run(sequence({way, call([this] { removeProcess(); })}));
  arm();
}

// All of a formation take the same time, and so keep their shape.
void FishObject::moveToDesInTime(float seconds) {
  swim("Animation_Move");
  float way = 2 * kCanvas.width * (plan_.right ? 1 : -1);
  // Two widths in twice the time, so one width takes the planned seconds: a crossing of 8 gives 16
  // seconds. The height stays that of the start.
  run(sequence({moveTo(2 * seconds, plan_.start + Vec2{way, 0}), call([this] { removeProcess(); })}));
}

bool FishObject::beyondTheEdge() {
  // The move that called this must begin nothing more when it returns true, since removeProcess
  // has already been called.
  if (plan_.right ? x() <= kRightEnd : x() >= kLeftEnd) return false;
  removeProcess();
  return true;
}

// Squids climb in bursts and sink between them.
void FishObject::squidMove() {
  if (beyondTheEdge()) return;
  swim("Animation_Move");
  float way = kCanvas.width / Random::range(4, 6);
  figure_->setRotation(plan_.right ? 45 : -45);
  // Capped at 290, so that bursts don't add up: from 145 a climb of 150 ends at 290, and squidDown
  // sinks it to 140 for the next.
  Vec2 end{x() + (plan_.right ? way : -way), std::min(y() + Random::range(140, 160), 290.0f)};
  run(sequence({moveTo(0.75, end), call([this] { squidDown(); })}));
}

void FishObject::squidDown() {
  if (beyondTheEdge()) return;
  figure_->setRotation(0);
  swim("Animation_Basic");
  run(sequence({moveTo(1.5, {x(), y() - 150}), call([this] { squidMove(); })}));
}

// A change of state ends the countdown and the bat's attack as well, so that neither goes on into
// a state it wasn't started for.
void FishObject::change(State state) {
  Swimmer::change(state);
  dropCountdown();
  unschedule("schBatAttack");
}

void FishObject::schUpdate() {
  if (held()) return;
  if (state_ == State::Biting) sitOnAngler();
  if (state_ == State::Hooked) hang();
}

// --- on the hook

void FishObject::catched(Node* holder, Vec2 offset) {
  change(State::Hooked);
  hold_.take(holder, offset);
  // Starts the record afresh: hang compares with this height on its first step, and a rise from an
  // earlier hooking doesn't count.
  previousY_ = y();
  high_ = false;
  kind_ == kVillain ? actShock() : aniCatch();
}

void FishObject::aniCatch() { figure_->play("Animation_Catch", Armature::Loop::Yes); }

// Follows what it hangs on, and is landed when it falls onto the deck.
void FishObject::hang() {
  setPosition(hold_.place(stage_));
  if (y() >= kHigh) high_ = true;
  // Keeps the new height and compares the old one with it. Going from 520 to 480 is a fall after
  // being high, so the fish lands if it touches the deck; one that got no higher than 490 doesn't.
  const bool falling = std::exchange(previousY_, y()) > y();
  if (falling && high_ && y() > kLow && getFishRect().meets(stage_->getShip()->getCollisionRect()))
    takenFish(true);
}

void FishObject::releasedFish() {
  if (state_ != State::Hooked) return;
  change(State::Swimming);
  setY(belowSurface(y()));
  runaway();
}

void FishObject::runaway() {
  slipOff();
  if (kind_ == kOctopus || kind_ == kSquid) return squidMove();
  swim("Animation_Move", 2, kFleeing);
  Vec2 end = placeAside();
  end.y = belowSurface(end.y);
  // Kept in the plan as well, because later moves read their direction there.
  plan_.right = x() < end.x;
  face(plan_.right);
  dartTo(end);
  arm();
}

Rect FishObject::getFishRect() const {
  Size size = figure_->size();
  // Narrower for the landing that hang tests: a picture 200 wide counts as 140.
  if (kind_ == kVillain) size.width -= kVillainSlimmer;
  return Rect::around(position(), size);
}

void FishObject::takenFish(bool onDeck) {
  // A second call only removes it, so a catch is paid once. That is why the state is set before
  // the rewards.
  if (state_ == State::Gone) return removeProcess();
  change(State::Gone);
  switch (plan_.category) {
    // Makes no combo longer, but earns its bonus, unless it harms and lands on the deck.
    case FishCategory::Special: {
      if (onDeck) stage_->CatchProcess_Special(kind_);
      bool harmful = kind_ == kBlowfish || kind_ == kOctopus || kind_ == kVillain || kind_ == kSquid;
      // The last argument is false only for a harmful kind on the deck: a blowfish landed there
      // earns no bonus, but does when it is taken otherwise.
      stage_->CatchProcess_Score(plan_.score, !onDeck || !harmful);
      achievements()->caught(plan_.key);
      break;
    }
    case FishCategory::Item:
      stage_->CatchProcess_Special(kind_);
      if (kind_ == kItemBox) BoxGoods();
      break;
    case FishCategory::Trash:
      stage_->CatchProcess_HP(static_cast<float>(plan_.hpEffect), false);
      stage_->breakCombo();
      achievements()->addAchieveCount("TrashCount", 1, kSaveNow);
      stage_->CatchProcess_Score(plan_.score, false);
      break;
    default:
      stage_->CatchProcess_HP(static_cast<float>(plan_.hpEffect), false);
      // The combo is counted before the score is booked, so that this fish is already part of it.
      stage_->CatchProcess_Combo();
      stage_->CatchProcess_Score(plan_.score, true);
      achievements()->caught(plan_.key);
      if (plan_.category == FishCategory::Rare) stage_->getPlayer()->effectEmoticon(Player::Heart, true);
  }
  bool counts = plan_.category != FishCategory::Item && plan_.category != FishCategory::Trash;
  stage_->showDeadEffect(position(), plan_.category == FishCategory::Trash);
  if (counts && stage_->isBossStage()) stage_->bossParticleEffect(position());
  FishToGoods();
}

// --- leaving

void FishObject::leaveList() { stage_->removeFishObject(this); }

// Sends a free fish out at its present height. One that bites leaves through actBatRemove, and a
// hooked one stays where it hangs.
void FishObject::FishOutMoveDirection(bool right) {
  if (state_ == State::Gone) return removeProcess();
  if (state_ == State::Biting) return actBatRemove();
  if (state_ != State::Swimming) return;
  // It is Swimming already; the call is made for what change ends besides, the countdown and the
  // bat's attack.
  change(State::Swimming);
  plan_.right = right;
  figure_->setScaleX(right ? -1 : 1);
  float speed = static_cast<float>(Random::range(650, 750));
  Vec2 end{right ? kRightEnd : kLeftEnd, y()};
  run(sequence({moveTo(std::abs(end.x - x()) / speed, end), call([this] { removeProcess(); })}));
}

}  // namespace game
