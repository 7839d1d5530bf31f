#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "game/core/Service.h"

namespace game {

// The lobby's buttons that can carry a red dot.
enum NoticeBadge {
  kBadgeUpgrade = 0,
  kBadgeShip = 7,
  kBadgeFishBowl = 8,
  kBadgeTreasure = 11,
  kBadgePet = 12,
  kBadgeAchivement = 13,
  kBadgeQuest = 14,
  kBadgeShop = 15,
  kBadgeRank = 16,
  kBadgeMail = 17,
  kBadgeMoreMenu = 18,
  kBadgeLoginReward = 19,
  kBadgeStory = 20,
  kBadgeCastle = 21,
  kBadgeMedal = 22,
};

// Decides which buttons of the lobby carry a red dot. Every test looks at what the player has now, sets its
// dot and gives the answer; a screen whose actions can change one runs it when it closes.
class NoticeManager : public Service<NoticeManager> {
 public:
  // Set by the lobby, which shows it.
  std::function<void(NoticeBadge badge, bool on)> flagMainSceneNoti;

  // All of them; with the server also gifts and mail.
  void checkNotice(bool withServer);

  // --- something new can be had
  bool isNew_Upgrade();
  bool isNew_Upgrade_Item(std::string_view kind) const;
  bool isNew_Ship();
  bool isNew_Treasure();
  bool isNew_Pet();
  bool checkNewTaPet(std::string_view name, bool isPet) const;

  // --- the aquarium
  bool isNew_FishBowl();
  bool isNew_FishBowl_Book() const;
  bool isNew_FishBowl_Bowl() const;
  bool isNew_FishBowl_Fish() const;
  bool checkNewFish_Book(std::string_view name) const;
  bool checkNewFish_Fish(std::string_view name) const;

  // --- a reward waits
  bool isNew_Achivement();
  bool isNew_Quest();
  bool isNew_Medal();
  // What earns this medal has come true, and its story may be reached now. "Adult" stays so until that was
  // watched; "Fighter" never is, since its fight counts it.
  bool isMedalEarned(const std::string& medal) const;
  // Of a step of the story: it is reached and waits to be told, or it isn't reached yet.
  bool checkAchieve(std::string_view story) const;
  bool checkAchieveShortage(std::string_view story) const;
  bool isNew_Shop();
  bool isNew_Shop_IsFreeGacha() const;
  bool isNew_MoreMenu();
  bool isNew_MoreMenu_LoginReward();
  bool isNew_Castle();
  // Asks the server; the dot follows with its answer.
  void isNew_Mail();

 private:
  friend Service<NoticeManager>;
  NoticeManager() = default;
  bool flag(NoticeBadge badge, bool on) const;
};

}  // namespace game
