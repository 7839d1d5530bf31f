/*
 * Runs the duel with a hooked boss, either by turning a reel or by tapping, chosen at random.
 * Touches lower the boss's health through hit and do nothing else to the duel's outcome; tick, ten
 * times a second, compares the health with what it was, shows the damage and ends the duel when
 * the health or the time is used up. active_ tells whether touches and these endings count: it is
 * false during the pause after wrong turns and once the duel is over. exitBossPanel stops the
 * timers and hands control back to the stage.
 */
#include "game/stage/BossLayer.h"

#include "engine/Format.h"
#include "engine/Random.h"
#include "game/core/Angles.h"
#include "game/core/Chance.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/data/DataMap.h"
#include "game/hub/HubMemory.h"
#include "game/player/StatsManager.h"
#include "game/stage/BossObject.h"
#include "game/stage/Hook.h"
#include "game/stage/PlayScene.h"
#include "game/story/Lessons.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

// What a turn's step and a tap take, as parts of the attack.
constexpr float kTurnHit = 0.06f, kTapHit = 0.28f;
constexpr double kTick = 0.1, kIdle = 0.5, kFade = 0.5, kMissSeconds = 1;
constexpr float kHitX = 390, kHitY = 565, kHitPointsAPercent = 4, kHitRise = 70;
constexpr int kRush = 3;  // a tick takes from 1 to so much of the 100 that a duel begins with
// From one side of the water to the other.
constexpr float kOtherSide = 714;

Ptr<Action> pulse() {
  return sequence({scaleTo(0.25, 1.1f), scaleTo(0.25, 1), scaleTo(0.25, 1.1f), scaleTo(0.25, 1)});
}

}  // namespace

BossLayer::BossLayer(PlayScene* stage) : stage_(stage) {
  Ptr<Widget> layout = centredLayout("Csb/BossBattleLayer.csb");
  add(layout);
  setWakeful(true);
  panel_ = layout->find<Widget>("Panel_BossUI");
  // Each control is kept with its x from the layout, from which makeRoom works out its place for
  // every duel, so that shifts never add up.
  for (const char* name : {"Image_Track", "Image_Reel", "Panel_BossBattle_Tap"})
    controls_.push_back({ui(name), ui(name)->x()});
  Widget* swing = ui("Panel_BossBattle_Swing");
  streak_ = swing->add(make<MotionStreak>(0.35, 0.1f, 15.0f, kWhite, "Effect/motion.png"), 1);
  swing->setTouchEnabled(true);
  swing->onTouch([this](Widget* widget, TouchPhase phase) { onTouchBossSwing(widget, phase); });
  ui("Button_Tap")->onTouch([this](Widget*, TouchPhase phase) { onTouchBossTap(phase); });
  ui("Button_Tap")->setDrummed(true);
}

void BossLayer::initBossPanel() {
  active_ = true;
  timeLeft_ = 100;
  // Needs a boss to be there already. Starting from its present health keeps the first tick from
  // showing damage that this duel didn't do.
  lastHealth_ = stage_->getBoss()->health();
  setVisible(true);
  makeRoom();
  tick();
  sounds()->playSoundEffect(Sound::Duel);
  if (chance(50)) {
    // Drawn before the mode is set, since the arrows and the order on the panel follow it.
    clockwise_ = Random::range(1, 4) <= 2;
    setBossSwingMode();
  } else {
    Random::range(1, 2);  // the variant; both look alike
    setBossTapMode();
  }
  schedule("schBossPanel", kTick, [this](float) { tick(); });
  // Apart from the other timer, so that the time stands still under the network warning while
  // health and bars are still followed.
  schedule("schBossBattlePanel", kTick, [this](float) {
    if (stage_->isNetworkWaitShown()) return;  // the warning lies over the controls
    // A tick takes 2 on average, so the 100 last about 50 ticks or 5 seconds: 3.4 at the fastest,
    // 10 at the slowest.
    timeLeft_ -= Random::range(1, kRush);
  });
}

// The controls stand where the boss doesn't.
void BossLayer::makeRoom() {
  // With the hook right of the middle the controls move 714 to the left, otherwise they stand
  // where the layout has them.
  bool left = stage_->getHook()->x() > kCentre.x;
  for (const auto& [control, x] : controls_) control->setX(left ? x - kOtherSide : x);
}

