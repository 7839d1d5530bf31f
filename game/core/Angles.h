#pragma once

#include "engine/Geometry.h"
#include "game/core/Game.h"

// Angles, directions and points on lines.
namespace game::UtilManager {

float angleToDgree(float radians);
// The direction from b to a, [0, 2 pi), against the clock from the x axis.
float angleForPoint(Vec2 a, Vec2 b);
// Where the line through p1 and p2 crosses that through p3 and p4.
Vec2 getCrossPoint(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4);
inline Vec2 betweenPos(Vec2 a, Vec2 b, float t) { return a + (b - a) * t; }
// The direction from b to a in degrees, clockwise from straight up.
float getPointToPointDegree(Vec2 a, Vec2 b);
// The shorter turn: 1 towards larger angles, 0 towards smaller ones, 2 none.
int isRightDirection(float from, float to);

}  // namespace game::UtilManager
