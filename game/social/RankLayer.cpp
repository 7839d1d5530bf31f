/*
 * Shows rankings by board and page. Lighting a tab calls requestRank, rankOf builds the question
 * and handles its answer, and show keeps the result in ranking_ and draws page 1. Turning a page
 * draws from ranking_ without asking the server again. board_ changes only when a result arrives,
 * so the words on the page belong to the ranking shown and not to a tab still waiting for its
 * answer.
 */
#include "game/social/RankLayer.h"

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
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr int kBoards = 5, kAllBoards = 10;
constexpr int kPages = 5, kRows = 20, kMedals = 3;

std::string number(int64_t value) { return UtilManager::numberWithComma(value); }

}  // namespace

RankLayer::RankLayer() : Screen("Csb/RankScene.csb", Bars{.money = false}) {
  buttons(this, root(),
          {{"Button_Close", &RankLayer::close},
           {"Button_Before", [this] { initRankPage(page_ - 1); }},
           {"Button_Next", [this] { initRankPage(page_ + 1); }}});
  initTabs();
  // Hidden until the first result; initRankPage and initMyPage make them visible again, the page
  // buttons only where there is a page to turn to.
  for (const char* name : {"Text_MyRank", "Text_Me", "Text_Content_me", "Text_Score_me", "ListView_Rank",
                           "Button_Before", "Button_Next"})
    root()->find(name)->setVisible(false);
  // Comes after initTabs, because a repeated request asks tabs_ which board is lit.
  requestRank(board_);
}

// The operator's own accounts see the boards that are tried out, too.
int RankLayer::getRankTapNumber() {
  const std::vector<std::string> known = UtilManager::tokenize(GameConfig::PRIVILEGED_ACCOUNTS, ", ");
  const bool privileged = std::find(known.begin(), known.end(), phone()->getUserId()) != known.end();
  return privileged ? kAllBoards : kBoards;
}

void RankLayer::initTabs() {
  auto* list = root()->find<ListView>("ListView_Tap");
  std::vector<Tabs::Tab> tabs;
  for (int board = 1; board <= getRankTapNumber(); ++board) {
    Widget* panel = listRow(list, "Panel_Tap_%d", board);
    tabs.push_back({format("Button_Tap_%d", board), board, format("T_RK_Tap_%d", board)});
    // Each row brings a button named Button_Tap_1. Renaming it, to Button_Tap_3 in row 3, makes it
    // the one that Tabs finds under the path it is given below, so this has to come before Tabs is
    // made.
    panel->find("Button_Tap_1")->setName(tabs.back().path);
    UtilManager::changeImageViewTexture(panel->find<Picture>("Icon_Tap"), format("Rank_Tap_%d.png", board));
  }
  tabs_ = make<Tabs>(root(), tabs, board_, bind(this, &RankLayer::requestRank));
}

void RankLayer::requestRank(int board) { ask(rankOf(board)); }

// Without an answer it is asked again, for the tab that is lit by then; the screen doesn't wait for that.
Request RankLayer::rankOf(int board) {
  Request question = data()->request("GET_RANK", [board](JsonWriter& body) { body.add("type", board); }, {},
                                     {.place = Header::Last});
  question.done = [this, board](const THttpResult& reply) {
    // An answer without data changes nothing: the board shown before stays.
    if (!reply.doc.has("data")) return;
    DataRanking ranking;
    ranking.setData(reply.doc["data"]);
    show(board, std::move(ranking));
  };
  question.refused = [this, board](const THttpResult& reply) {
    // A board that nobody is on yet comes as a refusal. It is shown with an empty ranking, while
    // other codes bring up an error and leave the screen as it is.
    reply.code == THttpResult::kNothingThere ? show(board, {}) : data()->ErrorPopup(reply.code);
  };
  question.again = [this] { send(this, rankOf(tabs_->current())); };
  return question;
}

void RankLayer::show(int board, std::optional<DataRanking> ranking) {
  // Set before the page is drawn, as initMyPage and initRankCell choose their words by it.
  board_ = board;
  ranking_ = std::move(ranking);
  initRankPage(1);
}

// --- a page of it

void RankLayer::initRankPage(int page) {
  // The number isn't checked here. Hiding Before on page 1 and Next on page 5 is what keeps it
  // between the two; without a ranking both are hidden.
  page_ = page;
  root()->find("Button_Before")->setVisible(ranking_ && page > 1);
  root()->find("Button_Next")->setVisible(ranking_ && page < kPages);
  root()->find<Text>("Text_Page")->setText(std::to_string(page));
  initMyPage();

  std::vector<int> places(kRows);
  // The places of the page, counted from 1: page 2 has 20 * 1 + 1 = 21 to 40, and page 5 ends at
  // 100.
  std::iota(places.begin(), places.end(), kRows * (page - 1) + 1);
  auto* list = root()->find<ListView>("ListView_Rank");
  list->setVisible(true);
  fillRows(list, "Panel_Rank_%d", places, [this](Widget* row, int place) { initRankCell(row, place); });
  list->jumpToStart();
}

void RankLayer::initMyPage() {
  // Without a ranking a default entry stands in, so that the labels are filled in either case.
  const ObjRanking mine = ranking_ ? ranking_->myRank : ObjRanking();
  const auto write = [this](const char* name, const std::string& words) {
    auto* label = root()->find<Text>(name);
    label->setVisible(true);
    label->setText(words);
  };
  write("Text_Me", text("T_RK_Me"));
  // A rank below 1 means that the player has no place, and the text for that replaces the numbers.
  write("Text_MyRank",
        mine.rank >= 1 ? format(text("T_RK_MyRank"), number(mine.rank), number(mine.all)) : text("T_RK_Out"));
  write("Text_Content_me", text(format("T_RK_Content_%d", board_)));
  // A score below 0 is shown as 0.
  write("Text_Score_me", number(std::max<int64_t>(mine.score, 0)));
}

// Places that nobody has yet are shown, too.
void RankLayer::initRankCell(Widget* row, int place) {
  // Places count from 1 and rows from 0: place 21 is taken if there are at least 21 rows, and it
  // is rows[20].
  const bool taken = ranking_ && place <= static_cast<int>(ranking_->rows.size());
  const ObjRanking* one = taken ? &ranking_->rows[place - 1] : nullptr;
  const bool me = one && one->userId == phone()->getUserId();
  // A taken place shows the rank from its entry, which need not equal the place; an empty one
  // shows its own number. An empty place 2 therefore still has its medal, with "-" for name and
  // score.
  const int rank = one ? one->rank : place;
  const bool medal = rank >= 1 && rank <= kMedals;

  row->find("Bg_RankList")->setVisible(!me);
  row->find("Bg_RankList_Me")->setVisible(me);
  auto* icon = row->find<Picture>("Icon_Rank");
  icon->setVisible(medal);
  if (medal) UtilManager::changeImageViewTexture(icon, format("Icon_Rank_%d.png", rank));
  auto* words = row->find<Text>("Text_Rank");
  words->setVisible(!medal);
  words->setText(number(rank));
  auto* name = row->find<Text>("Text_Name");
  // The label's own font, size and width decide where a long nickname is cut.
  const TextStyle& style = name->style();
  name->setText(one ? UtilManager::GetStringCut(one->nickName, style.font, style.area.width,
                                                static_cast<int>(style.size))
                    : "-");
  row->find<Text>("Text_Score")->setText(one ? number(one->score) : "-");
  row->find<Text>("Text_Content")->setText(text(format("T_RK_Content_%d", board_)));
}

}  // namespace game
