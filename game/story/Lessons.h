#pragma once

#include "engine/TileMap.h"
#include "game/core/Game.h"
#include "game/stage/StageMode.h"

namespace game {

// One of the nine lessons of a new player. The phone keeps the number of the next one.
struct Lesson {
  enum Step {
    Over,
    Sailing,
    ToTheFish,
    Fishing,
    IntoTheFog,
    FirstBoss,
    BossAgain,  // over the result of that fight, until the boss is beaten
    MoreSea,
    Aquarium,
    Growing
  };
  enum Where { Harbour, SeaMap, Stage };

  Step step;
  Where begins;
  Tile place = {};  // of its stage, on the sea of the first land
  StageMode mode = StageMode::Normal;
};

inline constexpr Lesson kLessons[] = {
    {Lesson::Over, Lesson::Harbour},  // and any number without a lesson of its own
    {Lesson::Sailing, Lesson::Harbour},
    {Lesson::ToTheFish, Lesson::Harbour},
    {Lesson::Fishing, Lesson::Stage, {7, 5}},
    {Lesson::IntoTheFog, Lesson::SeaMap},
    {Lesson::FirstBoss, Lesson::Stage, {13, 5}, StageMode::Boss},
    {Lesson::MoreSea, Lesson::SeaMap},
    {Lesson::Aquarium, Lesson::Harbour},
    {Lesson::Growing, Lesson::Harbour},
};

constexpr const Lesson& lessonOf(int step) {
  for (const Lesson& lesson : kLessons)
    if (lesson.step == step) return lesson;
  return kLessons[Lesson::Over];
}

// Where the boat begins on the sea of the first lesson.
inline constexpr Tile kPracticeHome{3, 4};

// The next one, as somebody comes back to it. Who left after a lost fight begins with the fight.
const Lesson& resumeLessons();

}  // namespace game
