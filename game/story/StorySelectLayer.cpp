#include "game/story/StorySelectLayer.h"

#include <vector>

#include "engine/Format.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"
#include "game/data/DataMap.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/story/Lessons.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/Lists.h"

namespace game {

namespace {

constexpr int kSeeButton = 176;  // its tag in the layout
// At sea everybody is told the stories of all lands. Here those of these lands are listed in Korean only.
constexpr int kFirstKoreanLand = 4, kLastKoreanLand = 15;
constexpr int kWarpOpens = 50;

const char* const kStories[] = {"Tovel_Start",   "Tovel_Clear", "Medal_Adult",  "Medal_Strongman",
                                "Medal_Fighter", "Medal_Heir",  "Medal_Kraken", "WB_Enter",
                                "WB_Start",      "WB_Fail",     "WB_Clear",     "Map2_Boss",
                                "Map2_Clear",    "Map3_Enter",  "Map3_Warp",    "Map3_Clear"};

bool isLesson(const std::string& name) { return name.starts_with("Tutorial"); }

// Every name is also the key of its title and, with "_info", of what is told there.
std::vector<std::string> program() {
  std::vector<std::string> names;
  for (int lesson = Lesson::Sailing; lesson <= Lesson::Growing; ++lesson)
    names.push_back(format("Tutorial_%d", lesson));
  names.insert(names.end(), std::begin(kStories), std::end(kStories));
  if (phone()->getDBLocale() != kKorean) return names;
  for (int land = kFirstKoreanLand; land <= kLastKoreanLand; ++land)
    for (const char* when : {"Enter", "Clear"}) names.push_back(format("Map%d_%s", land, when));
  return names;
}

// Stories of the lands keep no record; how far the land is tells whether they were seen. "Clear" is told as
// the fog lifts, a step after the boss is beaten.
bool landShowed(const std::string& name) {
  const int land = UtilManager::StringToInt(std::string_view(name).substr(3));  // "Map12_Clear"
  const int state = data()->isMapState(land);
  return name.ends_with("Enter") ? state >= 1 : state > kMapCleared;
}

bool canWatch(const std::string& name) {
  if (isLesson(name)) return true;
  const ObjAchieve* record = achievements()->dataAchieve.getStoryPage(name);
  if (!record) return name.starts_with("Map") && landShowed(name);
  // These two can be watched before they were told at sea.
  return record->isWatchStory() || (name == "Map2_Boss" && data()->isMapState(2) >= kMapOpen) ||
         (name == "Map3_Warp" && data()->isMapState(3) >= kWarpOpens);
}

}  // namespace

StorySelectLayer::StorySelectLayer(MainScene* lobby) : Screen("Csb/StoryMenuLayer.csb"), hub_(lobby->hub()) {
  buttons(this, root(), {{"Button_Close", &StorySelectLayer::close}});
  fillRows(root()->find<ListView>("ListView_Story"), "Panel_Story_%d", program(),
           [this](Widget* cell, const std::string& name) { initCell(cell, name); });
}

void StorySelectLayer::initCell(Widget* cell, const std::string& name) {
  cell->find<Text>("Text_Title_1")->setText(text(name));
  cell->find<Text>("Text_Title_2")->setText(text(name + "_info"));
  auto* see = dynamic_cast<Widget*>(cell->child(kSeeButton));
  if (!see) return;
  see->setName(name);
  see->setEnabled(canWatch(name));
  onPress(see, weakly(this, [this, name](Widget*) { watch(name); }));
}

void StorySelectLayer::watch(const std::string& name) {
  isLesson(name) ? hub_->GoToTutorial(name) : hub_->GoToStory(name, true);
}

}  // namespace game
