/*
 * Offers sailors for hire and sells new lists of them, a normal one for gold and a high one for
 * dia. Hiring runs through a price question, then the name dialog, and only then the payment, so
 * backing out at either step costs nothing. The offers live in the guild's data; after a purchase
 * the data is changed and saved, and the rows are drawn again from it.
 */
#include "game/social/GuildRecruits.h"

#include "engine/Format.h"
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/social/CrewFigure.h"
#include "game/sync/DataManager.h"
#include "game/ui/Lists.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr float kFigureScale = 1.2f;
constexpr Vec2 kFigureAt{134, 171};

// Grades below legend cost gold, the others dia. The button pictures in drawRecruit split at the
// same grade and must change along with this.
Purse purseOf(const DataCrew& recruit) { return recruit.grade < kCrewLegend ? Purse::Gold : Purse::Dia; }

}  // namespace

GuildRecruits::GuildRecruits(GuildLayer* owner) : GuildPage(owner, "Csb/GuildScene_Recruit.csb") {
  for (bool high : {false, true}) {
    Node* offer = root()->find(high ? "Recruit_High" : "Recruit_Normal");
    offer->find<Text>("Text_Cost")
        ->setText(UtilManager::numberWithDelimiterChar(guild().getRefreshCost(high)));
    Widget* button = offer->find<Widget>("Button_Recruit");
    // Both offers name their button alike in the layout; from here on each has to be looked up by
    // its new name.
    button->setName(high ? "Button_Recruit_High" : "Button_Recruit_Normal");
    onPress(button, [this, high](Widget*) { askToRefresh(high); });
  }
  refreshGuildRecruitCell();
  schRefreshTime();
  schedule("schRefreshTime", 1, [this](float) { schRefreshTime(); });
}

void GuildRecruits::schRefreshTime() {
  const int64_t left = UtilManager::secondsToMidnight();
  // With 3725 seconds left, 3725 / 3600 is 1, 62 % 60 is 2 and 3725 % 60 is 5, which reads
  // 01:02:05.
  root()
      ->find<Text>("Text_ResetTime")
      ->setText(format("%02d:%02d:%02d", left / 3600, left / 60 % 60, left % 60));
}

// --- who would come

void GuildRecruits::refreshGuildRecruitCell() {
  fillRows(root()->find<ListView>("ListView_1"), "Panel_%d", guild().recruits,
           [this](Widget* cell, const CrewPtr& recruit) { drawRecruit(cell, recruit); });
}

// Sets both the hired and the open state in full, so a row comes out right whatever it showed
// before.
void GuildRecruits::drawRecruit(Widget* cell, const CrewPtr& recruit) {
  showCrewFigure(cell, kFigureAt, kFigureScale, *recruit);
  UtilManager::changeImageViewTexture(cell->find<Picture>("Crew_Gender"), crewGenderPicture(*recruit));
  UtilManager::changeImageViewTexture(cell->find<Picture>("Crew_Grade"),
                                      format("Grade_%d.png", recruit->grade));
  cell->find<Text>("Text_CrewLv")->setText(format("Lv.%d", recruit->getLevel()));
  cell->find<Text>("Text_Grade")->setText(text(recruit->getGradeStr()));
  cell->find<Text>("Text_ATK_Total")->setText(std::to_string(recruit->getATK()));
  cell->find<Text>("Text_HP_Total")->setText(std::to_string(recruit->getHP()));

  auto* button = cell->find<Button>("Button_Recruit");
  const char* look = recruit->hired                 ? "Guild_Hired.png"
                     : recruit->grade < kCrewLegend ? "Guild_Hire_Gold.png"
                                                    : "Guild_Hire_Dia.png";
  UtilManager::changeButtonTexture(button, look, look, look);
  button->setEnabled(!recruit->hired);
  button->find("Text_Cost")->setVisible(!recruit->hired);
  button->find("Text_Recruit")->setVisible(recruit->hired);
  button->find<Text>("Text_Cost")->setText(UtilManager::numberWithDelimiterChar(recruit->getCostValue()));
  // The button holds the recruit itself, not its place in the list, so an open question stays tied
  // to the same sailor.
  onPress(button, [this, recruit](Widget*) { askToHire(recruit); });
}

void GuildRecruits::askToRefresh(bool high) {
  const int price = guild().getRefreshCost(high);
  std::string question = format(text(high ? "T_G_IsRecruitDia" : "T_G_IsRecruitGold"), price);
  // A full guild may still buy a new list; the question only warns that nobody can be hired now.
  if (guild().isFull()) question += "\n" + text("T_G_FullNow");
  hub()->askToBuy(high ? Purse::Dia : Purse::Gold, price, question,
                  bind(this, &GuildRecruits::refreshList, high));
}

void GuildRecruits::refreshList(bool high) {
  // The parameter is turned round: true asks for the normal list.
  guild().createRecruitList(!high);
  data()->pay(high ? Purse::Dia : Purse::Gold, guild().getRefreshCost(high), kSaveNow);
  data()->requestSaveGuildDataRecuits();
  refreshGuildRecruitCell();
}

// --- to take one aboard

void GuildRecruits::askToHire(const CrewPtr& recruit) {
  // Refused before any price is shown; the same condition is tested again once the name is given.
  if (guild().isFull()) return hub()->showPopupConfirm("T_G_MaxRecuit");
  const Purse purse = purseOf(*recruit);
  const int64_t price = recruit->getCostValue();
  // Agreeing here only leads on to the name, and nothing is paid yet.
  hub()->askToBuy(purse, price,
                  purse == Purse::Dia ? format(text("T_G_IsRecuitDia"), price) : text("T_G_IsRecuit"),
                  bind(this, &GuildRecruits::setRecruitName, recruit));
}

void GuildRecruits::setRecruitName(const CrewPtr& recruit) {
  askCrewName("", bind(this, &GuildRecruits::getRecruitCrew, recruit));
}

void GuildRecruits::getRecruitCrew(const CrewPtr& recruit, const std::string& name) {
  // Time has passed since the question, so the offer, the room and the purse are all tested again.
  // If one fails, nothing is changed or paid.
  if (recruit->hired || guild().isFull() || !hub()->canPay(purseOf(*recruit), recruit->getCostValue()))
    return;
  recruit->hired = true;
  // The crew gets a copy. The offer stays in the list marked as hired, and later renaming or
  // raising the sailor doesn't alter it. The mark is set first, so the copy carries it too.
  const CrewPtr sailor = std::make_shared<DataCrew>(*recruit);
  sailor->name = name;
  guild().insertCrew(sailor);
  data()->pay(purseOf(*recruit), recruit->getCostValue(), kSaveNow);
  // Hiring touches both the offers and the members, hence the save of all guild data.
  data()->requestSaveGuildDataAll();
  refreshGuildRecruitCell();
}

}  // namespace game
