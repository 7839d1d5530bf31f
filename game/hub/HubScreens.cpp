/*
 * Fills the table through which the hub and its lobby open their screens. Most entries are
 * opens<T>, which makes a T from the arguments that the entry's type in the header lists; the
 * others name a function that takes those arguments itself. Whoever opens a screen goes through
 * hubScreens() and needs no header of the concrete class. A constructor that doesn't fit its
 * entry's arguments fails to compile here.
 */
#include "game/hub/HubScreens.h"

#include "game/aquarium/FishBowlScene.h"
#include "game/castle/CastleScene.h"
#include "game/character/ChangeCharacterLayer.h"
#include "game/character/UpgradeLayer.h"
#include "game/companions/MedalLayer.h"
#include "game/companions/PetLayer.h"
#include "game/companions/PieceSelectLayer.h"
#include "game/companions/ShipLayer.h"
#include "game/companions/SummonLayer.h"
#include "game/companions/TreasureLayer.h"
#include "game/hub/AutoPlayLayer.h"
#include "game/hub/GameResult.h"
#include "game/hub/GameStartLayer.h"
#include "game/hub/LandClear.h"
#include "game/hub/LandMapScene.h"
#include "game/hub/MapScene.h"
#include "game/hub/OptionLayer.h"
#include "game/shop/DailyRewardLayer.h"
#include "game/shop/GoalsLayer.h"
#include "game/shop/Offers.h"
#include "game/shop/ShopLayer.h"
#include "game/shop/SummonBoxLayer.h"
#include "game/social/GuildCreateLayer.h"
#include "game/social/GuildLayer.h"
#include "game/social/MailLayer.h"
#include "game/social/OtherGameLayer.h"
#include "game/social/RankLayer.h"
#include "game/story/StoryLayer.h"
#include "game/story/StorySelectLayer.h"
#include "game/story/TutorialLayer.h"
#include "game/worldboss/WorldBossStartLayer.h"

namespace game {

// One line for each screen, in the order of the header.
const HubScreens& hubScreens() {
  // Built at the first call and constant from then on. The names must keep the order in which
  // HubScreens declares them, or this doesn't compile. An entry without a line stays an empty
  // std::function, which tests as false and throws when called, so test it first. Two entries may
  // share a class: tutorial hands TutorialLayer an int, lesson a string, and the constructor is
  // chosen by that.
  static const HubScreens table{

      // --- in place of the lobby
      .map = opens<MapScene>,
      .land = opens<LandMapScene>,
      .fishBowl = opens<FishBowlScene>,
      .castle = opens<CastleScene>,

      // --- over the hub
      .gameStart = opens<GameStartLayer>,
      .gameResult = GameResult::create,
      .landClear = opens<LandClear>,
      .shop = opens<ShopLayer>,
      .guild = opens<GuildLayer>,
      .guildCreate = opens<GuildCreateLayer>,
      .rank = opens<RankLayer>,
      .otherGames = opens<OtherGameLayer>,
      .dailyReward = opens<DailyRewardLayer>,
      .event = opens<EventLayer>,
      .vip = opens<VipLayer>,
      .worldBoss = opens<WorldBossStartLayer>,
      .story = opens<StoryLayer>,
      .tutorial = opens<TutorialLayer>,
      .lesson = opens<TutorialLayer>,
      .summonBox = opens<SummonBoxLayer>,
      .shipEffect = SummonLayer::ship,
      .petEffect = SummonLayer::pet,
      .treasureEffect = SummonLayer::treasure,
      .pieceSelect = opens<PieceSelectLayer>,
      .nickNameChanger = ChangeCharacterLayer::showNickNameChanger,
      .characterEffect = ChangeCharacterLayer::showCharacterEffect,
      .option = opens<OptionLayer>,
      .mail = opens<MailLayer>,

      // --- over the lobby
      .upgrade = opens<UpgradeLayer>,
      .ship = opens<ShipLayer>,
      .pet = opens<PetLayer>,
      .treasure = opens<TreasureLayer>,
      .medal = opens<MedalLayer>,
      .quest = opens<QuestLayer>,
      .achievements = opens<AchievementsLayer>,
      .storySelect = opens<StorySelectLayer>,
      .dock = opens<AutoPlayLayer>,

  };
  // The table lasts until the program ends, so callers may keep the reference.
  return table;
}

}  // namespace game
