#pragma once

#include "game/player/DataGuild.h"
#include "game/social/GuildLayer.h"

namespace game {

// Three sailors who would sail with the player, new ones every day or for a price.
class GuildRecruits : public GuildPage {
 public:
  explicit GuildRecruits(GuildLayer* owner);

 private:
  void refreshGuildRecruitCell();
  void drawRecruit(Widget* cell, const CrewPtr& recruit);
  void askToRefresh(bool high);
  void refreshList(bool high);
  void askToHire(const CrewPtr& recruit);
  void setRecruitName(const CrewPtr& recruit);
  void getRecruitCrew(const CrewPtr& recruit, const std::string& name);
  void schRefreshTime();
};

}  // namespace game
