/*
 * Lets the player pay for a chance to raise a medal by a level, at the risk of losing levels.
 * Costs, chances and risks are worked out from the medal's current level and the two gem flags by
 * the small functions at the top, which both the drawing and the attempt use, so the popup shows
 * what will be charged. An attempt goes from askToUpgrade through upgradeProcess and roll to play.
 * From there until the effect ends, playing_ bars another attempt, and only then is the popup
 * redrawn with the new level.
 */
#include "game/companions/MedalEnchantLayer.h"

#include <algorithm>

#include "engine/Animation.h"
#include "engine/Format.h"
#include "game/companions/MedalLayer.h"
#include "game/core/Chance.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/sync/LogLine.h"
#include "game/ui/Artwork.h"
#include "game/ui/Buttons.h"
#include "game/ui/OptionTexts.h"
#include "game/ui/Pictures.h"
#include "game/ui/PopUpUI.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

// The kraken's medal is paid with dark stones and has two effects. Level 6 is the first whose step
// has a drop above 0, so kTopazFrom must follow the table.
constexpr int kKraken = 5, kTopazFrom = 6;
constexpr double kChargeSeconds = 1;
constexpr Color kGreenRim{42, 76, 4, 255}, kGreyRim{64, 64, 64, 255};

// What an attempt costs and risks, from level 1 on. Ruby and topaz cost the same dia.
struct Step {
  // The drop is drawn only after a failure. At level 10 the chance is 55, so 45 of 100 attempts
  // fail, and a drop of 25 makes about 11 of 100 cost levels.
  int gold, stones, dia;
  int drop;  // per cent of the failures that cost levels
};
constexpr Step kSteps[] = {
    {10000, 5, 0, 0},       {20000, 10, 10, 0},     {30000, 15, 20, 0},     {40000, 20, 30, 0},
    {50000, 25, 40, 0},     {60000, 30, 50, 5},     {70000, 35, 75, 10},    {80000, 40, 100, 15},
    {90000, 45, 125, 20},   {100000, 50, 150, 25},  {130000, 60, 200, 30},  {160000, 70, 250, 35},
    {190000, 80, 300, 40},  {220000, 90, 350, 45},  {250000, 100, 400, 50}, {300000, 120, 500, 60},
    {350000, 140, 600, 70}, {400000, 160, 700, 80}, {450000, 180, 800, 90}, {500000, 200, 900, 100}};
// There is one step for each level below the top, as the top has nothing to rise to. This keeps
// the index in stepAt within the table.
static_assert(std::size(kSteps) == ObjTrePet::kTopMedal - 1);

// Outside the levels that can rise the step is all zeros, so callers may pass the top level and
// get no cost and no risk.
const Step& stepAt(int level) {
  static constexpr Step kNone{};
  return level >= 1 && level < ObjTrePet::kTopMedal ? kSteps[level - 1] : kNone;
}

// Falls by 5 with each level: 100 at level 1, 95 at level 2, 5 at level 20. A ruby doubles it up
// to 100, so at level 11 it turns 50 into 100, and at level 12 it turns 45 into 90.
int chance(int level, bool ruby) {
  if (level < 1 || level >= ObjTrePet::kTopMedal) return 0;
  const int percent = 105 - 5 * level;
  return ruby ? std::min(2 * percent, 100) : percent;
}

// 0 at level 1, where the chance is 100 anyway; drawGem takes 0 as a gem that cannot be chosen.
int rubyDia(int level) { return stepAt(level).dia; }
// Nobody needs it where nothing can fail.
int topazDia(int level, bool ruby) {
  return level >= kTopazFrom && chance(level, ruby) < 100 ? stepAt(level).dia : 0;
}

std::string times(int64_t amount) { return "x" + UtilManager::numberWithComma(amount); }

// How setTextMedalOption writes a medal's effect: now in words, then only the value of the next level.
constexpr int kLine = 2, kDecimal = 3, kWhole = 4;
constexpr int kLines = 5, kWholeLines = 7;  // for two effects

}  // namespace

// The index counts from 1, like the pictures of the medals, hence the - 1 for the list of names.
// The kind of stones is settled here once, for checking as well as for paying.
MedalEnchantLayer::MedalEnchantLayer(MasterScene* hub, int index)
    : Screen("Csb/MedalEnchantLayer.csb", kBarsOfBelow),
      hub_(hub),
      index_(index),
      medal_(player()->dataTrePet.getMedalPage(DataTrePet::names(kSaveMedals)[index - 1])),
      stones_(index == kKraken ? Purse::DStone : Purse::TStone) {
  setKeyboardEnabled(false);
  buttons(this, root(),
          {{"Button_Close", &MedalEnchantLayer::close},
           {"Button_Enchant", &MedalEnchantLayer::askToUpgrade},
           {"Panel_1/Button_Check", [this] { toggle(ruby_); }},
           {"Panel_2/Button_Check", [this] { toggle(topaz_); }}});
  initPopupLayer();
}

