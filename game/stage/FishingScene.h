#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Animation.h"
#include "engine/Widget.h"
#include "game/core/Application.h"
#include "game/stage/RunResult.h"
#include "game/stage/StageHost.h"
#include "game/ui/PopUpUI.h"

namespace game {

// Where the angler stands in his boat and fishes: what the stages of the sea and the fight with the kraken
// share. A finger moves the angler and his hook, a tap pulls the rod; captions begin and end the run, and a
// pause holds everybody. What swims there and what a catch does is up to those who derive from it.
//
//   FishingScene.cpp           line, drops, effects, pause, "Again", popups
//   FishingScene_touch.cpp     the finger on the water
//   FishingScene_captions.cpp  "Ready, go!" and the others, time and health
class FishingScene : public Layer, public RunningScene, public StageHost {
 public:
  ~FishingScene() override;

  virtual void gamePause();
  // Does nothing while the pause menu is open, which resumes the run when it closes.
  void gameResume();
  // A paused line moves only by force.
  static constexpr bool kByForce = true;
  void drawFishLine(bool force = false);
  void straightenFishLine();

  // 1 ready, 2 clear, 3 no health, 4 no time, 5 the boss comes, 6 low health, 7 fever.
  enum TextEffect { ReadyGo = 1, Clear, GameOver, TimeOver, BossWarning, Warning, Fever };
  // Low health and fever are not shown while another caption is.
  void gameTextEffect(int effect, bool aloud = true);
  void gameTextEffectStop(bool onlyWarning);

  bool isRunning() const { return phase_ == Phase::Running; }
  // The pause menu.
  void showOption(bool show);
  void gameExitWithPopup(int code) override;
  void warningPopup() override;
  bool isNetworkWaitShown() const { return bool{networkPopup_}; }
  // Pays what the run has brought since the last call, with what is still on its way to the counters.
  void payTakings();
  // The run is over; its result comes with a caption.
  virtual void endPlay();

  // --- what the angler, the hook and the drops ask
  Player* getPlayer() const override { return angler_; }
  Hook* getHook() const override { return hook_; }
  VRope* getLine() const override { return line_; }
  bool isPaused() const override { return paused_; }
  bool isDragging() const override { return dragging_; }
  void warnOfHealth(bool aloud) override { gameTextEffect(Warning, aloud); }
  void stopHealthWarning() override { gameTextEffectStop(true); }
  void hookDrifted(float way) override { lastTouch_.y += way; }
  void removeGoodsObject(GoodsObject* goods) override;
  void catchGoods(int type, int value) override;

  // Where a blow has landed.
  static void showSpark(Node* parent, Vec2 place);
  // How long a close-up lasts in the world's slow time: a good second of the player's.
  static constexpr double kMoment = 0.002;

 protected:
  // What lies above what.
  struct Depths {
    int angler, line, goods, caption, hud, popup;
  };
  FishingScene(std::string_view layout, Depths depths);
  // The angler, his hook and the line between them.
  void buildAngler(Vec2 angler, Vec2 hook);
  void dropGoods(int type, int value, Vec2 start, bool fromPet = false);
  // A moment later, what still lies on the deck flies to its counter.
  void collectGoods();
  // In percent.
  virtual float scoreBonus() const;
  virtual float goldBonus() const;

  // How far a run has come. Each phase allows what those before it do.
  enum class Phase {
    Still,    // before it begins, after its end, and while a beaten boss is brought aboard
    Rowing,   // the angler follows the finger
    Fishing,  // a tap pulls the rod
    Running   // the clock runs
  };
  // Goes on to that phase, never back.
  void reach(Phase phase) { phase_ = std::max(phase_, phase); }
  static constexpr double kPullsAfter = 1.2;  // seconds from "Ready"

  Widget* panel(std::string_view name) const { return layout_->find<Widget>(name); }
  template <class T = Widget>
  T* hud(std::string_view name) const {
    return hud_->find<T>(name);
  }
  void ask(PopUpUI::Choice cancel, PopUpUI::Choice confirm, const std::string& message, int kind);
  PopUpUI* popup(PopUpUI::Choice cancel, PopUpUI::Choice confirm, const std::string& message, int kind);