void BossLayer::tick() {
  BossObject* boss = stage_->getBoss();
  // A boss that is gone counts as beaten, even during the pause after a wrong turn.
  if (!boss) return exitBossPanel(true);
  float percent = boss->fullHealth() > 0 ? boss->health() / boss->fullHealth() * 100 : 0;
  ui<LoadingBar>("LoadingBar_BossHP")->setPercent(percent);
  ui<Text>("Text_BossHP")->setText(format("HP %.0f/%.0f", boss->health(), boss->fullHealth()));
  ui<LoadingBar>("LoadingBar_SwingTime")->setPercent(static_cast<float>(timeLeft_));
  // All hits since the last tick make one number. A loss of 0.6 is cut to 0 and not shown, and as
  // lastHealth_ moves on all the same, it isn't carried over to the next tick; health regained
  // shows nothing either.
  if (int damage = static_cast<int>(lastHealth_ - boss->health()); damage >= 1) showHit(damage, percent);
  lastHealth_ = boss->health();
  // During the pause after wrong turns the bars go on but the duel doesn't end here. The time
  // keeps running, so it may be over on the first tick after the pause.
  if (!active_) return;
  // Checked before the time, so a boss brought to 0 on the last tick is still a win.
  if (boss->health() <= 0) return exitBossPanel(true);
  if (timeLeft_ <= 0) exitBossPanel(false);
}

void BossLayer::showHit(int damage, float percent) {
  // The number starts where the health bar now ends: at 50 percent, 390 + 50 * 4 = 590.
  Vec2 place{kHitX + percent * kHitPointsAPercent, kHitY};
  FishingScene::showSpark(panel_, place);
  Ptr<BitmapLabel> number = make<BitmapLabel>(std::to_string(damage), "Common/Fonts/BossDamage.fnt");
  number->setAnchor({0, 0.5f});
  number->setPosition(place + Vec2{0, 10});
  number->run(sequence({together({moveBy(0.25, {0, kHitRise}), fadeTo(0.25, 100)}), removeSelf()}));
  panel_->add(number, 1);
}

void BossLayer::hit(float share) {
  bossWarningStop();
  // The share goes in as a negative change of health. With an attack of 1000 a tap takes 280 and a
  // step of the reel 60.
  if (BossObject* boss = stage_->getBoss()) boss->addNowBossHp(-share * stats()->getNowAtkData());
}

// --- turning the reel

void BossLayer::setBossSwingMode() {
  spareMisses_ = 1;
  Widget* swing = ui("Panel_BossBattle_Swing");
  swing->setVisible(true);
  ui("Panel_BossBattle_Tap")->setVisible(false);
  ui("Image_Reel")->setRotation(-90);
  ui<Picture>("Image_Track")->setFlipX(!clockwise_);  // its arrows run to the right
  Text* order = ui<Text>("Text_Swing");
  order->setText(format(text("Boss_T_1"), text(clockwise_ ? "Boss_Right_1" : "Boss_Left_1")));
  // A pulse from an earlier duel may have been cut off in mid-swell, so it is stopped and the size
  // reset before a new one begins.
  order->stopActions();
  order->setScale(1);
  order->run(pulse());
  // The panel is kept from duel to duel, so the face is added the first time only.
  if (!swing->has("UI_MissionSpeach2")) {
    Ptr<Sprite> face = Sprite::create("UI_MissionSpeach2.png");
    face->setName("UI_MissionSpeach2");
    face->setPosition(105, 76);
    swing->add(face, 1);
  }
  watchIdle();
}

void BossLayer::onTouchBossSwing(Widget* panel, TouchPhase phase) {
  if (!active_) return;
  if (phase == TouchPhase::Began) {
    // Each new touch brings one free miss again, and a finger on the reel keeps the idle warning
    // away until it lifts.
    spareMisses_ = 1;
    unschedule("idle");
    // Otherwise the trail would run across from where the last touch ended.
    streak_->reset();
    streak_->setPosition(panel->fromCanvas(panel->touch().start));
  } else if (phase == TouchPhase::Moved) {
    turn(panel->fromCanvas(panel->touch().position));
  } else if (phase == TouchPhase::Ended) {
    watchIdle();
  }
}

void BossLayer::turn(Vec2 finger) {
  Widget* reel = ui("Image_Reel");
  float angle = UtilManager::getPointToPointDegree(finger, reel->position());
  // The very first move has no earlier angle and is compared with itself; later ones are compared
  // with the angle of the move before.
  float before = std::exchange(started_, true) ? angle_ : angle;
  angle_ = angle;
  streak_->setPosition(finger);
  reel->setRotation(-UtilManager::angleToDgree(UtilManager::angleForPoint(finger, reel->position())));
  int direction = UtilManager::isRightDirection(before, angle);
  // 2 is neither a hit nor a miss. 1 counts as clockwise and the rest as the other way: with
  // clockwise_ false, a 0 makes both sides of the comparison false, which is a hit.
  if (direction == 2) return;
  (direction == 1) == clockwise_ ? hit(kTurnHit) : failEffectExit();
}

// --- tapping

