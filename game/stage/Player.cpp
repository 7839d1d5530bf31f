/*
 * Runs the angler on the stage: his health, poison, invincibility, moods, walking and pulling.
 * Every tenth of a second schUpdate() asks the host which health clock applies, then drains,
 * checks or merely draws the health. The host also decides whether he may die, and anglerDied()
 * tells it when he does. A pull lasts from pullPole() until the fishing animation completes, and
 * walking poses are refused in between. valueInit() sets the starting health and clears these
 * states for a new run.
 */
#include "game/stage/Player.h"

#include <algorithm>

#include "game/character/SkinManager.h"
#include "game/core/Chance.h"
#include "game/core/SoundManager.h"
#include "game/player/StatsManager.h"
#include "game/stage/StageHost.h"
#include "game/sync/MapManager.h"
#include "game/ui/Effects.h"

namespace game {

namespace {

constexpr double kHealthSeconds = 0.1;
// The drain starts at the map's rate and grows by that rate eleven times, so it ends at twelve
// times the start after 3300 ticks of draining.
constexpr int kDrainGrowsAfter = 300, kDrainGrowsTimes = 11;  // ticks
// With 100 health he sweats from 20 down, and the warning follows at 15.
constexpr float kLowHealth = 0.2f, kVeryLowHealth = 0.15f;
constexpr int kPoisonTicks = 10, kPoisonActions = 1;  // a tag, to stop them but not a shock's blinking
// Ten bites of 3 percent take 30 percent of the full health.
constexpr float kPoisonDamage = 0.03f;
// He blinks slowly: what flashes more than three times a second can bring on a seizure.
constexpr double kBlinkTick = 0.1, kShockLook = 0.25;
constexpr int kTicksALook = 5;

constexpr Size kBox{136, 126};
constexpr Vec2 kOverHead{53, 131}, kHealAt{0, 93}, kPoisonLabelAt{0, 126}, kPoisonAt{0, 63},
    kJoystickAt{0, 120};
constexpr Color kPoisoned{255, 105, 255};

Armature* figure(Node* parent, const char* name, Vec2 position, int z, bool visible) {
  Armature* armature = parent->add(Armature::create(name), z);
  armature->setPosition(position);
  armature->setVisible(visible);
  return armature;
}

Sprite* picture(Node* parent, const char* name, Vec2 position) {
  Sprite* sprite = parent->add(Sprite::create(name), 1);
  sprite->setPosition(position);
  return sprite;
}

}  // namespace

Player::Player(StageHost* host) : host_(host) {
  figure_ = figure(this, "Ani_Player_Cat", {}, 0, true);
  // A second figure in the same place, seen only when blinkShock() swaps the two.
  shocked_ = figure(this, "Ani_Player_Cat", {}, 0, false);
  emoticon_ = figure(this, "Ani_Effect_Emoticon", kOverHead, 1, false);
  heal_ = figure(this, "Ani_Effect_Heal", kHealAt, 1, false);
  auto finished = [this](Armature*, Armature::Event event, const std::string&) {
    if (event != Armature::Event::Completed) return;
    // Forgetting the finished mood lets the same one be forced again later.
    currentEmoticon_.clear();
    hideEmoticons();
  };
  emoticon_->onEvent(finished);
  heal_->onEvent(finished);
  figure_->onEvent([this](Armature*, Armature::Event event, const std::string& name) {
    if (event != Armature::Event::Completed || !name.starts_with("Animation_Fishing")) return;
    // If the pull ends during a pause, the release is kept for resumeBranch().
    host_->isPaused() ? void(pendingRelease_ = true) : releasePole();
  });

  poisonLabel_ = add(make<Label>("10", TextStyle{.size = 25, .color = kBlack}));
  poisonLabel_->setPosition(kPoisonLabelAt);
  poison_ = add(Skeleton::create("Ani/Effect_Poison.json", "Ani/Effect_Poison.atlas"));
  poison_->setPosition(kPoisonAt);
  poison_->setAnimation("animation", true);
  endPoison();

  bubble_ = picture(this, "imo_bg.png", kOverHead);
  bubble_->setVisible(false);
  nice_ = picture(bubble_, "imo_nice.png", {43, 35});
  joystick_ = figure(this, "Ani_Effect_Joystick", kJoystickAt, 1, false);
  joystick_->play("Animation_1");

  Ptr<SkinManager> skin = make<SkinManager>();
  skin->initPlayerSkin(figure_);
  skin->initShockPlayer(shocked_);
  // Riding skins use animations of their own; pose() picks them by the suffix "_A".
  ridden_ = skin->isVehicleA;

  schedule("schUpdate", kHealthSeconds, [this](float) { schUpdate(); });
}

// Actions and animations are stopped before the idle pose is played, so that nothing left from an
// earlier run, such as a blink or a poison bite, carries on into it.
void Player::valueInit(Vec2 position) {
  stopActions();
  for (Armature* armature : {figure_, shocked_}) {
    armature->stopActions();
    armature->stop();
  }
  figure_->setVisible(true);
  shocked_->setVisible(false);
  pulling_ = dead_ = false;
  hp_ = maxHp_ = static_cast<float>(stats()->getNowHpData());
  drain_ = maps()->getDamagePerSec();
  drainTicks_ = drainSteps_ = 0;
  warned_ = false;
  emoticon_->setSpared(false);
  setPosition(position);
  for (Armature* armature : {figure_, shocked_}) armature->play(pose("Animation_Idle"));
  turn(false);
  currentEmoticon_.clear();
  hideEmoticons();
  cancelIncible();
  sounds()->stopAllEffects();
  endPoison();
}

std::string Player::pose(const char* animation) const {
  return std::string(animation) + (ridden_ ? "_A" : "");
}

// --- health

void Player::addHP(float change) {
  // Health stays between zero and its maximum. Reaching zero doesn't kill here; the next health
  // tick or the end of the cast sees to that.
  hp_ = std::clamp(hp_ + change, 0.0f, maxHp_);
  host_->updateHPBar(false);
}

void Player::schUpdate() {
  switch (host_->healthClock()) {
    case StageHost::HealthClock::Held:
      return;
    case StageHost::HealthClock::Shown:
      return host_->updateHPBar(false);
    case StageHost::HealthClock::Stands:
      // Nothing drains, but a death that was refused earlier still gets its chance.
      if (!dead_ && hp_ <= 0) die();
      return;
    case StageHost::HealthClock::Steady:
      return watchHealth();
    case StageHost::HealthClock::Running:
      drain();
      return watchHealth();
  }
}

// A tick counts as a tenth of a second, whatever it really took. The drain grows every 30 seconds.
void Player::drain() {
  // Invincibility stops the loss and also the count towards the next increase.
  if (invincible_ == 0) {
    hp_ -= drain_ / 10;
    // After the eleventh increase the counter isn't reset any more, runs past 300 and never
    // matches again.
    if (++drainTicks_ == kDrainGrowsAfter && drainSteps_ < kDrainGrowsTimes) {
      ++drainSteps_;
      drainTicks_ = 0;
      drain_ += maps()->getDamagePerSec();
    }
  }
}

void Player::watchHealth() {
  if (hp_ <= 0) return die();
  hp_ = std::min(hp_, maxHp_);
  host_->updateHPBar(false);
  if (hp_ <= maxHp_ * kLowHealth) effectEmoticon(Sweat, false);
  if (hp_ > maxHp_ * kVeryLowHealth) return host_->stopHealthWarning();
  // Only the first warning since valueInit() passes true. Healing stops the warning but doesn't
  // clear warned_.
  host_->warnOfHealth(!warned_);
  warned_ = true;
}

// Can run on every tick while the host refuses death. The forced mood then doesn't restart,
// because it is already the current one.
void Player::die() {
  effectEmoticon(CriesOn, true);
  hp_ = 0;
  checkDead();
  host_->updateHPBar(false);
}

void Player::checkDead() {
  if (hp_ > 0 || dead_ || !host_->isEnableDead()) return;
  hp_ = 0;
  // Set before the host is told, so a further check during anglerDied() returns at once.
  dead_ = true;
  host_->anglerDied();
}

void Player::poisonStart() {
  poisonCount_ = kPoisonTicks;
  poisonLabel_->setVisible(true);
  poisonLabel_->stopActions();
  poisonLabel_->setOpacity(0);
  poisonLabel_->run(fadeIn(1));
  poisonEffect();
}

// One bite of the poison a second. The next one hangs on the figure's actions: a second poisoning stops them
// and starts over.
void Player::poisonEffect() {
  // The count is shown before it is lowered: the label reads 10 at the first bite and 1 at the
  // last, and the call that finds 0 ends the poison.
  poisonLabel_->setText(std::to_string(poisonCount_));
  if (poisonCount_ < 1) {
    sounds()->stopAllEffects();
    return endPoison();
  }
  sounds()->playSoundEffect(Sound::Poison);
  --poisonCount_;
  addHP(-maxHp_ * kPoisonDamage);
  poisonLabel_->run(sequence({scaleTo(0.25, 1.1f), scaleTo(0.25, 1), scaleTo(0.25, 1.1f), scaleTo(0.25, 1)}));
  figure_->stopAction(kPoisonActions);
  // Four tints of a quarter second make up the second, then the chain calls the next bite. The tag
  // lets it be stopped without touching a shock's blinking.
  figure_
      ->run(sequence({tintTo(0.25, kPoisoned), tintTo(0.25, kWhite), tintTo(0.25, kPoisoned),
                      tintTo(0.25, kWhite), call([this] { poisonEffect(); })}))
      ->tagged(kPoisonActions);
  poison_->setVisible(true);
}

void Player::endPoison() {
  poisonCount_ = 0;
  figure_->stopAction(kPoisonActions);
  figure_->setColor(kWhite);
  poisonLabel_->setVisible(false);
  poison_->setVisible(false);
}

// A new call replaces the time that was left instead of adding to it.
void Player::setInvincible(float seconds) {
  invincible_ = seconds;
  blinkTicks_ = 0;
  figure_->setBlend(Blend::Add);
  schedule("schFever", kBlinkTick, [this](float elapsed) { blink(elapsed); });
}

void Player::blink(float elapsed) {
  if (held()) return;
  invincible_ -= elapsed;
  // Ticks 1 to 4 glow, 5 to 9 look normal, 10 to 14 glow again, so each look lasts about half a
  // second.
  figure_->setBlend(++blinkTicks_ / kTicksALook % 2 == 0 ? Blend::Add : Blend::Normal);
  if (invincible_ <= 0) cancelIncible();
}

void Player::cancelIncible() {
  invincible_ = 0;
  figure_->setBlend(Blend::Normal);
  unschedule("schFever");
}

// --- moods

void Player::hideEmoticons() {
  // currentEmoticon_ is left as it is; whoever calls this clears or replaces it.
  for (Armature* armature : {emoticon_, heal_}) {
    armature->stopActions();
    armature->stop();
    armature->setVisible(false);
  }
  bubble_->stopActions();
  bubble_->setVisible(false);
}

// An unforced mood gives way to whatever is showing. A forced one replaces it, unless the same
// mood is already current.
void Player::effectEmoticon(Mood mood, bool force) {
  std::string animation = getEmoticonType(mood);
  if (force) {
    if (animation == currentEmoticon_) return;
    hideEmoticons();
  } else if (emoticon_->visible() || heal_->visible() || bubble_->visible()) {
    return;
  }
  currentEmoticon_ = animation;
  if (animation.empty()) return;
  if (mood == Healed) {
    heal_->setVisible(true);
    return heal_->play(animation);
  }
  // The bubble has no animation of its own: the hidden emoticon tells when it is over.
  emoticon_->setVisible(mood != Nice);
  emoticon_->play(animation);
  if (mood == CriesOn) emoticon_->setSpared(true);
  if (mood != Nice) return;
  bubble_->setVisible(true);
  nice_->stopActions();
  nice_->setOpacity(0);
  nice_->run(fadeIn(0.15));
}

void Player::showVampIcon() { joystick_->setVisible(true); }
void Player::hideVampIcon() { joystick_->setVisible(false); }

// --- walking, turning, pulling

// The pictures face left; what floats over the head stays in front of the face.
void Player::turn(bool right) {
  facingRight_ = right;
  float side = right ? -1 : 1;
  for (Armature* armature : {figure_, shocked_, heal_, emoticon_}) armature->setScaleX(side);
  // Over the head means 53 points to the right when he faces left, and 53 to the left when he
  // faces right.
  emoticon_->setPosition(kOverHead.x * side, kOverHead.y);
  bubble_->setPosition(kOverHead.x * side, kOverHead.y);
  bubble_->setFlipX(right);
}

void Player::setMoving(bool moving) {
  // A step must not replace the fishing animation, whose completion is what ends the pull.
  if (pulling_) return;
  if (moving && host_->hearsSteps()) sounds()->playSoundEffect(Sound::Wading);
  if (!moving) sounds()->stopEffect(Sound::Wading);
  figure_->play(pose(moving ? "Animation_Move" : "Animation_Idle"));
}

void Player::pullPole() {
  if (pulling_) return;
  showPlayerFishingMotion();
  pulling_ = true;
  sounds()->playSoundEffect(chance(50) ? Sound::Pull1 : Sound::Pull2);
}

void Player::showPlayerFishingMotion() {
  figure_->stop();
  figure_->play(pose("Animation_Fishing"));
}

void Player::releasePole() {
  // Cleared first, or setMoving() would refuse and leave him in the fishing pose.
  pulling_ = false;
  setMoving(host_->isDragging());
}

Vec2 Player::getPolePoint() const {
  std::vector<Vec2> corners = figure_->collider("Layer_Point2");
  // Halfway between two opposite corners lies the middle of the collider. If the figure has none
  // at the moment, the top of his box stands in.
  Vec2 tip = corners.size() > 2 ? (corners[0] + corners[2]) / 2 : Vec2{0, kBox.height};
  Vec2 bent = pulling_ ? Vec2{facingRight_ ? 5.0f : -5.0f, -5} : Vec2{0, -2.5f};
  return position() + tip + bent;
}

Rect Player::getCollisionRect() const {
  // The box is 85 percent of the full width, 115.6 points, and starts 31.5 points below his
  // position.
  float width = kBox.width / 20 * 17;
  return {x() - width / 2, y() - kBox.height / 4, width, kBox.height};
}

void Player::blinkShock() {
  auto blinking = [](Ptr<Action> first, Ptr<Action> then) {
    return repeat(sequence({first, delay(kShockLook), then, delay(kShockLook)}), 4);
  };
  // Both figures run the same timing in opposite order, so one is seen at a time. Four rounds of
  // half a second end with the normal figure showing.
  figure_->run(blinking(hide(), show()));
  shocked_->run(blinking(show(), hide()));
}

void Player::endShock() {
  figure_->setVisible(true);
  shocked_->setVisible(false);
}

// --- pause

void Player::pauseBranch() {
  Node::pauseBranch();
  sounds()->stopEffect(Sound::Wading);
}

void Player::resumeBranch() {
  Node::resumeBranch();
  // The flag is taken and cleared in one go, so a pull that ended in the pause is released just
  // once.
  if (std::exchange(pendingRelease_, false)) releasePole();
}

}  // namespace game
