/*
 * Shows the pets on numbered panels and lets them be summoned, raised with pieces and money, and
 * finally awakened. initCell() redraws a whole panel from the pet's level, and its buttons lead
 * down one of two paths: checkProcess() asks and raise() carries out, or processAwake() opens a
 * popup and GoToMaxLevelup() carries out. Both second steps look the pet up and test it again,
 * since they run only after an answer. kTerms fixes by position which purse a pet takes. A change
 * of level must be followed by initCell(), or figure, stars and price stay as they were.
 */
#include "game/companions/PetLayer.h"

#include "engine/Animation.h"
#include "engine/Format.h"
#include "game/companions/AwakeLayer.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/sync/LogLine.h"
#include "game/sync/NoticeManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/Effects.h"
#include "game/ui/OptionTexts.h"
#include "game/ui/Pictures.h"

namespace game {

namespace {

constexpr int kPets = 4, kStars = 6, kPopupZ = 103;
// Returned by getNowNeedMoneyMax() in place of a price; drawButtons() then shows the awakening
// button, and raise() refuses it as negative.
constexpr int kAwakening = -7;  // where a price would stand

// How a purse appears on a pet's panel.
struct Way {
  const char *button, *price, *logKey;
};
constexpr Way kGold{"Button_Buy_1_gold", "Text_cost_1_gold", "pre_gold"};
constexpr Way kDia{"Button_Buy_1_dia", "Text_cost_1_dia", "pre_dia"};
constexpr Way kTovel{"Button_Buy_1_Tovelstone", "Text_cost_1_Tovelstone", "pre_tstone"};
// It has no log key: no entry of kTerms uses it, and raise() reads the key from there.
constexpr Way kPieces{"Button_Buy_1_piece", "Text_cost_1_piece", nullptr};

// In the order of their panels. A summon of 0 takes pieces alone.
struct Terms {
  Purse purse;
  int summon;
  Way way;
};
constexpr Terms kTerms[kPets] = {{Purse::Gold, 5000, kGold},
                                 {Purse::Dia, 300, kDia},
                                 {Purse::TStone, 30, kTovel},
                                 {Purse::Gold, 0, kGold}};

ObjTrePet& petOf(int number) { return player()->dataTrePet.pets[number - 1]; }

}  // namespace

PetLayer::PetLayer(MainScene* lobby)
    : Screen("Csb/PetLayer.csb", Bars{.material = Bars::Bless}), hub_(lobby->hub()) {
  buttons(this, root(), {{"Button_Close", &PetLayer::close}});
  for (int number = 1; number <= kPets; ++number) initCell(number);
}

void PetLayer::close() {
  data()->requestSavePetTreasureAllData(kSavePets);
  NoticeManager::getInstance()->isNew_Pet();
  Screen::close();
}

// --- the panels

void PetLayer::initCell(int number) {
  const ObjTrePet& pet = petOf(number);
  const int level = pet.getLevel();
  const bool awake = level >= ObjTrePet::kAwakened;
  auto* panel = root()->find<Widget>(format("Panel_Pet_%d", number));
  panel->find<Text>("Text_Name_1")->setText(text(pet.name));
  panel->find<Text>("Text_Option_1")->setText(UtilManager::setTextOption(pet.getNowOption()));

  auto* figure = panel->find<Armature>("ArmatureNode_1");
  figure->setVisible(!awake);
  figure->setColor(level > 0 ? kWhite : kBlack);
  // Started only when it isn't running, so that redrawing the panel doesn't throw the walk back to
  // its first frame.
  if (level == 0)
    figure->stop();
  else if (!figure->playing())
    figure->play("Animation_Move", Armature::Loop::Yes);
  if (awake)
    childOf<Armature>(panel, "Awake", figure->z(), [&] {
      Ptr<Armature> grown = Armature::create("Ani_Pet_" + pet.name + "_Awake");
      grown->setPosition(figure->position());
      grown->setScale(figure->scale());
      grown->play("Animation_Move", Armature::Loop::Yes);
      return grown;
    });

  // Up to six stars fill with the level, so level 3 lights 1 to 3. An awakened pet shows the
  // seventh alone.
  for (int star = 1; star <= kStars; ++star)
    panel->find(format("Star_on_%d", star))->setVisible(!awake && star <= level);
  panel->find("Star_on_7")->setVisible(awake);
  panel->find("Star_off_1")->setVisible(level > 0 && !awake);
  panel->find("Icon_QuestionMark")->setVisible(level == 0);
  drawGauge(panel, number);
  drawButtons(panel, number);
}

void PetLayer::drawGauge(Widget* panel, int number) {
  const ObjTrePet& pet = petOf(number);
  const int pieces = pet.getCount(), needed = pet.getNowNeedCountMax();
  // A pet that is summoned for money hides its gauge until it is owned; one with a summon of 0
  // shows it from the start, as pieces are its price.
  const bool shown = pet.getLevel() > 0 || kTerms[number - 1].summon == 0, beats = pet.isEnableLevelUp();
  for (const char* part : {"Text_Piece", "Piece_gauge_off", "LoadingBar_1"})
    panel->find(part)->setVisible(shown);
  panel->find<Text>("Text_Piece")->setText(pet.isLevelMax() ? "MAX" : format("%d/%d", pieces, needed));
  // Decides before the division: with 30 of 40 pieces the bar stands at 75, and a need of 0 counts
  // as full and is never divided by.
  const bool full = pet.isLevelMax() || pieces >= needed;
  auto* gauge = panel->find<LoadingBar>("LoadingBar_1");
  gauge->setPicture(beats ? "Kit_Bar_Leaf.png" : "Kit_Bar_Gold.png");
  gauge->setPercent(full ? 100 : 100.0f * static_cast<float>(pieces) / static_cast<float>(needed));

  Node *icon = panel->find("Icon_Piece"), *arrow = panel->find("Icon_Piece_Up");
  icon->setVisible(shown && !beats);
  // The arrow stands on the icon's lower edge, half its height below y, which holds for an icon
  // anchored at its middle.
  arrow->setAnchor({0.5f, 0});
  arrow->setPosition(icon->x(), icon->y() - icon->size().height / 2);
  beatArrow(arrow, shown && beats);
}

void PetLayer::drawButtons(Widget* panel, int number) {
  const ObjTrePet& pet = petOf(number);
  const Terms& terms = kTerms[number - 1];
  const bool summons = pet.getLevel() == 0, awakens = pet.getNowNeedMoneyMax() == kAwakening;
  // Only pet 4 has a summon of 0: it shows the piece button until it is owned and the gold button
  // afterwards.
  const Way& way = summons && terms.summon == 0 ? kPieces : terms.way;
  for (const Way& each : {kGold, kDia, kTovel, kPieces}) {
    auto* button = panel->find<Widget>(each.button);
    button->setVisible(!awakens && each.button == std::string_view(way.button));
    onPress(button, [this, number](Widget*) { checkProcess(number); });
  }
  const int price = !summons       ? pet.getNowNeedMoneyMax()
                    : terms.summon ? terms.summon
                                   : pet.getNowNeedCountMax();
  panel->find(way.button)->find<Text>(way.price)->setText(UtilManager::numberWithDelimiterChar(price));

  auto* awake = panel->find<Button>("Button_Awake");
  awake->setVisible(awakens);
  awake->setEnabled(!pet.isLevelMax());
  awake->find<Text>("Text_cost_1_gold")->setText(text(pet.isLevelMax() ? "T_PT_Max" : "T_PT_Awake"));
  onPress(awake, [this, number](Widget*) { processAwake(number); });
}

// --- to have it, and to let it grow

// The questions name no price.
void PetLayer::checkProcess(int number) {
  const ObjTrePet& pet = petOf(number);
  const Terms& terms = kTerms[number - 1];
  const bool summons = pet.getLevel() == 0;
  if (!pet.isEnableLevelUp()) return hub_->needMorePopup("piece");
  // For a summon by pieces the price passed here is 0; what it needs was tested by
  // isEnableLevelUp() above.
  hub_->askToBuy(terms.purse, summons ? terms.summon : pet.getNowNeedMoneyMax(),
                 text(summons ? "T_PT_RUSummon" : "T_Up_RULvUp"), bind(this, &PetLayer::raise, number));
}

void PetLayer::raise(int number) {
  ObjTrePet& pet = petOf(number);
  const Terms& terms = kTerms[number - 1];
  const bool summons = pet.getLevel() == 0;
  // Read before setLevelup(), after which the pet would no longer count as a summon and the next
  // level's price would be charged.
  const int price = summons ? terms.summon : pet.getNowNeedMoneyMax(), pieces = pet.getCount();
  if (!pet.isEnableLevelUp() || price < 0) return;
  pet.setLevelup();
  // Stays -1 when nothing was paid, and the log then leaves out the purse. A balance of 0 is still
  // logged.
  const int64_t before = price > 0 ? data()->pay(terms.purse, price, kSaveNow) : -1;
  data()->requestSavePetTreasureData(&pet, kSavePets);

  LogLine line;
  line.add("pet", pet.name).add("petlv", pet.getLevel()).add("piece", pet.getCount());
  if (!summons || price == 0) line.add("pre_piece", pieces);
  line.balances();
  if (before >= 0) line.add(terms.way.logKey, before);
  line.send(summons ? "BuyPet" : "UpPet");
  initCell(number);
  hub_->showPetEffect(pet.name, pet.getLevel(), summons);
}

void PetLayer::processAwake(int number) {
  if (has("AwakeLayer")) return;
  AwakeLayer::petAwake(petOf(number), bind(this, &PetLayer::GoToMaxLevelup, number))
      ->openOn(this, kPopupZ, "AwakeLayer");
}

void PetLayer::GoToMaxLevelup(int number) {
  ObjTrePet& pet = petOf(number);
  // Everything is tested before anything is taken, so a missing part costs nothing. Spirit is an
  // item and not a purse, hence its own test.
  if (!pet.isEnableLevelUp() || !hub_->canPay(Purse::Gold, kAwakeGold) ||
      !hub_->canPay(Purse::TStone, kAwakeTStone))
    return;
  if (player()->getItem("spirit") < kAwakeSpirit) return hub_->needMorePopup("spirit");
  pet.setLevelup();
  data()->pay(Purse::Gold, kAwakeGold, kSaveLater);
  data()->pay(Purse::TStone, kAwakeTStone, kSaveLater);
  data()->addItem("spirit", -kAwakeSpirit);
  data()->requestSavePetTreasureData(&pet, kSavePets);
  initCell(number);
  hub_->showPetEffect(pet.name, pet.getLevel(), false);
}

}  // namespace game
