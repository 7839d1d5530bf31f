#include "game/stage/Ship.h"

#include <algorithm>
#include <cmath>

#include "engine/Random.h"
#include "game/character/SkinManager.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"

namespace game {

namespace {
constexpr float kWater = 465, kSpeed = 20, kEdge = 30;
constexpr float kThrow = 100;  // how far behind the angler throws come down
constexpr float kThere = 10;   // so close is close enough
}  // namespace

Ship::Ship(PlayScene* stage) : stage_(stage) {
  Armature::addFile("Ani/Ani_Player_Ship.ExportJson");
  figure_ = add(Armature::create("Ani_Player_Ship"));
  drawn_ = make<SkinManager>()->initShipSkin(figure_);
  figure_->play("Animation_Idle", Armature::Loop::Yes);
  setPosition(static_cast<float>(Random::range(200, 936)), kWater);
  schedule("update", 0.01, [this](float elapsed) { drift(elapsed); });
}

Rect Ship::getCollisionRect() const {
  return {x() - drawn_.width / 2, y() - drawn_.height * 0.4f, drawn_.width, drawn_.height * 0.3f};
}

// The picture faces left.
void Ship::drift(float elapsed) {
  if (stage_->isPaused()) return;
  if (stage_->isPractising()) return waitForThrows(elapsed);
  Rect deck = getCollisionRect();
  if (right_ && deck.right() > kCanvas.width - kEdge)
    right_ = false;
  else if (!right_ && deck.left() < kEdge)
    right_ = true;
  figure_->setScaleX(right_ ? -1 : 1);
  setX(x() + (right_ ? kSpeed : -kSpeed) * elapsed);
}

// Where her throws come down, as far as it may drift. She may row to and fro beside it, so it never turns.
void Ship::waitForThrows(float elapsed) {
  const Player* angler = stage_->getPlayer();
  const float throws = angler->x() + (angler->facingRight() ? -kThrow : kThrow);
  const float leftmost = kEdge + drawn_.width / 2;
  const float way = std::clamp(throws, leftmost, kCanvas.width - leftmost) - x();
  if (std::abs(way) > kThere) setX(x() + std::copysign(kSpeed * elapsed, way));
}

}  // namespace game
