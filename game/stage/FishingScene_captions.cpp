// The big captions with their voices, and the bars for time and health.
#include <algorithm>

#include "engine/Format.h"
#include "game/core/Chance.h"
#include "game/core/SoundManager.h"
#include "game/player/UserData.h"
#include "game/stage/FishingScene.h"
#include "game/stage/StageSounds.h"

namespace game {

namespace {

// Shown as 0:10, which at 60 ticks a second lasts nearly 17 real seconds. Exactly 1000 is already
// red.
constexpr int kHurry = 1000;  // ticks; from there on the clock is red
constexpr Color kLate{255, 79, 109};

struct Caption {
  const char* animation;
  Sound sound;
};
// Indexed by TextEffect, so the order must follow that enum. The empty entry at 0 stands for no
// caption.
constexpr Caption kCaptions[] = {{},
                                 {"Animation_ReadyGo", Sound::ReadyGo},
                                 {"Animation_Clear", Sound::Fanfare},
                                 {"Animation_GameOver", Sound::GameOver},
                                 {"Animation_TimeOver", Sound::TimeOver},
                                 {"Animation_BossWarning", Sound::BossWarning},
                                 {"Animation_Warning", Sound::LowHealth},
                                 {"Animation_Fever", Sound::VoiceFever}};

int captionOf(const std::string& animation) {
  // Starts at 1, as the entry at 0 has no animation name to compare with. An unknown name gives 0,
  // which none of the captions uses.
  for (int effect = FishingScene::ReadyGo; effect <= FishingScene::Fever; ++effect)
    if (animation == kCaptions[effect].animation) return effect;
  return 0;
}

// Now and then a voice tells the end of a run.
Sound captionSound(int effect) {
  const Sound sound = kCaptions[effect].sound;
  // The roll is made only for the two endings that have voices; all others keep their usual sound.
  if (!hasVoices() || (effect != FishingScene::GameOver && effect != FishingScene::TimeOver) || !chance(30))
    return sound;
  if (effect == FishingScene::TimeOver) return Sound::VoiceTimeOver;
  const bool first = chance(50);
  if (player()->isDog()) return first ? Sound::DogGameOver1 : Sound::DogGameOver2;
  return first ? Sound::CatGameOver1 : Sound::CatGameOver2;
}

}  // namespace

void FishingScene::gameTextEffect(int effect, bool aloud) {
  // From here on only the replacement counts, also for the question whether the run ends. A 0
  // shows nothing and leaves a current caption alone.
  effect = captionInstead(effect);
  const bool givesWay = effect == Warning || effect == Fever;
  if (!effect || (givesWay && textEffect_ && textEffect_->playing())) return;
  // The run is stopped before the caption plays; payment waits for its start and the result for
  // its end, both in textEffectEvent().
  if (isEnd(effect)) {
    gamePause();
    endPlay();
  }
  // One armature serves all captions, so a new caption replaces the one before it.
  if (!textEffect_) {
    textEffect_ = add(Armature::create("Ani_TextEffect"), depths_.caption);
    textEffect_->setPosition(kCentre);
    textEffect_->onEvent([this](Armature*, Armature::Event event, const std::string& animation) {
      textEffectEvent(event, animation);
    });
  }
  textEffect_->setVisible(true);
  if (aloud) sounds()->playSoundEffect(captionSound(effect));
  textEffect_->play(kCaptions[effect].animation);
  captionShown(effect);
}

void FishingScene::gameTextEffectStop(bool onlyWarning) {
  // With onlyWarning any other caption plays on, so recovering health can't wipe out "Go!" or an
  // ending.
  if (!textEffect_ || (onlyWarning && captionOf(textEffect_->animation()) != Warning)) return;
  textEffect_->stop();
  textEffect_->setVisible(false);
}

void FishingScene::textEffectEvent(Armature::Event event, const std::string& animation) {
  const int effect = captionOf(animation);
  if (event == Armature::Event::Started) {
    if (isEnd(effect)) startEnd();
  } else if (event == Armature::Event::LoopCompleted) {
    // The warning's animation loops, so it is stopped here after its first round.
    if (effect == Warning) gameTextEffectStop(true);
  } else if (isEnd(effect)) {
    gameResult();
  } else if (effect == ReadyGo && !pausePanel_->visible()) {
    // The pause is lifted before startRun(), so the actors move again when the clock starts.
    if (paused_) gameResume();
    startRun();
    if (hasVoices() && chance(30)) sounds()->playSoundEffect(Sound::VoiceStart);
  }
}

void FishingScene::startEnd() {
  // Paid before collecting, while the goods still lie there and are counted as on their way. When
  // they reach their counters afterwards, paid_ keeps a later call from paying them again.
  payTakings();
  collectGoods();
}

// The clock is meant to be slow: it shows a tick as a hundredth of a second, though a second has only 60, so
// its minute lasts 100 seconds.
void FishingScene::writeTime(int left) {
  left = std::max(left, 0);  // the clock may run on while a beaten boss leaves
  Text* time = hud<Text>("Text_Timer");
  // 6000 ticks make a shown minute: 7550 give 1 minute, and 75 hundreds modulo 60 leave 15, so
  // 1:15 is written.
  time->setText(format("%d:%.2d", left / 6000, left / 100 % 60));
  time->setTextColor(left > kHurry ? kWhite : kLate);
}

void FishingScene::drawHealth(double health, double full) {
  // A full health of 0 gives an empty bar instead of a division by zero. The bar stays within 0 to
  // 100, while the text shows the health as it is: 30 of 120 fill 25 percent.
  auto percent = static_cast<float>(full > 0 ? std::clamp(health / full * 100, 0.0, 100.0) : 0);
  hud<LoadingBar>("LoadingBar_HP")->setPercent(percent);
  hud<Text>("Text_HP")->setText(format("HP %.0f/%.0f", health, full));
  drawGlint(percent);
}

void FishingScene::drawGlint(float percent) {
  const GlintWay way = glintWay();
  Widget* glint = hud("GaugeEffect");
  // The glint follows the end of the bar: with a start of 100 and 2 per percent, 25 percent put it
  // at 150. Outside the range given by glintWay() it is hidden.
  glint->setX(percent * way.perPercent + way.start);
  glint->setVisible(glint->x() >= way.first && glint->x() <= way.last);
}

}  // namespace game
