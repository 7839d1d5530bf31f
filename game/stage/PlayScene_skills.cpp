// The net, the pets, and fishing by itself.
#include <algorithm>

#include "engine/Director.h"
#include "engine/Format.h"
#include "engine/Random.h"
#include "game/character/SkinManager.h"
#include "game/core/UtilManager.h"
#include "game/hub/HubMemory.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/stage/FishObject.h"
#include "game/stage/Hook.h"
#include "game/stage/PetObject.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/Ship.h"
#include "game/stage/SpawnManager.h"
#include "game/stage/StageSounds.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/ui/Pictures.h"

namespace game {

namespace {

constexpr const char* kSkills[] = {"Btn_Skill", "Btn_Skill_Pet"};
constexpr int kSeeThrough = 80, kFade = 12;  // opacity, and its change in a frame
constexpr Vec2 kHookHangs{0, 30};
constexpr Size kHookSeen{40, 50};
constexpr double kVeilLifts = 0.4;
constexpr int64_t kPetCool = 1000;  // hundredths of a second
constexpr double kAskAgain = 3;
constexpr float kCallerScale = 2.4f, kCallerSinks = 70;
constexpr const char *kNet = "m_AniSkill_Net", *kMovePoint = "movepoint";

int netCoolMax() { return static_cast<int>(stats()->getNowItemNetCT() * 100); }

// One skill button: how much of its waiting is over.
void drawCool(Widget* button, int64_t cool, int64_t full) {
  bool ready = cool < 1;
  button->setEnabled(ready);
  Text* seconds = button->find<Text>("Text_SkillCool");
  seconds->setVisible(!ready);
  seconds->setText(std::to_string((cool + 99) / 100));  // 0 is ready
  float done = full > 0 ? 100.0f * (full - cool) / full : 100;
  button->find<LoadingBar>("LoadingBar_SkillCool")->setPercent(ready ? 100 : done);
}

}  // namespace

// --- the net: a cry, thunder, and everything in the water comes aboard

void PlayScene::useNet() { specialItem(true); }

bool PlayScene::mayThrowNet() const {
  return !angler_->isDead() && isRunning() && fight_ == BossFight::None && !netRunning_;
}

void PlayScene::specialItem(bool paid) {
  if (!mayThrowNet()) return;
  if (paid && player()->getItem("net") < 1) return;
  freeze_ = 0;
  shocked_ = false;
  netRunning_ = true;
  if (paid) {
    netCool_ = netCoolMax();
    data()->addItem("net", -1);
    hud("Btn_Skill")->find<Text>("Text_SkillCount")->setText(std::to_string(player()->getItem("net")));
    drawItemCooltime();
    achievements()->addQuestCount("DNet", 1, true);
    achievements()->addAchieveCount("UseItemCount", 1, true);
    bool dog = player()->isDog();
    stageSound(kVoiceSkill + (dog ? 1 : 0));
    Skeleton* cry = skillEffect(introEffect_, dog ? "Effect_skill_m" : "Effect_skill_w", "m_AniSkill_Intro");
    cry->onComplete = [this](const std::string&) { skillThunder(); };
    showCaller(cry);
  }
  // Only the clocks stand still: the water goes on below the veil.
  paused_ = true;
  startPause();
  Ptr<Panel> veil = make<Panel>();
  veil->setSize(kCanvas);
  veil->setFill({0, 0, 0, 160});
  veil->setTouchEnabled(true);
  veil->setName("Panel_back");
  add(veil, StageZ::Veil);
  ship_->setZ(StageZ::AboveVeil);
  angler_->setZ(StageZ::AboveVeil);
  for (const Ptr<FishObject>& fish : std::vector(fishes_)) {
    fish->stopFishAction();
    fish->setZ(StageZ::AboveVeil);
  }
  if (!paid) skillThunder();
}

// The angler, as dressed, rides on the band of the cry.
void PlayScene::showCaller(Skeleton* cry) {
  Armature* caller = childOf<Armature>(cry, "caller", 1, [] {
    Ptr<Armature> figure = make<SkinManager>()->createIdlePlayer();
    figure->setScale(kCallerScale);
    figure->setSpared(true);  // breathes on in a pause
    return figure;
  });
  auto follow = [cry, caller](float = 0) {
    caller->setPosition(cry->bonePosition("hero") - Vec2{0, kCallerSinks});
  };
  cry->schedule("caller", 0, follow);
  follow();
}

Skeleton* PlayScene::skillEffect(Weak<Skeleton>& effect, const char* file, std::string_view name) {
  if (!effect) {
    Ptr<Skeleton> made = Skeleton::create(format("Ani/%s.json", file), format("Ani/%s.atlas", file));
    effect = made;
    made->setName(name);
    add(made, StageZ::Skill);
  }
  effect->setPosition(kCentre);
  effect->setVisible(true);
  effect->setAnimation("animation", false);
  return effect.get();
}

void PlayScene::skillThunder() {
  stageSound(kSoundThunder);
  Skeleton* thunder = skillEffect(thunderEffect_, "Effect_skill_thunder", "m_AniSkill_Thunder");
  thunder->onEvent = [this](const std::string& event) {
    if (event == "net_start") throwNet();
  };
  for (const Ptr<FishObject>& fish : std::vector(fishes_)) {
    fish->stopActions();
    fish->aniCatch();
  }
}

void PlayScene::throwNet() {
  Skeleton* net = skillEffect(netEffect_, "Effect_skill_net", kNet);
  net->onEvent = [this](const std::string& event) {
    if (event == "move_start") carryNet();
  };
  net->onComplete = [this](const std::string&) { endNet(); };
  for (const Ptr<FishObject>& fish : std::vector(fishes_)) fish->centerNetAction();
}

void PlayScene::carryNet() {
  if (!netEffect_) return;
  auto bag = [this] { return netEffect_->toParent() * netEffect_->bonePosition(kMovePoint); };
  Vec2 deck = ship_->position() + Vec2{0, ship_->height() / 2};
  netEffect_->run(
      sequence({bezierTo(0.5, bag(), {deck.x < kCentre.x ? 1036.0f : 100.0f, 640}, deck), delay(1)}));
  schedule("schNetMoveStart", 0.01, [this, bag](float) {
    if (!netEffect_) return;
    for (const Ptr<FishObject>& fish : fishes_) fish->setPosition(bag());
  });
}

// Behind all that stood above it, which is in the light already.
void PlayScene::liftVeil() {
  auto* veil = child<Panel>("Panel_back");
  if (!veil) return;
  veil->setName({});
  veil->setTouchEnabled(false);
  veil->setZ(StageZ::Sea);
  veil->run(sequence({fadeOut(kVeilLifts), removeSelf()}));
}

void PlayScene::endNet() {
  unschedule("schNetMoveStart");
  liftVeil();
  if (netEffect_) netEffect_->setVisible(false);
  if (thunderEffect_) thunderEffect_->setVisible(false);
  if (introEffect_) introEffect_->setVisible(false);
  endPause();
  for (const Ptr<FishObject>& fish : std::vector(fishes_)) fish->endNetAction();
  ship_->setZ(StageZ::Ship);
  angler_->setZ(StageZ::Angler);
  netRunning_ = false;
  gameResume();
  callingBoss();
  spawner_->SpawnNormalWithCount(Random::range(20, 30));
}

// --- pets, one after the other

void PlayScene::specialPet() {
  if (angler_->isDead() || !isRunning() || fight_ != BossFight::None || petCool_ > 0 || petOrder_.empty())
    return;
  int number = petOrder_.back();
  petOrder_.pop_back();
  initPetButton();
  petCool_ = kPetCool;
  Ptr<PetObject> pet = make<PetObject>(this, number);
  add(pet, StageZ::Pet);
  pets_.push_back(pet);
  drawItemCooltime();
}

void PlayScene::initPetButton() {
  Button* button = hud<Button>("Btn_Skill_Pet");
  button->setVisible(!petOrder_.empty());
  button->find("Text_SkillCount")->setVisible(false);
  if (petOrder_.empty()) return;
  const ObjTrePet& pet = player()->dataTrePet.pets[petOrder_.back() - 1];
  std::string skill = pet.getPetSkillName(), off = skill + "_off.png";
  button->find<LoadingBar>("LoadingBar_SkillCool")->setPicture(skill + ".png");
  UtilManager::changeButtonTexture(button, off, off, off);
}

void PlayScene::drawItemCooltime() {
  Widget* net = hud("Btn_Skill");
  drawCool(net, netCool_, netCoolMax());
  if (player()->getItem("net") < 1) {
    net->setEnabled(false);
    net->find("Text_SkillCool")->setVisible(false);
    net->find<LoadingBar>("LoadingBar_SkillCool")->setPercent(0);
  }
  drawCool(hud("Btn_Skill_Pet"), petCool_, kPetCool);
}

bool PlayScene::liesOnSkill(Vec2 point) const {
  return std::ranges::any_of(kSkills, [&](const char* name) {
    const Widget* button = hud(name);
    return button->visible() && button->canvasBox().contains(point);
  });
}

void PlayScene::showHookBehindSkills() {
  const Rect hook = Rect::around(toCanvas(hook_->position() - kHookHangs), kHookSeen);
  for (const char* name : kSkills) {
    Widget* button = hud(name);
    const int wanted = button->canvasBox().meets(hook) ? kSeeThrough : 255;
    button->setOpacity(button->opacity() + std::clamp(wanted - button->opacity(), -kFade, kFade));
  }
}

void PlayScene::petAutoFish() {
  if (fishes_.empty()) return;
  Ptr<FishObject> fish = Random::any(fishes_);
  if (fish->x() >= 10 && fish->x() <= kCanvas.width - 10) fish->fishnetAction();
}

// --- fishing by itself: he rides the ship and pulls as soon as something bites

void PlayScene::schAutoGame() {
  if (!autoGame_) return unschedule("schAutoGame");
  if (paused_ || !isRunning() || fight_ != BossFight::None || netRunning_) return;
  if (!petOrder_.empty() && petCool_ == 0 && chance(1)) specialPet();
  panel("Panel_AutoGo")->setVisible(true);
  angler_->setX(ship_->x());
  if (hook_->isCasting()) {
    float way = angler_->x() - anglerStart_.x;
    if (std::abs(way) > 0.5f) turnAngler(way > 0);
  } else if (phase_ >= Phase::Fishing && hook_->checkCollision()) {
    angler_->setMoving(false);
    if (!shocked_) {
      angler_->pullPole();
      hook_->hookMoveAction();
    }
  }
  anglerStart_ = angler_->position();
}

void PlayScene::restartAutoGame() {
  if (!hubMemory()->AutoPlayEnabled) return;
  heartPaysAgain() ? restart() : exitGame(true);
}

void PlayScene::cancelStopAutoGame() {
  if (panel("Panel_Result")->visible())
    once("restartAutoGame", kAskAgain, [this](float) { restartAutoGame(); });
  else
    gameResume();
  panel("Panel_AutoGo")->setVisible(true);
}

void PlayScene::stopAutoGame() {
  if (!panel("Panel_Result")->visible()) gameResume();
  panel("Panel_AutoGo")->setVisible(false);
  autoGame_ = hubMemory()->AutoPlayEnabled = false;
  unschedule("schAutoGame");
}

}  // namespace game
