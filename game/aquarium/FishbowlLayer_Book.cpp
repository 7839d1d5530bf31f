/*
 * Draws the fish book, with a cell for each fish on the open page and a large view of the selected
 * one, and pays out levels. A press on a cell goes to select(), which redraws the two cells
 * concerned and the large view. The level button goes through askForReward() and a popup to
 * getReward() and raise(), where the record changes, the dia is paid and the display follows.
 * `selected_` may belong to a tab that is not open, so the result of cell() is checked for null
 * before use.
 */
#include "game/aquarium/FishbowlLayer_Book.h"

#include <algorithm>

#include "engine/Animation.h"
#include "engine/Format.h"
#include "game/aquarium/FishBowlScene.h"
#include "game/aquarium/Swimming.h"
#include "game/core/NativeManager.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/NoticeManager.h"
#include "game/ui/Effects.h"

namespace game {

namespace {

constexpr int kInfoZ = 10;
constexpr Color kReady{38, 74, 0}, kNotReady{77, 77, 77};

// Percent of the way to the next level. The max guards against dividing by zero, and the clamp
// holds a surplus at the end of the bar: 30 caught of 20 needed would be 150 and gives 100.
float progress(const ObjAchieve& fish) {
  return std::clamp(100.0f * fish.getCount() / std::max(fish.getAchieveNowMax(), 1), 0.0f, 100.0f);
}

std::string need(const ObjAchieve& fish) {
  return fish.isLevelMax() ? text("levelmax") : format("%d/%d", fish.getCount(), fish.getAchieveNowMax());
}

// Grows upwards from where the grey one stands, as long as the fish can be raised.
void drawArrow(Node* parent, const ObjAchieve& fish, bool grey) {
  Node *off = parent->find("Main_FishUp_off"), *on = parent->find("Main_FishUp_on");
  on->setAnchor({0.5f, 0});
  // The arrow now stands on its foot, so the lower edge of the grey one is reckoned from its
  // middle: y 50 and height 20 give 40.
  on->setPosition(off->x(), off->y() - off->size().height / 2);
  beatArrow(on, fish.isReady());
  off->setVisible(grey);
}

// The robot has no fins: it wobbles.
Ptr<Action> wobble() {
  return forever(
      sequence({scaleTo(0.25, 1.1f, 0.9f), scaleTo(0.25, 1), scaleTo(0.25, 0.9f, 1.1f), scaleTo(0.25, 1)}));
}

}  // namespace

// Each grade passed adds 5, so the order of the list sets the price: Normal 5, Rare 10, Special
// 15, Boss 20, times the level. "Rare_2" raised to level 3 pays 10 * 3 = 30. A name with none of
// these grades counts like Boss.
int getRewardDiaNumber(std::string_view fish, int level) {
  int dia = 0;
  for (std::string_view grade : {"Normal", "Rare", "Special", "Boss"}) {
    dia += 5;
    if (fish.find(grade) != fish.npos) break;
  }
  return dia * level;
}

FishbowlLayer_Book::FishbowlLayer_Book(FishBowlScene* aquarium, MasterScene* hub)
    : FishPages("Book", "T_FB_Book", "T_FF_Title"), aquarium_(aquarium), hub_(hub), selected_("Normal_0") {
  phone()->igawRetention("FishBowl", "Book");
  buttons(this, root(),
          {{"Button_Close", &FishbowlLayer_Book::close},
           {"Button_Info", &FishbowlLayer_Book::showInfo},
           {"Button_LevelUp", &FishbowlLayer_Book::askForReward}});
  onPress(
      root()->find<Widget>("Button_Change"), [this](Widget*) { GoToFishLayer(); },
      Press{.sound = Sound::SoftClick});
  // Only marks the place: drawFishCell() takes position and scale from it for the real fish.
  root()->find("ArmatureNode_Character")->setVisible(false);
  // Draws the cells of the first tab at once and needs `selected_` for it, which the initialiser
  // list has already set.
  initTabs([](const std::string& fish) { return NoticeManager::getInstance()->checkNewFish_Book(fish); });
  drawFishCell();
}

// Opening the other panel closes this one in the course of the call.
void FishbowlLayer_Book::GoToFishLayer() { aquarium_->goToFishbowlLayer_Fish(); }

// --- the cells

void FishbowlLayer_Book::showPage() {
  // Runs again whenever the tab is shown. By then "Button_List" is no longer found, and the button
  // is reached by the name of its fish.
  eachCell([this](const std::string& fish, Widget* column) {
    // Named after its fish from then on.
    if (Node* button = column->child("Button_List")) button->setName(fish);
    onPress(
        column->find<Widget>(fish), [this, fish](Widget*) { select(fish); },
        Press{.sound = Sound::SoftClick});
    drawButtonList(fish, column);
  });
}

// Sets the whole state of a cell, both when a page is shown and after raise(). `full` looks only
// at the count, `ready` at what the record says, and the two are used for different parts.
void FishbowlLayer_Book::drawButtonList(const std::string& name, Widget* cell) {
  const ObjAchieve& fish = record(name);
  const int level = fish.getNowLevel();
  const bool known = level >= 1, ready = fish.isReady(), full = progress(fish) >= 100;
  struct Part {
    const char* name;
    bool shown;
  };
  // One of the two bars is seen at a time. The "new" icon is for a fish whose first level is
  // waiting to be taken.
  for (const Part& part : {Part{"Bg_Fish_Grade", known},
                           {"Bg_Fish_list_off2", !known},
                           {"Text_FishLv", known},
                           {"LoadingBar_1", !full},
                           {"LoadingBar_2", full},
                           {"Icon_new_1", ready && !known}})
    cell->find(part.name)->setVisible(part.shown);
  // Only uncovers; a fish still unknown keeps the look that the layout gives it.
  if (known) {
    cell->find("Bg_Fish_list_off")->setVisible(false);
    cell->find("Sprite_Fish")->setColor(kWhite);
  }
  for (const char* bar : {"LoadingBar_1", "LoadingBar_2"})
    cell->find<LoadingBar>(bar)->setPercent(progress(fish));
  cell->find<Text>("Text_FishLv")->setText(format(text("level"), level));
  cell->find<Text>("Text_NeedExp")->setText(need(fish));
  drawArrow(cell, fish, !full);
  drawSelection(name, cell);
}

// Touching the selected one again does nothing, not even a sound.
void FishbowlLayer_Book::drawSelection(const std::string& fish, Widget* cell) {
  cell->find("Bg_Fish_list_Select")->setVisible(fish == selected_);
  cell->find<Widget>(fish)->setTouchEnabled(fish != selected_);
}

void FishbowlLayer_Book::select(const std::string& fish) {
  if (fish == selected_) return;
  // `selected_` must change before the cells are drawn, because drawSelection() compares with it.
  // If the old fish is on another tab its cell is null here, and showPage() puts it right when
  // that tab is next opened.
  const std::string before = std::exchange(selected_, fish);
  for (const std::string& changed : {before, fish})
    if (Widget* column = cell(changed)) drawSelection(changed, column);
  // The bubble still tells of the fish selected before.
  root()->find("Panel_Info")->setVisible(false);
  drawFishCell();
}

// --- the selected fish

void FishbowlLayer_Book::drawFishCell() {
  Node* page = root()->find("Panel_UpgradeBG");
  Node* place = page->find("ArmatureNode_Character");
  // The view is rebuilt for each selection, so the last fish has to go before another gets the
  // same name.
  if (Node* before = page->child("ArmatureNode_Tmp")) before->removeFromParent();
  Ptr<Armature> fish = Armature::create(selected_);
  const bool boss = selected_.find("Boss") != selected_.npos;
  fish->setPosition(place->position());
  // Bosses keep the scale of the placeholder and the others get twice that: at 0.5 a boss is drawn
  // at 0.5, a normal fish at 1.
  fish->setScale(place->scale() * (boss ? 1 : 2));
  page->add(fish, 0, -1, "ArmatureNode_Tmp");
  // The level is tested first, so an unknown robot is a still, black shape like any other unknown
  // fish.
  if (record(selected_).getNowLevel() < 1) {
    fish->play(swimming(selected_));
    fish->stop();
    fish->setColor(kBlack);
  } else if (selected_ == "Special_Robot") {
    fish->run(wobble());
  } else {
    fish->play(swimming(selected_));
  }
  initFishInfo();
}

// Writes both states of each part every time, since the same nodes serve one selected fish after
// another.
void FishbowlLayer_Book::initFishInfo() {
  Node* page = root()->find("Panel_UpgradeBG");
  const ObjAchieve& fish = record(selected_);
  // The reward shown is for the level to come, hence the + 1; askForReward() and raise() reckon it
  // the same way.
  const int level = fish.getNowLevel(), reward = getRewardDiaNumber(selected_, level + 1);
  const bool top = fish.isLevelMax(), ready = fish.isReady(), known = level >= 1;
  auto write = [page](const char* name, const std::string& words) { page->find<Text>(name)->setText(words); };

  write("Text_Upgrade_LV", format(text("level"), level));
  write("Text_Upgrade_NickName", known ? text(selected_) : "???");
  write("Text_NeedExp", need(fish));
  write("Text_Upgrade_Gold_Total", rate(selected_));
  // What the next level adds. From level 0 it is the whole rate of level 1, as rateAt() gives 0
  // before that; a negative difference is shown as 0.
  const float more = rateAt(selected_, level + 1) - rateAt(selected_, level);
  write("Text_Upgrade_Gold_Up", format("(+%.1f)", std::max(more, 0.0f)));
  write("Text_Upgrade_Count_Total", format("x %d", fish.getNowLevelFishCount()));
  page->find("Text_Upgrade_Gold_Up")->setVisible(ready);
  page->find("Text_Upgrade_Count_Up")->setVisible(ready && fish.isIncreasedFishCount());
  for (const char* bar : {"LoadingBar_Exp", "LoadingBar_FullExp"}) {
    page->find<LoadingBar>(bar)->setPercent(top ? 100 : progress(fish));
    // Shows exactly one of the bars. When the fish is ready or at the top, the left side is true
    // and only "LoadingBar_FullExp" matches; otherwise only "LoadingBar_Exp" does.
    page->find(bar)->setVisible((ready || top) == (std::string_view(bar) == "LoadingBar_FullExp"));
  }
  drawArrow(page, fish, !ready && !top);
  // The stories of the fish are told in Korean only.
  page->find("Button_Info")->setVisible(known && phone()->getDBLocale() == kKorean);

  auto* button = page->find<Button>("Button_LevelUp");
  button->setEnabled(ready);
  button->find("Text_Upgrade_Reward")->setVisible(ready || top);
  button->find("Text_Upgrade_Reward_off")->setVisible(!ready && !top);
  button->find("dia_1")->setVisible(!top);
  auto* dia = button->find<Text>("Text_Upgrade_Reward_dia");
  dia->setVisible(!top);
  dia->setText(std::to_string(reward));
  dia->setOutline(ready ? kReady : kNotReady, 2);
  auto* words = button->find<Text>("Text_Upgrade_Reward");
  words->setText(text(top ? "levelmax" : "T_FB_levelReward"));
  // At the top level there is no dia beside the words, so they are larger and centred. Otherwise
  // size and place are set back, in case the fish before was at the top.
  words->setFontSize(top ? 24 : 18);
  words->setX(top ? button->size().width / 2 : button->find("Text_Upgrade_Reward_off")->x());
}

void FishbowlLayer_Book::showInfo() {
  Node* bubble = root()->find("Panel_Info");
  bubble->setZ(kInfoZ);
  // The story's key is the name of the fish with "_info" behind it, such as "Rare_2_info".
  bubble->find<Text>("Text_Info")->setText("<" + text(selected_) + ">\n\n" + text(selected_ + "_info"));
  showBubble(bubble, kToReadSentences);
}

// --- its next level

void FishbowlLayer_Book::askForReward() {
  // Lets one popup be asked for at a time. Both callbacks below give the flag back; without that
  // the button would stay dead.
  if (std::exchange(rewardPending_, true)) return;
  const int reward = getRewardDiaNumber(selected_, record(selected_).getNowLevel() + 1);
  hub_->rewardPopup(weakly(this, [this] { rewardPending_ = false; }),
                    bind(this, &FishbowlLayer_Book::getReward), reward, "Icon_Get_Dia.png");
}

void FishbowlLayer_Book::getReward() {
  rewardPending_ = false;
  // Looked at again, because the record may have changed between the press and the answer to the
  // popup.
  if (!record(selected_).isReady()) return;
  raise(selected_);
  data()->requestSaveUserData();
  // Read after raise(), so that it sees the new level and counts the step that reached the last
  // one.
  if (record(selected_).getNowLevel() == kBookLevels) achievements()->addAchieveCount("Fish10", 1, kSaveNow);
}

// Does not check whether the fish is ready; both callers do so first.
void FishbowlLayer_Book::raise(const std::string& name) {
  ObjAchieve* fish = achievements()->dataAchieve.getFishPage(name);
  // Has to be reckoned before the record moves on. A Normal fish at level 2 pays 5 * 3 = 15; one
  // line later it would come to 20.
  const int reward = getRewardDiaNumber(name, fish->getNowLevel() + 1);
  fish->setFishAchieveNowReward();
  data()->plusUserData(Purse::Dia, reward, kSaveNow);
  achievements()->requestSaveAchieveData(fish);
  if (Widget* column = cell(name)) drawButtonList(name, column);
  // Draws `selected_`, which in the tutorial may be another fish than `name`.
  drawFishCell();
}

void FishbowlLayer_Book::selectTutorialButton() { select("Normal_1"); }

// Goes straight to raise(), without the popup and without the steps that getReward() adds.
void FishbowlLayer_Book::drawTutorialLevelUp(const std::string& fish) {
  if (record(fish).isReady()) raise(fish);
}

}  // namespace game
