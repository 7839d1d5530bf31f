#include "game/aquarium/FishBowlLayer.h"

#include <algorithm>
#include <climits>

#include "engine/Animation.h"
#include "engine/Format.h"
#include "engine/Random.h"
#include "game/aquarium/CatchFish.h"
#include "game/core/Numbers.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/HubMemory.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/BowlGold.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"

namespace game {

namespace {

enum Z { kWaterZ = 2, kFishZ = 3, kPlantsZ = 4, kPanelZ = 5, kCoinZ = 6 };
constexpr float kSand = 60;
constexpr double kSinking = 250;                // points a second
constexpr double kGone = 0.5, kSnatched = 0.1;  // seconds
constexpr Vec2 kGoldCounter{794, 600}, kChest{826, 74};
constexpr Vec2 kChestInButton{56, 62};

constexpr const char *kBehind = "", *kBefore = "_Front";  // in the names of its figures
std::string waterFile(int bowl, const char* half) {
  return format("Ani/Aquarium_%d%s.ExportJson", bowl, half);
}

int shower(int64_t gold) {
  struct Rain {
    int64_t above;
    int coins;
  };
  for (const Rain& rain : {Rain{500000, 200}, {100000, 100}, {50000, 75}, {10000, 50}, {1000, 25}})
    if (gold > rain.above) return rain.coins;
  return 5;
}

Ptr<Armature> coinFigure() {
  Ptr<Armature> coin = Armature::create("Ani_Gold");
  coin->play("Animation_Idle", Armature::Loop::Yes);
  return coin;
}

void goodsAniGet(Armature* coin) {
  sounds()->playSoundEffect(Sound::CoinInWater);
  coin->play("Animation_Get");
}

}  // namespace

FishBowlLayer::FishBowlLayer(int bowlNumber)
    : number_(bowlNumber), root_(centredLayout("Csb/FishbowlLayer.csb")) {
  hubMemory()->LastBowlIndex = number_;
  const BowlGold earned(bowlOf(number_), number_);
  goldInBowl_ = earned.gold;
  if (StructBowl* bowl = ownBowl(number_)) {
    bowl->savegold = earned.gold;
    bowl->time = earned.since;
  }
  goldCap_ = earned.most;
  goldPerHour_ = earned.hourly;

  add(root_, kPanelZ);
  chest_ = root_->find("Panel_UI")->find<Button>("Button_Gold");
  setButtonEvent();
  setBG();
  createFish();
  schCount();
  schedule("schCount", 0.1, [this](float) { schCount(); });
}

void FishBowlLayer::setButtonEvent() {
  chest_->find("Bg_Aquarium_capacity_effect")
      ->run(forever(sequence({fadeIn(0.3), delay(0.2), fadeOut(0.3)})));
  Ptr<Armature> hand = Armature::create("Ani_Effect_Tutorial");
  hand->setPosition(kChestInButton);
  hand->play("Animation1", Armature::Loop::Yes);
  chest_->add(hand, 4, -1, "Ani_Effect_Tutorial");
  onPress(
      chest_, [this](Widget*) { Button_Gold(); }, Press{.sound = Sound::None});
}

// The last level keeps its number here; the list of bowls calls it MAX.
void FishBowlLayer::setBG() {
  const int level = bowlOf(number_).level;
  root_->find<Text>("Text_MapName")
      ->setText(text(format("Bowl%d", number_)) + " " +
                (level <= kBowlLevels ? format(text("level"), level) : text("levelmax")));
  water(kBehind, kWaterZ, "BG");
  water(kBefore, kPlantsZ, "Front");
}

// The fish swim between its two halves.
void FishBowlLayer::water(const char* half, int z, const char* name) {
  Armature::addFile(waterFile(number_, half));
  Ptr<Armature> water = Armature::create(format("Aquarium_%d%s", number_, half));
  water->setPosition(kCentre);
  water->play("animation", Armature::Loop::Yes);
  add(water, z, -1, name);
}

void FishBowlLayer::forgetWater() {
  for (size_t bowl = 1; bowl <= player()->bowls.size(); ++bowl)
    for (const char* half : {kBehind, kBefore}) Armature::removeFile(waterFile(static_cast<int>(bowl), half));
}

void FishBowlLayer::createFish() {
  const StructBowl& bowl = bowlOf(number_);
  for (size_t i = 0; i < bowl.fish.size(); ++i) {
    Ptr<CatchFish> fish = make<CatchFish>(this, bowl.fish[i], bowl.time[i]);
    const int x = Random::range(100, 1036), y = Random::range(100, 540);
    fish->setPosition(static_cast<float>(x), static_cast<float>(y));
    fish->moveAround();
    add(fish, kFishZ);
    fish_.push_back(fish);
  }
}

void FishBowlLayer::schCount() {
  chest_->find<Text>("Text_GoldCount")
      ->setText(UtilManager::numberWithComma(goldInBowl_) + "/" +
                UtilManager::numberWithDelimiterChar(goldCap_));
  const int64_t missing = goldCap_ - goldInBowl_;
  const bool earns = !fish_.empty() && goldPerHour_ > 0;
  // Until it is full, reckoned with the fish that were there as the bowl was opened, also when some are taken
  // out.
  chest_->find<Text>("Text_GoldCount_MaxTime")
      ->setText(format("%02dh:%02dm", static_cast<int>(earns ? missing / goldPerHour_ : 0),
                       static_cast<int>(earns ? missing % goldPerHour_ * 60 / goldPerHour_ : 0)));
  chest_->find<Text>("Text_FishCount")
      ->setText(format("%d/%d", static_cast<int>(fish_.size()),
                       player()->getMaxSizeInBowl(number_, bowlOf(number_).level)));
  for (const char* sign : {"Bg_Aquarium_capacity_effect", "Ani_Effect_Tutorial"})
    chest_->find(sign)->setVisible(missing <= 0);
}

// --- coins

void FishBowlLayer::actDropMoney(Vec2 position, int64_t gold) {
  Ptr<Button> coin = make<Button>();
  Ptr<Armature> figure = coinFigure();
  coin->setSize(figure->size());
  coin->setPosition(position);
  figure->setPosition(coin->size().width / 2, coin->size().height / 2);
  coin->add(figure, 0, -1, "ANI");
  add(coin, kCoinZ);
  goldInFlight_ += gold;
  keep();

  auto arrive = [this, gold, coin = coin.get(), figure = figure.get()] {
    coin->setTouchEnabled(false);
    goodsAniGet(figure);
    insertGold(gold);
  };
  const double fall = std::max(0.0, (position.y - kSand / 2) / kSinking);
  coin->run(sequence({moveTo(fall, {position.x, kSand}), delay(0.5), easeIn(moveTo(0.7, kChest), 5),
                      call(arrive), delay(kGone), removeSelf()}));
  coin->setWakeful(true);  // fast taps may take coins that lie over each other
  coin->onTouch([this, gold, figure = figure.get()](Widget* coin, TouchPhase phase) {
    if (phase != TouchPhase::Ended) return;
    coin->stopActions();
    coin->setTouchEnabled(false);
    figure->play("Animation_Get");
    insertGold(gold);
    coin->run(sequence({delay(kSnatched), removeSelf()}));
  });
}

void FishBowlLayer::insertGold(int64_t gold) {
  goldInBowl_ = std::min(goldInBowl_ + gold, goldCap_);
  goldInFlight_ -= gold;
  keep();
}

void FishBowlLayer::Button_Gold() {
  const int64_t gold = goldInBowl_;
  if (gold <= 0) return;
  achievements()->addQuestCount("DBowlGold", 1, kSaveNow);
  achievements()->addAchieveCount("BowlGold", static_cast<int>(std::min<int64_t>(gold, INT_MAX)), kSaveNow);
  data()->plusUserData(Purse::Gold, gold, kSaveNow);
  goldInBowl_ = 0;
  keep();
  data()->requestSaveBowlData(number_, false);
  data()->requestSaveUserData();
  effectGetGold(gold);
}

// Out of the chest, and up to the counter.
void FishBowlLayer::effectGetGold(int64_t gold) {
  for (int coins = shower(gold); coins > 0; --coins) {
    const Vec2 burst{static_cast<float>(Random::range(-40, 40)), static_cast<float>(Random::range(-20, 20))};
    const double rise = 0.1 + Random::unit() * 0.2, rest = 0.2 + Random::unit() * 0.3;
    Ptr<Armature> coin = coinFigure();
    coin->setPosition(kChest);
    add(coin, kCoinZ);
    coin->run(sequence({moveBy(rise, burst), delay(rest), backIn(moveTo(0.5, kGoldCounter)),
                        call([coin = coin.get()] { goodsAniGet(coin); }), delay(kGone), removeSelf()}));
  }
}

// --- the record

// Gold and times together: one without the other would pay twice, or not at all.
void FishBowlLayer::keep() const {
  StructBowl* bowl = ownBowl(number_);
  if (!bowl) return;
  bowl->savegold = std::min(goldInBowl_ + goldInFlight_, goldCap_);
  bowl->fish.clear();
  bowl->time.clear();
  for (const Ptr<CatchFish>& fish : fish_) {
    bowl->fish.push_back(fish->name());
    bowl->time.push_back(fish->entryTime());
  }
}

void FishBowlLayer::removeFishObject(CatchFish* fish) {
  std::erase(fish_, Ptr<CatchFish>(fish));
  saveBowlFishInfo();
}

void FishBowlLayer::saveBowlFishInfo() {
  keep();
  data()->requestSaveBowlData(number_, false);
}

void FishBowlLayer::exitLayer() {
  saveBowlFishInfo();
  removeFromParent();
}

void FishBowlLayer::setToneDown() {
  Ptr<ColorBox> shade = make<ColorBox>();
  shade->setOpacity(110);
  add(shade, kPanelZ);
}

}  // namespace game
