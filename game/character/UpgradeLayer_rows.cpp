// A row of the equipment: what the item is and does, and whether it is locked, for sale, owned or worn.
#include <algorithm>

#include "engine/Format.h"
#include "game/character/SkinManager.h"
#include "game/character/UpgradeLayer.h"
#include "game/core/GameConfig.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"
#include "game/player/UserData.h"
#include "game/ui/OptionTexts.h"
#include "game/ui/Pictures.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr const char* kPriceFont = "Common/Fonts/LILITAONE-REGULAR.TTF";
constexpr Vec2 kPricePlace{205, 34}, kLabelPlace{131, 34}, kMedalPlace{34, 34}, kMedalPlaceOwnRows{46, 34};
constexpr Rect kPicturePlace{34, 222, 180, 122};
constexpr Size kMedalSize{60, 60};
constexpr float kMedalScale = 0.8f;

bool dog() { return player()->isDog(); }

// How the buy button looks for an item that is paid, or won, in this way.
struct Face {
  // Compared letter for letter with the item's moneyType, so "TStone" needs its capitals.
  std::string_view moneyType;
  const char *normal, *disabled;
  Color outline;
  const char* label = nullptr;  // in place of the price
  bool everywhere = true;       // else not for vehicles and wings
};
// A way of payment missing here leaves the button as it was. Dark stones are the one entry with a
// picture of its own for the disabled button.
constexpr Face kFaces[] = {
    {"gold", "btn_buy_on.png", "btn_buy_on.png", {62, 108, 9, 255}},
    {"dia", "btn_buy_dia.png", "btn_buy_dia.png", {0, 99, 133, 255}},
    {"TStone", "Btn_BuyTovelstone_Upgrade.png", "Btn_BuyTovelstone_Upgrade.png", {98, 0, 98, 255}},
    {"dstone",
     "Btn_BuyDarkstone_Upgrade.png",
     "Btn_BuyDarkstone_Upgrade_off.png",
     {39, 21, 57, 255},
     nullptr,
     false},
    {"gacha", "Btn_BuyGacha_Upgrade.png", "Btn_BuyGacha_Upgrade.png", {96, 14, 44, 255}, "T_Up_Gacha"},
    {"inapp", "Btn_GoShop.png", "Btn_GoShop.png", {10, 99, 96, 255}, "T_Up_Inapp", false},
    {"gmedal", "btn_select.png", "btn_select.png", {195, 89, 4, 255}, "T_Up_Inapp"},
};

// Two of the kinds have rows of their own, whose button looks a little different.
bool hasOwnRows(EquipKind kind) { return kind == kEquipVehicle || kind == kEquipWing; }

// The pictures of an item, from the back to the front: the widget and what it shows. Vehicles and wings have
// theirs in the layout.
using Pictures = std::vector<std::pair<std::string, std::string>>;

// The order matters, since later entries lie in front. Hair 3 of a dog gives Dog_head.png and then
// Dog_Hair_3.png. The head passed in is used by costumes only, so that they are shown with the
// head the character has now.
Pictures picturesOf(EquipKind kind, int number, const std::string& head) {
  const char* look = dog() ? "Dog" : "Cat";
  switch (kind) {
    case kEquipPole:
      return {{"Pole_1", format("Pole_%d.png", number)}};
    case kEquipBait:
      return {{"Icon_1", format("Bait_%d.png", number)}};
    case kEquipHair:
      return {{"head_1", dog() ? "Dog_head.png" : "head.png"},
              {"Icon_1", format("%s_Hair_%d.png", look, number)}};
    case kEquipCostume:
      return {{"Icon_1", format("%s_Body_%d.png", look, number)},
              {"head_1", head},
              {"HandDown_1", format("%s_HandDown_%d.png", look, number)}};
    default:
      return {{format("%s_%d", kEquipment[kind].word, number), ""}};
  }
}

void showCell(Widget* row, bool worn) {
  if (auto* cell = row->child<Picture>("Cell"))
    UtilManager::changeImageViewTexture(cell, worn ? "Kit_Cell_On.png" : "Kit_Cell.png");
}

// The medal is made the first time a button needs it and is then only shown or hidden, so
// redrawing a row does not pile up medals. The place counts only at that first time.
void showGuildMedal(Node* button, bool shown, Vec2 place) {
  auto* medal = button->child<Picture>("GuildMedal");
  if (!medal && shown) {
    medal = button->add(make<Picture>("GuildMedal.png"), 0, -1, "GuildMedal");
    medal->setSize(kMedalSize);
    medal->setPosition(place);
    medal->setScale(kMedalScale);
  }
  if (medal) medal->setVisible(shown);
}

}  // namespace

