/*
 * Decides what appears in the water, and when. gameStart puts in the first swimmers and schedules
 * spawnProcess, which draws one or two more at a time by weight and, outside boss stages, lets
 * grow shift those weights. What is drawn becomes a FishPlan, mostly through planOf, and spawn
 * hands it to the stage as a FishObject. The constructor reads luck, map and mode just once, so
 * the stage must know its mode before it makes this.
 */
#include "game/stage/SpawnManager.h"

#include <cmath>

#include "engine/Random.h"
#include "game/core/Chance.h"
#include "game/data/Fish.h"
#include "game/player/StatsManager.h"
#include "game/stage/BossObject.h"
#include "game/stage/Odds.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/sync/MapManager.h"

namespace game {

namespace {

// Not a hard limit: at exactly 100 the draws still go on, and common fish, formations and letters
// do not ask for room themselves.
constexpr size_t kMostFish = 100;
constexpr double kTick = 0.1;
constexpr float kNextSwimmer = 0.8f;
constexpr float kSpecialGrows = 15, kTrashGrows = 10;  // on the clocks of grow()
constexpr float kMostWeight = 20;

// Letters of fish, five rows by five groups of three columns.
constexpr const char* kLetters[] = {"XXXXXXX.XXXXXXX", "X..X..X.XX..X.X", "XXXXXXX.XXXXXXX",
                                    "X..X..XX.X..XX.", "X..XXXX..XXXX.X"};
// Columns are 70 apart within a letter and 95 between letters. Rows go from the top down, like the
// strings, so all three tables must keep the same 15 columns and 5 rows.
constexpr float kLetterX[] = {0, 70, 140, 235, 305, 375, 470, 540, 610, 705, 775, 845, 940, 1010, 1080};
constexpr float kLetterY[] = {295, 230, 165, 100, 35};

// An empty table gives an empty key, which spawn drops.
std::string first(const std::vector<std::string>& keys) { return keys.empty() ? std::string() : keys[0]; }

const SpawnMapData& table() { return *maps()->getMapData(); }

}  // namespace

// With a luck of 100 and a level of 3 on a normal stage, rare is 2, special 5, trash 7 and items
// 1; the other 84 of 99 are left to common fish.
SpawnManager::SpawnManager(PlayScene* stage) : stage_(stage) {
  float luck = stats()->getNowLuckData();
  float level = maps()->getLocalFactor();
  bool boss = stage->isBossStage();
  rare_ = luck * 2 / 100;
  if (stage->mode() == StageMode::RareSpot) rare_ *= 2;
  special_ = boss ? 10 : 5;
  trash_ = boss ? 25 : level + 4;
  item_ = luck / 100;
  next_ = Random::real(1, 3);
  factor_ = static_cast<int>(level);
}

// A full start gives back the fever and the three time items. After a boss, what is left of them
// carries over.
void SpawnManager::gameStart(bool full) {
  if (full) {
    feverLeft_ = true;
    addTimes_ = 3;
  }
  for (int i = 0; i < (full ? 15 : 5); ++i)
    chance(stage_->isBossStage() ? 75 : 95) ? SpawnNormalFish(full ? From::Water : From::Edge)
                                            : SpawnTrashFish(full);
  schedule("spawnProcess", kTick, [this](float elapsed) { spawnProcess(elapsed); });
}

// A pause counts as full, too. spawnProcess then returns before its clock moves, so the wait goes
// on where it stopped.
bool SpawnManager::full() const { return stage_->isPaused() || stage_->getFishes().size() > kMostFish; }

void SpawnManager::spawnProcess(float elapsed) {
  if (full()) return;
  clock_ += elapsed;
  if (clock_ < next_) return;
  clock_ = 0;
  next_ = kNextSwimmer;
  int swimmers = Random::range(1, 2);
  for (int i = 0; i < swimmers; ++i) drawSwimmer();
  if (!stage_->isBossStage()) grow(elapsed);
}

// One draw is held against running sums: with weights of 2, 5, 7 and 1, below 2 is rare, below 7
// special, below 14 trash, below 15 an item. A kind that then brings nothing, such as special fish
// in an auto game, is not replaced by another.
void SpawnManager::drawSwimmer() {
  float draw = Random::real(0, 99);
  if (draw < rare_) return SpawnRareFish();
  if (draw < rare_ + special_) return SpawnSpecialFish();
  if (draw < rare_ + special_ + trash_) return SpawnTrashFish(false);
  if (draw < rare_ + special_ + trash_ + item_) return SpawnItem();
  SpawnNormalFish();
  // One common fish in some nine thousand brings a box, and one in two hundred a formation.
  if (chance(stats()->getNowLuckData() * 0.01f / 100)) SpawnBox();
  if (!stage_->isTovelSpot() && chance(0.5f)) patternSpawn();
}

// Both clocks go on by a single tick with each draw, not by the wait before it. So special fish grow more
// frequent every two minutes, and trash every 80 seconds. In the further seas trash begins above the most and
// falls back to it: there it grows rarer.
void SpawnManager::grow(float elapsed) {
  // A weight above the most drops to it in one step, when its clock first runs out.
  auto step = [elapsed](float& clock, float limit, float& weight) {
    if (clock > limit) {
      clock = 0;
      weight = weight < kMostWeight ? weight + 1 : kMostWeight;
    }
    clock += elapsed;
  };
  step(specialClock_, kSpecialGrows, special_);
  step(trashClock_, kTrashGrows, trash_);
  if (stats()->isEnableAddFishRegen()) SpawnNormalFish();
}

void SpawnManager::spawn(const FishPlan& plan) {
  if (!plan.key.empty()) stage_->addFish(make<FishObject>(stage_, plan));
}

// range(20, 289) would make another height of the same draw, and so change what a seed brings.
float SpawnManager::entryHeight() { return static_cast<float>(Random::draw() / 2 % 270 + 20); }

// Who swims right starts at the left end, and the other way round.
SpawnManager::Entry SpawnManager::anyEdge() {
  bool right = Random::plain() % 2 == 0;
  return {right, {right ? Swimmer::kLeftEnd : Swimmer::kRightEnd, entryHeight()}};
}

// The key is moved last, because the lookups of health and score still need it.
FishPlan SpawnManager::planOf(std::string key, FishCategory category, Entry entry) const {
  FishPlan plan;
  plan.category = category;
  plan.hpEffect = getFishHp(key);
  plan.score = getFishScore(key) * factor_;
  plan.start = entry.start;
  plan.right = entry.right;
  plan.key = std::move(key);
  return plan;
}

std::string SpawnManager::normalKey(bool anyOfThem) const {
  if (stage_->isTovelSpot()) return "Normal_0";
  const std::vector<std::string>& keys = table().normal;
  return anyOfThem ? SpawnMapData::any(keys) : Odds::normalFish(keys);
}

// The entry is drawn in any case; for Water and Pet only its x is replaced, while height and
// direction stay.
void SpawnManager::SpawnNormalFish(From from) {
  Entry entry = anyEdge();
  if (from == From::Water) entry.start.x = Random::real(Swimmer::kLeftEnd, Swimmer::kRightEnd);
  if (from == From::Pet) entry.start.x = Random::real(300, 836);
  FishPlan plan = planOf(normalKey(false), FishCategory::Normal, entry);
  plan.summoned = from == From::Pet;
  spawn(plan);
}

// Asks again for room, as the first swimmer of the same tick may have taken the last of it.
void SpawnManager::SpawnRareFish() {
  if (full()) return;
  spawn(planOf(stage_->isTovelSpot() ? "Rare_0" : first(table().rare), FishCategory::Rare, anyEdge()));
}

void SpawnManager::SpawnSpecialFish() {
  if (full() || stage_->isAutoGame()) return;
  if (std::string key = SpawnMapData::any(table().special); !key.empty())
    spawn(planOf(key, FishCategory::Special, anyEdge()));
}

// Trash hurts by a fifth of the angler's health.
void SpawnManager::SpawnTrashFish(bool initial) {
  // The first ones swim already while "Ready" holds the stage.
  if ((!initial && full()) || (stage_->isAutoGame() && chance(90))) return;
  std::string key = SpawnMapData::any(table().trash);
  if (key.empty()) return;
  FishPlan plan = planOf(key, FishCategory::Trash, anyEdge());
  if (initial) plan.start.x = Random::real(Swimmer::kLeftEnd, Swimmer::kRightEnd);
  // Replaces the health that planOf looked up: of 150 it takes 30. The cut goes towards zero, so
  // 99 gives -19.
  plan.hpEffect = static_cast<int>(stats()->getNowHpData() * -0.2f);
  plan.score = 0;
  spawn(plan);
}

void SpawnManager::SpawnItem() {
  if (full()) return;
  // The potion is what remains: 56 in a hundred while both others are left, 62.5 once the fever is
  // gone, and every item when the time items are used up as well.
  std::string key = "Item_HPpotion";
  // While a fever may still come, more time is meant to come more rarely: 24 times in a hundred, not 37.5.
  if (feverLeft_ && chance(20)) {
    key = "Item_Fever";
    feverLeft_ = false;
  } else if (chance(feverLeft_ ? 30 : 37.5f) && addTimes_ > 0) {
    key = "Item_AddTime";
    --addTimes_;
  }
  spawn(planOf(key, FishCategory::Item, anyEdge()));
}

void SpawnManager::SpawnBox() {
  // The flag falls with the first call and gameStart does not raise it again, so there is one box
  // for each manager.
  if (std::exchange(boxLeft_, false)) spawn(planOf("Item_Box", FishCategory::Item, anyEdge()));
}

void SpawnManager::SpawnItemFever() {
  // Uses up the chance, so that SpawnItem brings no second fever in this run.
  feverLeft_ = false;
  spawn(planOf("Item_Fever", FishCategory::Item, anyEdge()));
}

// Seven fish in a line, a slant or a wedge.
void SpawnManager::patternSpawn() {
  bool right = chance(50);
  int pattern = Random::range(1, 4);
  int gap = Random::range(25, 50);
  // Drawn once for all seven, as are side and gap, for they have to move as one shape.
  float crossing = Random::real(5, 15);
  for (int i = 1; i <= 7; ++i) {
    float height = 310.0f / 7 * i - Random::range(0, 5);
    // Steps behind the leader, by pattern: none, 0 to 6, 7 down to 1, or 3 2 1 0 1 2 3, a wedge
    // led by the fourth. With a gap of 40, the wedge's outer fish start 120 further out.
    int places[] = {0, i - 1, 8 - i, std::abs(4 - i)};
    float behind = static_cast<float>(places[pattern - 1] * gap);
    Vec2 start{right ? Swimmer::kLeftEnd - behind : Swimmer::kRightEnd + behind, height};
    FishPlan plan = planOf(normalKey(true), FishCategory::Normal, {right, start});
    plan.crossing = crossing;
    spawn(plan);
  }
}

void SpawnManager::feverSpawn() {
  bool right = chance(50);
  for (int column = 0; column < 15; ++column)
    for (int row = 0; row < 5; ++row) {
      if (kLetters[row][column] != 'X') continue;
      // The whole word is shifted by one canvas width and not mirrored, so it reads the same from
      // either side.
      Vec2 start{kLetterX[column] + (right ? -kCanvas.width : kCanvas.width), kLetterY[row]};
      FishPlan plan = planOf(stage_->isTovelSpot() ? "Normal_0" : first(table().normal), FishCategory::Normal,
                             {right, start});
      plan.crossing = 3;
      spawn(plan);
    }
}

void SpawnManager::petSummonFish(int count) {
  for (int i = 0; i < count; ++i) SpawnNormalFish(From::Pet);
}

void SpawnManager::SpawnNormalWithCount(int count) {
  BossObject* boss = stage_->getBoss();
  // A boss that exists but is hidden does not hold these fish back.
  if (stage_->getPlayer()->isDead() || (boss && boss->visible())) return;
  for (int i = 0; i < count; ++i) SpawnNormalFish();
}

// A boss that is already there returns, with a warning over the angler's head; a new one is made
// only while none has been taken.
void SpawnManager::bossSpawn() {
  if (BossObject* boss = stage_->getBoss()) {
    stage_->getPlayer()->effectEmoticon(Player::Warning, true);
    boss->comeBack();
  } else if (!stage_->isBossTaken()) {
    stage_->setBoss(make<BossObject>(stage_));
  }
}

}  // namespace game
