/*
 * Shows the bowl chosen in the aquarium scene beside the pages of fish, and moves fish into it or
 * empties it. The scene holds the number of the current bowl, so this layer asks for it each time
 * instead of keeping a copy. A press on a fish runs setAddFish, which checks the room and the
 * number left, then redraws that fish and the bowl's figures. Emptying the bowl redraws the page,
 * since its fish can be placed again.
 */
#include "game/aquarium/FishbowlLayer_Fish.h"

#include <algorithm>

#include "engine/Format.h"
#include "game/aquarium/FishBowlScene.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/BowlGold.h"
#include "game/sync/NoticeManager.h"
#include "game/ui/Textures.h"

namespace game {

FishbowlLayer_Fish::FishbowlLayer_Fish(FishBowlScene* aquarium)
    : FishPages("Fish", "T_FF_Title", "T_FB_Book"), aquarium_(aquarium) {
  phone()->igawRetention("FishBowl", "Fish");
  buttons(this, root(),
          {{"Button_Close", &FishbowlLayer_Fish::close},
           {"Button_Left", [this] { changeBowl(false); }},
           {"Button_Right", [this] { changeBowl(true); }},
           {"Button_Reset", &FishbowlLayer_Fish::resetBowl}});
  onPress(
      root()->find<Widget>("Button_Change"), [this](Widget*) { GoToBookLayer(); },
      Press{.sound = Sound::SoftClick});
  initTabs([](const std::string& fish) { return NoticeManager::getInstance()->checkNewFish_Fish(fish); });
  initBowlCell();
}

void FishbowlLayer_Fish::GoToBookLayer() { aquarium_->goToFishbowlLayer_Book(); }

// --- the bowl

void FishbowlLayer_Fish::initBowlCell() {
  const int number = aquarium_->currentBowl();
  const StructBowl& bowl = bowlOf(number);
  Node* page = root()->find("Panel_UpgradeBG");
  auto write = [page](const char* name, const std::string& words) { page->find<Text>(name)->setText(words); };
  UtilManager::changeSpriteTexture(page->find<Sprite>("Sprite_Fishbowl"), format("Fishbowl%d.png", number));
  write("Text_Upgrade_LV", format(text("level"), bowl.level));
  write("Text_Upgrade_NickName", text(format("Bowl%d", number)));
  write("Text_Upgrade_Gold_Total",
        UtilManager::numberWithDelimiterChar(player()->getMaxGoldInBowl(number, bowl.level)));
  write("Text_Upgrade_Count_Total",
        format("%d/%d", static_cast<int>(bowl.fish.size()), player()->getMaxSizeInBowl(number, bowl.level)));
  // Bowl numbers start at 1, and the buttons go dead at both ends, so changeBowl can't be pressed
  // beyond the bowls that are open to the player.
  page->find<Button>("Button_Left")->setEnabled(number > 1);
  page->find<Button>("Button_Right")->setEnabled(number < player()->getEnableBowlSize());
}

void FishbowlLayer_Fish::changeBowl(bool next) {
  // The scene has to move on first, because initBowlCell reads the current bowl from it.
  aquarium_->increaseNowSelectLayer(next);
  initBowlCell();
}

// What the fish have earned since anybody looked stays in the bowl.
void FishbowlLayer_Fish::resetBowl() {
  const int number = aquarium_->currentBowl();
  StructBowl* bowl = ownBowl(number);
  if (!bowl || bowl->fish.empty()) return;
  // Worked out while the fish and their times are still there; after the two clears there would be
  // nothing left to reckon from.
  bowl->savegold = BowlGold(*bowl, number).gold;
  // Both lists are emptied together, so that no time is left behind without its fish.
  bowl->fish.clear();
  bowl->time.clear();
  initBowlCell();
  showPage();
}

// --- the fish

void FishbowlLayer_Fish::showPage() {
  // Runs once for each fish on the page. A column that was drawn before has no Button_Plus any
  // more, hence the test for null; the lookup by fish name below and the one in drawCell need the
  // new name.
  eachCell([this](const std::string& fish, Widget* column) {
    // Named after its fish from then on.
    if (Node* button = column->child("Button_Plus")) button->setName(fish);
    onPress(column->find<Widget>(fish), [this, fish](Widget*) { setAddFish(fish); });
    drawCell(fish, column);
  });
}

void FishbowlLayer_Fish::drawCell(const std::string& fish, Widget* column) {
  const int allowed = record(fish).getNowLevelFishCount();
  // The allowance counts for all bowls together. With 3 allowed and 2 swimming somewhere, 1 is
  // left and the text reads 1/3; should more swim than are allowed, it stops at 0.
  const int left = std::max(allowed - player()->countFishAllBowl(fish), 0);
  struct Part {
    const char* name;
    bool shown;
  };
  // An allowance of 0 also means that none is left, so such a fish shows both dark backgrounds,
  // and one that is merely used up shows just the first.
  for (const Part& part : {Part{"Bg_Fish_Grade", allowed > 0},
                           {"Bg_Fish_list_off", left == 0},
                           {"Bg_Fish_list_off2", allowed == 0},
                           {"Text_GetGold", allowed > 0},
                           {"Icon_GetGold", allowed > 0},
                           {"Text_Add_on", left > 0},
                           {"Text_Add_off", left == 0}})
    column->find(part.name)->setVisible(part.shown);
  // A fish with no allowance is seen as a black outline.
  column->find("Sprite_Fish")->setColor(allowed > 0 ? kWhite : kBlack);
  column->find<Text>("Text_FishLv")->setText(format("%d/%d", left, allowed));
  column->find<Text>("Text_GetGold")->setText(rate(fish));
  column->find<Button>(fish)->setEnabled(left > 0);
}

void FishbowlLayer_Fish::setAddFish(const std::string& fish) {
  const int number = aquarium_->currentBowl();
  const StructBowl& bowl = bowlOf(number);
  // A full bowl or a used up allowance ends this without a word and without a change. Both are
  // tested before anything is added.
  if (static_cast<int>(bowl.fish.size()) >= player()->getMaxSizeInBowl(number, bowl.level)) return;
  if (player()->countFishAllBowl(fish) >= record(fish).getNowLevelFishCount()) return;
  // Here bowls count from 0, elsewhere in this layer from 1.
  player()->addFishInBowl(fish, number - 1);
  achievements()->checkAchieve_GetBowlFish();
  // Adding one changes the count of this fish alone, so one cell is enough; it may have none on
  // the page that is shown.
  if (Widget* column = cell(fish)) drawCell(fish, column);
  initBowlCell();
}

}  // namespace game
