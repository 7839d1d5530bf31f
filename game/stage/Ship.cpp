#include "game/stage/Ship.h"

#include "engine/Director.h"
#include "engine/Random.h"
#include "game/character/SkinManager.h"
#include "game/stage/PlayScene.h"

namespace game {

namespace {
constexpr float kWater = 465, kSpeed = 20, kEdge = 30;
}  // namespace

Ship::Ship(PlayScene* stage) : stage_(stage) {
  Armature::addFile("Ani/Ani_Player_Ship.ExportJson");
  Ptr<Armature> figure = Armature::create("Ani_Player_Ship");
  figure_ = figure;
  drawn_ = make<SkinManager>()->initShipSkin(figure);
  figure->play("Animation_Idle", Armature::Loop::Yes);
  add(figure);
  setPosition(static_cast<float>(Random::range(200, 936)), kWater);
  schedule("update", 0.01, [this](float elapsed) { drift(elapsed); });
}

Rect Ship::getCollisionRect() const {
  return {x() - drawn_.width / 2, y() - drawn_.height * 0.4f, drawn_.width, drawn_.height * 0.3f};
}

// The picture faces left.
void Ship::drift(float elapsed) {
  if (stage_->isPaused()) return;
  Rect deck = getCollisionRect();
  if (right_ && deck.right() > kCanvas.width - kEdge)
    right_ = false;
  else if (!right_ && deck.left() < kEdge)
    right_ = true;
  figure_->setScaleX(right_ ? -1 : 1);
  setX(x() + (right_ ? kSpeed : -kSpeed) * elapsed);
}

}  // namespace game
