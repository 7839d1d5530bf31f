// The ranking: three on the stand, the player's own place, and a hundred rows.
#include <algorithm>
#include <numeric>

#include "engine/Format.h"
#include "game/core/GameConfig.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"
#include "game/sync/DataManager.h"
#include "game/ui/Lists.h"
#include "game/ui/OptionTexts.h"
#include "game/worldboss/WorldBossRules.h"
#include "game/worldboss/WorldBossStartLayer.h"

namespace game {

namespace {

using namespace WorldBossRules;

// Fetches one ranking, of all players or of one group, and fills the stand, the player's own line
// and the rows with it. requestRank blanks the page and asks; the answer goes to showRank, which
// stores it in ranking_ before initRankPage and initAvatar read it. An empty ranking_ means that
// nobody has a place yet, and the rows are then shown with dashes.
constexpr int kRows = 100, kMedals = 3, kOnStand = 3;
constexpr float kNameWidth = 220, kStandNameWidth = 120;
// Sizes and widths belong in pairs: shortName() cuts a name to the width at that size, 220 at 22
// in the rows and 120 at 16 on the stand.
constexpr int kNameSize = 22, kStandNameSize = 16;
constexpr float kAlmostStill = 0.01f;  // they pose

std::string withComma(int64_t number) { return UtilManager::numberWithComma(number); }

std::string shortName(const std::string& name, float width, int size) {
  return UtilManager::GetStringCut(name, GameConfig::get_SYSTEMFONT(), width, size);
}

}  // namespace

// Of all players, or of the player's own group.
void WorldBossStartLayer::requestRank(bool all) {
  if (!active_ || isAsleep()) return;
  if (data()->RequestStopFlag) return close();
  // Without a group the wish for one is turned into all players. The result is kept in
  // totalRankShown_, so the headings and the button's next switch follow what is really asked for.
  all = all || bossIndex_ == 0;  // who has no group yet
  totalRankShown_ = all;
  // The old ranking disappears before the question goes out, so its rows don't stand under the new
  // heading.
  initEmptyRankLayer();
  // Group 3 asks for the board kGroupBoards + 3, the same numbering under which a fight's score is
  // saved.
  const int board = all ? kBoardOfAll : kGroupBoards + bossIndex_;
  Request question = data()->request(
      "GET_RANK_AVATAR", [board](JsonWriter& body) { body.add("type", board); }, {}, {.place = Header::Last});
  question.done = [this](const THttpResult& reply) {
    // Rows and figures come together; if either is missing the page stays blank.
    if (!reply.doc.has("data") || !reply.doc.has("avatar")) return;
    DataRanking ranking;
    ranking.setData(reply.doc["data"]);
    ranking.setAvatar(reply.doc["avatar"]);
    showRank(std::move(ranking));
  };
  question.refused = [this](const THttpResult& reply) {
    // An empty board is a valid answer, not an error: the page is built without a ranking.
    reply.code == THttpResult::kNothingThere ? showRank({}) : data()->ErrorPopup(reply.code);
  };
  ask(question);
}

void WorldBossStartLayer::showRank(std::optional<DataRanking> ranking) {
  ranking_ = std::move(ranking);
  initRankPage();
  initAvatar();
}

// While the answer is on its way.
void WorldBossStartLayer::initEmptyRankLayer() {
  Node* stand = root()->find("Panel_Award");
  std::string heading = text("T_WB_AwardInfo");
  // Only the Korean heading says how many places there are.
  if (phone()->getDBLocale() == kKorean) heading += " (" + text("T_WB_TopInfo") + ")";
  stand->find<Text>("Text_Award_Info")->setText(heading);
  // This names the list that is not shown, which the button switches to; Text_Group below names
  // the one that is.
  stand->find<Text>("Text_Worldrank")->setText(text(totalRankShown_ ? "T_WB_EachRank" : "T_WB_AllRank"));
  stand->find<Text>("Text_Group")
      ->setText(totalRankShown_ ? text("T_WB_All") : format(text("T_WB_Group"), bossIndex_));
  // initAvatar() switches on what it can fill, so a stand with fewer than three players keeps the
  // other places hidden.
  stand->find("Icon_1st")->setVisible(false);
  for (int place = 1; place <= kOnStand; ++place)
    for (const char* part : {"ArmatureNode_Character_%d", "Text_%d", "Score_%d"})
      stand->find(format(part, place))->setVisible(false);
  auto* list = root()->find<ListView>("ListView_Rank");
  // Rows that the list doesn't have yet are passed over.
  for (int place = 1; place <= kRows; ++place)
    if (Widget* row = list->item(format("Panel_Rank_%d", place))) row->setVisible(false);
}

void WorldBossStartLayer::initRankPage() {
  initMyPage();
  std::vector<int> places(kRows);
  // Places count from 1 to 100, as initRankCell() expects them.
  std::iota(places.begin(), places.end(), 1);
  auto* list = root()->find<ListView>("ListView_Rank");
  fillRows(list, "Panel_Rank_%d", places, [this](Widget* row, int place) { initRankCell(row, place); });
  list->jumpToStart();
}

void WorldBossStartLayer::initMyPage() {
  // Without a ranking a default entry stands in. A rank below 1 is shown as out of the ranking,
  // and a negative score as 0.
  const ObjRanking mine = ranking_ ? ranking_->myRank : ObjRanking();
  Node* panel = root()->find("Panel_MyRank");
  panel->find<Text>("Text_MyRank")->setText(mine.rank < 1 ? text("T_RK_Out") : withComma(mine.rank));
  panel->find<Text>("Text_Score_2")->setText(withComma(std::max<int64_t>(mine.score, 0)));
}

// Places that nobody has yet are shown, too.
void WorldBossStartLayer::initRankCell(Widget* row, int place) {
  // Places start at 1 and rows at 0: place 5 needs at least five rows and reads rows[4]. `one`
  // stays null for a free place, and the fields below fall back on that.
  const bool taken = ranking_ && place <= static_cast<int>(ranking_->rows.size());
  const ObjRanking* one = taken ? &ranking_->rows[place - 1] : nullptr;
  const bool me = one && one->userId == phone()->getUserId(), medal = place <= kMedals;
  // initEmptyRankLayer() hid the rows that were there, so they are switched on again here.
  row->setVisible(true);
  row->find<Picture>("Worldboss_bg_myrank1_95")
      ->setPicture(me ? "Worldboss_bg_rank_me.png" : "Worldboss_bg_rank.png");
  row->find<Text>("Text_UserName")->setText(one ? shortName(one->nickName, kNameWidth, kNameSize) : "-");
  row->find<Text>("Text_Score_2")->setText(one ? withComma(one->score) : "-");
  auto* icon = row->find<Picture>("Icon_Rank");
  icon->setVisible(medal);
  if (medal) icon->setPicture(format("Icon_Rank_%d.png", place));
  auto* rank = row->find<Text>("Text_Rank");
  rank->setVisible(!medal);
  // A taken row shows the rank from the server, which need not equal its position; a free row 57
  // shows 57.
  rank->setText(withComma(one ? one->rank : place));
}

void WorldBossStartLayer::initAvatar() {
  // Without a ranking the stand stays as initEmptyRankLayer() left it.
  if (!ranking_) return;
  Node* stand = root()->find("Panel_Award");
  // Row and figure are matched by index, so the shorter list sets the limit: 100 rows with 2
  // avatars fill two places.
  const size_t count = std::min({ranking_->rows.size(), ranking_->avatars.size(), size_t{kOnStand}});
  stand->find("Icon_1st")->setVisible(count > 0);
  for (size_t i = 0; i < count; ++i) {
    const ObjRanking& row = ranking_->rows[i];
    const ObjAvatar& look = ranking_->avatars[i];
    const int place = static_cast<int>(i) + 1;
    // The labels were hidden while the answer was on its way, so they are shown again along with
    // their new text.
    auto write = [&](const char* name, const std::string& words) {
      auto* label = stand->find<Text>(format(name, place));
      label->setVisible(true);
      label->setText(words);
    };
    write("Text_%d", shortName(row.nickName, kStandNameWidth, kStandNameSize));
    write("Score_%d", withComma(row.score));
    auto* figure = stand->find<Armature>(format("ArmatureNode_Character_%d", place));
    figure->setVisible(true);
    // The skin has to be put on first, because its result chooses the pose.
    const bool rides = skin_->initOtherPlayerSkin(figure, look.gender, look.hair, look.body, look.wing,
                                                  look.pole, look.vehicle);
    figure->play(rides ? "Animation_Idle_A" : "Animation_Idle");
    figure->setSpeed(kAlmostStill);
  }
}

}  // namespace game
