/*
 * Lists the treasures by grade and lets the player summon or raise the chosen one. chosen_ holds
 * its name and ties the list to the panel: touching a cell sets it, and both are drawn from the
 * player's record under that name. Summoning and raising take much the same path: the question, a
 * second check of the record, the level step, saving, the log line, then the effect. Drawing
 * doesn't follow the record by itself, so a change needs drawCell() and drawChosen() after it; for
 * a raise they wait until the drain has ended.
 */
#include "game/companions/TreasureLayer.h"

#include <algorithm>
#include <vector>

#include "engine/Animation.h"
#include "engine/Format.h"
#include "engine/Random.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/LogLine.h"
#include "game/sync/NoticeManager.h"
#include "game/ui/Artwork.h"
#include "game/ui/Effects.h"
#include "game/ui/OptionTexts.h"
#include "game/ui/Pictures.h"
#include "game/ui/PopUpUI.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr Press kCellPress{.sound = Sound::SoftClick}, kPanelPress{.pressed = 1};
constexpr Color kUnowned{43, 43, 43, 255};
constexpr int kCellsInRow = 5;

// The pieces leave the gauge in steps, while arrows fly from it to the treasure.
constexpr double kDrainTick = 0.05, kArrowScatters = 0.1, kArrowFlies = 0.3;
constexpr int kDrainTicks = 20, kScatter = 20;
constexpr Vec2 kArrowsFrom{70, 154}, kTreasureAt{159, 335};

constexpr const char* kGrades[] = {"Legend", "Hero", "Rare", "Normal"};

bool hasNews(const char* grade) {
  const std::vector<std::string> names = DataTrePet::treasuresOf(grade);
  return std::any_of(names.begin(), names.end(), [](const std::string& name) {
    return NoticeManager::getInstance()->checkNewTaPet(name, false);
  });
}

// A reference to the player's own record: setLevelup() on it changes the player's data. The name
// must have a page, as the pointer is dereferenced at once.
ObjTrePet& treasure(const std::string& name) { return *player()->dataTrePet.getTreasurePage(name); }

void drawPicture(Node* parent, const std::string& name) {
  auto* icon = parent->find<Sprite>("Icon_Treasure");
  UtilManager::changeSpriteTexture(icon, format("Treasure_%s.png", name));
  icon->setColor(treasure(name).getLevel() > 0 ? kWhite : kUnowned);
}

// A gauge of pieces with its arrow, which beats when the next step can be taken.
struct Gauge {
  const char *bar, *fullBar, *arrow, *beatingArrow;
};
constexpr Gauge kCellGauge{"LoadingBar_1", "LoadingBar_2", "Main_Up_off", "Main_Up_on"};
constexpr Gauge kChosenGauge{"LoadingBar_Exp", "LoadingBar_FullExp", "Main_FishUp_off", "Main_FishUp_on"};

void drawGauge(Node* parent, const Gauge& gauge, const ObjTrePet& treasure) {
  const int pieces = treasure.getCount(), needed = treasure.getNowNeedCountMax();
  const bool full = pieces >= needed, beats = treasure.isEnableLevelUp();
  // 15 of 20 pieces give 75 percent. More than needed stays at 100, and a need of 0 counts as
  // full, so it never becomes the divisor.
  const float percent = full ? 100 : 100.0f * static_cast<float>(pieces) / static_cast<float>(needed);
  for (const char* name : {gauge.bar, gauge.fullBar}) parent->find<LoadingBar>(name)->setPercent(percent);
  parent->find(gauge.bar)->setVisible(!full);
  parent->find(gauge.fullBar)->setVisible(full);
  parent->find<Text>("Text_NeedExp")
      ->setText(treasure.isLevelMax() ? text("levelmax") : format("%d/%d", pieces, needed));
  parent->find(gauge.arrow)->setVisible(!beats);
  beatArrow(parent->find(gauge.beatingArrow), beats);
}

Skeleton* effect(Node* panel, const char* name, const char* file, int z) {
  return childOf<Skeleton>(panel, name, z, [file] {
    Ptr<Skeleton> made = Skeleton::create(artwork()->getEffectSkeletonDataCache(file));
    made->setPosition(kTreasureAt);
    return made;
  });
}

