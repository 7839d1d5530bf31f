/*
 * Shows the player's figure, totals and level price beside tabs of equipment. A tab's list is made
 * when the tab is first opened, kept in lists_ under its kind, and later only hidden and shown.
 * Raising the level changes level and gold on the device, asks for one save, then renews the
 * totals and the open list. An outfit chosen in RandomCostume leads back here to draw the figure
 * and the tab again. Closing refreshes the angler in the lobby, as the outfit may have changed.
 */
#include "game/character/UpgradeLayer.h"

#include <cmath>
#include <numeric>
#include <vector>

#include "engine/Animation.h"
#include "engine/Format.h"
#include "game/character/RandomCostume.h"
#include "game/character/SkinManager.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/NoticeManager.h"
#include "game/ui/Effects.h"
#include "game/ui/Lists.h"

namespace game {

namespace {

constexpr int kSurpriseZ = 2;
constexpr Vec2 kLevelUpPlace{170, 365};
// Of a list's width: the worn item stands at its left end when the tab opens.
constexpr Vec2 kWornPlace{0.164f, 0};

struct Stat {
  const char* name;  // a part of its widget's name: Text_Upgrade_HP_Total
  const char* format;
  // A function and not a number, because initPlayerInfo reads the totals anew after each change.
  double (*value)();
};
// HP and ATK appear as whole numbers, the others as percentages with one decimal: 12.34 becomes
// 12.3%.
constexpr Stat kStats[] = {
    {"HP", "%.0f", [] { return double(stats()->getNowHpData()); }},
    {"ATK", "%.0f", [] { return double(stats()->getNowAtkData()); }},
    {"Score", "%.1f%%", [] { return double(stats()->getNowScoreData()); }},
    {"Gold", "%.1f%%", [] { return double(stats()->getNowGoldData()); }},
    {"Recovery", "%.1f%%", [] { return double(stats()->getNowRecoveryData()); }},
    {"Luck", "%.1f%%", [] { return double(stats()->getNowLuckData()); }},
};

// Those with a layout of their own bring their rows along.
struct Tab {
  EquipKind kind;
  // Null means that the list lies in the main layout and gets its rows from rowOrder.
  const char* layout = nullptr;
};
constexpr Tab kTabs[] = {{kEquipPole},    {kEquipHair},
                         {kEquipCostume}, {kEquipVehicle, "Csb/UpgradeLayer_Vehicle.csb"},
                         {kEquipBait},    {kEquipWing, "Csb/UpgradeLayer_Wing.csb"}};

// The order of the rows: hair and clothes that come in packages stand at the end.
std::vector<int> rowOrder(EquipKind kind) {
  // Both ends are included: run(1, 18) gives 18 numbers.
  const auto run = [](int first, int last) {
    std::vector<int> numbers(last - first + 1);
    std::iota(numbers.begin(), numbers.end(), first);
    return numbers;
  };
  std::vector<int> order;
  auto add = [&](std::vector<int> more) { order.insert(order.end(), more.begin(), more.end()); };
  // The numbers are written out, 22 for poles and 36 for hair and clothes, each once. An item
  // added to one of these kinds needs its number here, or it gets no row.
  if (kind == kEquipPole) {
    add(run(1, 18));
    add({21, 22, 19, 20});
  } else if (kind == kEquipHair || kind == kEquipCostume) {
    add(run(1, 19));
    add(run(25, 36));
    add({21, 20, 22, 23, 24});
  } else {
    add(run(1, kEquipment[kind].slots));
  }
  return order;
}

// The table is asked for the level to be reached: at level 4 this is the price listed for 5.
int64_t nextLevelGold() { return data()->getLevelUpGold(player()->getLevel() + 1); }

}  // namespace

UpgradeLayer::UpgradeLayer(MainScene* lobby)
    : Screen("Csb/UpgradeLayer.csb", Bars{.material = Bars::DarkStones}),
      lobby_(lobby),
      hub_(lobby->hub()),
      skin_(make<SkinManager>()) {
  add(skin_);
  buttons(this, root(),
          {{"Button_Close_Upgrade", &UpgradeLayer::close},
           {"Button_Info", &UpgradeLayer::showInfo},
           {"Button_LevelUp", &UpgradeLayer::checkLevelUp},
           {"Button_Random", &UpgradeLayer::showRandomCostume}});
  initPlayerCell();
  initTabs();
}

void UpgradeLayer::close() {
  NoticeManager::getInstance()->isNew_Upgrade();
  // The lobby is taken into a local first, since this layer may be gone after Screen::close(), and
  // lobby_ with it.
  Ptr<MainScene> lobby = lobby_;
  Screen::close();
  lobby->refreshAutoFish();
}

// --- the character

void UpgradeLayer::initPlayerCell() {
  auto* figure = root()->find<Armature>("ArmatureNode_Character");
  skin_->initPlayerSkin(figure);
  figure->play(skin_->isVehicleA ? "Animation_Idle_A" : "Animation_Idle");
  // The figure has to face the other way. This runs again after a random outfit, and a plain
  // change of sign would then turn it back.
  figure->setScaleX(-std::abs(figure->scaleX()));
  initPlayerInfo();
}

void UpgradeLayer::initPlayerInfo() {
  // Comes before the totals are read, as level or outfit may have changed since the last time.
  stats()->resetValue();
  Node* panel = root()->find("Panel_UpgradeBG");
  const int level = player()->getLevel();
  panel->find<Text>("Text_Upgrade_NickName")->setText(player()->getNickName());
  panel->find<Text>("Text_Upgrade_LV")->setText(format(text("level"), level));
  for (const Stat& stat : kStats)
    panel->find<Text>(format("Text_Upgrade_%s_Total", stat.name))->setText(format(stat.format, stat.value()));
  // At the top level the button is off and MAX stands for the price, so no price is looked up for
  // a level beyond it.
  const bool canGrow = level < DataPlayer::kTopLevel;
  panel->find<Button>("Button_LevelUp")->setEnabled(canGrow);
  panel->find<Text>("Text_Upgrade_cost")
      ->setText(canGrow ? UtilManager::numberWithDelimiterChar(nextLevelGold()) : "MAX");
}

void UpgradeLayer::checkLevelUp() {
  const int64_t price = nextLevelGold();
  hub_->askToBuy(Purse::Gold, price, format(text("T_Up_RULvUpGold"), price),
                 bind(this, &UpgradeLayer::processLevelUp));
}

void UpgradeLayer::processLevelUp() {
  // Level and purse are looked at again, because this runs only after the player has answered the
  // question of checkLevelUp.
  if (player()->getLevel() >= DataPlayer::kTopLevel) return hub_->showPopupConfirm("MaxLevel");
  // Has to be taken before the level rises: going from 4 to 5 costs the price of 5, but after
  // plusUserData the same call would give that of 6.
  const int64_t price = nextLevelGold();
  if (!hub_->canPay(Purse::Gold, price)) return;
  // Level and payment are both marked to be saved later, so that the one request after them covers
  // the two together.
  data()->plusUserData(Purse::Level, 1, kSaveLater);
  data()->pay(Purse::Gold, price, kSaveLater);
  data()->requestSaveUserData();
  initPlayerInfo();
  aniLevelUp();
  refreshRows();
  achievements()->addAchieveCount("Level", 1, kSaveNow);
}

void UpgradeLayer::aniLevelUp() { showLevelUp(root()->find("Panel_UpgradeBG"), kLevelUpPlace); }

void UpgradeLayer::showInfo() {
  Node* help = root()->find("Panel_Info");
  help->setZ(255);
  showBubble(help, kToReadSentences);
}

void UpgradeLayer::showRandomCostume() {
  // The surprise is opened under this name, so a second tap while it is open does nothing.
  if (child("RandomCostume")) return;
  Ptr<RandomCostume> surprise = make<RandomCostume>();
  // The outfit changes the figure and also which item of the open tab is worn, so both are drawn
  // again.
  surprise->onWorn = weakly(this, [this] {
    initPlayerCell();
    showTab(tabs_->current());
  });
  surprise->openOn(this, kSurpriseZ, "RandomCostume");
}

// --- the tabs

void UpgradeLayer::initTabs() {
  std::vector<Tabs::Tab> tabs;
  // A tab's id is its EquipKind. The number that showTab receives is therefore also the index into
  // lists_.
  for (const Tab& tab : kTabs) tabs.push_back({format("Tab_%s", kEquipment[tab.kind].word), tab.kind, {}});
  tabs_ = make<Tabs>(root(), tabs, kEquipHair, bind(this, &UpgradeLayer::showTab));

  // Not each tab needs a badge; those without one are passed over.
  for (const Tabs::Tab& tab : tabs)
    if (Node* badge = root()->find(tab.path)->child("UI_Noti"))
      badge->setVisible(NoticeManager::getInstance()->isNew_Upgrade_Item(kEquipment[tab.id].word));
  // These four lie in the main layout and would show on top of each other. The vehicles and wings
  // come with layouts that are loaded later.
  for (const char* list : {"ListView_Pole", "ListView_Hair", "ListView_Costume", "ListView_Bait"})
    root()->find(list)->setVisible(false);
  // Has to be the same kind that tabs_ was told to start with, or the marked tab and the list
  // would differ.
  showTab(kEquipHair);
}

void UpgradeLayer::showTab(int number) {
  const EquipKind kind = static_cast<EquipKind>(number);
  for (const Ptr<ListView>& list : lists_)
    if (list) list->setVisible(false);
  // Lists of tabs not opened yet are null, which is also why the loop above checks them.
  if (!lists_[kind]) lists_[kind] = initListView(kind);
  lists_[kind]->setVisible(true);

  const int items = static_cast<int>(player()->dataEquip.lists[kind].size());
  // The cells are filled at each opening, not just the first, so they show what has changed
  // meanwhile. Items count from 1 and slots from 0: worn slot 3 is the row that ends in _4.
  for (int item = 1; item <= items; ++item) initCell(kind, item);
  lists_[kind]->jumpToItem(format("Panel_%s_%d", kEquipment[kind].word, player()->wornSlot(kind) + 1),
                           kWornPlace);
}

ListView* UpgradeLayer::initListView(EquipKind kind) {
  const std::string word = kEquipment[kind].word;
  for (const Tab& tab : kTabs) {
    // Only a kind with its own layout goes on from here; its rows are already in that layout, so
    // rowOrder isn't used.
    if (tab.kind != kind || !tab.layout) continue;
    Ptr<Widget> layout = centredLayout(tab.layout);
    root()->add(layout);
    return layout->find<ListView>("ListView_" + word);
  }
  auto* list = root()->find<ListView>("ListView_" + word);
  for (int number : rowOrder(kind)) listRow(list, "Panel_" + word + "_%d", number);
  return list;
}

void UpgradeLayer::refreshRows() {
  const EquipKind kind = static_cast<EquipKind>(tabs_->current());
  // Vehicles wait for seas, not for levels.
  if (kind == kEquipVehicle) return;
  const std::vector<ObjEquip>& items = player()->dataEquip.lists[kind];
  const std::vector<int>& states = player()->equip(kind);
  // Only items that a new level can have opened are filled again: not owned, no longer locked, and
  // not of the gacha sort. The shorter of the two lists sets the end, so neither is read past its
  // last entry.
  for (size_t i = 0; i < std::min(items.size(), states.size()); ++i)
    if (states[i] == kEquipNone && !player()->isLocked(kind, items[i]) && items[i].moneyType != "gacha")
      initCell(kind, static_cast<int>(i) + 1);
}

}  // namespace game