  // --- what decides a run is seen from near, while the world all but stands still
  static constexpr float kCloseUp = 1.6f;
  void closeUp(Vec2 shift);
  void endCloseUp(const std::function<void()>& then = [] {});

  // --- little effects that take turns, so that several can be seen at once
  void buildBursts(const char* file, int z);
  void showBurst(Vec2 position, const char* animation, double seconds);

  // --- pause. Whom it holds, whether it may be asked for, and whether the clocks still stand afterwards.
  virtual std::vector<Node*> actors() const;
  virtual bool mayPause() const { return isRunning(); }
  virtual bool standsStill() const { return false; }
  virtual void goOn();

  // --- captions
  static bool isEnd(int effect) { return effect >= Clear && effect <= TimeOver; }
  // The caption that is shown when that one is asked for; 0: none.
  virtual int captionInstead(int effect) { return effect; }
  virtual void captionShown(int /*effect*/) {}
  // Called when "Go!" is over, when the caption of an end begins, and when that is over.
  virtual void startRun() { reach(Phase::Running); }
  virtual void startEnd();
  virtual void gameResult() = 0;
  // Shows the result's panel, festive for who has won. Its restart button ignores touches at first, since the
  // last taps were meant for the water.
  Widget* showResult(bool lost);

  // --- "Again": hearts pay, or dia for who has too few
  struct Price {
    bool hearts;
    int amount;
  };
  virtual Price priceAgain() const = 0;
  void showRestartPrice();
  virtual void checkGameReStart();
  void showShopPopup();
  virtual void restart() = 0;
  // Leaves for the shop.
  virtual void GoToDia() = 0;

  // --- the bars above: the ticks that are left, and a health with a glint at its end
  void writeTime(int left);
  void drawHealth(double health, double full);
  void drawGlint(float percent);
  struct GlintWay {
    float start, perPercent;
    float first, last;  // where it can be seen
  };
  virtual GlintWay glintWay() const = 0;

  // --- the finger
  void listen();
  virtual float hookHighest() const = 0;
  // Whether touches count at all, whether one may move the angler, and whether a tap pulls the rod.
  virtual bool hearsFinger() const { return isRunning(); }
  virtual bool isSteerable() const;
  virtual bool mayPull() const { return phase_ >= Phase::Fishing; }
  // The part of the finger's way that the angler can follow.
  virtual float agility() const { return 1; }
  // He has turned round or walked on.
  virtual void walked(bool /*right*/) {}
  // The touch was meant for something else than the rod.
  virtual bool tookTap(Vec2 /*finger*/) { return false; }
  virtual void pull();
  void turnAngler(bool right);
  // From now on the angler follows the finger from where both are.
  void startDrag(Vec2 finger);

  const Depths depths_;
  // the actors; the layer owns them
  Player* angler_ = nullptr;
  Hook* hook_ = nullptr;
  VRope* line_ = nullptr;
  std::vector<Ptr<GoodsObject>> goods_;
  std::vector<Skeleton*> bursts_;
  // What the run has brought is paid once, at the latest as its ending caption starts.
  Takings won_, paid_;

  Ptr<Widget> layout_;
  Widget* hud_ = nullptr;
  Widget* pausePanel_ = nullptr;
  Weak<Armature> textEffect_;
  Weak<PopUpUI> exitPopup_, networkPopup_;

  Vec2 lastTouch_;
  Phase phase_ = Phase::Still;
  bool paused_ = false, dragging_ = false;
  bool exiting_ = false;  // the next scene is on its way

 private:
  bool touchBegan(const Touch& touch);
  void touchMoved(const Touch& touch);
  void touchEnded(const Touch& touch);
  void touchCancelled(const Touch& touch);
  void dragAngler(Vec2 finger);
  void dragHook(Vec2 finger);
  void textEffectEvent(Armature::Event event, const std::string& animation);
  void schCheckConnect();

  size_t nextBurst_ = 0;
  std::vector<Weak<Node>> pausedNodes_;
  int dragger_ = -1;
  // As the drag began: where the finger and the angler were, and how well he followed.
  float dragFrom_ = 0, anglerFrom_ = 0, dragAgility_ = 1;
  float walkedFrom_ = 0;  // where his last step ended
  bool toldToWait_ = false;
};

}  // namespace game
