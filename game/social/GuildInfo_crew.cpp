// One of the crew: how it is looked at, raised, renamed and sent away.
#include <algorithm>

#include "engine/Format.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/social/CrewFigure.h"
#include "game/social/GuildInfo.h"
#include "game/sync/DataManager.h"
#include "game/ui/Effects.h"
#include "game/ui/PopUpUI.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr float kFigureScale = 1.6f;

// The price is that of the next level: at level 4 it is looked up for 5. It therefore has to be
// read before the level rises.
int64_t priceOf(const DataCrew& crew) { return data()->getLevelUpGold(crew.getLevel() + 1); }

}  // namespace

// Compares the shared pointers, not the contents, so two sailors of the same name stay apart.
// Somebody who has left gives -1, which callers turn away together with the player's 0.
int GuildInfo::indexOf(const CrewPtr& crew) const {
  const std::vector<CrewPtr>& members = guild().members;
  const auto found = std::find(members.begin(), members.end(), crew);
  return found == members.end() ? -1 : static_cast<int>(found - members.begin());
}

void GuildInfo::closeCrewInfo() {
  root()->find("Panel_CrewInfo")->setVisible(false);
  owner_->showCounters(true);
}

// The first is the player herself, who is only listed.
void GuildInfo::showCrewInfo(int index) {
  // This also swallows the -1 of indexOf, leaving the panel as it was.
  if (index < 1 || index >= guild().getNowCrewNumber()) return;
  // The shared pointer is copied into the buttons below, so the sailor outlives a removal from the
  // list while a question is still open.
  const CrewPtr crew = guild().members[index];
  Node* panel = root()->find("Panel_CrewInfo");
  panel->setVisible(true);
  owner_->showCounters(false);
  auto write = [panel](const char* name, const std::string& words) {
    panel->find<Text>(name)->setText(words);
  };

  // The node found here is the layout's example or the figure shown last, as both bear this name.
  // Its place is handed over by value before the node is removed.
  const Node* figure = panel->find("ArmatureNode_Crew");
  showCrewFigure(figure->parent(), figure->position(), kFigureScale, *crew);
  UtilManager::changeImageViewTexture(panel->find<Picture>("Crew_Gender"), crewGenderPicture(*crew));
  UtilManager::changeImageViewTexture(panel->find<Picture>("Crew_Grade"),
                                      format("Grade_%d.png", crew->grade));
  write("Text_CrewName", crew->name);
  write("Text_CrewLv", format("Lv.%d", crew->getLevel()));
  write("Text_Grade", text(crew->getGradeStr()));
  panel->find<Text>("Text_Grade")->setTextColor(crewGradeColor(*crew));
  write("Text_ATK_2", std::to_string(crew->getATK()));
  write("Text_HP_2", std::to_string(crew->getHP()));
  write("Text_Upgrade_cost", UtilManager::numberWithDelimiterChar(priceOf(*crew)));
  // With five members the places run from 1 to 4: the left arrow is hidden at 1, the right one at
  // 4.
  panel->find("Button_Left")->setVisible(index > 1);
  panel->find("Button_Right")->setVisible(index < guild().getNowCrewNumber() - 1);
  // The buttons carry the index and sailor of this call, so they are set anew each time the panel
  // turns to another.
  buttons(
      this, panel,
      {{"Button_Ok", &GuildInfo::closeCrewInfo},
       {"Button_Left", [this, index] { showCrewInfo(index - 1); }},
       {"Button_Right", [this, index] { showCrewInfo(index + 1); }},
       {"Button_Bye", [this, crew] { askToDismiss(crew); }},
       {"Button_Rename", [this, crew] { askCrewName(crew->name, bind(this, &GuildInfo::setRename, crew)); }},
       {"Button_LevelUp", [this, crew] { askToLevelUp(crew); }}});
}

// --- to raise it

void GuildInfo::askToLevelUp(const CrewPtr& crew) {
  const int64_t price = priceOf(*crew);
  hub()->askToBuy(Purse::Gold, price, format(text("T_Up_RULvUpGold"), price),
                  bind(this, &GuildInfo::processLevelUp, crew));
}

void GuildInfo::processLevelUp(const CrewPtr& crew) {
  if (crew->getLevel() >= kTopCrewLevel) return hub()->showPopupConfirm("MaxLevel");
  // The sailor may have gone since the question was asked.
  if (indexOf(crew) < 1) return;
  // Taken before levelUp, or the following level's price would be paid.
  const int64_t price = priceOf(*crew);
  crew->levelUp();
  data()->pay(Purse::Gold, price, kSaveNow);
  data()->requestSaveGuildDataMembers();

  Node* panel = root()->find("Panel_CrewInfo");
  showLevelUp(panel, panel->find("ArmatureNode_Effect")->position());
  refreshGuildInfoCell();
  // Draws the new level, strength and next price.
  showCrewInfo(indexOf(crew));
}

// --- to call it something else

void GuildInfo::setRename(const CrewPtr& crew, const std::string& name) {
  // The list holds the same object, so the new name needs no insertion.
  crew->name = name;
  data()->requestSaveGuildDataMembers();
  refreshGuildInfoCell();
  showCrewInfo(indexOf(crew));
}

// --- to let it go

void GuildInfo::askToDismiss(const CrewPtr& crew) {
  hub()->defaultPopup({}, bind(this, &GuildInfo::dismissCrew, crew), text("T_G_DismissCrew"), PopUpUI::YesNo);
}

void GuildInfo::dismissCrew(const CrewPtr& crew) {
  // The place is looked up now, as it may have shifted since the panel opened.
  const int index = indexOf(crew);
  if (index < 1) return;
  guild().removeCrewNumber(index);
  data()->requestSaveGuildDataMembers();
  closeCrewInfo();
  // The whole page is filled again because the head count changes along with the rows.
  initGuildInfo();
}

}  // namespace game
