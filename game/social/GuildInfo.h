#pragma once

#include "game/player/DataGuild.h"
#include "game/social/GuildLayer.h"

namespace game {

// The guild's sign, fame and crew, and the medals of the day. Each of the crew can be looked at, and then
// (_crew.cpp) raised, renamed and sent away.
class GuildInfo : public GuildPage {
 public:
  explicit GuildInfo(GuildLayer* owner);
  void showRank() override;

 private:
  void initGuildInfo();
  void refreshGuildInfoCell();
  void processGetGMedal();

  // --- one of the crew, by its place in the list; the first is the player
  void showCrewInfo(int index);
  void closeCrewInfo();
  void askToLevelUp(const CrewPtr& crew);
  void processLevelUp(const CrewPtr& crew);
  void setRename(const CrewPtr& crew, const std::string& name);
  void askToDismiss(const CrewPtr& crew);
  void dismissCrew(const CrewPtr& crew);
  int indexOf(const CrewPtr& crew) const;
};

}  // namespace game
