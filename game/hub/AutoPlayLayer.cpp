/*
 * Builds the jetty with its fish, anglers and clouds, and keeps the books for what the anglers
 * land. An angler asks hasBait() before he hooks a fish and calls catchEffect() when it is up;
 * land() then pays the gold and takes the charge together. The charges are shared by everybody
 * here, so fish still on a hook count as spent. When the layer goes, pending catches are landed
 * without any show.
 */
#include "game/hub/AutoPlayLayer.h"

#include <algorithm>

#include "engine/Animation.h"
#include "engine/Director.h"
#include "engine/Label.h"
#include "engine/Random.h"
#include "game/core/Chance.h"
#include "game/core/SoundManager.h"
#include "game/hub/AniFish.h"
#include "game/hub/AutoHook.h"
#include "game/hub/AutoNPC.h"
#include "game/hub/HubMemory.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/stage/GoodsObject.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/MapManager.h"
#include "game/ui/Artwork.h"
#include "game/ui/Buttons.h"

namespace game {

namespace {

enum Depth { kFishZ = 5, kAnglerZ = 7, kCatchZ = 8 };

constexpr Vec2 kPlayerPlace{600, 295}, kNamePlace{0, 130};
constexpr float kNameSize = 18;
constexpr float kCrewGap = 120;

// Where the guild's members stand, the player first; the plus comes after them.
constexpr float crewPlace(int number) { return kPlayerPlace.x + static_cast<float>(number) * kCrewGap; }

struct Friend {
  AutoNPCKind kind;
  Vec2 place, besideCrew;
};
constexpr Friend kFriends[] = {
    {kNpcLavi, {200, 295}, {105, 295}},
    {kNpcRuza, {400, 299}, {270, 299}},
    {kNpcRevu, {800, 312}, {435, 312}},
};

constexpr float kButtonPlace = 1016, kButtonHeight = 295;
constexpr Press kButtonPress{.pressed = 0.55f, .rest = 0.6f};

constexpr int kMinute = 60;  // of an achievement
constexpr double kCloudSeconds = 0.05;
constexpr float kCloudWidth = 4830;

constexpr double kSplashSeconds = 3;

bool contains(const std::string& name, std::string_view part) { return name.find(part) != std::string::npos; }

// The fraction is cut off: a gold value of 150 and a map value of 10 give 15 a coin.
int coinValue() { return static_cast<int>(stats()->getNowGoldData() / 100 * maps()->getCoinValue()); }

// How many coins a catch is worth: fewer than at sea for a rare fish, more for a special one.
int coins(const std::string& fish) {
  // Gold has to be named here, since it matches none of the parts below and would be worth
  // nothing.
  if (fish == kGoldCatch) return 1;
  if (contains(fish, "Normal")) return chance(75) ? 1 : 0;
  if (contains(fish, "Rare")) return Random::range(2, 3);
  if (contains(fish, "Special")) return Random::range(5, 10);
  return 0;
}

}  // namespace

AutoPlayLayer::AutoPlayLayer(MainScene* lobby)
    : lobby_(lobby), root_(centredLayout("Csb/AutoFishingLayer.csb")) {
  add(root_);
  drawAniFish();
  createNPC();
  schedule("schBGCloud", kCloudSeconds, [this](float) { schBGCloud(); });
  schedule("countSecond", 1, [this](float) { countSecond(); });
}

void AutoPlayLayer::countSecond() {
  if (data()->RequestStopFlag) return;  // nobody would keep the minute any more
  // The counter lives outside the layer, so seconds from an earlier stay count on: with 59 kept,
  // the first tick makes 60 and adds one.
  if (++hubMemory()->SecondsAtJetty % kMinute == 0)
    achievements()->addAchieveCount("AutoFishHour", 1, kSaveLater);
}

// Not when the game itself ends, after its last save: what hangs there has cost no charge yet.
void AutoPlayLayer::onExit() {
  if (!Director::get().scene()) return;
  for (AutoNPC* angler : anglers_)
    if (!angler->bitten().empty()) land(angler->takeCatch());
}

void AutoPlayLayer::drawAniFish() {
  const SpawnMapData* sea = maps()->getMapData();
  std::vector<std::string> fish = sea->normal;
  if (!sea->rare.empty()) fish.push_back(sea->rare.front());
  for (const std::string& name : fish) {
    Ptr<AniFish> swimmer = make<AniFish>(name);
    swimmer->startAutoPlayLayer();
    root_->add(swimmer, kFishZ);
  }
}

void AutoPlayLayer::createNPC() {
  Ptr<AutoNPC> angler = make<AutoNPC>(kNpcPlayer, this);
  angler->setPosition(kPlayerPlace);
  angler->setPlayerSkin();
  place(angler);

  TextStyle style;
  style.size = kNameSize;
  style.outline = 1;
  Ptr<Label> name = make<Label>(player()->getNickName(), style);
  name->setPosition(kNamePlace);
  // A child is mirrored with its angler, and a second mirroring makes the name readable again.
  // This has to come after setPlayerSkin(), which picks the side; it stays right because a dressed
  // angler doesn't turn later.
  if (angler->facesRight()) name->setScaleX(-1);
  angler->add(name, 0, -1, "Text_Angler");

  // Comes before the friends and the button, because it sets members_, from which the button gets
  // its place: with 3 members at 600 + 3 * 120 = 960.
  addCrew();
  for (const Friend& one : kFriends) {
    Ptr<AutoNPC> npc = make<AutoNPC>(one.kind, this);
    npc->setPosition(crewsShown() ? one.besideCrew : one.place);
    npc->runActionSchedule();
    place(npc);
  }
  addRecruitButton(crewsShown() ? crewPlace(members_) : kButtonPlace);
}

void AutoPlayLayer::addCrew() {
  if (!player()->isGuild()) return;
  const DataGuild& guild = player()->dataGuild;
  members_ = guild.getNowCrewNumber();
  // Starts at 1 because place 0 is the player's own, filled already. The guild's list must hold at
  // least members_ entries.
  for (int i = 1; i < members_; ++i) {
    Ptr<AutoNPC> npc = make<AutoNPC>(kNpcCrew, this);
    npc->setPosition(crewPlace(i), kPlayerPlace.y);
    npc->setCrewDataAndSkin(*guild.members[i]);
    place(npc);
  }
}

// One place more than the button needs, so that it isn't at the very edge: 3 members give 600 + 4
// * 120 = 1080.
float AutoPlayLayer::width() const { return crewPlace(members_ + 1); }

void AutoPlayLayer::addRecruitButton(float x) {
  constexpr const char* kPicture = "Player/AddIcon.png";
  Ptr<Button> button = make<Button>(kPicture, kPicture, kPicture);
  button->setName("AddIcon");
  button->setPosition(x, kButtonHeight);
  button->setScale(kButtonPress.rest);
  onPress(button,
          weakly(this,
                 [this](Widget*) {
                   if (lobby_) lobby_->hub()->showPopupConfirm("P_MoreCrew");
                 }),
          kButtonPress);
  root_->add(button, kAnglerZ);
}

void AutoPlayLayer::place(Ptr<AutoNPC> angler) {
  // hasBait() and onExit() go through this list, so an angler who is only added to root_ would
  // fish without his catch being counted.
  anglers_.push_back(angler);
  root_->add(angler, kAnglerZ);
}

// Two bands of clouds follow each other for ever.
void AutoPlayLayer::schBGCloud() {
  for (const char* name : {"Panel_Cloud", "Panel_Cloud_1"}) {
    Node* clouds = root_->find(name);
    const float x = clouds->x() - 1;
    // Each band moves 1 point per tick, about 20 a second. One that passes -4830 jumps to 4830,
    // behind the other.
    clouds->setX(x < -kCloudWidth ? kCloudWidth : x);
  }
}

// --- what is landed

bool AutoPlayLayer::hasBait() const {
  // With 3 charges and 2 fish on hooks one more may bite; with 2 charges and 2 fish none may, and
  // the angler is left with gold. Hooked gold is left out because it takes no charge.
  const auto onHooks = std::ranges::count_if(anglers_, [](const AutoNPC* angler) {
    return !angler->bitten().empty() && angler->bitten() != kGoldCatch;
  });
  return player()->getAutoFishCount() > onHooks;
}

void AutoPlayLayer::catchEffect(Vec2 position, const std::string& fish) {
  splash(position);
  sounds()->playSoundEffect(Sound::Catch);
  // land() draws the number of coins once and returns it, so as many coins drop as were paid for.
  dropGold(position, land(fish));
}

// A fish takes its charge in the same moment in which it pays.
int AutoPlayLayer::land(const std::string& fish) {
  if (data()->RequestStopFlag) return 0;  // nobody would keep it any more
  // May be 0 for a normal fish, which still costs its charge and counts for the quest below.
  const int count = coins(fish);
  catchProcessGold(count * coinValue());
  // Gold leaves here, before the charge and the counters, which are for fish alone.
  if (fish == kGoldCatch) return count;

  data()->addUserData(Purse::AutoFishCount, -1, kSaveLater);
  if (lobby_) lobby_->addFishCount(fish);
  achievements()->caught(fish);
  achievements()->addQuestCount("DAutoFish", 1, kSaveLater);
  return count;
}

void AutoPlayLayer::catchProcessGold(int amount) { data()->plusUserData(Purse::Gold, amount, kSaveLater); }

void AutoPlayLayer::splash(Vec2 position) {
  BoneDataPtr drawn = artwork()->getEffectSkeletonDataCache("Ani/Effect_fishing.json");
  // Without the effect's data the splash is left out, and the catch is paid all the same.
  if (!drawn) return;
  Ptr<Skeleton> effect = Skeleton::create(drawn);
  effect->setPosition(position);
  effect->setAnimation("fishing_normal", false);
  // The effect takes itself off the jetty, else one would pile up with each catch.
  effect->run(sequence({delay(kSplashSeconds), removeSelf()}));
  root_->add(effect, kCatchZ);
}

void AutoPlayLayer::dropGold(Vec2 position, int coins) {
  // One object for each coin; a count of 0 drops nothing.
  for (; coins > 0; --coins) {
    Ptr<GoodsObject> coin = make<GoodsObject>(kGoodsGold, coinValue(), position);
    coin->createGoodsInAutoScene();
    root_->add(coin, kCatchZ);
  }
}

}  // namespace game
