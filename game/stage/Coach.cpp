#include "game/stage/Coach.h"

#include <algorithm>
#include <cmath>

#include "engine/Director.h"
#include "game/core/Texts.h"
#include "game/stage/BossObject.h"
#include "game/stage/Hook.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"

namespace game {

namespace {

constexpr float kThere = 70;  // beside the middle of the deck: throws differ by some 25 points
constexpr float kWordsY = 40, kRowWordsY = 165;  // the second between the arrows that show his ways
constexpr float kLeft = 30, kRight = 970;        // where the net's button begins
constexpr Vec2 kTapAt{40, 50};                   // from the end of the words
constexpr float kRowY = 310, kRowSeconds = 1.4f, kRest = 0.3f;
constexpr double kNews = 3.5;

}  // namespace

Coach::Coach(PlayScene* stage, Text* words) : stage_(stage), words_(words) {
  Ptr<Armature> hand = Armature::create("Ani_Effect_Tutorial");
  hand_ = hand;
  add(hand);
  schedule("watch", 0, [this](float elapsed) { watch(elapsed); });
  watch(0);
}

void Coach::onExit() {
  if (words_) words_->setVisible(false);
  Node::onExit();
}

void Coach::tell(const std::string& sentence) {
  newsLeft_ = kNews;
  now_ = Advice::News;
  say(sentence);
}

Coach::Advice Coach::advice() {
  if (newsLeft_ > 0) return Advice::News;
  if (stage_->isPaused() || stage_->isBossTaken()) return Advice::None;  // a duel speaks for itself
  if (const BossObject* boss = stage_->getBoss(); boss && boss->visible()) return Advice::Boss;
  const bool told = now_ != Advice::News && now_ != Advice::Boss;
  if (told && stage_->getHook()->isFlying()) return now_;  // nobody knows yet where the next one falls
  if (onArrival || std::abs(stage_->getShip()->wayToThrows()) > Ship::kCall) return Advice::Row;
  return stage_->isPractising() ? Advice::Pull : Advice::None;
}

void Coach::watch(float elapsed) {
  newsLeft_ -= elapsed;
  const Advice next = advice();
  if (onArrival && std::abs(stage_->getShip()->wayToThrows()) < kThere) return std::exchange(onArrival, {})();
  if (next != now_) {
    now_ = next;
    rowed_ = 0;
    if (next == Advice::Row) say(text("T_Py_Tuto_drag"));
    if (next == Advice::Pull) say(text("T_Py_Tuto_touch"));
    if (next == Advice::Boss) say(text("T_Py_Tuto_boss"));
    hand_->play("Animation1", Armature::Loop::Yes);
    if (next == Advice::Row) hand_->stop();
  }
  hand_->setVisible(next == Advice::Row || next == Advice::Pull);
  if (words_) words_->setVisible(next != Advice::None);
  if (next == Advice::Row) showRowing(elapsed);
}

void Coach::say(const std::string& sentence) {
  if (!words_) return;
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
  if (!words_) return;
  const float half = words_->label()->inkBox().width / 2;
  words_->setPosition(std::clamp(ship, kLeft + half, kRight - half), kRowWordsY);
}

}  // namespace game
