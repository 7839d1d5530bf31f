/*
 * Turns a drop's type into a picture or a figure, moves it through the scene and pays its value.
 * createGoods() runs one chain of actions: fall, bounce, a wait during which collectable_ is true,
 * the flight to the counter, payment and finish(). A tick looks for the angler meanwhile, and when
 * he touches the drop, CatchGoods() replaces that chain with a shorter one that ends the same way.
 * Both end in pay(), whose flag keeps the host from being credited twice, and in finish(), which
 * hides the drop before it leaves the lists.
 */
#include "game/stage/GoodsObject.h"

#include "engine/Format.h"
#include "engine/Random.h"
#include "game/core/SoundManager.h"
#include "game/player/UserData.h"
#include "game/stage/Player.h"
#include "game/stage/StageHost.h"

namespace game {

namespace {

constexpr float kIconScale = 0.7f;
constexpr Vec2 kBadgeAt{15, 85};
constexpr Size kTouchBox{100, 100};
constexpr double kFigureWaits = 1.5, kToCounter = 0.7, kCollected = 0.3;

// How each type looks, and how it sounds when it is paid.
struct Look {
  const char* picture = nullptr;  // a frame, with the treasure's number
  const char* figure = nullptr;   // or a figure
  const char* badge = nullptr;
  Sound sound = Sound::None;
  bool listed = false;  // has a row of its own in the result
};

// The type is the index, so the rows must keep the order of GoodsType, with an empty row for 0. A
// type outside the range gets that empty row too, and buildLook() then returns false.
const Look& lookOf(int type) {
  constexpr const char *kTreasure = "Icon_Piece_Treasure.png", *kPet = "Icon_Piece_Pet.png";
  static const Look kLooks[] = {
      {},
      {nullptr, "Ani_Gold", nullptr, Sound::Coin},
      {"dia.png", nullptr, nullptr, Sound::Dia},
      {"Icon_Get_TovelStone.png", nullptr, nullptr, Sound::Dia, true},
      {"Darksoul.png", nullptr, nullptr, Sound::None, true},
      {"Icon_Treasure_Normal_%d.png", nullptr, kTreasure, Sound::Card, true},
      {"Icon_Treasure_Rare_%d.png", nullptr, kTreasure, Sound::Card, true},
      {"Icon_Treasure_Hero_%d.png", nullptr, kTreasure, Sound::Card, true},
      {"Icon_Treasure_Legend_%d.png", nullptr, kTreasure, Sound::Card, true},
      {"Icon_Pet_LoveDragon.png", nullptr, kPet, Sound::Card, true},
      {"Icon_Pet_Slime.png", nullptr, kPet, Sound::Card, true},
      {"Icon_Pet_Tovel.png", nullptr, kPet, Sound::Card, true},
      {"Icon_Pet_Monkey.png", nullptr, kPet, Sound::Card, true},
      {nullptr, "Item_Fever", nullptr, Sound::VoiceFever},
      {nullptr, "Item_HPpotion", nullptr, Sound::Potion},
      {nullptr, "Item_AddTime", nullptr, Sound::AddTime},
  };
  return type >= kGoodsGold && type <= kGoodsAddTime ? kLooks[type] : kLooks[0];
}

constexpr const char* kGrades[] = {"Normal", "Rare", "Hero", "Legend"};  // from kGoodsTreasureNormal on

// Scales the whole drop, not the icon in it, so the icon keeps its kIconScale. The time is for one
// way: pulse(0.25) takes half a second.
Ptr<Action> pulse(double seconds) { return sequence({scaleTo(seconds, 1.1f), scaleTo(seconds, 1)}); }

}  // namespace

// Only for pieces: whatever lies below the pets is taken for a treasure, and a smaller type than
// kGoodsTreasureNormal would index before kGrades. kGoodsTreasureRare with number 3 looks up
// "Rare_3"; for a pet the number is ignored.
ObjTrePet* recordOfPiece(int type, int number) {
  DataTrePet& owned = player()->dataTrePet;
  return type >= kGoodsPetLoveDragon
             ? owned.getPetPage(DataTrePet::names(kSavePets)[type - kGoodsPetLoveDragon])
             : owned.getTreasurePage(format("%s_%d", kGrades[type - kGoodsTreasureNormal], number));
}

int drawTreasure(int type) {
  return Random::range(1, DataTrePet::treasureCount(kGrades[type - kGoodsTreasureNormal]));
}

GoodsObject::GoodsObject(int type, int value, Vec2 start) : type_(type), value_(value) { setPosition(start); }

// False when the type has neither figure nor picture. A listed type needs host_ set before the
// call.
bool GoodsObject::buildLook() {
  const Look& look = lookOf(type_);
  if (look.figure) {
    figure_ = add(Armature::create(look.figure), 0, -1, "ANI");
    return true;
  }
  if (!look.picture) return false;
  // Only the treasures' names have a place for the number; the others come out unchanged.
  std::string picture = format(look.picture, value_);
  Ptr<Sprite> icon = Sprite::create(picture);
  if (type_ != kGoodsDia && type_ != kGoodsDStone) icon->setScale(kIconScale);
  add(icon);
  if (look.badge) {
    Ptr<Sprite> badge = Sprite::create(look.badge);
    badge->setPosition(kBadgeAt);
    // As a child of the icon it shrinks and moves with it, and kBadgeAt counts in the icon's
    // space.
    icon->add(badge);
  }
  // For the stones value_ is an amount. For a treasure it is the number that chose the picture, so
  // one piece is listed.
  bool amount = type_ == kGoodsTStone || type_ == kGoodsDStone;
  if (look.listed) host_->insertItemResult(picture, amount ? value_ : 1);
  return true;
}

void GoodsObject::play(const char* animation) {
  if (figure_) figure_->play(animation, Armature::Loop::Yes);
}

bool GoodsObject::createGoods(StageHost* host, bool fromPet) {
  host_ = host;
  // The host is asked first, so refused goods leave no row in the result.
  if (!host->takesGoods(type_) || !buildLook()) return false;

  Ptr<Action> fall;
  float aside = 0;
  if (fromPet) {
    fall = moveTo(Random::real(0.3f, 0.6f), {x(), 400});
    aside = static_cast<float>(Random::range(-25, 25));
  } else {
    // Drawn in this order: where it lands, the arc, its time.
    int edge = static_cast<int>(host->getPlayer()->width());
    float end = static_cast<float>(Random::range(edge, static_cast<int>(kCanvas.width) - edge));
    int across = Random::range(-100, 100), up = Random::range(-100, 100);
    double flight = Random::real(0.4f, 0.8f);
    fall = bezierTo(flight, position(), {(x() + end) / 2 + across, 700.0f + up}, {end, host->goodsDeck()});
    // The bounce goes on in the direction of the flight.
    aside = x() < end ? 50 : -50;
    play("Animation_Idle");
  }
  const double seconds = Random::real(0.2f, 0.4f);
  const float height = static_cast<float>(Random::range(15, 30));
  Ptr<Action> bounce = jumpBy(seconds, {aside, 0}, height, Random::range(1, fromPet ? 2 : 3));
  // A figure waits 1.5 seconds without pulsing. Everything else pulses four times half a second
  // and rests 0.1, which gives the angler 2.1 seconds.
  bool waitsStill = figure_ && !fromPet;
  Ptr<Action> wait = waitsStill ? delay(kFigureWaits) : sequence({repeat(pulse(0.25), 4), delay(0.1)});
  // collectable_ is cleared before the flight to the counter, so walking into the drop on its way
  // there doesn't start a second collection.
  run(sequence({fall, bounce, call([this] { collectable_ = true; }), wait,
                call([this] { collectable_ = false; }),
                easeIn(moveTo(kToCounter, host->goodsCounter(type_)), 5), call([this, fromPet] {
                  if (figure_ || fromPet) playSound();  // the others fly home in silence
                  pay();
                }),
                delay(fromPet ? 0.1 : 0), call([this] { finish(); })}));
  schedule("update", 0.01, [this](float) { waitForAngler(); });
  return true;
}

// host_ stays null here, so the chain ends in removeSelf() and not in pay() and finish(), which
// need the host. Gold has a figure, and buildLook() returns before it would use the host.
void GoodsObject::createGoodsInAutoScene() {
  buildLook();
  if (figure_) figure_->setSpeed(Random::real(1, 1.2f));
  play("Animation_Idle");
  run(sequence({delay(1.5), call([this] {
                  playSound();
                  play("Animation_Get");
                }),
                delay(1.5), call([this] { setVisible(false); }), delay(2), removeSelf()}));
}

void GoodsObject::waitForAngler() {
  if (held() || !collectable_) return;
  if (host_->getPlayer()->getCollisionRect().meets(Rect::around(position(), kTouchBox))) CatchGoods(0);
}

// Once paid, a further call must do nothing: stopActions() would drop the finish() that is still
// to come. Before that, a call may cut in at any point of the fall, the wait or the flight.
void GoodsObject::CatchGoods(float wait) {
  if (removed_ || paid_) return;
  collectable_ = false;
  stopActions();
  Actions steps{delay(wait)};
  if (type_ == kGoodsGold) {
    steps.push_back(call([this] { play("Animation_Get"); }));
  } else {
    // Two pulses of 0.1 seconds and 0.3 of flight, so payment comes half a second after the wait.
    // The pulses also bring the scale back to 1 if an earlier one was cut short.
    steps.push_back(repeat(pulse(0.05), 2));
    steps.push_back(easeIn(moveTo(kCollected, host_->goodsCounter(type_)), 5));
  }
  steps.push_back(call([this] {
    playSound();
    pay();
  }));
  steps.push_back(delay(0.1));
  steps.push_back(call([this] { finish(); }));
  run(sequence(steps));
}

void GoodsObject::playSound() const { sounds()->playSoundEffect(lookOf(type_).sound); }

void GoodsObject::pay() {
  // The exchange stands first, so paid_ is set even for a drop that was paid ahead, and
  // CatchGoods() turns later calls away.
  if (!std::exchange(paid_, true) && !paidAhead_) host_->catchGoods(type_, value_);
}

// Hidden at once; it stays in the scene's list a little, since somebody may be going through that now.
void GoodsObject::finish() {
  // Must come before run() below, or it would stop the removal as well.
  stopActions();
  unscheduleAll();
  removed_ = true;
  setVisible(false);
  // The host forgets the drop half a second before the node leaves the scene.
  run(sequence({delay(1.5), call([this] { host_->removeGoodsObject(this); }), delay(0.5), removeSelf()}));
}

}  // namespace game
