/*
 * Finds the lesson to resume.
 */
#include "game/story/Lessons.h"

#include "game/sync/DataManager.h"

namespace game {

const Lesson& resumeLessons() {
  // kLessons has no BossAgain: lessonOf would yield Over.
  if (data()->getTutorial() == Lesson::BossAgain) data()->setTutorial(Lesson::FirstBoss);
  return lessonOf(data()->getTutorial());
}

}  // namespace game
