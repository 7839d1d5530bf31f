/*
 * Tries random outfits on a figure: each draw stays with the SkinManager until Button_Select makes
 * it the worn one, asks for the saves and tells the opener through onWorn.
 */
#include "game/character/RandomCostume.h"

#include "engine/Animation.h"
#include "game/character/SkinManager.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"

namespace game {

RandomCostume::RandomCostume()
    : Screen("Csb/RandomCostume.csb", Bars{.money = false}), skin_(make<SkinManager>()) {
  setKeyboardEnabled(false);
  add(skin_);
  buttons(this, root(),
          {{"Button_Select", &RandomCostume::setSkin},
           {"Button_Re", &RandomCostume::setRandomSkin},
           {"Button_Close", &RandomCostume::close}});
  setRandomSkin();
}

void RandomCostume::setRandomSkin() {
  auto* figure = root()->find<Armature>("ArmatureNode_Character");
  skin_->setRandomSkin(figure);
  // Asked after the draw, because the idle animation has to fit the vehicle just drawn.
  figure->play(skin_->isRandomVehicleA() ? "Animation_Idle_A" : "Animation_Idle");
}

void RandomCostume::setSkin() {
  skin_->saveRandomSkin();
  data()->requestSaveEquipData({}, true);
  data()->requestSaveAvatar();
  if (onWorn) onWorn();
  close();
}

}  // namespace game
