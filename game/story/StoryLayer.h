#pragma once

#include <string>
#include <vector>

#include "engine/Animation.h"
#include "game/core/Screen.h"

namespace game {

class MasterScene;
class PlayScene;

// One line of a script, as it stands in story.json.
struct StoryLine {
  std::string T;  // "IN" and "OUT" fade, "0" and "1" speak (the second over a dark scene), "id:x:y" points
  std::string N;  // who speaks; where it is for "IN"
  std::string D;  // "L" or "R"
  std::string U;  // "T": alone
  std::string S;  // the words
  std::string A;  // the mood
};
// False when the file or the script is missing.
bool readScript(std::string_view file, std::string_view name, std::vector<StoryLine>& lines);

// Plays a story: two people talk, their words are typed out, a touch goes on. Where a line points with a
// finger, the player's touch there lets the game act. Made for the hub, or for a stage that waits for it.
class StoryLayer : public Screen {
 public:
  StoryLayer(MasterScene* hub, std::string name, bool replay);
  StoryLayer(PlayScene* stage, std::string name);

  void close() override;
  void onBackKey() override;
  void onEnter() override;

 private:
  StoryLayer(MasterScene* hub, PlayScene* stage, std::string name, bool replay);
  void build();
  void showStory();
  void touched();
  void showLine();
  void speak(const StoryLine& line, bool dark);
  void showSpeaker(const std::string& name, const StoryLine& line);
  void point(const std::string& target, bool byItself);
  void act();
  void perform(int id);
  void giveMedal();
  void setBG(const std::string& place);
  void fade(bool in);
  void wait(float seconds, bool hidden);
  void typed();
  void hideTalk();
  Skeleton* figure(bool left, const std::string& speaker);

  MasterScene* hub_;
  PlayScene* stage_;
  std::string name_;
  bool replay_;
  std::vector<StoryLine> lines_;
  size_t next_ = 0;

  struct Side {
    std::string speaker;
    Ptr<Skeleton> figure;
    Vec2 place;
  };
  Side left_, right_;
  Ptr<Widget> finger_;
  Ptr<Label> words_;
  Vec2 target_;
  int action_ = 0, music_ = 0;
  bool typing_ = false, waiting_ = false, place_ = false, entered_ = false;
};

}  // namespace game
