/*
 * Works out a bowl's earnings without changing the bowl. Whoever stores the gold must store the
 * new starts with it, or the same periods would pay twice.
 */
#include "game/sync/BowlGold.h"

#include <algorithm>

#include "game/core/ServerClock.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"

namespace game {

BowlGold::BowlGold(const StructBowl& bowl, int number)
    : gold(bowl.savegold), most(player()->getMaxGoldInBowl(number, bowl.level)), since(bowl.time) {
  const int64_t now = UtilManager::getServerNowTime();
  // Fish without a start get 0 here, which the loop turns into now.
  since.resize(bowl.fish.size());
  for (size_t i = 0; i < bowl.fish.size(); ++i) {
    // The clock may have been corrected since it went in.
    if (since[i] <= 0 || since[i] > now) since[i] = now;
    const int level = bookLevel(bowl.fish[i]);
    if (level < 1) continue;
    const int64_t yield = player()->getFishProduct(bowl.fish[i], level);
    // Only whole periods pay, and the start moves on by just those: after two and a half, two are
    // paid and the half still counts.
    const int64_t periods = (now - since[i]) / kBowlFishInterval;
    hourly += yield * 3600 / kBowlFishInterval;
    gold += periods * yield;
    since[i] += periods * kBowlFishInterval;
  }
  gold = std::min(gold, most);
}

int bookLevel(std::string_view fish) {
  const ObjAchieve* page = achievements()->dataAchieve.getFishPage(fish);
  return page ? page->getNowLevel() : 0;
}

const StructBowl& bowlOf(int number) {
  static const StructBowl kNone;
  const StructBowl* bowl = ownBowl(number);
  return bowl ? *bowl : kNone;
}

StructBowl* ownBowl(int number) {
  std::vector<StructBowl>& bowls = player()->bowls;
  return number >= 1 && number <= static_cast<int>(bowls.size()) ? &bowls[number - 1] : nullptr;
}

}  // namespace game
