/*
 * Shows one gain in two stages. A static maker picks the Gain constant and the item's picture or
 * figure; the constructor puts the item into the screen and starts the gathering light. When the
 * start animation completes, its callback reveals the item, name and button and starts the timer
 * that closes the screen. Closing hands control back to the hub, which goes on with its boxes.
 */
#include "game/companions/SummonLayer.h"

#include "engine/Director.h"
#include "engine/Format.h"
#include "game/core/NativeManager.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/data/DataTrePet.h"
#include "game/hub/MasterScene.h"
#include "game/ui/Artwork.h"
#include "game/ui/Buttons.h"

namespace game {

// The layer keeps only a reference to its Gain, so a Gain has to outlive it, as the constants
// below do.
struct SummonLayer::Gain {
  const char *light, *start;
  const char* end;    // goes on behind the item; null: the light goes out
  const char* words;  // after the name
  const char* stars = nullptr;
  // True puts the light in front of the item instead of behind it, since the item is visible from
  // the start.
  bool shownAtOnce = false;
};

namespace {

constexpr int kBehindCloudsZ = 0, kLightZ = 2, kItemZ = 3, kStarLightZ = 4;
constexpr double kClosesAfter = 10, kBeat = 0.5, kTurn = 60;  // seconds
constexpr float kPetScale = 1.5f, kPulse = 1.2f;

constexpr SummonLayer::Gain kShip{"Ani/Effect_Ship.json", "animation_Start", "animation_End", "T_SM_ShipEnd"};
constexpr SummonLayer::Gain kTreasure{"Ani/Effect_Treasure.json", "animation_Start", "animation_End",
                                      "T_SM_TreasureEnd"};
constexpr SummonLayer::Gain kNewPet{"Ani/Effect_Summon.json", "Summon_Start", "Summon_End", "T_SM_PetEnd"};
constexpr SummonLayer::Gain kAwakePet{"Ani/Effect_Awake.json", "Summon_Start2", "Summon_End",
                                      "T_SM_PetLevelUp", "Ani/Effect_PetStar.json"};
constexpr SummonLayer::Gain kGrownPet{"Ani/Effect_PetLevelup.json", "animation", nullptr, "T_SM_PetLevelUp",
                                      "Ani/Effect_PetStar.json",    true};

Ptr<Skeleton> lightOf(const char* json) {
  Ptr<Skeleton> light = Skeleton::create(artwork()->getEffectSkeletonDataCache(json));
  light->setPosition(kCentre);
  return light;
}

// Other countries have their own writing in the light.
std::string here(const char* animation) {
  return std::string(animation) + (phone()->getDBLocale() == kKorean ? "" : "_World");
}

Ptr<Node> pulsing(const std::string& picture) {
  Ptr<Sprite> item = Sprite::create(picture);
  item->run(forever(sequence({scaleTo(kBeat, kPulse), scaleTo(kBeat, 1)})));
  return item;
}

}  // namespace

Ptr<Screen> SummonLayer::pet(MasterScene* hub, const std::string& name, int level, bool isNew) {
  const bool awake = level == ObjTrePet::kAwakened;
  Ptr<Armature> figure = Armature::create("Ani_Pet_" + name + (awake ? "_Awake" : ""));
  figure->setScale(kPetScale);
  figure->play("Animation_Move");
  // Awakening goes before newness: a pet at kAwakened gets kAwakePet even when isNew is true.
  const Gain& gain = awake ? kAwakePet : isNew ? kNewPet : kGrownPet;
  return make<SummonLayer>(hub, gain, text(name), figure, level);
}

Ptr<Screen> SummonLayer::treasure(MasterScene* hub, const std::string& name, int, bool) {
  // The local holds the sheet until the return expression is done, in which the sprite is made.
  const HeldSheets pictures({"UI/Treasure0.plist"});
  return make<SummonLayer>(hub, kTreasure, text("Treasure_" + name), pulsing("Treasure_" + name + ".png"), 0);
}

Ptr<Screen> SummonLayer::ship(MasterScene* hub, const std::string& number) {
  return make<SummonLayer>(hub, kShip, text("Ship_" + number), pulsing("ship" + number + ".png"), 0);
}

SummonLayer::SummonLayer(MasterScene* hub, const Gain& gain, const std::string& name, Ptr<Node> item,
                         int stars)
    : Screen("Csb/SummonLayer.csb", kBarsOfBelow),
      hub_(hub),
      gain_(gain),
      place_(root()->find("Panel_1")),
      item_(item),
      name_(name + text(gain.words)),
      stars_(stars) {
  sounds()->playSoundEffect(Sound::SummonHum, true);
  root()->find("Rays")->run(forever(rotateBy(kTurn, 360)));
  buttons(this, root(), {{"Button_ok", &SummonLayer::close}});
  item_->setPosition(kCentre);
  item_->setVisible(gain.shownAtOnce);
  place_->add(item_, kItemZ);
  gather();
}

void SummonLayer::close() {
  // Nothing of this object is read after Screen::close(), so the hub is kept in a local for the
  // last call.
  Ptr<MasterScene> hub = hub_;
  Screen::close();
  hub->resumeSummonBox();
}

// Ends the hum begun in the constructor, and whatever other effects are playing.
void SummonLayer::onExit() { sounds()->stopAllEffects(); }

void SummonLayer::gather() {
  light_ = place_->add(lightOf(gain_.light), gain_.shownAtOnce ? kStarLightZ : kLightZ);
  light_->setAnimation(gain_.start, false);
  light_->onComplete = [this](const std::string& animation) {
    // The end animation is set on the same skeleton and can complete too; without the comparison
    // its rounds would reveal again and start further closing timers.
    if (animation == gain_.start) reveal();
  };
}

void SummonLayer::reveal() {
  if (gain_.end) {
    sounds()->playSoundEffect(Sound::SummonFanfare);
    light_->setAnimation(here(gain_.end), true);
    light_->setZ(kBehindCloudsZ);
    item_->setVisible(true);
  } else {
    light_->setVisible(false);
  }
  if (gain_.stars) {
    Ptr<Skeleton> light = lightOf(gain_.stars);
    light->setAnimation("animation", false);
    place_->add(light, kStarLightZ);
  }
  // A level of 3 looks for Panel_Star_3. Ships and treasures pass 0, and where there is no such
  // panel none is shown.
  if (Node* stars = root()->child(format("Panel_Star_%d", stars_))) stars->setVisible(true);
  sounds()->playSoundEffect(Sound::SummonChimes);
  root()->find<Text>("Text_Name")->setText(name_);
  for (const char* part : {"Confetti", "Text_Name", "Button_ok"}) root()->find(part)->setVisible(true);
  run(sequence({delay(kClosesAfter), call([this] { close(); })}));
}

}  // namespace game
