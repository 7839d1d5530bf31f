#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "engine/Action.h"
#include "engine/Input.h"
#include "engine/Node.h"
#include "engine/Renderer.h"
#include "engine/Scheduler.h"

namespace engine {

class Widget;

constexpr double kFrame = 1.0 / 60;

// Runs the scenes, frame by frame, and gives each touch and the back key to whom it belongs.
class Director {
 public:
  static Director& get();

  Scheduler& scheduler() { return scheduler_; }
  ActionManager& actions() { return actions_; }
  Renderer& renderer() { return renderer_; }

  // The first scene runs at once; later ones take over at the end of the frame, the last of several wins.
  void run(Ptr<Scene> scene);
  void replace(Ptr<Scene> scene) { run(std::move(scene)); }
  Scene* scene() const { return scene_; }

  // No game time passes while paused, and the first frame afterwards has a normal length.
  void pause();
  void resume();
  bool paused() const { return paused_; }

  // Ends the loop after this frame; code after the call still runs.
  void end() { ended_ = true; }
  bool ended() const { return ended_; }
  // As end(), but the launcher builds the application anew.
  void restart();
  bool restarting() const { return restarting_; }

  // What has to happen after `seconds`: as many steps of kFrame as fit, drawn once, then the change of
  // scenes. So the game plays the same on every screen, and only a very long frame slows it down. Without a
  // window the nodes are visited all the same: lists place their items then.
  void frame(double seconds);
  // Of all steps so far. What a finger does is measured by it, not by how often the screen is drawn.
  double seconds() const { return static_cast<double>(steps_) * kFrame; }
  // The running scene, into the renderer.
  void draw();
  // Drops the scene, all timers and actions; after it a new application may start in this process.
  void shutDown();

  // From the window or from a test, in canvas points. While one finger holds a widget, no other gets one, but
  // for a drummed one. A touch elsewhere closes an open text field. However often a device reports, a finger
  // moves once a step, by the way of the whole step. `millis` is when it happened, by whatever clock the
  // device has: a slow screen hears of it late.
  void touchBegan(int id, Vec2 position, uint32_t millis = now());
  void touchMoved(int id, Vec2 position);
  void touchEnded(int id, Vec2 position, uint32_t millis = now());
  void touchCancelled(int id);
  // The widget that would take a touch there; may be null.
  Widget* widgetAt(Vec2 position) const;
  // Whether it would hear that touch. A finger that taps the same place again within a moment means what lay
  // there the first time: whatever has come up since swallows the touch, unless it is wakeful. What
  // ignores touches swallows all.
  bool heeds(Vec2 position) const;
  void backPressed();
  void backReleased();
  // A scroll view takes a touch over: its widget hears "cancelled".
  void takeOver(int touch, Node* by);
  struct Input;

 private:
  Director();
  ~Director();
  static uint32_t now();
  int stepsAfter(double seconds);
  // In this order: fingers, queued functions, replies, chat, ends of sounds, actions, timers.
  void step();
  void change();
  void spreadMoves(int steps);
  void moveFingers();
  void move(int touch, Vec2 position);
  void finish(int touch, TouchPhase phase);
  // Who has the back key: the topmost visible layer with its keys on; may be null.
  Layer* frontLayer() const;

  Scheduler scheduler_;
  ActionManager actions_;
  Renderer renderer_;
  Ptr<Scene> scene_, next_;
  std::unique_ptr<Input> input_;
  int64_t steps_ = 0;
  double owed_ = 0;  // time that has passed but isn't played yet; below 0 when it was played too early
  bool paused_ = false, resumed_ = false, ended_ = false, restarting_ = false;
};

}  // namespace engine
