/*
 * Lists the guild's skills with their effect now and one level higher, and raises them for medals.
 * A skill is known by its place in guild().skills, which also picks its icon and texts and travels
 * with the button to guildSkillLvUp. The hub asks before anything is paid; after that the level
 * rises, the medals go, the guild is saved and refresh fills the rows anew.
 */
#include "game/social/GuildSkills.h"

#include "engine/Format.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/player/DataGuild.h"
#include "game/sync/DataManager.h"
#include "game/ui/Lists.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr float kGap = 10;
constexpr const char* kIcons[] = {"GuildSkill_Crew.png", "GuildSkill_Famous.png", "GuildSkill_ATK.png",
                                  "GuildSkill_HP.png"};

// Capacity is a plain number, the others are percentages: an effect of 30 reads " 30" for the one
// and " +30%" for the rest.
std::string effectOf(const DataGuildSkill& skill, int level) {
  return format(skill.type == kGuildCapacity ? " %d" : " +%d%%", skill.getSkillEffect(level));
}

}  // namespace

GuildSkills::GuildSkills(GuildLayer* owner) : GuildPage(owner, "Csb/GuildScene_Skill.csb") { refresh(); }

void GuildSkills::refresh() {
  // Counts the skills as the rows are filled. The row code holds it by reference, so the filling
  // has to end before refresh returns; the button keeps the copy in "at" instead.
  int number = 0;
  fillRows(root()->find<ListView>("ListView_1"), "Panel_%d", guild().skills,
           [this, &number](Widget* row, const DataGuildSkill& skill) {
             const int at = number++, level = skill.getLevel();
             const bool top = !skill.isEnableLvUp();
             UtilManager::changeImageViewTexture(row->find<Picture>("Icon_Skill"),
                                                 kIcons[at % std::size(kIcons)]);
             row->find<Text>("Text_SkillName")
                 ->setText(text(format("T_G_Skill_%d", at)) + format(" Lv.%d/%d", level, kTopSkillLevel));
             auto* now = row->find<Text>("Text_Now");
             now->setText(text(format("T_G_SkillInfo_%d", at)) + effectOf(skill, level));
             auto* after = row->find<Text>("Text_After");
             after->setText("→ " + effectOf(skill, level + 1));
             // Stands to the right of the present effect, whose width is known only once its text
             // is set: at x 100 with a width of 80 this starts at 190.
             after->setX(now->x() + now->size().width + kGap);

             auto* button = row->find<Button>("Button_Lvup");
             button->setEnabled(!top);
             for (const char* part : {"Text_Lvup", "Text_Cost", "GuildMedal"})
               button->find(part)->setVisible(!top);
             button->find("Text_Fin")->setVisible(top);
             button->find<Text>("Text_Cost")->setText(std::to_string(skill.getLevelUpCost()));
             onPress(button, [this, at](Widget*) {
               // Looked up afresh at the press, so that the level and the price are those of now
               // and not of when the row was drawn.
               const DataGuildSkill& chosen = guild().skills[at];
               if (!chosen.isEnableLvUp()) return;
               const int price = chosen.getLevelUpCost();
               hub()->askToBuy(Purse::GMedal, price, format(text("T_Up_RULvUpGMedal"), price),
                               bind(this, &GuildSkills::guildSkillLvUp, at));
             });
           });
}

void GuildSkills::guildSkillLvUp(int number) {
  DataGuildSkill& skill = guild().skills[number];
  if (!skill.isEnableLvUp()) return;
  // Read before levelup, so that the price paid belongs to the level that is left behind.
  const int price = skill.getLevelUpCost();
  skill.levelup();
  data()->pay(Purse::GMedal, price, kSaveNow);
  data()->requestSaveGuildData();
  refresh();
}

}  // namespace game