// Writes the whole row anew from the player's data, so it can be called after any change of state.
// The list of this kind must exist already, as it is used without a check; a row that the list
// lacks is skipped.
void UpgradeLayer::initCell(EquipKind kind, int number) {
  const EquipKindInfo& info = kEquipment[kind];
  Widget* row = lists_[kind]->item(format("Panel_%s_%d", info.word, number));
  if (!row) return;
  const ObjEquip& item = player()->dataEquip.lists[kind][number - 1];
  const int state = player()->equip(kind)[number - 1];
  const std::string texts = kind == kEquipPole ? "Text_Character_" : "Text_";

  // Hair and costumes have a name for each animal: number 2 of a dog ends in "_dog_2", while a
  // pole or a bait ends in "_2".
  const char* look = kind != kEquipHair && kind != kEquipCostume ? "" : dog() ? "dog_" : "cat_";
  row->find<Text>(texts + "Name_1")->setText(text(format("%s_%s%d", info.word, look, number)));
  // The first item of a kind has a fixed text for its effect, except among vehicles, where it is
  // written from the option like the others.
  const bool first = number == 1 && kind != kEquipVehicle;
  row->find<Text>(texts + "Option_1")
      ->setText(first ? text(format("%s_1_op", info.word)) : UtilManager::setTextOption(item.getNowOption()));
  drawPictures(kind, number, row);

  auto *buy = row->find<Button>("Button_Buy_1_gold"), *select = row->find<Button>("Button_Select_1");
  onPress(buy, weakly(this, [this, kind, number](Widget*) { touchBuy(kind, number); }));
  onPress(select, weakly(this, [this, kind, number](Widget*) { processSelect(kind, number); }));
  drawPrice(kind, number, row);

  // Only an item not yet bought can be locked. One that is owned stays usable, even if its limit
  // is above the player's level.
  const bool locked = state == kEquipNone && player()->isLocked(kind, item);
  if (Node* veil = row->child("box_1_Black")) veil->setVisible(locked);
  row->find("bg_goal_1")->setVisible(locked);
  auto* goal = row->find<Text>(texts + "goal_1");
  goal->setVisible(locked);
  // For vehicles the limit is worded as a stage, for the other kinds as a level.
  goal->setText(format(text(kind == kEquipVehicle ? "T_Up_NeedStage" : "T_Up_NeedLevel"), item.levelLimit));

  const bool worn = state == kEquipWorn, owned = state == kEquipOwned;
  showCell(row, worn);
  buy->setVisible(state == kEquipNone);
  buy->setEnabled(!locked);
  select->setVisible(worn || owned);
  // locked implies kEquipNone, so this button is enabled whenever it is visible. On a worn item a
  // press still arrives, and processSelect drops it.
  select->setEnabled(!locked);
  const char* face = worn ? "btn_selected.png" : "btn_select.png";
  // One picture serves all three states of the button, so pressing it does not change its look.
  UtilManager::changeButtonTexture(select, face, face, face);
  select->find("Text_select_0")->setVisible(owned);
  select->find("Text_select_1")->setVisible(worn);
}

// Widgets that the row lacks are passed over. The rest go to fitTogether as one group, because the
// layers of a hair or a costume belong to one figure and must not be fitted one by one.
void UpgradeLayer::drawPictures(EquipKind kind, int number, Widget* row) {
  std::vector<Picture*> shown;
  for (const auto& [name, picture] : picturesOf(kind, number, skin_->getNowHeadPath())) {
    auto* view = row->child<Picture>(name);
    if (!view) continue;
    UtilManager::changeImageViewTexture(view, picture);
    shown.push_back(view);
  }
  fitTogether(shown, kPicturePlace);
}

void UpgradeLayer::drawPrice(EquipKind kind, int number, Widget* row) {
  const ObjEquip& item = player()->dataEquip.lists[kind][number - 1];
  const auto face = std::find_if(std::begin(kFaces), std::end(kFaces),
                                 [&](const Face& one) { return one.moneyType == item.moneyType; });
  // The button keeps this name whatever the item is paid with.
  auto* button = row->find<Button>("Button_Buy_1_gold");
  const bool own = hasOwnRows(kind), guild = item.moneyType == "gmedal";
  // This stands before the early return, so the medal is right even where the rest of the button
  // is left alone.
  showGuildMedal(button, guild, own ? kMedalPlaceOwnRows : kMedalPlace);
  // A vehicle for dark stones stops here: its face is found, but is not meant for rows of their
  // own, so picture and label stay as they are.
  if (face == std::end(kFaces) || (own && !face->everywhere)) return;

  UtilManager::changeButtonTexture(button, face->normal, face->normal, face->disabled);
  auto* label = button->find<Text>("Text_cost_1_gold");
  label->setText(face->label ? text(face->label) : UtilManager::numberWithComma(item.getMoney()));
  // Words come from the translated texts and take the system font; the price font is kept for
  // numbers.
  label->setFont(face->label ? GameConfig::get_SYSTEMFONT() : kPriceFont);
  // A wing for gold gets a rim of 1, a wing for guild medals 2, and a pole 2 in either case.
  label->setOutline(face->outline, own && !guild ? 1 : 2);
  label->setAlign(face->label ? Align::Center : Align::Right, VAlign::Top);
  // A price hangs by its right edge at x 205 and grows to the left with more digits, while words
  // are centred on x 131.
  label->setAnchor({face->label ? 0.5f : 1, 0.5f});
  label->setPosition(face->label ? kLabelPlace : kPricePlace);
}

}  // namespace game
