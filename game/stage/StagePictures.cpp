/*
 * Names the picture files that a stage or the fight needs, as lists built anew on each call;
 * nothing is loaded here.
 */
#include "game/stage/StagePictures.h"

#include "engine/Format.h"
#include "game/core/Game.h"

namespace game {

std::vector<std::string> stagePictures(int map, StageMode mode) {
  std::vector<std::string> all{"UI/PlayScene0.png",     "UI/BG10.png",         "AniFish/Normal0.png",
                               "AniFish/Rare0.png",     "AniFish/Things0.png", "AniFish/Special0.png",
                               "Ani/Bits0.png",         "Ani/Glow0.png",       "Ani/Ani_TextEffect0.png",
                               "Ani/Effect_skill0.png", "Ani/Pets0.png",       "UI/Icon_Treasure0.png",
                               "Common/Fonts/Combo.png"};
  // The Tovel spot has sea 0 whatever the map. Map 3 adds "UI/BG30.png"; sea 1 adds nothing,
  // because "UI/BG10.png" is in the list already and would stand there twice.
  if (int sea = mode == StageMode::TovelSpot ? 0 : map; sea != 1) all.push_back(format("UI/BG%d0.png", sea));
  if (mode == StageMode::Boss || mode == StageMode::TovelSpot)
    for (const char* picture : {"AniFish/Boss0.png", "AniFish/Serpent0.png", "UI/BossBattle0.png"})
      all.push_back(picture);
  return all;
}

// Takes no map or mode: the list is the same for each fight.
std::vector<std::string> fightPictures() {
  return {"UI/PlayScene0.png", "UI/BG10.png",           "UI/BG_kraken.png",
          "UI/WorldBoss0.png", "Ani/Kraken0.png",       "Ani/Ani_TextEffect0.png",
          "Ani/Glow0.png",     "UI/Icon_Treasure0.png", "Common/Fonts/BossDamage.png"};
}

}  // namespace game
