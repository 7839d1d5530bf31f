// The lists to buy buildings and to improve them.
#include <algorithm>

#include "engine/Format.h"
#include "game/castle/BuildObject.h"
#include "game/castle/CastleScene.h"
#include "game/castle/TileCastleLayer.h"
#include "game/core/Numbers.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/Effects.h"
#include "game/ui/Lists.h"
#include "game/ui/OptionTexts.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

// The upgrade panel has a line for each of three effects, and a list of more than three rows
// scrolls.
constexpr int kMostEffects = 3, kRowsInSight = 3;
constexpr Size kRowPicture{230 * 0.85f, 210 * 0.85f}, kUpgradePicture{190, 190};
constexpr Vec2 kLevelUpAt{368, 320};

struct Currency {
  std::string_view type;
  // `locked` is the picture for a button that can't be used, and `upgrade` is the key of the
  // question asked before an improvement.
  const char *button, *locked, *icon, *upgrade;
};
constexpr Currency kCurrencies[] = {
    {"gold", "btn_buy_on.png", "btn_buy_on.png", "Gold.png", "T_SNS_IsUpGold"},
    {"dia", "btn_buy_dia.png", "btn_buy_dia.png", "dia.png", "T_SNS_IsUpDia"},
    {"tstone", "Btn_BuyTovelstone_Upgrade.png", "Btn_BuyTovelstone_Upgrade.png", "TovelStone.png",
     "T_SNS_IsUpTStone"},
    {"dstone", "Btn_BuyDarkstone_Upgrade.png", "Btn_BuyDarkstone_Upgrade_off.png", "Darksoul.png",
     "T_SNS_IsUpDStone"}};

const Currency& currencyOf(const std::string& type) {
  // The table is in small letters, so the spelling of the data doesn't matter. A type that is not
  // found counts as gold.
  const std::string name = UtilManager::ToLower(type);
  const Currency* found = std::find_if(std::begin(kCurrencies), std::end(kCurrencies),
                                       [&](const Currency& one) { return one.type == name; });
  return found == std::end(kCurrencies) ? kCurrencies[0] : *found;
}

// As large as fits, in place of the layout's example.
void drawBuilding(Picture* example, const ObjBuild& building, Size most) {
  // The centre is noted before the picture is changed and set again after the size, so the new one
  // sits where the example did.
  const Vec2 centre = example->position();
  UtilManager::changeImageViewTexture(example, building.getBuildFile());
  const Size size = Sprite::create(building.getBuildFile())->size();
  // The smaller ratio keeps the whole picture inside: 400 x 200 in a space of 190 x 190 is scaled
  // by 0.475 to 190 x 95. A small picture is enlarged in the same way.
  const float scale = std::min(most.width / size.width, most.height / size.height);
  example->setSize(size * scale);
  example->setPosition(centre);
}

std::vector<std::string> effectsOf(const ObjBuild& building, int level) {
  std::vector<std::string> effects = UtilManager::tokenize(building.getOption(level), "|");
  // Effects beyond the third are dropped, as there is no line for them.
  if (effects.size() > kMostEffects) effects.resize(kMostEffects);
  return effects;
}

}  // namespace

bool CastleScene::panelOpen() const { return buyPanel_->visible() || upgradePanel_->visible(); }

void CastleScene::closePanels() {
  buyPanel_->setVisible(false);
  upgradePanel_->setVisible(false);
  // The bars depend on whether a panel is open, so they are set after both are hidden.
  arrange();
}

void CastleScene::leavePanel() {
  closePanels();
  // Leaving by the cross sends the data of the buildings; closePanels by itself doesn't, and after
  // a purchase or a placing the one building has been sent already.
  data()->requestBuildData();
}

// --- to buy one, or to place one that waits

void CastleScene::showBuyLayer(int size, Tile site) {
  // Kept until the player decides, because processBuy and processSelect are told the building but
  // not the place.
  site_ = site;
  // Pointers into the player's own data, not copies. The rows' buttons hold on to them and change
  // the buildings through them, so these must not move in memory meanwhile.
  std::vector<ObjBuild*> kinds;
  for (ObjBuild& building : player()->dataBuild.buildings)
    if (building.size == size && building.name != "Castle") kinds.push_back(&building);
  buyPanel_->find<Text>("Text_Title")->setText(text(size == 1 ? "T_SNS_Deco" : "T_SNS_Build"));
  auto* list = buyPanel_->find<ListView>("ListView_Building");
  fillRows(list, "Panel_Building_%d", kinds,
           [this](Widget* row, ObjBuild* building) { initBuyCell(row, building); });
  // With three rows or fewer all are in sight, and the list neither bounces nor shows a bar.
  list->setScrollBar(kinds.size() > kRowsInSight);
  list->setBounce(kinds.size() > kRowsInSight);
  // The list is used again for each site and would otherwise open where it was left.
  list->jumpToStart();
  buyPanel_->setVisible(true);
  arrange();
}

