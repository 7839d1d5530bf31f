/*
 * Founds a guild in steps: the player picks an emblem and a name, confirms, the server is asked
 * whether the name is free, and only then is the price paid and the guild made. The conditions are
 * checked on pressing the button and again just before paying, because the purses can change while
 * the popup or the request is open. A scheduled refresh keeps ticks, counts and button in step
 * with the purses.
 */
#include "game/social/GuildCreateLayer.h"

#include <algorithm>

#include "engine/Format.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/social/GuildLayer.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/PopUpUI.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr int kMarks = 3;
constexpr double kLook = 1;
constexpr Color kMet{45, 165, 20}, kMissing{255, 0, 0};

// The heirloom is only shown; the rest is paid.
struct Price {
  const char* row;
  Purse purse;
  int64_t amount;
};
constexpr Price kPrices[] = {
    {"Panel_2", Purse::TStone, 100}, {"Panel_3", Purse::Dia, 500}, {"Panel_4", Purse::Gold, 1000000}};

// A page that exists at level 0 doesn't count as owned.
bool hasHeirloom() {
  const ObjTrePet* heirloom = player()->dataTrePet.getTreasurePage(kHeirloom);
  return heirloom && heirloom->getLevel() > 0;
}

bool canPay(const Price& price) { return data()->getUserData(price.purse) >= price.amount; }

}  // namespace

GuildCreateLayer::GuildCreateLayer(MasterScene* hub)
    : Screen("Csb/GuildScene_Make.csb", Bars{.money = false}), hub_(hub) {
  buttons(this, root(),
          {{"Button_Close", &GuildCreateLayer::close}, {"Button_Make", &GuildCreateLayer::askToMake}});
  for (int mark = 1; mark <= kMarks; ++mark)
    onPress(root()->find<Widget>(format("Mark_Select_%d", mark)), [this, mark](Widget*) { chooseMark(mark); },
            {1, 1, Sound::None});
  // Draws the default choice, so that the picture agrees with mark_ before anything is pressed.
  chooseMark(mark_);
  root()->find<TextField>("TextField_EnterName")->setPlaceholder(text("T_G_InputName"));
  refresh();
  schedule("schCheckMakeGuild", kLook, [this](float) { refresh(); });
}

// Takes the heirloom and all three prices together; one that falls short is enough to refuse.
bool GuildCreateLayer::checkMakeGuild() {
  return hasHeirloom() && std::all_of(std::begin(kPrices), std::end(kPrices), canPay);
}

void GuildCreateLayer::refresh() {
  const auto tick = [this](const char* row, bool met) {
    const char *on = "Check_on.png", *off = "Check_off.png";
    auto* button = root()->find(row)->find<Button>("Button_Check");
    UtilManager::changeButtonTexture(button, met ? on : off, met ? on : off, met ? on : off);
  };
  tick("Panel_1", hasHeirloom());
  for (const Price& price : kPrices) {
    tick(price.row, canPay(price));
    auto* count = root()->find(price.row)->find<Text>("Text_Material_Count");
    count->setText(format("(%s/%s)",
                          UtilManager::numberWithDelimiterCharNonePoint(data()->getUserData(price.purse)),
                          UtilManager::numberWithDelimiterCharNonePoint(price.amount)));
    // Holding exactly the amount is enough: 500 of 500 dia is written in the colour for met.
    count->setTextColor(canPay(price) ? kMet : kMissing);
  }
  root()->find<Button>("Button_Make")->setEnabled(checkMakeGuild());
}

void GuildCreateLayer::chooseMark(int mark) {
  mark_ = mark;
  // The other marks become transparent but are not set invisible.
  for (int each = 1; each <= kMarks; ++each)
    root()->find(format("Mark_Select_%d", each))->setOpacity(each == mark ? 255 : 0);
}

void GuildCreateLayer::askToMake() {
  const std::string name = root()->find<TextField>("TextField_EnterName")->text();
  // Asked again although the button follows the same check, since its state can be as old as the
  // last refresh.
  if (!checkMakeGuild()) return hub_->showPopupConfirm("T_G_Not");
  if (UtilManager::onlySpaces(name)) return hub_->showPopupConfirm("T_G_InputName");
  hub_->defaultPopup({}, bind(this, &GuildCreateLayer::requestEnableGuildName, name), text("T_G_IsCreate"),
                     PopUpUI::YesNo);
}

void GuildCreateLayer::requestEnableGuildName(const std::string& name) {
  const auto refuse = [this](const char* why) {
    root()->find<TextField>("TextField_EnterName")->setText("");
    hub_->showPopupConfirm(why);
  };
  // The word list is local, so a bad name is turned down without a request.
  if (texts()->holdsBadWord(name)) return refuse("T_Ch_NoWord");
  ask(data()->request("ENABLE_GUILDNAME", [name](JsonWriter& body) { body.add("name", name); },
                      {.done = [this, name, refuse](const THttpResult& reply) {
                        // A reply without the flag neither founds nor refuses; the typed name
                        // stays in the field. A true flag means that the name is free.
                        if (!reply.doc.has("data")) return;
                        reply.doc.flag("data") ? makeGuild(name) : refuse("T_Ch_SameName");
                      }}));
}

void GuildCreateLayer::makeGuild(const std::string& name) {
  if (!checkMakeGuild()) return hub_->showPopupConfirm("T_G_Not");
  player()->dataGuild.createGuild(name, mark_);
  // The three payments are only noted, and the one save after the loop carries them together.
  for (const Price& price : kPrices) data()->pay(price.purse, price.amount, kSaveLater);
  data()->requestSaveUserData();
  data()->requestSaveRankScore(kGuildBoard, 1, RankScore::Best);
  data()->requestSaveGuildDataAll();
  // Copied to a local because close() may end this layer, after which its members must not be
  // read.
  Ptr<MasterScene> hub = hub_;
  close();
  hub->GoToGuildLayer(GuildLayer::Info);
  hub->showPopupConfirm("T_G_CreateFin");
}

}  // namespace game