// The busy overlay of the effect must not outlast the popup.
void MedalEnchantLayer::onExit() {
  if (playing_) hideBusy();
}

// The gem is ruby_ or topaz_ itself, by reference. Everything is redrawn because a ruby changes
// the chance, the price and also whether a topaz is on offer.
void MedalEnchantLayer::toggle(bool& gem) {
  gem = !gem;
  initPopupLayer();
}

// --- what it shows

void MedalEnchantLayer::initPopupLayer() {
  const int level = medal_->getLevel();
  const bool canRise = level < ObjTrePet::kTopMedal;
  auto* button = root()->find<Button>("Button_Enchant");
  auto* words = button->find<Text>("Text_Button_Enchant");
  button->setEnabled(canRise);
  words->setText(text(canRise ? "T_Me_Upgrade" : "T_Me_UpgradeFin"));
  words->setOutline(canRise ? kGreenRim : kGreyRim, 2);
  drawMedal();
  drawPrice();
  drawGem("Panel_1", rubyDia(level), ruby_);
  // Depends on the ruby too: choosing one can switch this row off while topaz_ stays set, and
  // taking the ruby back brings the tick back.
  drawGem("Panel_2", topazDia(level, ruby_), topaz_);
}

void MedalEnchantLayer::drawMedal() {
  Node* panel = root()->find("Panel_Medal");
  const int level = medal_->getLevel();
  panel->find<Text>("Text_MedalName")->setText(text("T_Me_" + medal_->name));
  UtilManager::changeSpriteTexture(panel->find<Sprite>("Medal"), format("Medal_%d.png", index_));
  drawMedalGrade(panel, level);
  panel->find<Text>("Text_Probability")->setText(format(text("T_Me_Probability"), chance(level, ruby_)));
  // What a failure without a topaz risks, also while one is chosen.
  panel->find<Text>("Text_FailProbability")->setText(format("%d%%", stepAt(level).drop));

  auto *now = panel->find<Text>("Text_Now"), *after = panel->find<Text>("Text_After");
  const auto written = [](const std::string& option, int type) {
    return UtilManager::setTextMedalOption(option, type, true);
  };
  if (index_ != kKraken) {
    now->setText(written(medal_->getNowOption(), kLine));
    // Read from the text just set, so the line above must come first. The sign decides how the
    // next value is written and is then added to it, since that form comes without one.
    const bool percent = now->text().ends_with('%');
    after->setText(written(medal_->getNextOption(), percent ? kDecimal : kWhole) + (percent ? "%" : ""));
    return;
  }
  // The kraken's has two effects, one below the other; their next values have no per cent sign.
  now->setText(written(medal_->getNowOption(), kLines));
  after->setText(written(medal_->getNextOption(), kWholeLines));
  // Two lines need more room, so the layout is shifted. The present values end at x 200 and the
  // next ones begin at x 246, which leaves a gap between them.
  panel->find("Text_Probability")->setY(58);
  now->setFontSize(22);
  now->setAnchor({1, 1});
  now->setPosition(200, 130);
  after->setFontSize(22);
  after->setAnchor({0, 1});
  after->setPosition(246, 130);
}

void MedalEnchantLayer::drawPrice() {
  const Price cost = price();
  root()->find<Text>("Text_Gold")->setText(times(cost.gold));
  root()->find<Text>("Text_TovelStone")->setText(times(cost.stones));
  UtilManager::changeSpriteTexture(root()->find<Sprite>("TovelStone_11"),
                                   index_ == kKraken ? "Darksoul.png" : "TovelStone.png");
  root()->find<Text>("Text_Dia")->setText(times(cost.dia));
  for (const char* name : {"Text_Dia", "dia_9"}) root()->find(name)->setVisible(cost.dia > 0);
}

void MedalEnchantLayer::drawGem(const char* row, int dia, bool used) {
  Node* panel = root()->find("ListView_Material")->find(row);
  // A price of 0 means that the gem has no use at this level. It is then drawn without a tick,
  // even if its flag is set, and cannot be touched.
  const bool helps = dia > 0;
  auto* check = panel->find<Button>("Button_Check");
  const char* picture = helps && used ? "Btn_Check_on.png" : "Btn_Check_off.png";
  UtilManager::changeButtonTexture(check, picture, picture, picture);
  UtilManager::changeImageViewTexture(panel->find<Picture>("Cell"),
                                      helps && used ? "Kit_Cell_On.png" : "Kit_Cell.png");
  check->setTouchEnabled(helps);
  panel->find("Icon_Dia")->setVisible(helps);
  auto* cost = panel->find<Text>("Text_DiaCost");
  cost->setVisible(helps);
  cost->setText(std::to_string(dia));
  panel->find("Text_Count")->setVisible(!helps);
}

// --- an attempt

