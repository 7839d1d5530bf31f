/*
 * Decides which badges of the main scene are lit. Each badge check works out its answer from the
 * player's data and the achievements, then passes it through flag(), which tells the scene if it
 * listens and returns the answer. checkNotice() runs the checks in turn and asks the server about
 * gifts and mail if wanted. Some checks also set missing start times in bowls and buildings, so
 * they do more than look.
 */
#include "game/sync/NoticeManager.h"

#include <algorithm>

#include "game/core/ServerClock.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/BowlGold.h"
#include "game/sync/DataManager.h"
#include "game/sync/Request.h"

namespace game {

namespace {

DataAchieve& records() { return achievements()->dataAchieve; }

bool isCleared(int map) { return data()->isMapState(map) >= kMapCleared; }

bool isAnyReady(const std::vector<ObjAchieve>& goals) {
  return std::ranges::any_of(goals, [](const ObjAchieve& one) { return one.isShown() && one.isReady(); });
}

// The monkey comes for pieces alone, so they count before she has him.
bool isOwned(const ObjTrePet& pet) { return pet.getLevel() > 0 || pet.name == "Monkey"; }

bool isSoldElsewhere(std::string_view moneyType) {
  return moneyType == "gacha" || moneyType == "inapp" || moneyType == "gmedal";
}

// With a level limit only the lock counts. Without one, the kind of money decides, as some items
// can't be bought here.
bool canHave(const ObjEquip& item, EquipKind kind) {
  return item.levelLimit < 1 ? !isSoldElsewhere(item.moneyType) : !player()->isLocked(kind, item);
}

// Ships come one after another; the first is there from the start.
bool isNextShipNew(const std::vector<ObjEquip>& ships, const std::vector<int>& owned) {
  // The first missing ship with a level limit decides alone, even if the answer is no, and later
  // ones aren't looked at. Missing "mix" ships without a limit are passed over. A ship beyond the
  // end of the owned list counts as missing.
  for (size_t i = 1; i < ships.size(); ++i) {
    if (i < owned.size() && owned[i] != kEquipNone) continue;
    if (ships[i].levelLimit >= 1) return isCleared(ships[i].levelLimit);
    if (ships[i].moneyType != "mix") return true;
  }
  return false;
}

}  // namespace

// Returns its argument, so a check can light the badge and answer its caller in one step. Without
// a listener only the answer remains.
bool NoticeManager::flag(NoticeBadge badge, bool on) const {
  if (flagMainSceneNoti) flagMainSceneNoti(badge, on);
  return on;
}

void NoticeManager::checkNotice(bool withServer) {
  isNew_Upgrade();
  isNew_Ship();
  isNew_FishBowl();
  isNew_Treasure();
  isNew_Pet();
  isNew_Achivement();
  isNew_Quest();
  isNew_Medal();
  isNew_Shop();
  isNew_MoreMenu();
  isNew_Castle();
  if (!withServer) return;
  data()->requestCheckGiftPush();
  isNew_Mail();
}

// --- something new can be had

// New hair lights no dot, neither here nor on its tab.
bool NoticeManager::isNew_Upgrade() {
  // Ships are left out because isNew_Ship() has a badge of its own for them.
  constexpr std::string_view kKinds[] = {"Costume", "Wing", "Pole", "Bait", "Vehicle"};
  return flag(kBadgeUpgrade, std::any_of(std::begin(kKinds), std::end(kKinds),
                                         [this](std::string_view kind) { return isNew_Upgrade_Item(kind); }));
}

bool NoticeManager::isNew_Upgrade_Item(std::string_view word) const {
  const EquipKind kind = equipKind(word);
  // An unknown word gives kEquipKinds, which is no index into the lists below.
  if (kind == kEquipKinds) return false;
  const std::vector<ObjEquip>& items = player()->dataEquip.lists[kind];
  const std::vector<int>& owned = player()->equip(kind);
  if (kind == kEquipShip) return isNextShipNew(items, owned);
  // The two lists may differ in length; only items that have a place in both are compared.
  for (size_t i = 0; i < std::min(items.size(), owned.size()); ++i)
    if (owned[i] == kEquipNone && canHave(items[i], kind)) return true;
  return false;
}

bool NoticeManager::isNew_Ship() { return flag(kBadgeShip, isNew_Upgrade_Item("Ship")); }

bool NoticeManager::isNew_Treasure() {
  const auto& treasures = player()->dataTrePet.treasures;
  return flag(kBadgeTreasure, std::ranges::any_of(treasures, &ObjTrePet::isEnableLevelUp));
}

bool NoticeManager::isNew_Pet() {
  const auto& pets = player()->dataTrePet.pets;
  return flag(kBadgePet, std::any_of(pets.begin(), pets.end(), [](const ObjTrePet& pet) {
                return isOwned(pet) && pet.isEnableLevelUp();
              }));
}

// A pet must be owned to count, while a treasure is judged by its level-up alone. An unknown name
// gives false.
bool NoticeManager::checkNewTaPet(std::string_view name, bool isPet) const {
  DataTrePet& all = player()->dataTrePet;
  const ObjTrePet* record = isPet ? all.getPetPage(name) : all.getTreasurePage(name);
  return record && (!isPet || isOwned(*record)) && record->isEnableLevelUp();
}

// --- the aquarium

bool NoticeManager::isNew_FishBowl() {
  // The bowls are looked at only when no book reward is ready, so start times are filled in only
  // then.
  return flag(kBadgeFishBowl, isNew_FishBowl_Book() || isNew_FishBowl_Bowl());
}

bool NoticeManager::isNew_FishBowl_Book() const { return isAnyReady(records().fishes); }

bool NoticeManager::isNew_FishBowl_Bowl() const {
  int number = 0;
  for (StructBowl& bowl : player()->bowls) {
    // Raised first, so BowlGold gets 1 for the first bowl.
    ++number;
    // A fish that nobody has seen yet begins to earn now.
    std::replace_if(
        bowl.time.begin(), bowl.time.end(), [](int64_t time) { return time < 1; },
        UtilManager::getServerNowTime());
    // Comes after the start times are set, which even a bowl of level 0 gets. The first full bowl
    // ends the search, and those behind it aren't touched.
    if (bowl.level > 0 && BowlGold(bowl, number).full()) return true;
  }
  return false;
}

bool NoticeManager::isNew_FishBowl_Fish() const {
  return std::any_of(records().fishes.begin(), records().fishes.end(),
                     [this](const ObjAchieve& fish) { return checkNewFish_Fish(fish.name); });
}

bool NoticeManager::checkNewFish_Book(std::string_view name) const {
  const ObjAchieve* fish = records().getFishPage(name);
  return fish && fish->isReady();
}

// True while all bowls together hold fewer of this fish than its present level asks for.
bool NoticeManager::checkNewFish_Fish(std::string_view name) const {
  const ObjAchieve* fish = records().getFishPage(name);
  return fish && player()->countFishAllBowl(name) < fish->getNowLevelFishCount();
}

// --- a reward waits

bool NoticeManager::checkAchieve(std::string_view story) const {
  const ObjAchieve* record = records().getStoryPage(story);
  return record && record->isReady();
}

// Not simply the opposite of checkAchieve(): a missing record and one at its highest level are
// false in both this and the readiness sense that matters to isMedalEarned().
bool NoticeManager::checkAchieveShortage(std::string_view story) const {
  const ObjAchieve* record = records().getStoryPage(story);
  return record && !record->isLevelMax() && !record->isReady();
}

bool NoticeManager::isNew_Achivement() { return flag(kBadgeAchivement, isAnyReady(records().achievements)); }

bool NoticeManager::isNew_Quest() {
  achievements()->checkAchieve_DailyQuest();
  return flag(kBadgeQuest, isAnyReady(records().quests));
}

bool NoticeManager::isNew_Medal() {
  return flag(kBadgeMedal,
              std::ranges::any_of(DataTrePet::names(kSaveMedals), [this](const std::string& medal) {
                // A medal lights the badge either by a reward that is ready or by a deed that
                // isMedalEarned() finds in the game's state.
                return checkAchieve("Medal_" + medal) || isMedalEarned(medal);
              }));
}

// "Adult" is settled before the record is looked at. The others must still be short of their goal,
// and then each has its own proof: a cleared map, a told "WB_Clear" or an heirloom above level 0.
// Any other medal gives false.
bool NoticeManager::isMedalEarned(const std::string& medal) const {
  const std::string story = "Medal_" + medal;
  if (medal == "Adult") return achievements()->isUntold(story);
  if (!checkAchieveShortage(story)) return false;
  if (medal == "Strongman") return isCleared(kStrongmanMap);
  if (medal == "Kraken") return !achievements()->isUntold("WB_Clear");
  const ObjTrePet* heirloom = player()->dataTrePet.getTreasurePage(kHeirloom);
  return medal == "Heir" && heirloom && heirloom->getLevel() > 0;
}

bool NoticeManager::isNew_Shop() { return flag(kBadgeShop, isNew_Shop_IsFreeGacha()); }

bool NoticeManager::isNew_Shop_IsFreeGacha() const {
  // A box that was never opened for free is meant to light the dot, whatever its limit.
  auto isFree = [](const char* box) {
    const ShopInfo* info = player()->dataShopInfo.findShopInfoData(box);
    return info && (info->lastTime == 0 || info->isEnableFree());
  };
  return isFree("g_normal") || isFree("g_rare");
}

bool NoticeManager::isNew_MoreMenu() {
  // This check always puts the story badge out.
  flag(kBadgeStory, false);
  return flag(kBadgeMoreMenu, isNew_MoreMenu_LoginReward());
}

bool NoticeManager::isNew_MoreMenu_LoginReward() {
  // There may be no daily record yet, so it is tested before use.
  return flag(kBadgeLoginReward, player()->dailyRecord && player()->dailyRecord->hasPlayGift());
}

// Goes through all installed copies even after a finished one is found, because each copy without
// a start time must get one.
bool NoticeManager::isNew_Castle() {
  const int64_t now = UtilManager::getServerNowTime();
  bool finished = false;
  for (ObjBuild& building : player()->dataBuild.buildings) {
    if (!building.checkProduction()) continue;
    for (ObjBuild::Copy& copy : building.copies) {
      if (copy.state != kCopyInstalled) continue;
      if (copy.time == 0) copy.time = now;
      // The period is in hours: 0.5 gives 1800 seconds, and the copy is finished from the second
      // after that.
      finished = finished || copy.time + static_cast<int64_t>(building.period * 3600) < now;
    }
  }
  return flag(kBadgeCastle, finished);
}

// Returns nothing because the badge is set only when the answer comes.
void NoticeManager::isNew_Mail() {
  auto done = [this](const THttpResult& reply) { flag(kBadgeMail, reply.doc.flag("mail_data")); };
  send(this, data()->request("CHECK_MAIL", {}, {.done = done}));
}

}  // namespace game
