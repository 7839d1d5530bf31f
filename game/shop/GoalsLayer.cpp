/*
 * Lists the goals of one page of AchManager's records and pays in a single step for all that are
 * reached. A subclass ends its constructor with show(), which notes the goals by name and builds
 * the rows; refresh() then looks each record up again and redraws its row. Any reward button leads
 * to ask(), which adds up the dia on copies of the records, and take() moves the real ones on when
 * the player accepts. Subclasses decide the reward, the texts and what follows a payment. Beside
 * the list a figure alternates between speaking and resting, driven by the end of its own
 * animations.
 */
#include "game/shop/GoalsLayer.h"

#include <algorithm>

#include "engine/Format.h"
#include "engine/Random.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/ui/Artwork.h"
#include "game/ui/Buttons.h"
#include "game/ui/Effects.h"

namespace game {

namespace {

constexpr int kSpeeches = 3;
constexpr double kSpeechSeconds = 5;
// The first one is the fallback for an emotion that isn't listed. In lower case each names a skin
// and an animation of the figure.
constexpr std::string_view kEmotions[] = {"Basic", "Smile", "Angry", "Serious"};

// Minus what needn't be done, at least 1.
int goalOf(const ObjAchieve& record, int uncounted) {
  // The floor of 1 keeps drawRow from dividing by zero when everything is uncounted.
  return std::max(record.getAchieveNowMax() - uncounted, 1);
}

}  // namespace

// The rows aren't built here because they need reward() and write(), which can't reach the
// subclass while this constructor runs. `speech_` keeps just the pointer, so the guide's speech
// has to outlive the screen, as a literal does.
GoalsLayer::GoalsLayer(MainScene* lobby, std::string_view word, AchieveKind page, const Guide& guide)
    : Screen(format("Csb/%sLayer.csb", word)),
      lobby_(lobby),
      word_(word),
      page_(page),
      speech_(guide.speech) {
  onPress(root()->find<Widget>(named("Button_Close_%s")), [this](Widget*) { close(); });
  addGuide(guide);
}

std::string GoalsLayer::named(std::string_view pattern) const { return format(pattern, word_); }

// A login builds the records anew, so they are known by their names.
ObjAchieve* GoalsLayer::record(const std::string& name) const {
  // Null if the page has no such record. Look it up for each use instead of keeping the pointer.
  return findRecord(achievements()->dataAchieve.page(page_), name);
}

// A negative index means that no step is left to reach.
bool GoalsLayer::isDone(const ObjAchieve& record) { return record.getAchieveNowMaxIndex() < 0; }

// A row's number is its place in records_, not in the list. Ready rows go to the very top and
// others to the end, with row 1 staying between them: if 2 and 4 are ready and 3 isn't, the order
// is 4, 2, 1, 3. Row 1 therefore fits whether it is ready or not.
void GoalsLayer::show() {
  for (const ObjAchieve& goal : achievements()->dataAchieve.page(page_))
    if (goal.isShown()) records_.push_back(goal.name);
  auto* list = root()->find<ListView>(named("ListView_%s"));
  const std::string first = named("Panel_%s_1");
  for (int number = 2; number <= static_cast<int>(records_.size()); ++number) {
    Ptr<Widget> row = list->item(first)->clone();
    row->setName(named("Panel_%s_") + std::to_string(number));
    record(records_[number - 1])->isReady() ? list->insert(row, 0) : list->append(row);
  }
  refresh();
  list->jumpToStart();
}

// Finds the rows by widget name, because their order in the list differs from that of records_.
void GoalsLayer::refresh() {
  auto* list = root()->find<ListView>(named("ListView_%s"));
  for (int number = 1; number <= static_cast<int>(records_.size()); ++number)
    drawRow(list->item(named("Panel_%s_") + std::to_string(number)), number);
}

// The percentage arrives already limited, the counts don't: 7 of 5 reads "7/5(100%)". With 1
// uncounted, 3 of 5 reads "2/4(50%)".
std::string GoalsLayer::progress(const ObjAchieve& record, float percent) const {
  const int less = uncounted(record);
  return format("%d/%d(%.0f%%)", record.getCount() - less, goalOf(record, less), percent);
}

void GoalsLayer::drawRow(Widget* row, int number) {
  const std::string& name = records_[number - 1];
  const ObjAchieve* goal = record(name);
  if (!row || !goal) return;
  const int less = uncounted(*goal);
  // The lower bound matters when the count is still below the uncounted part, which would make it
  // negative.
  const float percent = std::clamp(
      100.0f * static_cast<float>(goal->getCount() - less) / static_cast<float>(goalOf(*goal, less)), 0.0f,
      100.0f);
  row->find<LoadingBar>(named("LoadingBar_%s"))->setPercent(percent);
  row->find<Text>(named("Text_%sGoal_1"))->setText(progress(*goal, percent));
  write(row, *goal, number);

  const bool done = isDone(*goal);
  auto* button = row->find<Button>(named("Button_%s_1"));
  button->setEnabled(goal->isReady());
  button->find("dia_1")->setVisible(!done);
  button->find("Text_RewardCount_1")->setVisible(!done);
  button->find<Text>("Text_RewardCount_1")->setText(std::to_string(reward(*goal)));
  button->find("Text_Reward_1")->setVisible(done);
  onPress(button, weakly(this, [this](Widget*) { ask(); }));
}

// --- taking a reward

// Whichever was touched, one window gives all that has been earned.
void GoalsLayer::ask() {
  std::vector<std::string> earned;  // a goal stands there once for each of its steps
  int64_t dia = 0;
  for (const std::string& name : records_) {
    const ObjAchieve* goal = record(name);
    if (!goal) continue;
    // A copy, so that working out the total doesn't move the real record on; the player hasn't
    // accepted yet. If two steps paying 10 and 20 are reached, the name lands in `earned` twice
    // and 30 is shown.
    ObjAchieve step = *goal;
    for (bool more = true; more && step.isReady(); more = step.setRewardNext()) {
      dia += reward(step);
      earned.push_back(name);
    }
  }
  // Holds the names by value, as it runs long after ask() has returned and the records may have
  // been rebuilt by then.
  auto takeAll = [this, earned] {
    int64_t paid = 0;
    for (const std::string& name : earned) paid += take(name);
    // Pays the sum that take() returns now, not the `dia` shown in the window, as a goal may have
    // been taken in the meantime.
    data()->plusUserData(Purse::Dia, paid, kSaveLater);
    achievements()->requestSaveAchieveDataSync();
    data()->requestSaveUserData();
    refresh();
  };
  lobby_->hub()->rewardPopup({}, weakly(this, takeAll), dia, "Icon_Get_Dia.png");
}

int GoalsLayer::take(const std::string& name) {
  ObjAchieve* goal = record(name);
  if (!goal) return 0;
  // Has to come before setRewardNext(), after which the record would tell the next step's reward.
  const int dia = reward(*goal);
  // A new day has taken back the goal, but not what it had earned, unless that was taken already.
  if (goal->isReady())
    goal->setRewardNext();
  else if (goal->getReward() > 0)
    return 0;
  // Reached only for a goal that pays; the early returns above skip the subclass's follow-up.
  taken();
  return dia;
}

// --- who stands beside them

void GoalsLayer::addGuide(const Guide& guide) {
  Node* panel = root()->find("Panel_back");
  // The layout's own figure makes way for the guide's, which is put behind the rest of the panel
  // by its z order of -1.
  panel->find("ArmatureNode_1")->removeFromParent();
  guide_ = panel->add(Skeleton::create(artwork()->getPlayerSkeletonDataCache(guide.figure)), -1);
  guide_->setPosition(guide.place);
  // Closes the loop: speak() starts an animation through feel(), and its end calls speak() again.
  guide_->onComplete = [this](const std::string&) { speak(); };
  for (const char* part : {"Bg_Advice", "Text_Advice"}) panel->find(part)->setOpacity(0);
  speak();
}

// Called whenever the figure has come to rest; it speaks every other time.
void GoalsLayer::speak() {
  // The exchange flips speaks_ and returns the old value, so the first call, made from addGuide,
  // speaks and the second rests.
  if (!std::exchange(speaks_, !speaks_)) return feel("Basic");
  // "Smile:Step one, be amazing."
  const std::string line = texts()->getSpeechString(format(speech_, Random::range(1, kSpeeches)));
  const size_t colon = line.find(':');
  if (colon == line.npos) return;
  root()->find<Text>("Text_Advice")->setText(line.substr(colon + 1));
  for (const char* part : {"Bg_Advice", "Text_Advice"}) showBubble(root()->find(part), kSpeechSeconds);
  feel(line.substr(0, colon));
}

void GoalsLayer::feel(std::string_view emotion) {
  // The match is exact, so "smile" would count as unknown and show the basic face, while "Smile"
  // gives the skin "smile" and the animation "ani_smile".
  const bool known = std::find(std::begin(kEmotions), std::end(kEmotions), emotion) != std::end(kEmotions);
  const std::string skin = UtilManager::ToLower(known ? emotion : kEmotions[0]);
  guide_->setSkin(skin);
  guide_->setAnimation("ani_" + skin, false);
}

}  // namespace game
