/*
 * Asks NoticeManager whether something new waits for the player, and changes the player's data
 * between the questions. Each test begins with a player for whom hardly anything is new, then adds
 * one cause at a time, so that a true answer can be put down to that cause. The manager reads the
 * same UserData and achievements that the tests write to, so a change counts at the next question
 * without any call in between. Within a test the steps build on each other and can't be reordered
 * freely.
 */
#include <gtest/gtest.h>

#include "game/sync/NoticeManager.h"
#include "tests/player/Device.h"

namespace game {
namespace {

// A player of level 10 who owns everything and has reached no goal, on seas that aren't cleared.
class Notice : public testing::Test {
 protected:
  // The login reply is made once and kept as text; every test parses it anew, so no test sees what
  // another has changed.
  static void SetUpTestSuite() { reply_ = Device::loginReply(); }
  void SetUp() override {
    device_.login(Json::parse(reply_));
    player()->setLevel(10);
    for (ObjMapData& map : player()->dataMap.maps) map.map_clear = 0;
    for (auto& slots : player()->dataPlayer.equip) std::fill(slots.begin(), slots.end(), kEquipOwned);
    for (AchieveKind kind : {kPageFish, kPageAchieve, kPageQuest, kPageStory})
      for (ObjAchieve& record : achieve()->page(kind)) record.Count = record.Reward = 0;
  }
  // The manager outlives a test unless it is destroyed here, and the next test would then meet one
  // that has already worked with other data.
  void TearDown() override { NoticeManager::destroyInstance(); }

  static UserData* player() { return UserData::getInstance(); }
  static DataAchieve* achieve() { return &achievements()->dataAchieve; }
  static NoticeManager* notices() { return NoticeManager::getInstance(); }
  // The player lacks this one item, which is sold like that.
  static void lack(EquipKind kind, size_t slot, int limit, const char* money) {
    player()->equip(kind)[slot] = kEquipNone;
    player()->dataEquip.lists[kind][slot].levelLimit = limit;
    player()->dataEquip.lists[kind][slot].moneyType = money;
  }

