/*
 * Shows the guild's sign, fame, rank and crew, and hands out the medals of the day. One method
 * fills the whole page and is run again after a change that touches more than the rows; a smaller
 * one refills only the crew list. The rank belongs to the owning layer and can arrive later, so it
 * is written separately.
 */
#include "game/social/GuildInfo.h"

#include <algorithm>

#include "engine/Format.h"
#include "game/core/Numbers.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/social/CrewFigure.h"
#include "game/sync/DataManager.h"
#include "game/ui/Lists.h"
#include "game/ui/PopUpUI.h"
#include "game/ui/Textures.h"

namespace game {

GuildInfo::GuildInfo(GuildLayer* owner) : GuildPage(owner, "Csb/GuildScene_Info.csb") {
  buttons(this, root(), {{"Button_Tax", &GuildInfo::processGetGMedal}});
  initGuildInfo();
}

void GuildInfo::initGuildInfo() {
  DataGuild& mine = guild();
  // Her own row is kept like the others', and she may have risen since.
  for (const CrewPtr& crew : mine.members)
    if (crew->grade == kCrewMaster) crew->becomePlayer();
  auto write = [this](const char* name, const std::string& words) {
    root()->find<Text>(name)->setText(words);
  };
  UtilManager::changeImageViewTexture(root()->find<Picture>("GuildMark"),
                                      format("GuildMark_%d.png", mine.emblem));
  write("Text_GuildLevel", format("Lv.%d", mine.getGLevel()));
  write("Text_GuildName", mine.name);
  write("Text_Master_2", player()->getNickName());
  write("Text_Fame_2", std::to_string(mine.getGFameScore()));
  write("Text_Count_2", format("%d/%d", mine.getNowCrewNumber(), mine.getMaxCrewNumber()));
  root()->find<Button>("Button_Tax")->setEnabled(mine.enableGetGMedal());
  showRank();
  refreshGuildInfoCell();
  // A rank of 0 means none or not yet known, so the question is repeated each time the page is
  // filled until there is one. The answer comes back through showRank.
  if (owner_->rank() == 0) owner_->requestRank();
}

void GuildInfo::showRank() {
  const int rank = owner_->rank();
  // Until the answer is there, the text for an unranked guild stands here.
  root()
      ->find<Text>("Text_Rank_2")
      ->setText(rank > 0 ? UtilManager::numberWithComma(rank) : text("T_RK_Out"));
}

void GuildInfo::refreshGuildInfoCell() {
  // The scroll bar appears from the fifth member on.
  constexpr int kInSight = 4;
  int index = 0;
  auto* list = root()->find<ListView>("ListView_CrewList");
  fillRows(list, "Panel_Crew_%d", guild().members, [this, &index](Widget* row, const CrewPtr& crew) {
    const bool master = crew->grade == kCrewMaster;
    UtilManager::changeImageViewTexture(
        row->find<Picture>("CrewGrade"),
        format("CrewGrade_%d.png", std::min<int>(crew->grade, kCrewOverPower)));
    row->find("GuildMaster")->setVisible(master);
    auto* grade = row->find<Text>("Text_Grade");
    grade->setVisible(!master);
    grade->setText(text(crew->getGradeStr()));
    grade->setTextColor(crewGradeColor(*crew));
    row->find<Text>("Text_CrewLv")->setText(format("Lv.%d\n%s", crew->getLevel(), crew->name));
    row->find<Text>("Text_Score")->setText(text("T_G_Score") + "\n" + std::to_string(crew->score));
    auto* look = row->find<Widget>("Button_CrewInfo");
    look->setVisible(!master);
    // The place is copied as the row is filled, so the third row keeps 2. These numbers are places
    // in members, which is why the rows must be refilled whenever somebody joins or leaves.
    onPress(look, [this, at = index++](Widget*) { showCrewInfo(at); });
  });
  list->setScrollBar(guild().getNowCrewNumber() > kInSight);
}

void GuildInfo::processGetGMedal() {
  if (!guild().enableGetGMedal()) return;
  // The amount is read before the date moves on to today.
  const int64_t medals = guild().getGMedal();
  guild().date = UtilManager::getDateYYYYMMDD(0);
  data()->plusUserData(Purse::GMedal, medals, kSaveNow);
  // The medals lie in the user data and the date in the guild's, so each needs its own save.
  data()->requestSaveGuildData();
  // Filling the page again also brings the button up to date.
  initGuildInfo();
  hub()->defaultPopup({}, {}, format(text("T_G_GetGMedal"), UtilManager::numberWithComma(medals)),
                      PopUpUI::Ok);
}

}  // namespace game
