/*
 * Draws the story medals as numbered cells and leads from each to its story or to its improvement.
 * Opening the screen fills every cell from the medal and the page of its story, then counts and
 * queues the stories that are due and hands over to the hub. A press goes by the medal's level: at
 * 0 the story is told, above 0 the improvement popup opens, and when that closes its one cell is
 * drawn again. Cells count from 1, while names() behind them counts from 0, and both must keep the
 * same order.
 */
#include "game/companions/MedalLayer.h"

#include "engine/Format.h"
#include "game/companions/MedalEnchantLayer.h"
#include "game/core/Texts.h"
#include "game/hub/HubMemory.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/NoticeManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/OptionTexts.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr int kEnchantZ = 2;
constexpr Color kReady{128, 128, 128, 255};
constexpr Color kBrownRim{128, 57, 3, 255}, kGreyRim{64, 64, 64, 255};

// From which level on the wreath is this one, the finest first.
constexpr std::pair<int, const char*> kWreaths[] = {{21, "Bg_MedalGrade_1.png"},
                                                    {17, "Bg_MedalGrade_2.png"},
                                                    {12, "Bg_MedalGrade_3.png"},
                                                    {2, "Bg_MedalGrade_4.png"}};

const std::vector<std::string>& names() { return DataTrePet::names(kSaveMedals); }

// The page is dereferenced at once, so pass only names that come from names().
ObjTrePet& medalOf(const std::string& name) { return *player()->dataTrePet.getMedalPage(name); }

}  // namespace

void drawMedalGrade(Node* panel, int level) {
  auto* wreath = panel->find<Sprite>("MedalGrade");
  auto* grade = panel->find<Text>("Text_Grade");
  wreath->setVisible(level > 1);
  grade->setVisible(level > 1);
  grade->setText(format("+%d", level - 1));
  // The first match wins, so the thresholds must fall. Level 14 misses 21 and 17, meets 12 and
  // gets the third wreath with "+13". Levels 0 and 1 match nothing and keep the old picture, which
  // is hidden by then.
  for (const auto& [from, picture] : kWreaths)
    if (level >= from) return UtilManager::changeSpriteTexture(wreath, picture);
}

MedalLayer::MedalLayer(MainScene* lobby)
    : Screen("Csb/MedalLayer.csb", Bars{.material = Bars::DarkStones}), lobby_(lobby), hub_(lobby->hub()) {
  buttons(this, root(), {{"Button_Close", &MedalLayer::close}});
  refresh();
  checkMedalStory();
}

void MedalLayer::close() {
  data()->requestSavePetTreasureAllData(kSaveMedals);
  NoticeManager::getInstance()->isNew_Medal();
  // Copied to a local, because closing may release this screen and lobby_ with it, and the lobby
  // is still needed afterwards.
  Ptr<MainScene> lobby = lobby_;
  Screen::close();
  lobby->refreshAutoFish();
}

void MedalLayer::refresh() {
  for (int index = 1; index <= static_cast<int>(names().size()); ++index) initCell(index);
}

void MedalLayer::initCell(int index) {
  const std::string& name = names()[index - 1];
  ObjTrePet& medal = medalOf(name);
  const ObjAchieve& story = *achievements()->dataAchieve.getStoryPage("Medal_" + name);
  const int level = medal.getLevel();
  // At level 0 the story decides: neither watched nor open is locked and black, open is ready and
  // grey, watched but not open is drawn white like an owned medal.
  const bool locked = level == 0 && !story.isWatchStory() && !story.isOpen();
  const bool ready = level == 0 && story.isOpen();
  const bool top = medal.isLevelMax();

  Node* cell = root()->find("ListView_Medal")->find(format("Panel_Medal_%d", index));
  cell->find<Text>("Text_Name")->setText(text("T_Me_" + name));
  cell->find<Text>("Text_Option")->setText(UtilManager::setTextOption(medal.getNowOption()));
  cell->find<Text>("Text_goal")->setText(text("T_Me_" + name + "_Goal"));
  for (const char* veil : {"Bg_Black", "bg_goal", "Text_goal"}) cell->find(veil)->setVisible(locked);
  cell->find("Medal")->setColor(locked ? kBlack : ready ? kReady : kWhite);
  drawMedalGrade(cell, level);

  auto* button = cell->find<Button>("Button_Enchant");
  auto* words = button->find<Text>("Text_Enchant");
  onPress(button, weakly(this, [this, index](Widget*) { touchMedal(index); }));
  button->setEnabled(!locked && !top);
  words->setText(text(top ? "T_Me_UpgradeFin" : level > 0 ? "T_Me_Upgrade" : "T_Me_Get"));
  // Goes by the enabled state, so it must follow setEnabled().
  words->setOutline(button->enabled() ? kBrownRim : kGreyRim, 2);
  if (ready)
    UtilManager::changeButtonTexture(button, "Kit_Main.png", "Kit_Main_Down.png", "Kit_Main_Off.png");
  else
    UtilManager::changeButtonTexture(button, "Kit_Second.png", "Kit_Second_Down.png", "Kit_Second_Off.png");

  // A story that was left before its end has kept the medal back. She is meant to get it only now, after the
  // button: that says "Take it" until the case is drawn again.
  if (story.isWatchStory()) medal.getFirstMedal();
}

void MedalLayer::touchMedal(int index) {
  const std::string& name = names()[index - 1];
  if (medalOf(name).getLevel() > 0) return showPopup(index);
  hub_->GoToStory("Medal_" + name, false);
}

void MedalLayer::showPopup(int index) {
  if (child("MedalEnchantLayer")) return;
  Ptr<MedalEnchantLayer> popup = make<MedalEnchantLayer>(hub_, index);
  popup->onClose = bind(this, &MedalLayer::initCell, index);
  popup->openOn(this, kEnchantZ, "MedalEnchantLayer");
}

// Tells the stories that are due, one after another. Some wait for nothing but somebody who looks: they are
// reached now.
void MedalLayer::checkMedalStory() {
  NoticeManager* notices = NoticeManager::getInstance();
  std::deque<std::string>& waiting = hubMemory()->PendingStoryQueue;
  // Emptied first, or a story still waiting from an earlier visit would stand in the queue twice.
  waiting.clear();
  for (const std::string& medal : names()) {
    const std::string story = "Medal_" + medal;
    // Counted before checkAchieve() asks, so that a story reached by this very count can be queued
    // in the same pass.
    if (notices->isMedalEarned(medal)) achievements()->addStoryCount(story, 1);
    if (notices->checkAchieve(story)) waiting.push_back(story);
  }
  hub_->checkStory();
}

}  // namespace game