  Device device_;
  static inline std::string reply_;
};

// A levelLimit equal to the player's level is enough: at level 10 a limit of 10 is new and 11 is
// not. For vehicles the limit names a sea instead, so with only Map1 cleared, 1 is new and 2 is
// not. The way of paying counts per kind, too: "gacha" makes a bait new, but not a wing.
TEST_F(Notice, EquipmentThatCanBeHadNow) {
  struct Row {
    EquipKind kind;
    int limit;
    const char* money;
    bool isNew;
  };
  const Row rows[] = {
      {kEquipCostume, 10, "gold", true}, {kEquipCostume, 11, "gold", false}, {kEquipWing, 0, "dia", true},
      {kEquipWing, 0, "gacha", false},   {kEquipPole, 0, "inapp", false},    {kEquipBait, 5, "gacha", true},
      {kEquipVehicle, 2, "gold", false},  // the sea before it isn't cleared
      {kEquipVehicle, 1, "gold", true},  {kEquipPole, 0, "gmedal", false},
  };
  player()->dataMap.getMapPage("Map1")->map_clear = 150;
  EXPECT_FALSE(notices()->isNew_Upgrade()) << "owns everything";
  for (const Row& row : rows) {
    SCOPED_TRACE(std::string(kEquipment[row.kind].word) + " " + std::to_string(row.limit) + " " + row.money);
    lack(row.kind, 3, row.limit, row.money);
    EXPECT_EQ(notices()->isNew_Upgrade(), row.isNew);
    // Given back, so that the next row again lacks just one item.
    player()->equip(row.kind)[3] = kEquipOwned;
  }
}

// Limit 3 belongs to Map3 and limit 4 to Map4. Although Map4 is cleared, slot 3 must not be
// announced while slot 2 before it is still missing and waits for Map3. Slot 0 stays missing
// throughout and doesn't hold the others up.
TEST_F(Notice, ShipsComeOneAfterAnother) {
  player()->dataMap.getMapPage("Map4")->map_clear = 150;
  lack(kEquipShip, 0, 0, "gold");
  EXPECT_FALSE(notices()->isNew_Ship()) << "the first one is there from the start";
  lack(kEquipShip, 2, 3, "gold");
  lack(kEquipShip, 3, 4, "gold");
  EXPECT_FALSE(notices()->isNew_Ship()) << "the next one waits for its sea";
  player()->dataMap.getMapPage("Map3")->map_clear = 150;
  EXPECT_TRUE(notices()->isNew_Ship());
}

TEST_F(Notice, RewardsThatWait) {
  ObjAchieve* level = achieve()->getAchievePage("Level");
  EXPECT_FALSE(notices()->isNew_Achivement());
  // Something waits once Count reaches a step of Max that Reward hasn't passed yet. Reward holds
  // the step taken last, so setting it to the final one silences the record whatever Count says.
  level->Count = level->Max.front();
  EXPECT_TRUE(notices()->isNew_Achivement());
  level->Reward = level->Max.back();
  EXPECT_FALSE(notices()->isNew_Achivement()) << "all taken";

  ObjAchieve* fish = achieve()->getFishPage("Normal_0");
  fish->Count = fish->Max.back();
  EXPECT_TRUE(notices()->isNew_FishBowl_Book());
  fish->Reward = fish->Max.back();
  EXPECT_FALSE(notices()->isNew_FishBowl_Book()) << "some are left over";

  ObjAchieve* chat = achieve()->getQuestPage("DChat");
  chat->Count = chat->Max.front();
  GameData::SaveGameData(DB_CHATMODE, false);
  EXPECT_FALSE(notices()->isNew_Quest()) << "nobody can chat";
  GameData::SaveGameData(DB_CHATMODE, true);
  EXPECT_TRUE(notices()->isNew_Quest());

  // The play time needed grows with the gifts already taken: 300 seconds for the first, 2400 after
  // two. After four, no play time makes another one due.
  const std::pair<std::pair<int, int>, bool> kPlayed[] = {
      {{0, 299}, false}, {{0, 300}, true}, {{2, 2399}, false}, {{2, 2400}, true}, {{4, 9999}, false}};
  for (const auto& [day, due] : kPlayed) {
    player()->dailyRecord->DCount = day.first;
    player()->dailyRecord->DPlayTime = day.second;
    EXPECT_EQ(notices()->isNew_MoreMenu(), due) << day.first << " taken, " << day.second << " s";
  }
}

TEST_F(Notice, PiecesCountWhereTheyCanRaiseSomething) {
  for (auto* all : {&player()->dataTrePet.pets, &player()->dataTrePet.treasures})
    for (ObjTrePet& one : *all) one.Cnt = 0;
  auto* pet = player()->dataTrePet.getPetPage("Slime");
  auto* treasure = player()->dataTrePet.getTreasurePage("Legend_1");
  pet->Lv = treasure->Lv = 1;
  EXPECT_FALSE(notices()->isNew_Pet() || notices()->isNew_Treasure());
  pet->Cnt = treasure->Cnt = 100000;
  EXPECT_TRUE(notices()->isNew_Pet() && notices()->isNew_Treasure());
  // NCnt has one entry per level that can be raised, so a level equal to its size is the highest,
  // and even 100000 pieces are of no use.
  pet->Lv = static_cast<int>(pet->NCnt.size());
  treasure->Lv = static_cast<int>(treasure->NCnt.size());
  EXPECT_FALSE(notices()->isNew_Pet() || notices()->isNew_Treasure()) << "nothing is left to raise";
}

// Several causes lead to the same answer, so each is switched off before the next is tried. The
// heirloom Legend_7 starts at level 0 for that reason: at level 1 it would be enough by itself, as
// the step near the end shows.
TEST_F(Notice, MedalsFollowTheStory) {
  player()->dataTrePet.getTreasurePage("Legend_7")->Lv = 0;
  EXPECT_TRUE(notices()->isNew_Medal()) << "the first one can always be worked on";
  ObjAchieve* adult = achieve()->getStoryPage("Medal_Adult");
  adult->Reward = adult->Max.back();
  adult->Count = adult->Max.back();
  EXPECT_FALSE(notices()->isNew_Medal());
  // With the first medal taken, the second can be worked on only after Map3 is cleared.
  player()->dataMap.getMapPage("Map3")->map_clear = 150;
  EXPECT_TRUE(notices()->isNew_Medal());
  ObjAchieve* strongman = achieve()->getStoryPage("Medal_Strongman");
  strongman->Count = 1;
  EXPECT_TRUE(notices()->isNew_Medal()) << "to be taken";
  strongman->Reward = 1;
  EXPECT_FALSE(notices()->isNew_Medal());
  ObjTrePet* heirloom = player()->dataTrePet.getTreasurePage("Legend_7");
  heirloom->Lv = 1;
  EXPECT_TRUE(notices()->isNew_Medal()) << "an heir";
  heirloom->Lv = 0;
  achieve()->getStoryPage("WB_Clear")->Reward = 1;
  EXPECT_TRUE(notices()->isNew_Medal()) << "the kraken is beaten";
}

TEST_F(Notice, WhatHasFilledUpMeanwhile) {
  for (StructBowl& bowl : player()->bowls) bowl = {};
  EXPECT_FALSE(notices()->isNew_FishBowl());
  StructBowl& bowl = player()->bowls[1];
  bowl.level = 1;
  // One gold short of full. Bowls are counted from 1 in this call, so bowls[1] is number 2.
  bowl.savegold = player()->getMaxGoldInBowl(2, 1) - 1;
  bowl.fish = {"Normal_3"};
  bowl.time = {0};
  ObjAchieve* fish = achieve()->getFishPage("Normal_3");
  fish->Reward = fish->Max.front();
  EXPECT_FALSE(notices()->isNew_FishBowl()) << "a fish without a time begins now";
  // The question itself writes to the bowl: a time of 0 is replaced by the present. Asking is
  // therefore not free of effects, and moving the time back by 300 seconds works only after that
  // first call.
  EXPECT_EQ(bowl.time[0], Device::kNow);
  bowl.time[0] -= 300;
  EXPECT_TRUE(notices()->isNew_FishBowl());

  for (ObjBuild& building : player()->dataBuild.buildings)
    for (ObjBuild::Copy& copy : building.copies) copy.time = 0;
  EXPECT_FALSE(notices()->isNew_Castle());
  for (ObjBuild& building : player()->dataBuild.buildings)
    for (ObjBuild::Copy& copy : building.copies) copy.time -= 100 * 3600;
  EXPECT_TRUE(notices()->isNew_Castle());
}

}  // namespace
}  // namespace game
