#pragma once

#include "engine/Node.h"
#include "game/core/Game.h"

namespace game {

class DataCrew;

// One of the crew in its clothes, in place of the layout's example or of whoever stood there before.
void showCrewFigure(Node* place, Vec2 position, float scale, const DataCrew& crew);
const char* crewGenderPicture(const DataCrew& crew);
// The colour in which its grade is written.
Color crewGradeColor(const DataCrew& crew);

}  // namespace game
