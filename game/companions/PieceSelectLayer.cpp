/*
 * Lets the player pick who receives a gift and then opens its letter with that choice. The kind's
 * name is looked up in kKinds, and the entry found supplies offers, pictures, texts and worth
 * through kind_. takers() filters the offers, initListView() spreads them over rows, choose()
 * keeps one cell marked, and getSelectPiece() sends the choice through take(). When nobody can
 * take the gift, offerDia() sends a dia letter down the same path. The ways out meet in leave(),
 * which asks for the shop data to be saved before closing.
 */
#include "game/companions/PieceSelectLayer.h"

#include <algorithm>
#include <vector>

#include "engine/Format.h"
#include "game/core/Texts.h"
#include "game/data/Fish.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/Parcels.h"
#include "game/ui/Buttons.h"
#include "game/ui/Lists.h"
#include "game/ui/OptionTexts.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr size_t kCellsInRow = 5, kFitsWithoutScrolling = 15;

using Names = std::vector<std::string>;

ObjTrePet* treasure(const std::string& name) { return player()->dataTrePet.getTreasurePage(name); }
ObjTrePet* pet(const std::string& name) { return player()->dataTrePet.getPetPage(name); }
ObjAchieve* fish(const std::string& name) { return achievements()->dataAchieve.getFishPage(name); }

Names treasures(const std::string& grade) {
  Names names = DataTrePet::treasuresOf(grade);
  std::erase(names, "Legend_8");  // not to be had as a gift
  return names;
}

// Number 21, the navy's, isn't among them.
Names costumes(const std::string& grade) {
  // Grades other than this one offer no costume, and the gift then turns into dia.
  if (grade != "ifuwant") return {};
  return {"Hair_20", "Hair_22", "Hair_23", "Hair_24", "Costume_20", "Costume_22", "Costume_23", "Costume_24"};
}

}  // namespace

// One kind of gift as data and plain functions. It stands outside the unnamed namespace because
// the header declares it for kind_. A null badge does double duty: it also tells initInfo() and
// present() that the gift is a whole costume and not pieces.
struct PieceKind {
  std::string_view name;
  int dia;            // that one of it is worth
  const char* badge;  // on its pictures; null for what comes whole
  Names (*offers)(const std::string& grade);
  bool (*canTake)(const std::string& name);
  std::string (*icon)(const std::string& name);
  std::string (*title)(const std::string& name);
  std::string (*option)(const std::string& name);
  int (*owned)(const std::string& name);
};

namespace {

// Pieces are worth what their package costs beyond the dia and gold in it, clothes as much as the dearest.
const PieceKind kKinds[] = {
    {.name = "treasure",
     .dia = 270,
     .badge = "Icon_Piece_Treasure.png",
     .offers = treasures,
     .canTake = [](const std::string& name) { return !treasure(name)->isLevelMax(); },
     .icon = [](const std::string& name) { return "Icon_Treasure_" + name + ".png"; },
     .title = [](const std::string& name) { return text("Treasure_" + name); },
     .option = [](const std::string& name) { return treasure(name)->getNowOption(); },
     .owned = [](const std::string& name) { return treasure(name)->getCount(); }},
    {.name = "pet",
     .dia = 15,
     .badge = "Icon_Piece_Pet.png",
     .offers = [](const std::string&) { return DataTrePet::names(kSavePets); },
     .canTake = [](const std::string& name) { return !pet(name)->isLevelMax(); },
     .icon = [](const std::string& name) { return "Icon_Pet_" + name + ".png"; },
     .title = [](const std::string& name) { return text(name); },
     .option = [](const std::string& name) { return pet(name)->getNowOption(); },
     .owned = [](const std::string& name) { return pet(name)->getCount(); }},
    {.name = "fish",
     .dia = 23,
     .badge = "Icon_Piece_Fish.png",
     .offers = DataAchieve::fishesOf,
     .canTake = [](const std::string& name) { return !fish(name)->isLevelMax(); },
     .icon = [](const std::string& name) { return getFishIcon(name); },
     .title = [](const std::string& name) { return text(name); },
     .option = [](const std::string&) { return std::string(); },
     .owned = [](const std::string& name) { return fish(name)->getCount(); }},
    {.name = "equip",
     .dia = 1100,
     .badge = nullptr,
     .offers = costumes,
     .canTake = [](const std::string& name) { return data()->isEmptyItem(name); },
     .icon =
         [](const std::string& name) { return player()->dataEquip.getEquipIcon(name, player()->isDog()); },
     .title = [](const std::string& name) { return DataEquip::getEquipName(name, player()->isDog()); },
     .option =
         [](const std::string& name) {
           const ObjEquip* item = player()->dataEquip.getObjEquipFromName(name);
           return item ? item->getNowOption() : std::string();
         },
     .owned = [](const std::string&) { return 0; }}};

// Null for an unknown name. The result points into the static table, so it can be kept for as long
// as the screen lives.
const PieceKind* kindOf(std::string_view name) {
  const auto* found = std::find_if(std::begin(kKinds), std::end(kKinds),
                                   [&](const PieceKind& kind) { return kind.name == name; });
  return found == std::end(kKinds) ? nullptr : found;
}

}  // namespace

