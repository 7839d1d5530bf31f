// The two kinds of goals: achievements, and the jobs of a day.

#include "engine/Format.h"
#include "game/core/GameData.h"
#include "game/core/Texts.h"
#include "game/shop/GoalsLayer.h"
#include "game/sync/AchManager.h"
#include "game/sync/NoticeManager.h"

namespace game {

namespace {

// --- achievements

constexpr int kTenth = 10, kTenthReward = 200;
// Shells are numbered from 0, so grades 1 to 9 show Achievement_Icon_0 to Achievement_Icon_8,
// while grade 10 and a finished record show Achievement_Icon_10.
constexpr int kShells = 9;  // the tenth has one of its own

// Counted in minutes, told in hours.
bool isInMinutes(const ObjAchieve& record) { return record.name == "AutoFishHour"; }

// Counts what isn't counted when it happens.
void countAll() {
  for (const char* kind : {"Hair", "Costume", "Wing", "Vehicle", "Pole", "Bait", "Ship"})
    achievements()->checkAchieve_Equip(kind);
  for (const char* name : {"Legend", "Pet7"}) achievements()->checkAchieve_TaPet(name);
  achievements()->checkAchieve_OpenBowl();
  achievements()->checkAchieve_Level();
  achievements()->checkAchieve_MapClear();
  for (const char* name : {"Fish10", "FishCount", "BossCount"}) achievements()->checkAchieve_FishBook(name);
  achievements()->checkAchieve_GetBowlFish();
}

// --- jobs

constexpr const char* kLastJob = "DComplete";
constexpr int kJobPays = 5, kLastPays = 10;

}  // namespace

AchievementsLayer::AchievementsLayer(MainScene* lobby)
    : GoalsLayer(lobby, "Achievements", kPageAchieve, {"Ani/Live2d_Beta.json", {190, 280}, "Achieve_%d"}) {
  // Has to come before show(), so that the rows are drawn only after these checks have run.
  countAll();
  show();
}

// Grades 1 to 5 pay 10 more each time, from 10 to 50, and grades 6 to 9 pay 25 more each time,
// from 75 to 150. The last formula would give 175 for the tenth, so that grade is picked out
// first.
int achievementReward(const ObjAchieve& record) {
  const int grade = record.getAchieveNowMaxIndex() + 1;
  if (grade == kTenth) return kTenthReward;
  return grade <= 5 ? 10 * grade : 25 * grade - 75;
}

void AchievementsLayer::write(Widget* row, const ObjAchieve& record, int number) {
  const std::string name = text(format("Ach_%d", number));
  const int grade = record.getAchieveNowMaxIndex() + 1;
  row->find<Text>("Text_AchievementsTitle_1")
      ->setText(isDone(record) ? format(text("Ach_Fin"), name) : format(text("Ach_Step"), name, grade));
  // AutoFishHour keeps its goal in minutes, so a goal of 600 is told as 10 in the info text.
  const int goal = record.getAchieveNowMax();
  row->find<Text>("Text_AchievementsInfo")
      ->setText(format(text(format("AchEx_%d", number)), isInMinutes(record) ? goal / 60 : goal));
  const int shell = isDone(record) || grade > kShells ? kTenth : grade - 1;
  row->find<Picture>("Reward_icon")->setPicture(format("Achievement_Icon_%d.png", shell));
}

// Whole hours lose the minutes between them, so the exact minutes follow: a count of 90 with a
// goal of 600 reads "1/10(15%) => 90/600m".
std::string AchievementsLayer::progress(const ObjAchieve& record, float percent) const {
  if (!isInMinutes(record)) return GoalsLayer::progress(record, percent);
  const int count = record.getCount(), goal = record.getAchieveNowMax();
  return format("%d/%d(%.0f%%) => %d/%dm", count / 60, goal / 60, percent, count, goal);
}

void AchievementsLayer::close() {
  NoticeManager::getInstance()->isNew_Achivement();
  GoalsLayer::close();
}

QuestLayer::QuestLayer(MainScene* lobby)
    : GoalsLayer(lobby, "Quest", kPageQuest, {"Ani/Live2d_Rado.json", {200, 300}, "Quest_%d"}) {
  achievements()->checkAchieve_DailyQuest();
  show();
}

int QuestLayer::reward(const ObjAchieve& record) const {
  return record.name == kLastJob ? kLastPays : kJobPays;
}

void QuestLayer::write(Widget* row, const ObjAchieve& record, int /*number*/) {
  const std::string name = text("Quest_" + record.name);
  // The last job keeps its plain name when it is done; only the other jobs change to the finished
  // wording. The icon for done appears on both.
  const bool fades = isDone(record) && record.name != kLastJob;
  row->find<Text>("Text_QuestTitle_1")->setText(fades ? format(text("Quest_Fin"), name) : name);
  row->find("Icon_Complete")->setVisible(isDone(record));
}

// Without the chat its job counts as done, and nobody needs to know.
int QuestLayer::uncounted(const ObjAchieve& record) const {
  // The comparison is returned as a number: 1 for the last job while the chat is switched off, 0
  // in every other case.
  return record.name == kLastJob && !GameData::isOn(DB_CHATMODE);
}

// Runs the daily check again, as the constructor did. It isn't told which job was taken, so
// QuestCount grows by one for the last job just as for the others.
void QuestLayer::taken() {
  achievements()->checkAchieve_DailyQuest();
  achievements()->addAchieveCount("QuestCount", 1, kSaveLater);
}

void QuestLayer::close() {
  NoticeManager::getInstance()->isNew_Quest();
  GoalsLayer::close();
}

}  // namespace game
