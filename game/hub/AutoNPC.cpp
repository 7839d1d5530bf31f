/*
 * Runs one angler as a small state machine on a timer. Each tick draws a cast, a rest or a walk,
 * and busy_ keeps further ticks out until that action ends. A cast decides at once what bites and
 * keeps it in bitten_; the hook then carries it up and calls back, and the dock pays for it. The
 * dock must outlive the angler, who asks it for bait and hands it his catches.
 */
#include "game/hub/AutoNPC.h"

#include <algorithm>
#include <cmath>

#include "engine/Random.h"
#include "engine/Sprite.h"
#include "game/character/SkinManager.h"
#include "game/core/Chance.h"
#include "game/core/SoundManager.h"
#include "game/hub/AutoHook.h"
#include "game/hub/AutoPlayLayer.h"
#include "game/player/DataGuild.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"
#include "game/ui/Effects.h"

namespace game {

namespace {

struct Range {
  float low, high;
};

struct Look {
  const char* figure;
  Vec2 shadow;
  float shadowScale;
  Vec2 emoticon;
  Vec2 reel;                   // the side on which a catch comes up
  Range walk{}, besideCrew{};  // along the jetty
};

const Look& lookOf(AutoNPCKind kind) {
  static const Look kAngler{"Ani_Player_Cat", {-5, -46}, 1, {50, 83}, {70, -20}};
  static const Look kFriends[] = {
      {"Ani_NPC_Lavi", {4, -46}, 1, {45, 85}, {70, -20}, {50, 300}, {50, 185}},
      {"Ani_NPC_Beta", {12.5f, -49}, 1, {45, 95}, {75, -30}, {300, 550}, {190, 350}},
      {"Ani_NPC_Revu", {15, -64}, 1.05f, {55, 105}, {80, -40}, {650, 1000}, {265, 515}},
  };
  // The friends are looked up by their distance from kNpcLavi, so the table must follow the order
  // of the enum. The player and the crew fall outside that range and share kAngler, whose empty
  // walking ranges do no harm because they never walk.
  return kind >= kNpcLavi && kind <= kNpcRevu ? kFriends[kind - kNpcLavi] : kAngler;
}

constexpr Vec2 kRodTip{0, -2.5f};
constexpr double kWaitSeconds = 1, kRestSeconds = 2;
constexpr float kCastPercent = 80, kWalkPercent = 80, kGoldPercent = 55;
constexpr float kWalkSpeed = 250;  // points a second

// The chances of a cast, out of 99.
constexpr float kMisses = 25, kRareBand = 1.5f, kSpecialBand = 0.5f;

}  // namespace

AutoNPC::AutoNPC(AutoNPCKind kind, AutoPlayLayer* dock) : kind_(kind), dock_(dock) {
  const Look& look = lookOf(kind);
  Ptr<Sprite> shadow = Sprite::create("Effect/shadow2.png");
  shadow->setPosition(look.shadow);
  shadow->setScale(look.shadowScale);
  add(shadow);

  figure_ = Armature::create(look.figure);
  figure_->play("Animation_Idle");
  figure_->onEvent([this](Armature*, Armature::Event event, const std::string& animation) {
    if (event == Armature::Event::Completed) onAnimEndEvent(animation);
  });
  add(figure_);

  emoticon_ = Armature::create("Ani_Effect_Emoticon");
  emoticon_->setPosition(look.emoticon);
  emoticon_->setVisible(false);
  emoticon_->onEvent([](Armature* emoticon, Armature::Event event, const std::string&) {
    if (event == Armature::Event::Completed) emoticon->setVisible(false);
  });
  add(emoticon_, 1);

  // The callback holds a bare this, which works because the hook is a child that this angler
  // keeps.
  hook_ = add(make<AutoHook>(look.reel, [this] { createFishEffect(); }));
  line_ = add(make<LineDraw>(getPolePoint(), hook_->position()));
}

// The line is drawn last of all, when the rod and the hook are where they will be seen.
void AutoNPC::visit(Renderer& renderer, const Affine& parent, Color tint) {
  line_->redraw(getPolePoint(), hook_->position());
  Node::visit(renderer, parent, tint);
}

Vec2 AutoNPC::getPolePoint() const {
  const std::vector<Vec2> tip = figure_->collider("Layer_Point2");
  // Opposite corners 0 and 2 of the collider give its middle. With fewer than three corners there
  // is no such box, and the line starts at the figure instead.
  if (tip.size() < 3) return figure_->position();
  return figure_->position() + (tip[0] + tip[2]) * 0.5f + kRodTip;
}

// --- dressing, and the time between two ideas

void AutoNPC::setPlayerSkin() {
  make<SkinManager>()->initPlayerSkin(figure_);
  begin(stats()->getNowAutoFishTime());
}

void AutoNPC::setCrewDataAndSkin(const DataCrew& crew) {
  make<SkinManager>()->initOtherPlayerSkin(figure_, crew.gender, crew.hair, crew.body, crew.wing, crew.pole,
                                           crew.vehicle);
  begin(crew.getAutoFishTime());
}

void AutoNPC::runActionSchedule() { begin(stats()->getNowAutoFishTime()); }

// Must follow the dressing. The first action is drawn right away and the later ones every
// secondsBetween; a tick that finds him busy is dropped, not queued.
void AutoNPC::begin(double secondsBetween) {
  if (isDressed()) {
    playAnimation(kIdle);
    face(chance(50));
  }
  schAction();
  schedule("schAction", secondsBetween, [this](float) { schAction(); });
}

// --- what he does

void AutoNPC::schAction() {
  // Without this guard a tick could start a second cast or walk while the first still moves the
  // node. A tutorial in progress only skips the tick, and the timer goes on.
  if (busy_ || data()->getTutorial() != 0) return;
  busy_ = true;
  if (chance(kCastPercent)) {
    run(sequence({delay(kWaitSeconds), call([this] { GoToFishing(); })}));
  } else {
    isDressed() ? GoToIdle() : GoToMove();
  }
}

void AutoNPC::GoToIdle() {
  playAnimation(kIdle);
  run(sequence({delay(kRestSeconds), call([this] { finishAction(); })}));
}

// Every action has to end here, else busy_ stays set and he never acts again. Rests and walks come
// by a timed call, casts by the end of the fishing animation.
void AutoNPC::finishAction() {
  playAnimation(kIdle);
  busy_ = false;
}

// A few steps, or only on the spot. Who would leave his part of the jetty turns back.
void AutoNPC::GoToMove() {
  playAnimation(kMove);
  const Range range = dock_->crewsShown() ? lookOf(kind_).besideCrew : lookOf(kind_).walk;
  const auto steps = static_cast<float>(Random::range(50, 80));
  float target = chance(50) ? x() - steps : x() + steps;
  // A friend with the range 50 to 300 at x 280 who draws 60 to the right would reach 340, so he
  // goes up to 80 back from 280 instead. At the lower end it works the other way round.
  if (target >= range.high) {
    target = x() - static_cast<float>(Random::range(0, 80));
  } else if (target < range.low) {
    target = x() + static_cast<float>(Random::range(0, 80));
  }
  face(target > x());

  // 50 points take 50 / 250 = 0.2 seconds. The pauses below are shares of that time, so short ways
  // also have short pauses.
  const double seconds = std::abs(target - x()) / kWalkSpeed;
  Ptr<Action> end = call([this] { finishAction(); });
  if (chance(kWalkPercent)) {
    run(sequence({moveTo(seconds, {target, y()}), delay(seconds * 0.25), end}));
  } else {
    run(sequence({delay(seconds * 0.5), end}));
  }
}

void AutoNPC::GoToFishing() {
  playAnimation(kFish);
  hook_->autoPlayMoveNPCAction();
  // The hook is already on its way, since it swings with or without a catch. From here on the name
  // counts in the dock's hasBait(), so the next angler to cast sees one free charge less.
  bitten_ = drawBite();
  if (bitten_.empty()) return effectEmoticon(kSad);
  hook_->createFish(bitten_);
  effectEmoticon(kHappy);
}

// Bait is checked first: with a free charge he gets a fish or nothing, never gold. Gold needs no
// charge.
std::string AutoNPC::drawBite() const {
  if (dock_->hasBait()) return drawCatch();
  if (!chance(kGoldPercent)) return "";
  sounds()->playSoundEffect(Sound::Coin);
  return kGoldCatch;
}

// Luck widens the bands of the rare fish and of the special ones.
std::string AutoNPC::drawCatch() const {
  const float luck = std::max(stats()->getNowLuckData() / 100, 1.0f);
  // The bands lie one after the other from here. With a success rate of 5 and luck 1, rolls up to
  // 20 miss, those below 21.5 are rare, those below 22 special and the rest normal. With luck 2
  // the limits are 23 and 24, taken from the normal fish.
  const float misses = kMisses - stats()->getNowAutoFishSuccessRate();
  const double roll = Random::unit() * 99;
  if (roll <= misses) return "";

  const SpawnMapData* sea = maps()->getMapData();
  std::string fish;
  if (roll < misses + kRareBand * luck) {
    if (!sea->rare.empty()) fish = sea->rare.front();
  } else if (roll < misses + (kRareBand + kSpecialBand) * luck) {
    fish = SpawnMapData::any(sea->specialFish());
  }
  // A sea without rare or special fish leaves the text empty, and the roll then counts as a normal
  // catch.
  return fish.empty() ? SpawnMapData::any(sea->normal) : fish;
}

void AutoNPC::createFishEffect() {
  Vec2 aside = lookOf(kind_).reel;
  // The reel is in the angler's own space, which is mirrored when he faces right, but the dock
  // wants a place in its space.
  if (facesRight()) aside.x = -aside.x;
  dock_->catchEffect(position() + aside, takeCatch());
}

// --- how it looks

// Who is dressed never walks.
void AutoNPC::playAnimation(Request request) {
  constexpr const char* kDressed[] = {"Animation_Idle_Auto", nullptr, "Animation_Fishing_Auto"};
  constexpr const char* kFriend[] = {"Animation_Idle", "Animation_Move", "Animation_Fishing"};
  // The null for a walk leaves the running animation alone.
  if (const char* name = (isDressed() ? kDressed : kFriend)[request]) figure_->play(name);
}

void AutoNPC::onAnimEndEvent(const std::string& animation) {
  // Played again for as long as the walk lasts; finishAction() ends the round by switching to the
  // idle animation.
  if (animation == "Animation_Move") return playAnimation(kMove);
  if (animation == "Animation_Fishing" || animation == "Animation_Fishing_Auto") finishAction();
}

void AutoNPC::effectEmoticon(Feeling feeling) {
  emoticon_->setVisible(true);
  emoticon_->play(getEmoticonType(feeling));
}

}  // namespace game
