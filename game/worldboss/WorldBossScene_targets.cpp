// The targets on the kraken, his health, and the captions that begin and end the fight.
#include <algorithm>

#include "engine/Random.h"
#include "game/core/SoundManager.h"
#include "game/player/UserData.h"
#include "game/worldboss/FightZ.h"
#include "game/worldboss/WorldBossScene.h"

namespace game {

namespace {

// Keeps the kraken's targets on his bones, marks his losses on the health bar and decides which
// caption ends the fight. setTarget makes the markers hidden; showTarget, hideTarget and the hits
// only switch their visibility, and schTargetUpdate moves the visible ones. ended_ is set by an
// end caption and holds back later ones.
constexpr float kBarHeight = 605;

}  // namespace

// Each sits on the bone whose name it has.
void WorldBossScene::setTarget() {
  // The marker's name is the bone that schTargetUpdate() looks up, so it must match the skeleton.
  auto marker = [this](const char* bone) {
    Ptr<Skeleton> made = Skeleton::create("Ani/kraken_throw.json", "Ani/kraken_throw.atlas");
    made->setName(bone);
    made->setAnimation("target", true);
    made->setVisible(false);
    add(made, FightZ::Target);
    return made.get();
  };
  headMarker_ = marker("head");
  for (const char* bone : {"legA15", "legA16", "legA17", "legA18"}) leftArmMarkers_.push_back(marker(bone));
  for (const char* bone : {"legA4", "legA7", "legA8", "legA9"}) rightArmMarkers_.push_back(marker(bone));
}

std::vector<Skeleton*> WorldBossScene::markers() const {
  std::vector<Skeleton*> all{headMarker_};
  for (const auto* arm : {&leftArmMarkers_, &rightArmMarkers_})
    all.insert(all.end(), arm->begin(), arm->end());
  return all;
}

void WorldBossScene::schTargetUpdate() {
  for (Skeleton* marker : markers())
    if (marker->visible()) marker->setPosition(boss_->getPosBone(marker->name()));
}

// Young krakens leave some of their targets out.
void WorldBossScene::showTarget(Place place) {
  sounds()->playSoundEffect(Sound::Target);
  if (place == Head) {
    headMarker_->setVisible(true);
  } else {
    const int level = player()->getWBLevel();
    // Below level 2 one of the first three and the fourth are left out, so two show; at levels 2
    // and 3 one is left out; from level 4 on -1 matches none and all four show.
    const int missing = level >= 4 ? -1 : Random::range(0, level < 2 ? 2 : 3);
    int number = 0;
    for (Skeleton* marker : place == OnLeftArm ? leftArmMarkers_ : rightArmMarkers_) {
      marker->setVisible(number != missing && (level >= 2 || number != 3));
      ++number;
    }
  }
  // Hidden markers don't follow their bones, so those just shown are moved to their places at
  // once.
  schTargetUpdate();
}

void WorldBossScene::hideTarget() {
  for (Skeleton* marker : markers()) marker->setVisible(false);
}

bool WorldBossScene::hasTarget(bool left) const {
  return std::ranges::any_of(left ? leftArmMarkers_ : rightArmMarkers_,
                             [](const Skeleton* marker) { return marker->visible(); });
}

// --- his health

void WorldBossScene::setBossHPBar() {
  drawHealth(boss_->hp(), boss_->maxHp());
  // Less than a whole point gives no spark: from 500 to 499.4 is 0.6, cut to 0. Such losses don't
  // add up, as lastBossHp_ is renewed below in any case.
  if (static_cast<int64_t>(lastBossHp_ - boss_->hp()) >= 1)
    showBossHit(hud<LoadingBar>("LoadingBar_HP")->percent());
  lastBossHp_ = boss_->hp();
}

void WorldBossScene::showBossHit(float percent) {
  const GlintWay way = glintWay();
  // At 40 percent, with 5 per percent and a start of 100, the spark stands at 300.
  showSpark(hud_, {percent * way.perPercent + way.start, kBarHeight});
}

// --- captions

// A fight in which the kraken died is won, whatever ended it.
int WorldBossScene::captionInstead(int effect) {
  // 0 stands for no caption: the end has been shown already.
  if (ended_) return 0;
  return isEnd(effect) && boss_->isDead() ? Clear : effect;
}

void WorldBossScene::captionShown(int effect) {
  ended_ = isEnd(effect);
  if (effect == ReadyGo) {
    gameResume();
    // The game resumes at once, but the run starts after kPullsAfter seconds.
    run(sequence({delay(kPullsAfter), call([this] { startRun(); })}));
  }
  if (effect == Clear) showStory("WB_Clear");
  if (effect == GameOver) showStory("WB_Fail");
}

}  // namespace game