// Expects the record after its step, so the earlier count of pieces has to be handed in.
LogLine logOf(const ObjTrePet& treasure, int piecesBefore) {
  return LogLine()
      .add("treasure", treasure.name)
      .add("treasurelv", treasure.getLevel())
      .add("piece", treasure.getCount())
      .add("pre_piece", piecesBefore)
      .balances();
}

}  // namespace

// chosen_ is set before initTabs(), whose first list marks the cell of that name if it has one.
TreasureLayer::TreasureLayer(MainScene* lobby)
    : Screen("Csb/TreasureLayer.csb"), lobby_(lobby), hub_(lobby->hub()), chosen_(kHeirloom) {
  buttons(this, root(),
          {{"Button_Close", &TreasureLayer::close},
           {"Button_Summon", &TreasureLayer::askToSummon},
           {"Button_LevelUp", &TreasureLayer::askToLevelUp},
           {"Button_Info", [] {}},
           {"Panel_Treasure_Info/Button_Moreinfo", [this] { drawInfo(true); }},
           {"Panel_Treasure_Info_Full/Button_Moreinfo", [this] { drawInfo(false); }}});
  buttons(this, root(), {{"Button_Change", [this] { hub_->GoToBuyGacha(); }}}, kCellPress);
  buttons(this, root(),
          {{"Panel_Treasure_Info", [this] { drawInfo(true); }},
           {"Panel_Treasure_Info_Full", [this] { drawInfo(false); }}},
          kPanelPress);
  initTabs();
  drawChosen();
}

void TreasureLayer::close() {
  data()->requestSavePetTreasureAllData(kSaveTreasures);
  NoticeManager::getInstance()->isNew_Treasure();
  Ptr<MainScene> lobby = lobby_;
  Screen::close();
  lobby->refreshAutoFish();
}

// The busy overlay of the effect must not outlast the screen.
void TreasureLayer::onExit() {
  // playLevelUp() starts the overlay and the drain, and endLevelUp() ends both, so a drain that is
  // still scheduled means that the overlay hasn't been hidden yet.
  if (isScheduled("drain")) hideBusy();
}

// --- the list

void TreasureLayer::initTabs() {
  std::vector<Tabs::Tab> tabs;
  // The size before each push numbers the tabs 0 to 3, which showTab() uses as index into kGrades
  // and lists_.
  for (const char* grade : kGrades)
    tabs.push_back({format("Tab_%s", grade), static_cast<int>(tabs.size()), {}});
  tabs_ = make<Tabs>(root(), tabs, 0, bind(this, &TreasureLayer::showTab));
  for (size_t i = 1; i < std::size(kGrades); ++i)
    root()->find(tabs[i].path)->find("UI_Noti")->setVisible(hasNews(kGrades[i]));
  showTab(0);
}

void TreasureLayer::showTab(int number) {
  for (const Ptr<Widget>& list : lists_)
    if (list) list->setVisible(false);
  // A reference into lists_, so the assignment below keeps the list. It is built when first shown
  // and only made visible afterwards, with its cells as they were last drawn.
  Ptr<Widget>& list = lists_[number];
  if (list) return list->setVisible(true);

  list = centredLayout(format("Csb/TreasureLayer_%s.csb", kGrades[number]));
  root()->add(list);
  int place = 0;
  for (const std::string& name : DataTrePet::treasuresOf(kGrades[number])) {
    // Place 7 is the third cell of the second row: 7 / 5 + 1 = 2 and 7 % 5 + 1 = 3.
    Widget* cell = widgetAt(
        list, format("Panel_All_%d/Panel_%d/Button_List", place / kCellsInRow + 1, place % kCellsInRow + 1));
    // The cell carries the treasure's name from here on; drawCell() and choose() read it back, so
    // it must be set before either runs.
    cell->setName(name);
    onPress(cell, weakly(this, [this](Widget* touched) { choose(touched); }), kCellPress);
    drawCell(cell);
    ++place;
  }
}

