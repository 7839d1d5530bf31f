#pragma once

#include <string>
#include <vector>

#include "game/hub/StagePlace.h"
#include "game/ui/Screen.h"

namespace game {

class MasterScene;
class PopUpUI;

// The level of players whom a map suits.
constexpr int levelOf(int map) { return map * 10 - 5; }

// What lives under the avatar and what can be won there, with the ways to get it: to fish or, on a cleared
// map, to sweep. It only makes sure that a stage can be paid; the stage takes the price when it begins.
class GameStartLayer : public Screen {
 public:
  explicit GameStartLayer(MasterScene* hub);
  // Writes hearts, tickets and tries anew.
  void refresh() override;
  // Leaves the hub for the stage, whatever it costs.
  void goToGameStart();

 private:
  // --- what waits here
  void initGameInfo();
  void openWindow(const std::vector<std::string>& fish);
  std::string hint() const;
  std::vector<std::string> fishHere() const;
  std::vector<std::string> findsHere() const;
  void schSpot();

  // --- the ways to get it
  void checkGameStart();
  void showGameResult();

  MasterScene* hub_;
  StagePlace place_;
  int map_;
  Weak<PopUpUI> question_;  // whether she pays with diamonds
};

}  // namespace game
