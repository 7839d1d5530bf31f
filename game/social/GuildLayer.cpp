/*
 * Holds the guild's screen: a tab bar, one page at a time, the medal counter and the guild's rank.
 * Choosing a tab removes the old page and builds the new one from the current data, so pages keep
 * nothing between visits. The rank stays here, outlives the pages and is passed to whichever page
 * is open when the answer comes. The base class of the pages also supplies the name dialog that
 * several steps with the crew share.
 */
#include "game/social/GuildLayer.h"

#include <algorithm>

#include "engine/Format.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/social/GuildInfo.h"
#include "game/social/GuildRecruits.h"
#include "game/social/GuildShop.h"
#include "game/social/GuildSkills.h"
#include "game/sync/DataManager.h"
#include "game/ui/PopUpUI.h"

namespace game {

namespace {

constexpr int kDonation = 1000, kThanks = 500;  // dia for guild medals
constexpr double kLook = 0.5;

}  // namespace

GuildPage::GuildPage(GuildLayer* owner, std::string_view layout)
    : owner_(owner), root_(centredLayout(layout)) {
  add(root_);
}

DataGuild& GuildPage::guild() { return player()->dataGuild; }

// The page's own layout must contain this panel. The callback runs only for a name that isn't
// blank; a blank one leaves the panel open, and No closes it without calling back.
void GuildPage::askCrewName(const std::string& now, std::function<void(const std::string&)> named) {
  Node* page = root()->find("Panel_CrewName");
  auto* field = page->find<TextField>("TextField_NickName");
  page->setVisible(true);
  field->setPlaceholder(text("T_Ch_InputName"));
  field->setText(now);
  const auto take = [this, page, field, named = std::move(named)] {
    const std::string name = field->text();
    // A sailor may be called anything, also by a word that no guild may have in its name.
    if (UtilManager::onlySpaces(name)) return hub()->showPopupConfirm("T_Ch_InputName");
    // Hidden before the callback, which may redraw the page or open a panel itself.
    page->setVisible(false);
    named(name);
  };
  buttons(this, page, {{"Button_Yes", take}, {"Button_No", [page] { page->setVisible(false); }}});
}

GuildLayer::GuildLayer(MasterScene* hub, int firstTab) : Screen("Csb/GuildScene_Main.csb"), hub_(hub) {
  // A tab outside the range, such as 0 or 5, opens the first one.
  if (firstTab < Info || firstTab > Recruits) firstTab = Info;
  buttons(this, root(), {{"Button_Close", &GuildLayer::close}, {"Button_Plus", &GuildLayer::askToDonate}});
  tabs_ = make<Tabs>(
      root(),
      std::vector<Tabs::Tab>{
          {"Tab_Info", Info}, {"Tab_Skill", Skills}, {"Tab_Shop", Shop}, {"Tab_Recruit", Recruits}},
      firstTab, [this](int tab) { showTab(tab); });
  schGMedal();
  // The counter is polled, so pages can spend or earn medals without telling this layer.
  schedule("schGMedal", kLook, [this](float) { schGMedal(); });
  showTab(firstTab);
}

void GuildLayer::close() {
  data()->requestSaveGuildDataAll();
  // The hub is kept in a local, since this layer may be gone after Screen::close.
  Ptr<MasterScene> hub = hub_;
  Screen::close();
  // The crew fishes at the jetty.
  if (MainScene* lobby = hub->mainScene()) lobby->refreshAutoFish();
}

void GuildLayer::showCounters(bool shown) { setBars(Bars{.money = shown}); }

void GuildLayer::showTab(int tab) {
  if (page_) page_->removeFromParent();
  // Recruits cost gold or dia, so the medals are put away on that tab.
  root()->find("Panel_Medal")->setVisible(tab != Recruits);
  switch (tab) {
    case Skills:
      page_ = make<GuildSkills>(this);
      break;
    case Shop:
      page_ = make<GuildShop>(this);
      break;
    case Recruits:
      page_ = make<GuildRecruits>(this);
      break;
    default:
      page_ = make<GuildInfo>(this);
  }
  add(page_, 1);
}

// --- guild medals

void GuildLayer::schGMedal() {
  root()
      ->find<Text>("Text_CurrentMedal")
      ->setText(UtilManager::numberWithDelimiterChar(player()->getGMedal()));
}

void GuildLayer::askToDonate() {
  hub_->askToBuy(Purse::Dia, kDonation,
                 format(text("T_G_IsDonate"), std::to_string(kDonation), std::to_string(kThanks)),
                 bind(this, &GuildLayer::processDonate));
}

void GuildLayer::processDonate() {
  data()->plusUserData(Purse::GMedal, kThanks, kSaveLater);
  // The medals are added without saving, and this payment triggers the save for both.
  data()->pay(Purse::Dia, kDonation, kSaveNow);
  hub_->defaultPopup({}, {}, format(text("T_G_GetGMedal"), std::to_string(kThanks)), PopUpUI::Ok);
}

// --- its place

void GuildLayer::requestRank() {
  Request question = data()->request("GET_MY_RANK", [](JsonWriter& body) { body.add("type", kGuildBoard); },
                                     {}, {.place = Header::Last});
  question.done = [this](const THttpResult& reply) {
    DataRanking ranking;
    ranking.setData(reply.doc["data"]);
    // Negative ranks are folded into 0, the value for no rank.
    rank_ = std::max(ranking.myRank.rank, 0);
    // A guild that the board doesn't know yet enters it.
    if (rank_ == 0)
      data()->requestSaveRankScore(kGuildBoard, std::max<int64_t>(player()->dataGuild.getGFameScore(), 1),
                                   RankScore::Latest);
    // Pages that don't override this ignore it.
    page_->showRank();
  };
  question.refused = [](const THttpResult& reply) {
    // Having no entry is an ordinary answer and brings no popup; the rank stays as it was.
    if (reply.code != THttpResult::kNothingThere) data()->ErrorPopup(reply.code);
  };
  ask(question);
}

}  // namespace game
