/*
 * Runs one called pet from its entry to its exit. The constructor takes ability and strength from
 * the pet's record, then starts a flight across the sea and the one-second timer "schUpdate",
 * whose ticks call petAbility(). Once the ability is used up, that timer is unscheduled and the
 * pet flies off with `leaving` set; only the end of such a flight takes it off the stage.
 */
#include "game/stage/PetObject.h"

#include <cmath>

#include "engine/Random.h"
#include "game/core/SoundManager.h"
#include "game/data/DataTrePet.h"
#include "game/player/UserData.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/SpawnManager.h"
#include "game/sync/MapManager.h"
#include "game/ui/Effects.h"

namespace game {

namespace {

constexpr double kAppears = 0.7;
constexpr float kHeight = 520, kSpeed = 130, kBeyond = 400;
constexpr const char* kItemBone = "Layer_ItemPoint";

// What the pet that drops things brings, out of a hundred.
struct Gift {
  int upTo;
  const char* picture;
  int type;
};
// The bounds add up: a draw of 75 passes 61 and 71 and stops at 81, the potion. They must rise and
// end at 100, or some draws would bring nothing.
constexpr Gift kGifts[] = {{61, "Gold.png", kGoodsGold},
                           {71, "dia.png", kGoodsDia},
                           {81, "Item_hp.png", kGoodsPotion},
                           {91, "Fever.png", kGoodsFever},
                           {100, "Item_time.png", kGoodsAddTime}};

}  // namespace

PetObject::PetObject(PlayScene* stage, int number) : stage_(stage) {
  sounds()->playSoundEffect(Sound::PetComes);
  const auto& pets = player()->dataTrePet.pets;
  // Pet 1 is pets[0]. A number outside the list gives a default record instead of a read past its
  // end.
  const ObjTrePet pet =
      number >= 1 && number <= static_cast<int>(pets.size()) ? pets[number - 1] : ObjTrePet();
  optionParser(pet);

  figure_ = add(Armature::create(pet.getPetFileName()));
  figure_->setOpacity(0);
  figure_->run(fadeIn(kAppears));
  showSummoning(this);
  setPosition(stage->getPlayer()->x(), kHeight);
  schedule("schUpdate", 1, [this](float) {
    if (!stage_->isPaused()) petAbility();
  });
  run(sequence({delay(kAppears), call([this] { moveAround(false); })}));
}

// If several effects match, the last one wins; if none does, the pet keeps Ability::Drop.
void PetObject::optionParser(const ObjTrePet& pet) {
  constexpr std::pair<const char*, Ability> kKeys[] = {{"petdrop", Ability::Drop},
                                                       {"petgen", Ability::Fish},
                                                       {"pethp", Ability::Heal},
                                                       {"petauto", Ability::Net}};
  for (const Effect& effect : readEffects(pet.getNowOption()))
    for (const auto& [key, ability] : kKeys)
      if (effect.key == key) {
        ability_ = ability;
        value_ = static_cast<int>(effect.value);
      }
}

// To and fro across the sea, until it leaves.
void PetObject::moveAround(bool leaving) {
  figure_->play("Animation_Move");
  // Heads for the farther edge, so a pet that has arrived turns round. A leaving one keeps its
  // direction.
  if (!leaving) right_ = x() < kCanvas.width / 2;
  figure_->setScaleX(right_ ? -1 : 1);
  // Mirrored a second time, so that the carried picture isn't reversed with the figure.
  figure_->setBoneScale(kItemBone, right_ ? -1 : 1, 1);
  float end = right_ ? kCanvas.width + kBeyond : -kBeyond;
  // Distance over speed keeps the pace even: 650 points take 5 seconds.
  run(sequence({moveTo(std::abs(end - x()) / kSpeed, {end, y()}), call([this, leaving] {
                  if (!leaving) return moveAround(false);
                  setVisible(false);
                  stage_->removePetObject(this);
                  // Comes last, because the pet may be destroyed with it.
                  removeFromParent();
                })}));
}

void PetObject::walkOn(bool leaving) {
  run(sequence({delay(kAppears), call([this, leaving] { moveAround(leaving); })}));
}

void PetObject::petAbility() {
  bool last = true;
  if (ability_ == Ability::Drop) {
    changePetItem();
    unschedule("schUpdate");
    run(sequence({delay(kAppears), call([this] {
                    petSound();
                    dropItem();
                    // Ends the flight to and fro, which would otherwise run beside the one that
                    // leaves.
                    stopActions();
                    moveAround(true);
                  })}));
    return;
  }
  stopActions();
  petSound();
  figure_->play("Animation_Skill");
  if (ability_ == Ability::Fish) {
    // Each time half of what is left is summoned, at last the rest: 20 come as 10, 5, 2 and 3.
    last = value_ < 5;
    int now = last ? value_ : value_ / 2;
    stage_->getSpawner()->petSummonFish(now);
    value_ -= now;
    if (!last) walkOn(false);
  } else if (ability_ == Ability::Heal) {
    stage_->getPlayer()->effectEmoticon(Player::Healed, true);
    // value_ is a percentage here: 15 of 2000 heals 300.
    stage_->CatchProcess_HP(stage_->getPlayer()->getMaxHP() * value_ / 100, true);
  } else {
    // value_ counts the casts: 3 gives three, and 0 or 1 still gives one.
    last = value_-- < 2;
    stage_->petAutoFish();
  }
  if (!last) return;
  unschedule("schUpdate");
  walkOn(true);
}

void PetObject::changePetItem() {
  int draw = Random::range(1, 100);
  for (const Gift& gift : kGifts) {
    if (draw > gift.upTo) continue;
    item_ = gift.type;
    figure_->setPicture(kItemBone, 1, gift.picture);
    figure_->showPicture(kItemBone, 1);
    float size = gift.type < kGoodsFever ? 1 : 0.7f;
    figure_->setBoneScale(kItemBone, right_ ? -size : size, size);
    return;
  }
}

void PetObject::dropItem() {
  figure_->showPicture(kItemBone, 0);
  float height = figure_->pictureSize(kItemBone).height;
  int value = item_ == kGoodsGold ? static_cast<int>(maps()->getCoinValue()) : 1;
  // Falls from the side that the pet flies towards.
  stage_->dropGoods(item_, value, position() - Vec2{right_ ? -20.0f : 20.0f, height / 2}, true);
}

// The others are silent.
void PetObject::petSound() const {
  if (ability_ == Ability::Fish) sounds()->playSoundEffect(Sound::PetCallsFish);
  if (ability_ == Ability::Heal) sounds()->playSoundEffect(Sound::PetHeals);
}

}  // namespace game