void BossLayer::setBossTapMode() {
  ui("Panel_BossBattle_Swing")->setVisible(false);
  ui("Panel_BossBattle_Tap")->setVisible(true);
  ui<Text>("Text_Tap")->setText(text("Boss_P_1"));
  ui("light")->setVisible(false);
  Widget* finger = ui("finger");
  // The bobbing never ends by itself, so without this a second one would run on top of that from
  // an earlier duel.
  finger->stopActions();
  finger->run(forever(sequence({moveBy(0.35, {0, 15}), moveBy(0.35, {0, -15})})));
  watchIdle();
}

void BossLayer::onTouchBossTap(TouchPhase phase) {
  if (!active_ || phase == TouchPhase::Moved) return;
  if (phase == TouchPhase::Began) return unschedule("idle");
  // A tap counts when the finger lifts. Other ways for a touch to end do no damage and just start
  // the idle watch again.
  if (phase == TouchPhase::Ended) {
    Widget* light = ui("light");
    // A flash still running isn't started anew, so quick taps share one; each of them still hits.
    if (!light->visible()) light->run(sequence({show(), delay(0.1), hide()}));
    hit(kTapHit);
  }
  watchIdle();
}

// --- who does nothing is warned, who turns the wrong way waits a moment

void BossLayer::watchIdle() {
  schedule("idle", kIdle, [this](float) {
    // The timer goes on until it is unscheduled, so the state is checked each time it fires.
    if (active_ && stage_->getBoss() && stage_->isPaused()) bossWarning();
  });
}

void BossLayer::bossWarning() {
  Node* warning = panel_->child("WARNING");
  if (!warning) {
    warning = panel_->add(Sprite::create("Warning.png"), 5, -1, "WARNING");
    warning->setPosition(kCentre);
    warning->setScale(2);
    warning->setVisible(false);
  }
  // A blink lasts 1 second while the idle timer fires each half second, so a firing may meet one
  // still running and leaves it to finish.
  if (warning->visible()) return;
  warning->setOpacity(0);
  warning->run(sequence({show(), fadeIn(0.5), fadeOut(0.5), hide()}));
}

void BossLayer::bossWarningStop() {
  Node* warning = panel_->child("WARNING");
  if (!warning) return;
  // Both steps are needed: hiding lets bossWarning begin anew, and the old fade must not run on
  // beneath the new one.
  warning->stopActions();
  warning->setVisible(false);
}

void BossLayer::failEffectExit() {
  // The first wrong step uses up the spare miss and has no effect, the second starts the pause.
  // Right steps in between don't bring the spare back; a new touch does.
  if (spareMisses_ >= 1) {
    --spareMisses_;
    return;
  }
  active_ = false;
  sounds()->playSoundEffect(Sound::Miss);
  unschedule("idle");
  auto* fail = panel_->child<Sprite>("Attack_Fail");
  if (!fail) {
    fail = panel_->add(Sprite::create("Attack_Fail.png"), 5, -1, "Attack_Fail");
    fail->setPosition(kCentre);
  }
  fail->setFlipX(!clockwise_);  // it shows the way that was asked for
  fail->stopActions();
  fail->setVisible(true);
  fail->setOpacity(255);
  // The pulse never ends by itself. The sequence below runs beside it and stops it once the
  // picture has faded.
  fail->run(forever(pulse()));
  fail->run(sequence({delay(kMissSeconds), call([this] {
                        // If the duel has ended and the layer is hidden, it must not be made
                        // active again. Otherwise play goes on here after 1 second, while the
                        // picture still takes 0.4 to fade.
                        if (!visible()) return;
                        active_ = true;
                        spareMisses_ = 1;
                        watchIdle();
                      }),
                      fadeOut(0.4), call([fail] {
                        fail->stopActions();
                        fail->setVisible(false);
                      })}));
}

void BossLayer::exitBossPanel(bool won) {
  active_ = false;
  for (const char* timer : {"schBossPanel", "schBossBattlePanel", "idle"}) unschedule(timer);
  // Lost: the panel goes at once, and the stage runs again before the boss, if it is still there,
  // is let go.
  if (!won) {
    setVisible(false);
    stage_->gameResume();
    if (BossObject* boss = stage_->getBoss()) boss->releasedFish();
    return;
  }
  if (stage_->mode() == StageMode::Boss) {
    // Asked before processMapClear, which may change the answer: the flag is meant for a map that
    // wasn't cleared until now.
    if (data()->isMapState() < kMapCleared) hubMemory()->ReturnToMapFlag = 1;
    data()->processMapClear(false);
    stage_->payTakings();
  }
  if (stage_->isBossLesson()) data()->setTutorial(Lesson::MoreSea);
  // What was won is booked above, before the fade; only the boss's last effect and the return to
  // the stage wait the half second for it.
  run(sequence({fadeOut(kFade), hide(), call([this] {
                  // Checked again, because a duel is also won when the boss has gone.
                  if (BossObject* boss = stage_->getBoss()) boss->effectTakenFish();
                  stage_->gameResume();
                  stage_->bossModeRunaway(true);
                })}));
}

}  // namespace game
