#pragma once

#include "game/social/GuildLayer.h"

namespace game {

// The guild's four skills, which medals raise.
class GuildSkills : public GuildPage {
 public:
  explicit GuildSkills(GuildLayer* owner);

 private:
  void refresh();
  void guildSkillLvUp(int skill);
};

}  // namespace game
