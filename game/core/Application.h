#pragma once

#include <string>
#include <vector>

#include "engine/Node.h"
#include "game/core/Game.h"

namespace game {

class MasterScene;
class PlayScene;
class WorldBossScene;
struct SummonBox;

// What has changed without a screen's doing; the one that shows it has to look again.
enum class News {
  PlayTime,  // was counted, and with it what is left of the boosts
  GuildDay,  // ends now: the crew is about to be paid
  Quests,    // begin anew
  Seas,      // have their chests again
  Shop,      // has its free boxes again
  Day        // a new one has begun, and all of this is done
};

// What the hub, the fishing stage and the world-boss fight have in common for the services below them and the
// screens above: they tell the player what is wrong, show that the game waits, and react when the phone takes
// the game away and gives it back.
class RunningScene {
 public:
  virtual ~RunningScene() = default;
  // Requests go unanswered, or there is no room to keep what they say; the game goes on.
  virtual void warningPopup() {}
  // The game can't go on: says why, and ends it.
  virtual void gameExitWithPopup(int code) = 0;
  int ToldExitCode = 0;  // the last one that it was given
  virtual void enterBackground() {}
  virtual void enterForeground() {}

  // The busy overlay.
  virtual void showIndicator(int /*opacity*/) {}
  virtual void hideIndicator() {}
  // False while the game waits or the tutorial leads.
  virtual bool isEnableBackKeyFunc() const { return true; }
  // A screen has come, gone, or wants other bars above it.
  virtual void arrangeBars() {}

  // --- what the services announce. The hub shows it; on the water it has time.
  virtual void hear(News /*news*/) {}
  // The player has what is in that product.
  virtual void bought(const std::string& /*product*/) {}
  // A letter with something to choose is to be opened.
  virtual void offerChoice(const std::string& /*product*/, const std::string& /*mailId*/) {}
  // False when they can't be opened here.
  virtual bool openBoxes(const SummonBox& /*boxes*/) { return false; }
  // Something that was paid for with real money is to be given, and to be booked.
  virtual void processInappFinish(const std::string& /*product*/) {}
  // Something that was paid for with real money is on its way, or has arrived.
  virtual void deliveryChanged(const std::string& /*product*/) {}
};

// Where a running scene is found. It enters itself when it is made and leaves when it dies; the next one may
// have entered by then, so leaving takes only itself out.
template <class T>
class SceneSlot {
 public:
  void enter(T* scene) {
    scene_ = scene;
    running_ = scene;
  }
  void leave(T* scene) {
    if (scene_ == scene) clear();
  }
  void clear() {
    scene_ = nullptr;
    running_ = nullptr;
  }
  T* get() const { return scene_; }
  T* operator->() const { return scene_; }
  operator T*() const { return scene_; }
  RunningScene* running() const { return running_; }

 private:
  T* scene_ = nullptr;
  RunningScene* running_ = nullptr;
};

// The game as the launcher sees it: one object from start to end. A restart destroys it and makes another.
class Application {
 public:
  Application() = default;
  // Drops the running scene, then the services.
  ~Application();

  // Makes the services in their order and runs the logo scene.
  bool launch();
  void enterBackground();
  void enterForeground();

  static inline SceneSlot<MasterScene> CurrentMasterScene;
  static inline SceneSlot<PlayScene> CurrentPlayScene;
  static inline SceneSlot<WorldBossScene> CurrentWorldBossScene;
  // Those that run: hub, stage, fight.
  static std::vector<RunningScene*> running();
  static void announce(News news) {
    for (RunningScene* scene : running()) scene->hear(news);
  }
};

}  // namespace game
