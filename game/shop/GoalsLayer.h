#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/Animation.h"
#include "game/data/DataAchieve.h"
#include "game/ui/Screen.h"

namespace game {

class MainScene;

// Goals that pay dia, one in each row, beside somebody who has something to say about them. What can be taken
// stands at the top when the screen opens.
//
// The widgets of both layouts differ by one word: "ListView_Quest", "ListView_Achievements".
class GoalsLayer : public Screen {
 public:
  // Writes all rows anew; each keeps its place.
  void refresh() override;

 protected:
  struct Guide {
    const char* figure;
    Vec2 place;
    const char* speech;  // "Quest_%d"
  };
  GoalsLayer(MainScene* lobby, std::string_view word, AchieveKind page, const Guide& guide);
  // The subclass's constructor ends with it.
  void show();

  // --- what is special about the goals of each kind
  virtual int reward(const ObjAchieve& record) const = 0;
  // Title, icon and the like; `number` is the row's.
  virtual void write(Widget* row, const ObjAchieve& record, int number) = 0;
  // How far she is, as the row tells it, and how much of the goal needn't be done.
  virtual std::string progress(const ObjAchieve& record, float percent) const;
  virtual int uncounted(const ObjAchieve&) const { return 0; }
  // A reward has been taken: what follows from that.
  virtual void taken() {}

  static bool isDone(const ObjAchieve& record);
  std::string named(std::string_view pattern) const;

 private:
  ObjAchieve* record(const std::string& name) const;
  void drawRow(Widget* row, int number);
  void ask();
  // Gives the dia that it pays.
  int take(const std::string& name);
  void addGuide(const Guide& guide);
  void speak();
  void feel(std::string_view emotion);

  MainScene* lobby_;
  std::string word_;
  AchieveKind page_;
  std::vector<std::string> records_;
  Skeleton* guide_ = nullptr;
  const char* speech_;
  bool speaks_ = true;
};

// What an achievement's next step pays, in dia.
int achievementReward(const ObjAchieve& record);

// All that a player has ever done, in steps that pay more and more.
class AchievementsLayer : public GoalsLayer {
 public:
  explicit AchievementsLayer(MainScene* lobby);
  void close() override;

 private:
  int reward(const ObjAchieve& record) const override { return achievementReward(record); }
  void write(Widget* row, const ObjAchieve& record, int number) override;
  std::string progress(const ObjAchieve& record, float percent) const override;
};

// Today's jobs, and a last one for who has done all others.
class QuestLayer : public GoalsLayer {
 public:
  explicit QuestLayer(MainScene* lobby);
  void close() override;

 private:
  int reward(const ObjAchieve& record) const override;
  void write(Widget* row, const ObjAchieve& record, int number) override;
  int uncounted(const ObjAchieve& record) const override;
  void taken() override;
};

}  // namespace game