void CastleScene::initBuyCell(Widget* row, ObjBuild* building) {
  row->find<Text>("Text_Name")->setText(titleOf(*building));
  drawBuilding(row->find<Picture>("Image_Building"), *building, kRowPicture);
  const std::vector<std::string> effects = effectsOf(*building, -1);
  std::string words;
  for (const std::string& effect : effects) {
    // True for the first of several effects alone, since each one adds to the words. It puts an
    // empty line between that one and the rest.
    const bool apart = words.empty() && effects.size() > 1;
    words += UtilManager::setTextOption(effect) + "\n";
    // Each effect is tested by itself, so the hours stand just behind what is paid by the period.
    if (productionOf(effect)) words += format("(%.0fH)", building->period);
    if (apart) words += "\n";
  }
  row->find<Text>("Text_Option")->setText(words);
  row->find<Text>("Text_Building_Count")
      ->setText(format("%d/%d", building->getTotalBuyCount(), building->getMaxBuild()));

  const int inStock = building->getNotInstallCount();
  // A copy that waits in stock has to be placed before another can be bought. So there are three
  // cases: one to place, one to buy, or neither, and then the dead select button is shown.
  const bool locked = building->isLimit(), sells = inStock == 0 && building->enableBuy();
  for (const char* part : {"Bg_Building_Black", "bg_goal", "Text_goal"}) row->find(part)->setVisible(locked);
  row->find<Text>("Text_goal")->setText(building->getLimitText());

  // Level 0: each further copy costs what the first one did, however high its kind has risen.
  auto* buy = row->find<Button>("Button_Buy_gold");
  const Currency currency = currencyOf(building->getMoneyType(0));
  UtilManager::changeButtonTexture(buy, currency.button, currency.button, currency.locked);
  buy->find<Text>("Text_cost_gold")->setText(building->getMoneyAmount(0, true));
  buy->setVisible(sells);
  // A locked kind keeps its button and price in sight, but can't be pressed.
  buy->setEnabled(!locked);
  onPress(buy, [this, building](Widget*) { checkBuyPopup(building); });

  auto* place = row->find<Button>("Button_Select");
  place->setVisible(!sells);
  place->setEnabled(inStock > 0);
  // One of the two texts is seen: the first offers to place, the second stands on the dead button.
  place->find("Text_select_0")->setVisible(inStock > 0);
  place->find("Text_select_1")->setVisible(inStock == 0);
  place->find<Text>("Text_select_0")
      ->setText(inStock > 1 ? format(text("T_SNS_ArrangeMore"), inStock) : text("T_SNS_Arrange"));
  onPress(place, [this, building](Widget*) { processSelect(building); });
}

void CastleScene::checkBuyPopup(ObjBuild* building) {
  // The price is that of level 0, the same that the button shows and processBuy takes.
  hub_->askToBuy(toPurse(building->getMoneyType(0)), building->getMoneyAmountInt(0),
                 bind(this, &CastleScene::processBuy, building));
}

void CastleScene::processBuy(ObjBuild* building) {
  // Tested again, because the question was open in between: the kind may have met its limit, or
  // the site may have been built on.
  if (building->isLimit() || island_->isTaken(site_)) return;
  // If the data refuses the copy, nothing is placed and nothing is paid.
  if (!building->processBuy(building->getBuyIndex())) return;
  // Comes after the purchase, so that the new copy is there to be found and placed.
  island_->installBuilding(building, site_, building->getEnableIndex());
  data()->pay(toPurse(building->getMoneyType(0)), building->getMoneyAmountInt(0), kSaveNow);
  data()->requestBuildEachData(building);
  // The totals are read after the building stands, so that they can take it in.
  initEffectInfo();
  closePanels();
  sounds()->playSoundEffect(Sound::Buy);
  hub_->showPopupConfirm("P_BuySuccess");
}

void CastleScene::processSelect(ObjBuild* building) {
  // This copy was paid for when it was bought, so placing it costs nothing.
  island_->installBuilding(building, site_, building->getEnableIndex());
  data()->requestBuildEachData(building);
  initEffectInfo();
  closePanels();
}

// --- to improve one, and all of its kind