MedalEnchantLayer::Price MedalEnchantLayer::price() const {
  const int level = medal_->getLevel();
  const Step& step = stepAt(level);
  return {step.gold, (ruby_ ? rubyDia(level) : 0) + (topaz_ ? topazDia(level, ruby_) : 0), step.stones};
}

bool MedalEnchantLayer::isEnableUpgrade() {
  const Price cost = price();
  // The check ends at the first purse that falls short, so the later ones are not asked.
  return hub_->canPay(Purse::Gold, cost.gold) && hub_->canPay(Purse::Dia, cost.dia) &&
         hub_->canPay(stones_, cost.stones);
}

// The question names no price.
void MedalEnchantLayer::askToUpgrade() {
  if (isEnableUpgrade())
    hub_->defaultPopup({}, bind(this, &MedalEnchantLayer::upgradeProcess), text("P_IsUpgrade"),
                       PopUpUI::YesNo);
}

// All of it is decided and saved before the player sees how it ends.
void MedalEnchantLayer::upgradeProcess() {
  const int level = medal_->getLevel();
  // Checked again, because the purses or the level may have changed between the question and the
  // answer.
  if (playing_ || level < 1 || level >= ObjTrePet::kTopMedal || !isEnableUpgrade()) return;
  // Must be taken before roll, which can change the level and with it the price.
  const Price cost = price();
  // The three payments wait for the one save after the roll. Each returns the balance from before,
  // for the log.
  const int64_t gold = data()->pay(Purse::Gold, cost.gold, kSaveLater);
  const int64_t dia = data()->pay(Purse::Dia, cost.dia, kSaveLater);
  const int64_t stones = data()->pay(stones_, cost.stones, kSaveLater);
  const Result result = roll();
  data()->requestSaveUserData();
  // In the order of Result, whose value is the index.
  constexpr const char* kResults[] = {"success", "fail", "down"};
  LogLine()
      .add("medal", medal_->name)
      .add("pre_mlv", level)
      .add("result", kResults[static_cast<int>(result)])
      .add("mlv", medal_->getLevel())
      .balances()
      .add("pre_gold", gold)
      .add("pre_dia", dia)
      .add(index_ == kKraken ? "pre_dstone" : "pre_tovel", stones)
      .send("UpMedal");
  data()->requestSavePetTreasureAllData(kSaveMedals);
  play(result);
}

// Draws once for success and, after a failure, once more for the drop. It changes the medal at
// once, so callers must read the old level first.
MedalEnchantLayer::Result MedalEnchantLayer::roll() {
  const int level = medal_->getLevel();
  if (UtilManager::isCalculateProbability(static_cast<float>(chance(level, ruby_)))) {
    medal_->medalLevelup();
    return Result::Success;
  }
  const float drop = static_cast<float>(stepAt(level).drop);
  // With a topaz the second draw is left out. topaz_ can still be set where its price is 0, but
  // there the drop is 0 or the chance reads 100, so it gives nothing for free.
  if (topaz_ || !UtilManager::isCalculateProbability(drop)) return Result::Fail;
  medal_->medalLeveldown();
  return Result::Down;
}

void MedalEnchantLayer::play(Result result) {
  Node* panel = root()->find("Panel_Medal");
  // The skeletons stay in the panel under their names and are hidden at the end, so a later
  // attempt has to make them visible again.
  const auto effect = [panel](const char* name, const char* file, const char* place, int z) {
    Skeleton* skeleton = childOf<Skeleton>(panel, name, z, [&] {
      Ptr<Skeleton> made = Skeleton::create(artwork()->getEffectSkeletonDataCache(file));
      made->setPosition(panel->find(place)->position());
      return made;
    });
    skeleton->setVisible(true);
    return skeleton;
  };
  // Set together with the busy overlay and cleared together with it, since onExit relies on the
  // flag to know whether there is one to take away.
  playing_ = true;
  showBusy(0);
  effect("Effect_Charge", "Ani/Effect_Medal.json", "ArmatureNode_Effect_1", 1)
      ->setAnimation("Animation_1", true);
  run(sequence({delay(kChargeSeconds), call([this, effect, result] {
                  Skeleton* end =
                      effect("Effect_Result", "Ani/Effect_Medal2.json", "ArmatureNode_Effect_2", 5);
                  // Set before the animation starts, so that its end cannot be missed.
                  end->onComplete = weakly(this, [this](const std::string&) {
                    Node* medal = root()->find("Panel_Medal");
                    for (const char* name : {"Effect_Charge", "Effect_Result"})
                      medal->find(name)->setVisible(false);
                    playing_ = false;
                    hideBusy();
                    // Until now the popup still showed the old level, which kept the outcome
                    // hidden.
                    initPopupLayer();
                  });
                  // Fail and Down play the same animation; whether levels were lost shows only in
                  // the redrawn popup.
                  end->setAnimation(result == Result::Success ? "Animation_Success" : "Animation_Fail",
                                    false);
                })}));
}

}  // namespace game