void TreasureLayer::drawCell(Widget* cell) {
  const ObjTrePet& record = treasure(cell->name());
  const int level = record.getLevel();
  const bool owned = level > 0, chosen = cell->name() == chosen_;
  // Until the list with the first chosen treasure is built, chosenCell_ can be null, which is why
  // its users check it.
  if (chosen) chosenCell_ = cell;
  drawPicture(cell, cell->name());
  drawGauge(cell, kCellGauge, record);
  auto* words = cell->find<Text>("Text_Lv");
  words->setVisible(owned);
  words->setText(format(text("level"), level));
  cell->find("Bg_list_on")->setVisible(owned);
  cell->find("Bg_list_off")->setVisible(!owned);
  cell->find("Bg_list_Select")->setVisible(chosen);
  cell->find("Icon_new_1")->setVisible(!owned && record.isEnableLevelUp());
}

void TreasureLayer::choose(Widget* cell) {
  // Cleared before the new one is marked, so touching the chosen cell again leaves it marked.
  if (chosenCell_) chosenCell_->find("Bg_list_Select")->setVisible(false);
  chosen_ = cell->name();
  chosenCell_ = cell;
  cell->find("Bg_list_Select")->setVisible(true);
  drawChosen();
}

// --- the chosen one

void TreasureLayer::drawChosen() {
  Node* panel = root()->find("Panel_UpgradeBG");
  const ObjTrePet& record = treasure(chosen_);
  // Level 0 means not owned: then the summon button stands in place of the one for raising. Both
  // are enabled by the same isEnableLevelUp().
  const bool owned = record.getLevel() > 0, rises = record.isEnableLevelUp();
  drawPicture(panel, chosen_);
  drawGauge(panel, kChosenGauge, record);
  panel->find<Text>("Text_Upgrade_LV")->setText(format(text("level"), record.getLevel()));
  panel->find<Text>("Text_Upgrade_NickName")->setText(text("Treasure_" + chosen_));
  auto* summon = panel->find<Button>("Button_Summon");
  auto* levelUp = panel->find<Button>("Button_LevelUp");
  summon->setVisible(!owned);
  summon->setEnabled(rises);
  levelUp->setVisible(owned);
  levelUp->setEnabled(rises);
  auto* price = panel->find<Text>("Text_Upgrade_cost");
  price->setText(record.isLevelMax() ? text("levelmax") : std::to_string(record.getNowNeedMoneyMax()));
  price->setOutline(rises ? Color{62, 108, 9, 255} : Color{166, 166, 166, 255}, 2);
  drawInfo(infoFull_);
}

// The whole text has its own look, and an arrow leads there, where the short one leaves something out.
void TreasureLayer::drawInfo(bool full) {
  const std::string option = treasure(chosen_).getNowOption();
  Node *shorter = root()->find("Panel_Treasure_Info"), *whole = root()->find("Panel_Treasure_Info_Full");
  auto *brief = shorter->find<Text>("Text_Option"), *all = whole->find<Text>("Text_Option");
  const TextStyle& style = brief->style();
  brief->setText(
      UtilManager::setTextOptionCut(option, style.font, brief->size().width, static_cast<int>(style.size)));
  all->setText(UtilManager::setTextOption(option));
  // Compares what the two fields now hold, so both must be filled first. The bullet is taken out
  // of the whole text, or it alone would count as something left out.
  const bool more = UtilManager::replaceAll(all->text(), "▣ ", "") != brief->text();
  // The player's wish is kept only where there is a choice: after a treasure with a short text,
  // the next long one opens as the last long one did.
  if (more) infoFull_ = full;
  shorter->find("Button_Moreinfo")->setVisible(more);
  shorter->setVisible(!more || !full);
  whole->setVisible(more && full);
}

// --- summoning and raising it

void TreasureLayer::askToSummon() {
  hub_->defaultPopup({}, bind(this, &TreasureLayer::processSummon, chosen_), text("T_TR_RUMix"),
                     PopUpUI::YesNo);
}

void TreasureLayer::processSummon(const std::string& name) {
  ObjTrePet& record = treasure(name);
  // Checked again because time has passed since the button was drawn. Level 0 only; an owned
  // treasure goes through processLevelUp().
  if (record.getLevel() > 0 || !record.isEnableLevelUp()) return;
  const int pieces = record.getCount();
  record.setLevelup();
  data()->requestSavePetTreasureData(&record, kSaveTreasures);
  if (name.starts_with("Legend")) achievements()->addAchieveCount("Legend", 1, kSaveNow);
  if (name == kHeirloom) achievements()->addStoryCount("Medal_Heir", 1);
  logOf(record, pieces).send("BuyTreasure");
  if (chosenCell_) drawCell(chosenCell_);
  drawChosen();
  hub_->showTreasureEffect(name, record.getLevel(), true);
}

