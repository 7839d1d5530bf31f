#pragma once

#include <functional>
#include <string>
#include <utility>

#include "game/core/Screen.h"
#include "game/hub/HubScreen.h"

namespace game {

class MainScene;
class MasterScene;

// Every screen that the hub and its lobby can open. What isn't in it doesn't exist: its opener returns before
// it touches anything, its buttons only press, and no red dot points there.
//
// A new screen gets its #include and its line in HubScreens.cpp:
//
//   .upgrade = opens<UpgradeLayer>,
//
// Its constructor takes what stands in the brackets here: the owner first, which outlives it. It is added at
// its place afterwards, closes itself with Screen::close(), and hears Screen::refresh() when what it shows
// has changed. Where that isn't enough, the line can be any function.
struct HubScreens {
  template <class... Arguments>
  using Below = std::function<Ptr<HubScreen>(MasterScene* hub, Arguments...)>;
  template <class... Arguments>
  using OnHub = std::function<Ptr<Screen>(MasterScene* hub, Arguments...)>;
  using OnLobby = std::function<Ptr<Screen>(MainScene* lobby)>;

  // --- in place of the lobby
  Below<bool> map;  // whether it is the tutorial's
  Below<> land, fishBowl, castle;

  // --- over the hub
  OnHub<> gameStart, gameResult;
  OnHub<float> landClear;  // seconds until it closes by itself; 0: never
  OnHub<int> shop, guild;  // the first tab
  OnHub<> guildCreate, rank, otherGames, dailyReward, event, vip, worldBoss;
  // It begins once it has entered the scene; when it closes, the next one that waits follows.
  OnHub<std::string, bool> story;  // its name; whether it is only shown again
  OnHub<int> tutorial;             // its step
  OnHub<std::string> lesson;       // "Tutorial_3", shown again
  OnHub<> summonBox;               // a SummonBox
  OnHub<std::string> shipEffect;
  OnHub<std::string, int, bool> petEffect, treasureEffect;        // name, level, whether it is new
  OnHub<std::string, int, std::string, std::string> pieceSelect;  // kind, count, grade, id of the mail
  OnHub<std::string> nickNameChanger, characterEffect;            // id of the mail
  OnHub<> option, mail;                                           // these two lie over the lobby

  // --- over the lobby
  OnLobby upgrade, ship, pet, treasure, medal, quest, achievements, storySelect;
  // Where the player's crew fishes by itself, behind the lobby's buttons.
  std::function<Ptr<Node>(MainScene* lobby)> dock;
};

const HubScreens& hubScreens();

// The box stays open while it is asked for more.
class SummonBox : public Screen {
 public:
  using Screen::Screen;
  virtual void showSummonBox(int kind, int count, bool again, bool spend) = 0;
  // Goes on after something new has been presented.
  virtual void resumeSummon() = 0;
};

template <class T>
constexpr auto opens = [](auto... arguments) { return make<T>(std::move(arguments)...); };

}  // namespace game
