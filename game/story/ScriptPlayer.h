#pragma once

#include <string>
#include <vector>

#include "engine/Animation.h"
#include "game/core/SoundManager.h"
#include "game/ui/Screen.h"

namespace game {

class MasterScene;
class PlayScene;
class WorldBossScene;

// One line of a script, as it stands in story.json and tutorial.json.
struct ScriptLine {
  std::string T;  // "IN" and "OUT" fade, "0" and "1" speak (the second over a dark scene), "id:x:y" points
  std::string N;  // who speaks; where it is for "IN"; "AUTO" where the game acts without a touch
  std::string D;  // "L" or "R"
  std::string U;  // "T": alone
  std::string S;  // the words
  std::string A;  // the mood
};
// False when the file or the script is missing.
bool readScript(std::string_view file, std::string_view name, std::vector<ScriptLine>& lines);

// Over what a script plays: one of them, which outlives its player.
struct ScriptHost {
  ScriptHost(MasterScene* scene) : hub(scene) {}
  ScriptHost(PlayScene* scene) : stage(scene) {}
  ScriptHost(WorldBossScene* scene) : fight(scene) {}
  MasterScene* hub = nullptr;
  PlayScene* stage = nullptr;
  WorldBossScene* fight = nullptr;
};

// Two people talk, their words are typed out, a touch goes on. Where a line points with a finger, the
// player's touch there lets the game act. What the game does then is up to those who derive from it.
class ScriptPlayer : public Screen {
 public:
  // Ends whatever it waits for and shows the next line.
  void goOn();
  void close() override;
  void onBackKey() override;
  void onEnter() override;
  // The money stays: what she earns meanwhile is seen.
  Bars bars(const Bars& below) const override;

 protected:
  ScriptPlayer(ScriptHost host, bool replay);

  // Once it has entered its scene: reads the lines, or closes.
  virtual void begin() = 0;
  // What the game does at a line that points. A replay asks as well, and must change nothing.
  virtual void perform(int id) = 0;
  // The music of a place.
  virtual void hear(Music) {}
  virtual void skip() { close(); }
  virtual void touched();

  // False, and closing, when there is no such script.
  bool read(std::string_view file, std::string_view name);
  void showLine();
  void showSkip();
  // What played before.
  void restoreMusic();
  // Holds the next line back for a time in which touches do nothing.
  void hold(double seconds, bool hidden = false);

  const ScriptHost host_;
  const bool replay_;
  // Whether a replay stops where the player would have to touch something.
  bool replaysFingers_ = true;

 private:
  struct Side {
    std::string speaker;
    Ptr<Skeleton> figure;
    Vec2 place;
  };
  void buildFinger();
  void buildWords();
  void speak(const ScriptLine& line, bool dark);
  void showSpeaker(const std::string& name, const ScriptLine& line);
  Skeleton* figure(Side& side, const std::string& speaker);
  void typed();
  void hideTalk();
  void setBG(const std::string& place);
  void fade(bool in);
  void point(const ScriptLine& line);
  void act();

  const Music music_;
  std::vector<ScriptLine> lines_;
  size_t next_ = 0;
  Side left_, right_;
  Ptr<Widget> finger_;
  Ptr<Label> words_;
  Vec2 target_;  // where the finger points
  int action_ = 0;
  bool typing_ = false, held_ = false, place_ = false, entered_ = false;
};

}  // namespace game
