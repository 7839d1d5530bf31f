// Where the game begins and ends, and what it does when the phone takes it away: the one place that knows
// every service.
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Http.h"
#include "engine/Label.h"
#include "engine/Widget.h"
#include "game/core/Application.h"
#include "game/core/GameConfig.h"
#include "game/core/GameData.h"
#include "game/core/NativeManager.h"
#include "game/core/ServerClock.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/HubMemory.h"
#include "game/hub/QuorvelScene.h"
#include "game/hub/SplashScreen.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"
#include "game/sync/MapManager.h"
#include "game/sync/NoticeManager.h"
#include "game/sync/SocketManager.h"
#include "game/ui/Artwork.h"

namespace game {

namespace {

constexpr const char* kLanguageFolders[] = {"locale/ko", "locale/en", "locale/jp", "locale/cn", "locale/tw"};
// Without "res/" the same name is each language's first font, which in Korean has only the Latin letters.
constexpr const char* kKoreanFont = "res/Common/Fonts/NanumGothicBold.ttf";
constexpr const char* kTitleFont = "Common/Fonts/LILITAONE-REGULAR.TTF";

// Titles have Latin letters and digits of their own; all others come from the language's font, and what that
// lacks, such as another player's name, from the others.
void setFonts() {
  const std::string font = GameConfig::get_SYSTEMFONT();
  Fonts::alias("ui", font);
  Fonts::alias("title", kTitleFont);
  std::vector<std::string> more = {font,
                                   kKoreanFont,
                                   "Common/Fonts/NotoSansSC-Bold.ttf",
                                   "Common/Fonts/NotoSansTC-Bold.ttf",
                                   "Common/Fonts/NasuM-Bold-20141215.ttf",
                                   "Common/Fonts/NotoColorEmoji.ttf"};
  // The fonts between have rare Japanese letters, too, but in their Chinese shape.
  more.insert(phone()->getDBLocale() == kJapanese ? more.begin() + 1 : more.end(),
              "Common/Fonts/NotoSansJP-Rare.ttf");
  Fonts::setFallbacks(std::move(more));
}

}  // namespace

bool Application::launch() {
  GameData::InitGameData();
  const int language = phone()->getDBLocale();
  Files::setSearchPaths({kLanguageFolders[language], "res"});

  ledger();
  texts();
  data();
  sounds();
  maps();
  stats();

  setFonts();
  setLayoutTexts(layoutText);

  Director::get().run(QuorvelScene::createScene(SplashScreen::createScene));
  return true;
}

void Application::enterBackground() {
  sounds()->pauseSound();
  if (GameData::isOn(DB_CHAT)) SocketManager::getInstance()->closeSocket();
  if (CurrentMasterScene || CurrentPlayScene) data()->pushSettingFull();
  for (RunningScene* scene : running()) scene->enterBackground();
  data()->requestCheckGameTimeData(false);
  // The phone may end the game now without another word.
  ledger()->sendOwed();
  ledger()->keep();
  Http::dispatch();
  Director::get().pause();
}

// The play time leaps over the pause before anything reads it.
void Application::enterForeground() {
  player()->resetGameTime();
  if (GameData::isOn(DB_CHAT)) SocketManager::getInstance()->initSocket();
  Director::get().resume();
  // She may have been away to make room on her phone.
  ledger()->keep();
  sounds()->resumeSound();
  for (RunningScene* scene : running()) scene->enterForeground();
}

// Scenes save and call services when they die, so they go first. The store is the last to be needed.
Application::~Application() {
  if (Ledger::exists()) ledger()->sendOwed();
  Director::get().shutDown();
  setLayoutTexts({});
  CurrentMasterScene.clear();
  CurrentPlayScene.clear();
  CurrentWorldBossScene.clear();
  Ledger::destroyInstance();
  SocketManager::destroyInstance();
  NoticeManager::destroyInstance();
  HubMemory::destroyInstance();
  DataManager::destroyInstance();
  Texts::destroyInstance();
  Artwork::destroyInstance();
  SoundManager::destroyInstance();
  MapManager::destroyInstance();
  StatsManager::destroyInstance();
  NativeManager::destroyInstance();
  AchManager::destroyInstance();
  UserData::destroyInstance();
  UtilManager::forgetServerTime();
  GameData::flush();
}

}  // namespace game
