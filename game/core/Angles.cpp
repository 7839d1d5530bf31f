/*
 * Turns directions into angles and finds where lines cross; upright lines and the jump at a full
 * turn get cases of their own.
 */
#include "game/core/Angles.h"

#include <cmath>

namespace game {

namespace {

// The line through two points, where it isn't upright.
struct Line {
  float slope, at0;
  Line(Vec2 a, Vec2 b) : slope((b.y - a.y) / (b.x - a.x)), at0(a.y - slope * a.x) {}
  float at(float x) const { return slope * x + at0; }
};

}  // namespace

float UtilManager::angleToDgree(float radians) { return static_cast<float>(radians * 180 / kPi); }

float UtilManager::angleForPoint(Vec2 a, Vec2 b) {
  double angle = kPi / 2 - std::atan2(a.x - b.x, a.y - b.y);
  // Straight down gives pi / 2 - pi = -pi / 2, which becomes 3 pi / 2.
  return static_cast<float>(angle < 0 ? angle + 2 * kPi : angle);
}

Vec2 UtilManager::getCrossPoint(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4) {
  // Upright lines are sorted out before a Line is made of them, which would divide by zero.
  if (p1.x == p2.x) return p3.x == p4.x ? p1 : Vec2{p1.x, Line(p3, p4).at(p1.x)};
  Line first(p1, p2);
  if (p3.x == p4.x) return {p3.x, first.at(p3.x)};
  Line second(p3, p4);
  if (first.slope == second.slope) return p1;  // they never meet
  float x = (second.at0 - first.at0) / (first.slope - second.slope);
  return {x, first.at(x)};
}

float UtilManager::getPointToPointDegree(Vec2 a, Vec2 b) {
  return angleToDgree(std::atan2(a.x - b.x, a.y - b.y));
}

int UtilManager::isRightDirection(float from, float to) {
  if (from == to) return 2;
  // For angles from -180 to 180: 170 and -170 are 340 apart through 0, so the shorter turn crosses
  // 180, towards larger angles.
  float apart = std::abs(from) + std::abs(to);
  if (from >= 0 && to < 0) return apart > 180;
  if (from < 0 && to > 0) return apart <= 180;
  return to > from ? 1 : 0;
}

}  // namespace game