PieceSelectLayer::PieceSelectLayer(MasterScene* hub, const std::string& kind, int count,
                                   const std::string& grade, const std::string& mailId)
    : Screen("Csb/PieceSelect.csb"), hub_(hub), kind_(kindOf(kind)), count_(count), mailId_(mailId) {
  if (kind == "equip") root()->find<Text>("Text_PieceSelect")->setText(text("T_PS_EquipSelect"));
  buttons(this, root(),
          {{"Button_ok", &PieceSelectLayer::getSelectPiece}, {"Button_Cancel", &PieceSelectLayer::leave}});
  const Names names = takers(kind, grade);
  initListView(names);
  // With an unknown kind the list is empty too, and offerDia() gives nothing: the screen stays
  // open without cells, and Cancel is the way out.
  if (names.empty()) offerDia();
}

Names PieceSelectLayer::takers(std::string_view kind, const std::string& grade) {
  const PieceKind* known = kindOf(kind);
  // With an unknown kind the names are empty, so the filter below never runs and never touches the
  // null pointer.
  Names names = known ? known->offers(grade) : Names();
  std::erase_if(names, [known](const std::string& name) { return !known->canTake(name); });
  return names;
}

void PieceSelectLayer::initListView(const Names& names) {
  std::vector<Names> rows;
  // Cuts the names into rows of five: 12 names give 5, 5 and 2. The min() keeps the last row from
  // reading past the end.
  for (size_t i = 0; i < names.size(); i += kCellsInRow)
    rows.emplace_back(names.begin() + i, names.begin() + std::min(i + kCellsInRow, names.size()));

  auto* list = root()->find<ListView>("ListView_Piece");
  fillRows(list, "Panel_%d", rows, [this](Widget* row, const Names& offered) {
    // Goes over all five cells, not just the filled ones, so the surplus cells of a short last row
    // are hidden.
    for (size_t i = 0; i < kCellsInRow; ++i) {
      Widget* cell = row->find<Widget>(format("Cell_%d", static_cast<int>(i) + 1));
      cell->setVisible(i < offered.size());
      if (i < offered.size()) initCell(cell, offered[i]);
    }
  });
  // Three full rows fit. The sixteenth name begins a fourth, and only then do the bar and the
  // inertia come on.
  const bool scrolls = names.size() > kFitsWithoutScrolling;
  list->setScrollBar(scrolls);
  list->setInertia(scrolls);
}

void PieceSelectLayer::initCell(Widget* cell, const std::string& name) {
  auto* button = cell->find<Button>("Icon");
  const std::string icon = kind_->icon(name);
  UtilManager::changeButtonTexture(button, icon, icon, icon);
  auto* badge = button->find<Picture>("Icon_Piece");
  badge->setVisible(kind_->badge);
  if (kind_->badge) UtilManager::changeImageViewTexture(badge, kind_->badge);
  button->find("Piece_Select")->setVisible(false);
  auto* count = button->find<Text>("Text_Count");
  count->setText(std::to_string(count_));
  count->setVisible(count_ > 1);
  // The name is copied, since the list it came from ends with the constructor. The handler takes
  // any phase of a touch; choose() ignores the repeats.
  button->onTouch([this, name](Widget* touched, TouchPhase) { choose(touched, name); });
}

