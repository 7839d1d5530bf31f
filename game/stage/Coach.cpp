#include "game/stage/Coach.h"

#include <algorithm>
#include <cmath>

#include "engine/Director.h"
#include "game/core/Texts.h"
#include "game/stage/BossObject.h"
#include "game/stage/CatchGuide.h"
#include "game/stage/Hook.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"

namespace game {

namespace {

constexpr float kReach = 95;  // beside the middle of the deck: throws differ by some 25 points
constexpr float kWordsY = 40, kRowWordsY = 165;  // the second between the arrows that show his ways
constexpr float kLeft = 30, kRight = 970;        // where the net's button begins
constexpr Vec2 kTapAt{40, 50};                   // from the end of the words
constexpr float kRowY = 310, kRowSeconds = 1.4f, kRest = 0.3f;

constexpr Vec2 kArrowAt{0, 60};         // from the ship
constexpr float kArrowTextBelow = 162;  // in the water, where the angler doesn't hide it

}  // namespace

Coach::Coach(PlayScene* stage) : stage_(stage), words_(stage->find<Text>("Text_Tuto")) {
  Ptr<Armature> hand = Armature::create("Ani_Effect_Tutorial");
  hand_ = hand;
  hand->setVisible(false);
  add(hand);
  schedule("watch", 0, [this](float elapsed) { watch(elapsed); });
}

// --- what holds now

bool Coach::standsBy() const {
  return lesson.words || lesson.rowing || (stage_->isBossLesson() && stage_->isRunning());
}

// A boss isn't thrown onto the deck, and a net brings all of it there.
bool Coach::showsWay() const { return lesson.way || (stage_->isBossLesson() && stage_->mayThrowNet()); }

Coach::Advice Coach::advice() const {
  if (!standsBy() || stage_->isPaused() || stage_->isBossTaken()) return Advice::None;
  if (const BossObject* boss = stage_->getBoss(); boss && boss->visible()) return Advice::Boss;
  const Hook* hook = stage_->getHook();
  if (now_ != Advice::Boss && hook->isFlying()) return now_;  // nobody knows yet where the next one falls
  if (lesson.rowing || std::abs(hook->fallsAt() - stage_->getShip()->x()) > kReach) return Advice::Row;
  return stage_->isPractising() ? Advice::Pull : Advice::None;
}

void Coach::watch(float elapsed) {
  const Advice next = advice();
  if (next != now_) {
    now_ = next;
    rowed_ = 0;
    if (next == Advice::Row) write(text("T_Py_Tuto_drag"));
    if (next == Advice::Pull) write(text("T_Py_Tuto_touch"));
    if (next == Advice::Boss) write(text("T_Py_Tuto_boss"));
    hand_->play("Animation1", Armature::Loop::Yes);
    if (next == Advice::Row) hand_->stop();
  }
  hand_->setVisible(next == Advice::Row || next == Advice::Pull);
  words_->setVisible(next != Advice::None);
  if (next == Advice::Row) showRowing(elapsed);
  keep(bow_, showsWay(), &Coach::drawBow);
  keep(arrow_, showsWay(), &Coach::drawArrow);
}

// --- how it is shown

// Each time it begins anew.
void Coach::keep(Weak<Node>& hint, bool shown, Node* (Coach::*draw)()) {
  if (shown == static_cast<bool>(hint)) return;
  if (hint) hint->removeFromParent();
  hint = shown ? (this->*draw)() : nullptr;
}

void Coach::write(const std::string& sentence) {
  words_->setText(sentence);
  words_->setPosition(kCentre.x, kWordsY);
  const float half = words_->label()->inkBox().width / 2;
  hand_->setPosition(words_->position() + Vec2{half, 0} + kTapAt);
}

// The hand drags from her boat to where she has to be, and the words stand below the ship.
void Coach::showRowing(float elapsed) {
  rowed_ += elapsed / kRowSeconds;
  if (rowed_ > 1 + kRest) rowed_ = 0;
  const float ship = stage_->getShip()->x(), angler = stage_->getPlayer()->x();
  hand_->setPosition(angler + (ship - angler) * std::min(rowed_, 1.0f), kRowY);
  const float half = words_->label()->inkBox().width / 2;
  words_->setPosition(std::clamp(ship, kLeft + half, kRight - half), kRowWordsY);
}

Node* Coach::drawBow() {
  Ptr<CatchGuide> bow = make<CatchGuide>(stage_);
  stage_->add(bow, StageZ::Mark, -1, "sprGuide");
  return bow.get();
}

Node* Coach::drawArrow() {
  Ptr<Armature> arrow = Armature::create("Ani_Effect_Tutorial_Arrow");
  arrow->play("Animation1");
  auto follow = [ship = stage_->getShip(), arrow = arrow.get()](float) {
    arrow->setPosition(ship->position() + kArrowAt);
  };
  follow(0);
  arrow->schedule("follow", 0, follow);
  Ptr<Label> deck = make<Label>(
      text("T_Py_Tuto_arrow"),
      TextStyle{
          .size = 23, .outline = 3, .align = Align::Center, .valign = VAlign::Center, .area = {400, 30}});
  deck->setPosition(arrow->size().width / 2, -kArrowTextBelow);
  arrow->add(deck);
  // Above the counters, which hang over the ship's way, but for the score, which it would hide.
  Node* hud = stage_->find("Panel_UI");
  hud->add(arrow, 0, -1, "Tutorial_Arrow");
  hud->find("Text_Score")->setZ(1);
  return arrow.get();
}

}  // namespace game
