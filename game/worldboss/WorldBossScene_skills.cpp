// The kraken's tentacles in the water, and the angler's end.
#include "engine/Random.h"
#include "game/core/Chance.h"
#include "game/core/SoundManager.h"
#include "game/stage/Player.h"
#include "game/worldboss/BossSkillObject.h"
#include "game/worldboss/FightZ.h"
#include "game/worldboss/WorldBossScene.h"

namespace game {

namespace {

// Sends the kraken's arms into the water for a skill, and plays the angler's defeat. showSkill
// places and starts members of skills_; skillShowing_ then bars another skill until endSkill
// clears it and lets the kraken idle. The defeat runs from effectGameOver, which stops play and
// closes in, to gameOver, which moves the camera back before the caption.
constexpr int kMostColumns = 5;
constexpr float kFirstColumn = 95.5f, kColumnWidth = 189, kDeck = 175, kSideDeck = 185;

}  // namespace

void WorldBossScene::showSkill(int skill) {
  if (std::exchange(skillShowing_, true)) return;
  auto send = [&](size_t arm, int z, Vec2 place, bool fromLeft = false, int sway = 0) {
    skills_[arm]->setZ(z);
    skills_[arm]->setPosition(place);
    skills_[arm]->playSkill(skill, fromLeft, sway);
  };
  auto column = [&](size_t arm) {
    send(arm, FightZ::Skill, {kFirstColumn + kColumnWidth * static_cast<float>(arm), kDeck});
  };
  switch (skill) {
    case FallingArms: {
      // A second pass is made if the first drew fewer than two columns. One column after both
      // passes is enough.
      int columns = 0;
      for (int pass = 0; pass < 2 && columns < 2; ++pass)
        for (size_t arm = 0; arm < skills_.size(); ++arm)
          if (chance(50) && columns < kMostColumns) {
            column(arm);
            ++columns;
          }
      if (columns > 0) return;
      // Nobody was drawn, so the arms 2 and 3 fall, at 95.5 + 189 * 2 = 473.5 and at 662.5.
      column(2);
      return column(3);
    }
    case SweepFromLeft:
      return send(0, FightZ::SideArm, {0, kSideDeck});
    case SweepFromRight:
      return send(0, FightZ::SideArm, {kCanvas.width, kSideDeck});
    case BothSides: {
      // Drawn once, so that both arms get the same sway.
      const int sway = Random::range(0, 9);
      send(0, FightZ::SideArm, {0, kSideDeck}, true, sway);
      return send(1, FightZ::SideArm, {kCanvas.width, kSideDeck}, false, sway);
    }
    case Slam:
      return send(0, FightZ::Skill, {static_cast<float>(Random::range(100, 1036)), kDeck});
    default:
      // No arm was sent that could end this skill, so the flag set above is cleared here.
      endSkill();
  }
}

void WorldBossScene::endSkill() {
  // The order matters: for a dead kraken the flag stays set, so he neither idles nor starts
  // another skill.
  if (boss_->state() != Dead && std::exchange(skillShowing_, false)) boss_->idle();
}

void WorldBossScene::stopSkill() {
  for (BossSkillObject* skill : skills_) skill->endProcess();
}

// --- the angler's end: the moment stands still, and the camera closes on him

void WorldBossScene::effectGameOver() {
  endPlay();
  sounds()->stopEffect(Sound::Sweep);
  angler_->effectEmoticon(Player::CriesOn, true);
  angler_->cancelIncible();
  stopActions();  // whatever shook the scene
  // Half the way to the centre: 300 to its right gives a shift of -150.
  closeUp((kCentre - angler_->position()) / 2);
  once("gameOver", kMoment, [this](float) { gameOver(); });
}

void WorldBossScene::gameOver() {
  endCloseUp([this] { gameTextEffect(GameOver); });
}

}  // namespace game