void PieceSelectLayer::choose(Widget* button, const std::string& name) {
  if (button == chosenButton_) return;
  // The old mark goes first, so that one cell at most is marked. The pointer stays good because
  // the rows are built once, in the constructor.
  if (chosenButton_) chosenButton_->find("Piece_Select")->setVisible(false);
  chosenButton_ = button;
  chosen_ = name;
  button->find("Piece_Select")->setVisible(true);
  initInfo();
}

// Reached only through a cell's handler, which is set only for a known kind, so kind_ and chosen_
// are filled here.
void PieceSelectLayer::initInfo() {
  const bool whole = !kind_->badge;
  for (const char* name : {"Icon", "Icon_Piece", "Text_MyPiece"}) root()->find(name)->setVisible(!whole);
  for (const char* name : {"Icon_Costume_1", "Icon_Costume_2", "Icon_Plus"})
    root()->find(name)->setVisible(whole);
  if (whole) {
    // In the player's own look, and in the other one.
    const bool dog = player()->isDog();
    UtilManager::changeSpriteTexture(root()->find<Sprite>("Icon_Costume_1"),
                                     player()->dataEquip.getEquipIcon(chosen_, dog));
    UtilManager::changeSpriteTexture(root()->find<Sprite>("Icon_Costume_2"),
                                     player()->dataEquip.getEquipIcon(chosen_, !dog));
  } else {
    UtilManager::changeSpriteTexture(root()->find<Sprite>("Icon"), kind_->icon(chosen_));
    UtilManager::changeSpriteTexture(root()->find<Sprite>("Icon_Piece"), kind_->badge);
  }
  const auto write = [this](const char* name, const std::string& words) {
    auto* label = root()->find<Text>(name);
    label->setVisible(true);
    label->setText(words);
  };
  const std::string title = kind_->title(chosen_);
  write("Text_Name", title);
  write("Text_PieceInfo",
        whole ? format(text("T_PS_Equip"), title) : format(text("T_PS_PieceInfo"), title, count_));
  write("Text_PieceOption", UtilManager::setTextOption(kind_->option(chosen_)));
  if (!whole) write("Text_MyPiece", format(text("T_PS_Count"), kind_->owned(chosen_)));
  if (count_ > 1) write("Text_Count", std::to_string(count_));
}

// --- the choice is made

void PieceSelectLayer::getSelectPiece() {
  // Nothing chosen yet: the button does nothing and the letter stays unopened.
  if (chosen_.empty()) return;
  take({mailId_, std::string(kind_->name), count_, chosen_}, [this] { present(); });
}

void PieceSelectLayer::take(const Letter& letter, std::function<void()> taken) {
  // A gift from the mail waits for the answer to takeLetter(): if it is ours, taken runs,
  // otherwise the screen closes without running it. Without a mail id the letter is opened at
  // once. The callback holds taken but not letter, which may be a temporary of the caller.
  if (!mailId_.empty())
    return ask(takeLetter(letter, [this, taken](bool ours) { ours ? taken() : leave(); }));
  data()->openLetter(letter);
  taken();
}

void PieceSelectLayer::present() {
  hub_->rewardPopupPiece({}, {}, count_, kind_->icon(chosen_),
                         text(kind_->badge ? "P_Reward_Piece" : "P_Reward_Equip"), std::string(kind_->name));
  leave();
}

void PieceSelectLayer::offerDia() {
  if (!kind_) return;
  // The worth is per piece, so three treasure pieces become 3 * 270 = 810 dia. The letter names no
  // receiver.
  const Letter dia{mailId_, "dia", kind_->dia * count_};
  // Both answers end in leave(); only takes opens the letter first.
  const auto leaves = bind(this, &PieceSelectLayer::leave);
  const auto takes = weakly(this, [this, dia, leaves] { take(dia, leaves); });
  hub_->rewardPopup(leaves, takes, dia.count, "Icon_Get_Dia.png", text("P_ManLevel"));
}

void PieceSelectLayer::leave() {
  data()->requestSaveShopData();
  close();
}

}  // namespace game