// The question names no price.
void TreasureLayer::askToLevelUp() {
  hub_->askToBuy(Purse::Gold, treasure(chosen_).getNowNeedMoneyMax(), text("T_Up_RULvUp"),
                 bind(this, &TreasureLayer::processLevelUp, chosen_));
}

// The new level is paid and saved before the effect begins that shows it.
void TreasureLayer::processLevelUp(const std::string& name) {
  ObjTrePet& record = treasure(name);
  if (record.getLevel() < 1 || !record.isEnableLevelUp()) return;
  // Read before setLevelup(), which moves the record on; price, log and effect are about the step
  // just taken.
  const int pieces = record.getCount(), needed = record.getNowNeedCountMax();
  const int price = record.getNowNeedMoneyMax();
  record.setLevelup();
  const int64_t gold = data()->pay(Purse::Gold, price, kSaveNow);
  data()->requestSavePetTreasureData(&record, kSaveTreasures);
  logOf(record, pieces).add("pre_gold", gold).send("UpTreasure");
  // The record already stands at the new level, so the effect gets the old numbers to count down
  // from.
  playLevelUp(needed, pieces);
}

void TreasureLayer::playLevelUp(int needed, int pieces) {
  showBusy(0);
  Node* panel = root()->find("Panel_UpgradeBG");
  Skeleton* glow = effect(panel, "Effect_Level", "Ani/Effect_TreasureLevelup.json", 1);
  glow->setVisible(true);
  glow->setAnimation("animation", true);

  const FramePtr picture = panel->find<Sprite>("Main_FishUp_off")->frame();
  // Nineteen arrows, each waiting longer the higher its place: place 2 lands after 0.1 + 0.1 + 0.3
  // = 0.5 seconds, place 20 after 0.1 + 1 + 0.3 = 1.4.
  for (int place = kDrainTicks; place >= 2; --place) {
    Ptr<Sprite> arrow = make<Sprite>();
    arrow->setFrame(picture);
    arrow->setPosition(kArrowsFrom);
    const float x = static_cast<float>(Random::range(-kScatter, kScatter));
    const float y = static_cast<float>(Random::range(-kScatter, kScatter));
    arrow->run(sequence({moveBy(kArrowScatters, {x, y}), delay(place * kDrainTick),
                         backIn(moveTo(kArrowFlies, kTreasureAt)), removeSelf()}));
    panel->add(arrow);
  }

  auto* bar = panel->find<LoadingBar>("LoadingBar_Exp");
  panel->find("LoadingBar_FullExp")->setVisible(false);
  bar->setVisible(true);
  schedule("drain", kDrainTick, [this, panel, bar, needed, pieces, tick = 0](float) mutable {
    ++tick;
    // With 10 needed and 25 held, tick 10 has drained 10 * 10 / 20 = 5 and shows 20/10, and tick
    // 20 shows 15/10. Multiplying first keeps the whole-number division from giving 0 until the
    // last tick.
    const int drained = needed * std::min(tick, kDrainTicks) / kDrainTicks;
    bar->setPercent(100.0f * static_cast<float>(kDrainTicks - tick) / kDrainTicks);
    panel->find<Text>("Text_NeedExp")->setText(format("%d/%d", pieces - drained, needed));
    // Tick 20 empties the gauge and tick 21 ends the drain, so the empty gauge stands for one
    // tick.
    if (tick > kDrainTicks) endLevelUp();
  });
}

void TreasureLayer::endLevelUp() {
  unschedule("drain");
  hideBusy();
  Node* panel = root()->find("Panel_UpgradeBG");
  panel->find("Effect_Level")->setVisible(false);
  effect(panel, "Effect_Level2", "Ani/Effect_TreasureLevelup_2.json", 3)->setAnimation("animation", false);
  showLevelUp(panel, kTreasureAt, 4);
  // Only now do cell and panel show the new level, which the record has had since
  // processLevelUp().
  if (chosenCell_) drawCell(chosenCell_);
  drawChosen();
}

}  // namespace game