void CastleScene::showUpgradePopup(const std::string& name) {
  ObjBuild* building = player()->dataBuild.getBuildPage(name);
  // A name without a building opens no panel.
  if (!building) return;
  drawUpgrade(*building);
  // Set at each opening, as the one panel serves all kinds and its button has to act on the
  // building shown now.
  onPress(upgradePanel_->find<Widget>("Button_Upgrade"),
          [this, building](Widget*) { checkUpgradePopup(building); });
  upgradePanel_->setVisible(true);
  arrange();
}

void CastleScene::drawUpgrade(const ObjBuild& building) {
  // At the top level the price goes, and the button moves to 566, has no effect and says so.
  const bool top = building.isLevelMax();
  upgradePanel_->find<Text>("Text_Title")
      ->setText(text(building.size == 1 ? "T_SNS_Deco" : "T_SNS_Build") + " " + text("T_SNS_Upgrade"));
  drawBuilding(upgradePanel_->find<Picture>("Building"), building, kUpgradePicture);
  upgradePanel_->find<Text>("Text_Name")->setText(titleOf(building));

  Node* cost = upgradePanel_->find("UI_Cost");
  cost->setVisible(!top);
  UtilManager::changeImageViewTexture(cost->find<Picture>("Icon"),
                                      currencyOf(building.getMoneyType(-1)).icon);
  cost->find<Text>("Text_Cost")->setText(building.getMoneyAmount(-1, false));
  auto* button = upgradePanel_->find<Button>("Button_Upgrade");
  constexpr float kAlone = 566, kBesidePrice = 663;
  button->setEnabled(!top);
  button->setX(top ? kAlone : kBesidePrice);
  button->find<Text>("Text_Upgrade")->setText(text(top ? "levelmax" : "T_SNS_Upgrade"));
  drawEffects(building);
}

void CastleScene::drawEffects(const ObjBuild& building) {
  auto* next = upgradePanel_->find<Text>("Text_NextLv");
  next->setVisible(!building.isLevelMax());
  next->setText(format("→ Lv.%d", building.level + 1));
  const std::vector<std::string> now = effectsOf(building, building.level);
  // Empty at the top level, so nothing is asked for a level that doesn't exist and the right
  // column stays hidden.
  const std::vector<std::string> then =
      building.isLevelMax() ? std::vector<std::string>() : effectsOf(building, building.level + 1);
  // Goes through all three lines even if there are fewer effects, so that none is left over from
  // the building shown before.
  for (int line = 0; line < kMostEffects; ++line) {
    auto* words = upgradePanel_->find<Text>(format("Text_Effect_%d", line + 1));
    auto* value = upgradePanel_->find<Text>(format("Text_NextEffect_%d", line + 1));
    words->setVisible(line < static_cast<int>(now.size()));
    value->setVisible(line < static_cast<int>(then.size()));
    // A hidden line has no entry in the list, and reading one would go past its end. The same
    // holds for the next level below.
    if (words->visible())
      words->setText(UtilManager::setTextMedalOption(now[line], 5, false) +
                     (productionOf(now[line]) ? format("(%dH)", static_cast<int>(building.period)) : ""));
    if (!value->visible()) continue;
    // Productions and effects with "abs" in them are plain amounts; the others are shares and get
    // a percent sign.
    const bool whole = productionOf(then[line]) || then[line].find("abs") != std::string::npos;
    value->setText(UtilManager::setTextMedalOption(then[line], whole ? 7 : 6, false) + (whole ? "" : "%"));
  }
}

void CastleScene::checkUpgradePopup(ObjBuild* building) {
  const int price = building->getMoneyAmountInt(-1);
  const std::string type = building->getMoneyType(-1);
  // Without a price of at least 1 no question is asked, and the popup for the currency comes
  // instead.
  if (price < 1) return hub_->needMorePopup(type);
  hub_->askToBuy(toPurse(type), price, format(text(currencyOf(type).upgrade), price),
                 bind(this, &CastleScene::processUpgrade, building));
}

void CastleScene::processUpgrade(ObjBuild* building) {
  // Tested after the answer as well, since the level may have changed while the question was open.
  if (!building->enableLevelUp()) return;
  // Price and currency are read before the level rises, so that the player pays what was asked and
  // not the price of the level after.
  const int price = building->getMoneyAmountInt(-1);
  const std::string type = building->getMoneyType(-1);
  building->levelUp();
  data()->pay(toPurse(type), price, kSaveNow);
  data()->requestBuildEachData(building);
  initEffectInfo();
  aniLevelUp();
  // The panel stays open and now shows the next price and effects; its button still holds the same
  // building, so the player can go on improving it.
  drawUpgrade(*building);
}

void CastleScene::aniLevelUp() { showLevelUp(upgradePanel_, kLevelUpAt); }

}  // namespace game
