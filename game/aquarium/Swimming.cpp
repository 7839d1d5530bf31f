/*
 * Chooses the animation, the pace and the curved path of a fish that swims for show.
 */
#include "game/aquarium/Swimming.h"

#include <limits>

#include "engine/Random.h"

namespace game {

const char* swimming(std::string_view fish) {
  for (std::string_view crawler : {"Special_Villain", "Special_Octopus", "Special_Blowfish", "Special_Squid"})
    if (fish == crawler) return "Animation_Move_Aquarium";
  return "Animation_Move";
}

int swimmingPace(int limit) {
  constexpr int kSlowest = 50;
  // The limit must not be 0, as the draw is divided by it.
  const int drawn = Random::range(0, std::numeric_limits<int>::max()) % limit;
  return drawn >= kSlowest ? drawn : kSlowest + Random::range(0, kSlowest - 1 - drawn);
}

Ptr<Action> swimInBow(double seconds, Vec2 from, Vec2 to) {
  const Vec2 way = to - from;
  // At most a tenth of the horizontal way, so 200 points across bow by up to 20.
  const float bow = way.x / 10 * Random::real(-1, 1);
  return bezierTo(seconds, from, from + way * 0.5f + Vec2{0, bow}, to);
}

}  // namespace game
