// The end of a run: health becomes score, the result counts up, and everything is saved.
#include "engine/Director.h"
#include "engine/Format.h"
#include "game/core/Buttons.h"
#include "game/core/Effects.h"
#include "game/core/Lists.h"
#include "game/core/NativeManager.h"
#include "game/core/UtilManager.h"
#include "game/player/MapManager.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/stage/GoodsObject.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/stage/StageSounds.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr double kNextRunAfter = 5;  // while the game fishes by itself
constexpr Vec2 kHpBonusAt{245, 570};
constexpr Vec2 kBadgeAt{15, 85};

// In which order the rows stand: what is in the picture's name, and from where.
struct Pass {
  const char* word;
  bool fish;
  const char* badge;
};
constexpr const char *kFish = "Icon_Piece_Fish.png", *kPet = "Icon_Piece_Pet.png",
                     *kTreasure = "Icon_Piece_Treasure.png";
constexpr Pass kPasses[] = {{"Legend", false, kTreasure},   {"Legend", true, kFish},
                            {"TovelStone", false, nullptr}, {"Hero", false, kTreasure},
                            {"Hero", true, kFish},          {"Pet", false, kPet},
                            {"Rare", false, kTreasure},     {"Rare", true, kFish},
                            {"Normal", false, kTreasure},   {"Normal", true, kFish}};

// The game's own arithmetic: single precision, cut off.
int64_t percentOf(int64_t amount, float percent) {
  return static_cast<int64_t>(percent * static_cast<float>(amount) / 100);
}

}  // namespace

// About a second for the whole bar, however full it was.
void PlayScene::hpToScore() {
  LoadingBar* bar = hud<LoadingBar>("LoadingBar_HP");
  Text* health = hud<Text>("Text_HP");
  float percent = bar->percent(), full = angler_->getMaxHP();
  drawGlint(percent);
  if (percent > 0) {
    bar->setPercent(percent - 1);
    return health->setText(format("HP %.0f/%.0f", percent * full / 100, full));
  }
  health->setText(format("HP %.0f/%.0f", 0.0, full));
  unschedule("hpToScore");
  if (hud_->has("Text_HpBonus")) return;
  Ptr<Widget> bonus = hud("Text_GetDia")->clone();
  bonus->setName("Text_HpBonus");
  bonus->setPosition(kHpBonusAt);
  bonus->setOpacity(0);
  static_cast<Text*>(bonus.get())->setText(format("Bonus +%.0f%%", hpBonus_));
  hud_->add(bonus, 10);
  bonus->run(
      sequence({together({moveBy(0.5, {0, 50}), fadeIn(0.35)}), delay(0.45), fadeOut(0.15), removeSelf()}));
}

void PlayScene::gameResult() {
  gamePause();
  SoundManager::getInstance()->stopAllEffects();
  stageSound(kSoundResult);
  // What is still in the air is the player's, too.
  for (const Ptr<GoodsObject>& goods : goods_) {
    if (goods->isPaid()) continue;
    if (goods->type() == kGoodsGold) gold_ += goods->value();
    if (goods->type() == kGoodsDia) dia_ += goods->value();
  }
  panel("Panel_Result")->setVisible(true);
  applyBonuses();
  showRestartPrice();
  drawResultList();
  SaveUserData();
  countUpResult();
  once("restartAutoGame", kNextRunAfter, [this](float) { restartAutoGame(); });
}

void PlayScene::applyBonuses() {
  Widget* result = panel("Panel_Result");
  StatsManager* stats = StatsManager::getInstance();
  auto write = [result](const char* name, const std::string& value) {
    result->find<Text>(name)->setText(value);
  };
  write("Text_Result", text("T_Py_Result"));

  float score = stats->getNowScoreData() + std::max(hpBonus_, 0.0f);
  score_ = percentOf(score_, score);
  write("Text_BonusScore", format("%.0f%%", score));

  int dia = static_cast<int>(stats->getNowDiaData());
  write("Text_BonusDia", format("Bonus +%d%%", dia));

  float gold = stats->getNowGoldData() * (mode_ == StageMode::GoldSpot ? 2 : 1);
  gold_ = percentOf(gold_, gold);
  write("Text_BonusGold", format("Bonus +%.0f%%", gold));

  for (const char* name : {"Get_Bonus_Dia", "Text_BonusDia"}) result->find(name)->setVisible(dia > 100);
  for (const char* name : {"Get_Bonus_Gold", "Text_BonusGold"}) result->find(name)->setVisible(gold > 100);
}

void PlayScene::showRestartPrice() {
  Widget* result = panel("Panel_Result");
  bool heart = heartPays(isBossStage());
  result->find("Icon_Heart")->setVisible(heart);
  result->find("Icon_Dia")->setVisible(!heart);
  result->find<Text>("Text_Restart_Need")->setText(heart ? "-1" : format("-%d", kRunDia));
  result->find<Text>("Text_OK")->setText(text("T_OK"));
  result->find<Text>("Text_Restart")->setText(text("T_Py_Restart"));
}

void PlayScene::drawResultList() {
  ListView* list = panel("Panel_Result")->find<ListView>("ListView_Item");
  keepRows(list, 0);
  int rows = 0;
  for (const Pass& pass : kPasses)
    for (const auto& [picture, count] : pass.fish ? fishResults_ : itemResults_)
      if (picture.find(pass.word) != std::string::npos) rows = drawRow(picture, count, rows, pass.badge);
  list->setVisible(rows > 0);
  list->jumpToStart();
  watchArrows(list, panel("Panel_Result")->find("Btn_NextList_Item_Left"),
              panel("Panel_Result")->find("Btn_NextList_Item_Right"));
}

int PlayScene::drawRow(const std::string& picture, int count, int position, const char* badge) {
  Widget* row = listRow(panel("Panel_Result")->find<ListView>("ListView_Item"), "Panel_%d", position + 1);
  row->setVisible(true);
  Picture* icon = row->find<Picture>("Icon");
  UtilManager::changeImageViewTexture(icon, picture);
  if (Node* old = icon->child("piece")) old->removeFromParent();
  if (badge) {
    Ptr<Sprite> piece = Sprite::create(badge);
    piece->setName("piece");
    piece->setPosition(kBadgeAt);
    icon->add(piece, 1);
  }
  row->find<Text>("Text_Count")->setText(std::to_string(count));
  return position + 1;
}

void PlayScene::countUpResult() {
  Widget* result = panel("Panel_Result");
  for (const char* name : {"Text_Score", "Text_GetDia", "Text_GetGold"})
    result->find<Text>(name)->setText("0");
  auto comma = [](int64_t number) { return UtilManager::numberWithComma(number); };
  countUp(result->find<Text>("Text_Score"), score_, comma, weakly(this, [this, result, comma] {
            countUp(result->find<Text>("Text_GetDia"), dia_, comma, weakly(this, [this, result] {
                      countUp(result->find<Text>("Text_GetGold"), gold_,
                              UtilManager::numberWithDelimiterChar);
                    }));
          }));
}

void PlayScene::SaveUserData() {
  DataManager* data = DataManager::getInstance();
  data->plusUserData("gold", gold_, false);
  data->plusUserData("dia", dia_, false);
  data->plusUserData("tstone", tstone_, false);
  data->requestSaveUserData();
  data->requestSaveRankScore(1, score_, false, false);
  NativeManager::getInstance()->submitLeaderBoard(toInt(score_));
  data->requestSaveTileData();
}

}  // namespace game
