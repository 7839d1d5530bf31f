/*
 * Builds a popup that is left in one of two ways. With seconds above zero it removes itself after
 * that time, and GoToExit returns at once, so nothing is recorded. Otherwise both buttons lead to
 * GoToExit, which clears the land's celebrate flag, asks for a save and may hand the hub a story.
 * isDue reads the same flag, so the popup stays due until it has been left by a button.
 */
#include "game/hub/LandClear.h"

#include "engine/Animation.h"
#include "engine/Format.h"
#include "engine/Random.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/ui/Artwork.h"
#include "game/ui/Buttons.h"

namespace game {

namespace {

constexpr int kFiguresZ = 1;  // between the shade and the paper
constexpr int kComments = 3;
constexpr double kBlink = 1.2;  // seconds
constexpr int kFirstStory = 2;  // the maps before it end without one

int map() { return player()->getMap(); }

}  // namespace

LandClear::LandClear(MasterScene* hub, float seconds)
    : Screen("Csb/LandClear.csb", kBarsOfBelow), hub_(hub), leavesByItself_(seconds > 0) {
  initAni();
  initText();
  sounds()->playSoundEffect(Sound::Fanfare);
  if (leavesByItself_) run(sequence({delay(seconds), removeSelf()}));
  buttons(this, root(), {{"Panel_back", &LandClear::GoToExit}, {"Button_Next", &LandClear::GoToExit}},
          {.pressed = 1});
}

bool LandClear::isDue() {
  const ObjMapData* land = player()->getMapPage();
  return land && land->celebrate.value_or(false);
}

void LandClear::initAni() {
  // Swaps a placeholder of the layout for a looping skeleton. Its position has to be read before
  // it is removed.
  auto put = [this](const char* placeholder, BoneDataPtr figure, const char* animation) {
    Node* place = root()->find(placeholder);
    Skeleton* skeleton = root()->add(Skeleton::create(std::move(figure)), kFiguresZ);
    skeleton->setPosition(place->position());
    skeleton->setAnimation(animation, true);
    place->removeFromParent();
    return skeleton;
  };
  put("ArmatureNode_Landclear", artwork()->getEffectSkeletonDataCache("Ani/Effect_LandClear.json"),
      "animation");
  put("ArmatureNode_Lavi", artwork()->getPlayerSkeletonDataCache("Ani/Live2d_Rado.json"), "ani_smile")
      ->setSkin("smile");
  // A hidden one would lose the finger that lies on it.
  root()
      ->find("Button_Next")
      ->run(forever(sequence({fadeOut(0), delay(kBlink / 2), fadeIn(0), delay(kBlink / 2)})));
}

void LandClear::initText() {
  root()->find<Text>("Text_Comment")->setText(text(format("T_LC_Comment_%d", Random::range(1, kComments))));
  Node* next = root()->find("List_3");
  // On map 3 this announces 4. On the last land the number would have no land behind it, so the
  // row is hidden below.
  next->find<Text>("Text_Content")->setText(format(text("T_LC_MapOpen"), map() + 1));
  next->setVisible(map() < kLands);
}

void LandClear::GoToExit() {
  if (leavesByItself_) return;
  if (ObjMapData* land = player()->getMapPage()) land->celebrate = false;
  data()->requestSaveTileData();
  if (map() == kStrongmanMap) achievements()->addStoryCount("Medal_Strongman", 1);
  // Map 1 just closes, while map 2 asks for "Map2_Clear".
  if (map() >= kFirstStory) hub_->GoToStory(format("Map%d_Clear", map()), false);
  close();
}

}  // namespace game
