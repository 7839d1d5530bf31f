/*
 * Draws a crew member's figure and picks the picture and colour that go with its gender and grade,
 * for the screens that show crew.
 */
#include "game/social/CrewFigure.h"

#include <algorithm>

#include "engine/Animation.h"
#include "game/character/SkinManager.h"
#include "game/player/DataGuild.h"

namespace game {

void showCrewFigure(Node* place, Vec2 position, float scale, const DataCrew& crew) {
  constexpr const char* kName = "ArmatureNode_Crew";
  constexpr float kCalm = 0.01f;
  // The fixed name lets repeated calls replace the figure instead of piling them up.
  if (Node* before = place->child(kName)) before->removeFromParent();
  Ptr<Armature> figure = Armature::create("Ani_Player_Cat");
  figure->setPosition(position);
  figure->setScale(scale);
  // This must follow setScale, which would undo the mirroring.
  figure->setScaleX(-scale);  // the figure faces left, and the crew looks at what is written of it
  const bool rides = make<SkinManager>()->initOtherPlayerSkin(figure, crew.gender, crew.hair, crew.body,
                                                              crew.wing, crew.pole, crew.vehicle);
  figure->play(rides ? "Animation_Idle_A" : "Animation_Idle", Armature::Loop::Yes);
  // At a hundredth of its speed the idle animation all but stands still.
  figure->setSpeed(kCalm);
  place->add(figure, 0, -1, kName);
}

const char* crewGenderPicture(const DataCrew& crew) {
  return crew.gender == 1 ? "Crew_Man.png" : "Crew_Woman.png";
}

Color crewGradeColor(const DataCrew& crew) {
  constexpr Color kColors[] = {{92, 116, 136}, {31, 120, 196}, {106, 63, 203}, {184, 116, 4}, {210, 68, 107}};
  // The clamp keeps an unexpected grade inside the table; the lowest grade takes the first colour.
  return kColors[std::clamp<int>(crew.grade, kCrewNormal, kCrewOverPower) - 1];
}

}  // namespace game
