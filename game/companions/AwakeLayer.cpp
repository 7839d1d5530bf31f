/*
 * Compares what the player has with what is needed, row by row, and enables the button only if no
 * row falls short. petAwake and shipMake each create the popup, dress their own panel and hand the
 * materials to show, which fills the list. The amounts are read once, at the opening, and not
 * followed afterwards. The callback waits in confirm_ until the button is pressed; leaving by the
 * close button does not run it.
 */
#include "game/companions/AwakeLayer.h"

#include "engine/Animation.h"
#include "engine/Format.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"
#include "game/data/DataEquip.h"
#include "game/data/DataTrePet.h"
#include "game/player/UserData.h"
#include "game/ui/Buttons.h"
#include "game/ui/Lists.h"
#include "game/ui/OptionTexts.h"
#include "game/ui/Pictures.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr Color kEnough{47, 163, 21}, kTooLittle{184, 72, 72};

// The last entry of NCnt is the number of pieces asked for. With no entries it is 0, which any
// player meets.
int lastPieces(const ObjTrePet& pet) { return pet.NCnt.empty() ? 0 : pet.NCnt.back(); }

std::string lastOption(const ObjTrePet& pet) {
  return pet.Op.empty() ? "" : UtilManager::setTextOption(pet.Op.back());
}

}  // namespace

// The costs are static, so the pointer stays valid. Ship 19 takes 5 blueprints, 800 stones, 5000
// dia and 7000000 gold; numbers other than 19 and 20 give null, which callers must check.
const ShipCost* shipCost(int number) {
  static constexpr ShipCost kDragon{5, 800, 5000, 7000000}, kLast{10, 1000, 7000, 8000000};
  return number == 19 ? &kDragon : number == 20 ? &kLast : nullptr;
}

AwakeLayer::AwakeLayer(std::function<void()> confirm)
    : Screen("Csb/AwakeLayer.csb", Bars{.money = false}), confirm_(std::move(confirm)) {
  buttons(this, root(),
          {{"Button_Close", &AwakeLayer::close}, {"Button_Awake", &AwakeLayer::runConfirmSelector}});
}

Ptr<AwakeLayer> AwakeLayer::petAwake(const ObjTrePet& pet, std::function<void()> confirm) {
  Ptr<AwakeLayer> popup = make<AwakeLayer>(std::move(confirm));
  Node* panel = popup->root()->find("Panel_Pet");
  for (const char* name : {"ArmatureNode_Before", "ArmatureNode_After"}) {
    // The node of the layout only lends its position and scale; it is hidden and the moving figure
    // is added beside it.
    Node* place = panel->find(name);
    place->setVisible(false);
    // The name is compared as a std::string, by its letters; two plain pointers would be compared
    // by address.
    Ptr<Armature> figure =
        Armature::create("Ani_Pet_" + pet.name + (name == std::string("ArmatureNode_After") ? "_Awake" : ""));
    figure->setPosition(place->position());
    figure->setScale(place->scale());
    figure->play("Animation_Move", Armature::Loop::Yes);
    panel->add(figure);
  }
  panel->find<Text>("Text_Option_Info")->setText(lastOption(pet));
  // The stones are measured against kAwakeTStoneShown: with 200 of them the button stays disabled,
  // although kAwakeTStone is only 30.
  popup->show(
      "T_AW_Awake", "Panel_Pet",
      {{text("txt_spirit"), "Icon_Material_Bless.png", player()->getItem("spirit"), kAwakeSpirit, true},
       {text("txt_tstone"), "Icon_Get_TovelStone.png", player()->getTStone(), kAwakeTStoneShown},
       {text(pet.name), format("Icon_Pet_%s.png", pet.name), pet.getCount(), lastPieces(pet), true},
       {text("txt_gold"), "Icon_Get_Gold.png", player()->getGold(), kAwakeGold}});
  // Panel_3 is the row of the pet's pieces. It is marked after show, which has filled the rows by
  // then.
  markPiece(popup->root()->find("Panel_3")->find("Icon_Material"), Piece::Pet);
  return popup;
}

Ptr<AwakeLayer> AwakeLayer::shipMake(const ObjEquip& ship, std::function<void()> confirm) {
  Ptr<AwakeLayer> popup = make<AwakeLayer>(std::move(confirm));
  Node* panel = popup->root()->find("Panel_Ship");
  UtilManager::changeSpriteTexture(panel->find<Sprite>("ship"), format("ship%d.png", ship.index));
  panel->find<Text>("Text_Ship_Info")->setText(text(format("T_AW_Info_%d", ship.index)));
  // Title, materials and button are set only for a ship that has a cost, so this is meant for
  // ships that shipCost knows.
  if (const ShipCost* cost = shipCost(ship.index))
    popup->show("T_Sh_Mix", "Panel_Ship",
                {{text("txt_makeship"), "Icon_Material_Blueprint.png", player()->getItem("ship"),
                  cost->blueprints, true},
                 {text("txt_tstone"), "Icon_Get_TovelStone.png", player()->getTStone(), cost->tstone},
                 {text("txt_dia"), "Icon_Get_Dia.png", player()->getDia(), cost->dia},
                 {text("txt_gold"), "Icon_Get_Gold.png", player()->getGold(), cost->gold}});
  return popup;
}

void AwakeLayer::show(const std::string& title, const char* panel, const std::vector<Material>& materials) {
  for (const char* name : {"Panel_Pet", "Panel_Ship"})
    root()->find(name)->setVisible(name == std::string(panel));
  for (const char* name : {"Text_Awake", "Text_Button_Awake"}) root()->find<Text>(name)->setText(text(title));
  // The rows write to this local by reference while fillRows runs, and one that falls short makes
  // it false for good. It is read below, once the rows are done.
  bool allThere = true;
  fillRows(root()->find<ListView>("ListView_Material"), "Panel_%d", materials,
           [&allThere](Widget* row, const Material& material) {
             // Having exactly the amount is enough: 300 of 300 is green, 299 is red.
             const bool enough = material.have >= material.need;
             UtilManager::changeSpriteTexture(row->find<Sprite>("Icon_Material"), material.icon);
             row->find<Text>("Text_Material_Name")->setText(material.name);
             auto* count = row->find<Text>("Text_Material_Count");
             const auto write =
                 material.counted ? UtilManager::toString : UtilManager::numberWithDelimiterCharNonePoint;
             count->setText(write(material.have) + "/" + write(material.need));
             count->setTextColor(enough ? kEnough : kTooLittle);
             row->find<Button>("Button_Check")->setEnabled(enough);
             allThere = allThere && enough;
           });
  root()->find<Button>("Button_Awake")->setEnabled(allThere);
}

void AwakeLayer::runConfirmSelector() {
  // The callback is moved out before close, so nothing of the layer is needed after closing.
  // confirm_ is left empty, and a second press would run nothing.
  const std::function<void()> confirm = std::exchange(confirm_, {});
  close();
  if (confirm) confirm();
}

}  // namespace game
