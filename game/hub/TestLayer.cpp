/*
 * Wires the buttons of a developer panel straight to changes of the player's data. The numbered
 * buttons take their actions from kDeeds by position, the land buttons come in pairs that open or
 * close one land, and the named ones send requests. Balances change with kSaveLater, so close()
 * asks for a save before the screen goes. A reset runs from the question through the server's
 * answer to wiping the local data and ending the game.
 */
#include "game/hub/TestLayer.h"

#include <algorithm>

#include "engine/Format.h"
#include "engine/Random.h"
#include "game/core/Device.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/PopUpUI.h"

namespace game {

namespace {

constexpr int kLandButtons = 15, kMany = 5000, kMuchDia = 50000, kMuchGold = 3000000, kMuchLevel = 50;
constexpr const char* kPackages[] = {"p_ifuwant", "p_pet", "p_tresure", "p_fish"};
constexpr Press kQuiet{.sound = Sound::None};

void gain(Purse purse, int64_t amount) { data()->addUserData(purse, amount, kSaveLater); }
// Takes no more than there is.
void lose(Purse purse, int64_t amount) { gain(purse, -std::min(data()->getUserData(purse), amount)); }

// Adding leaves the reward as it is; the other way wipes both the count and the reward.
void count(AchieveKind kind, bool more) {
  for (ObjAchieve& record : achievements()->dataAchieve.page(kind)) {
    record.setCount(more ? addInt(record.getCount(), kMany) : 0);
    if (!more) record.setReward(0);
  }
}

// The level is kept when copies are added and goes back to 0 together with the count.
void collect(TrePetSaveKind kind, bool more) {
  for (ObjTrePet& record : player()->dataTrePet.list(kind)) {
    record.setCount(more ? addInt(record.getCount(), kMany) : 0);
    if (!more) record.setLevel(0);
  }
}

// "Button_1" and so on.
void (*const kDeeds[])() = {
    [] {
      gain(Purse::Heart, 20);
      gain(Purse::Gold, kMuchGold);
      for (const char* item : {"spirit", "ship"}) data()->addItem(item, 10);
    },
    [] {
      // Hearts go to zero outright, while lose() stops at the balance: with 1000000 gold it takes
      // 1000000, not 3000000.
      player()->setHeart(0);
      lose(Purse::Gold, kMuchGold);
    },
    [] {
      gain(Purse::Dia, kMuchDia);
      for (Purse stones : {Purse::DStone, Purse::TStone}) gain(stones, kMany);
    },
    [] {
      lose(Purse::Dia, kMuchDia);
      for (Purse stones : {Purse::DStone, Purse::TStone}) lose(stones, kMany);
    },
    [] { gain(Purse::Level, kMuchLevel); },
    [] { player()->setLevel(player()->getLevel() > 2 * kMuchLevel ? player()->getLevel() - kMuchLevel : 1); },
    [] { count(kPageAchieve, true); },
    [] { count(kPageAchieve, false); },
    [] { count(kPageFish, true); },
    [] { count(kPageFish, false); },
    [] { collect(kSavePets, true); },
    [] { collect(kSavePets, false); },
    [] { collect(kSaveTreasures, true); },
    [] { collect(kSaveTreasures, false); },
};

// Closing a land also sets its cloud back to "0", but opening doesn't touch the cloud. A land set
// to kMapCleared still fails a "map" limit in ObjBuild::isLimit, which wants a higher value.
void setLand(int number, bool cleared) {
  ObjMapData* land = player()->dataMap.getMapPage(format("Map%d", number));
  if (!land) return;
  land->map_clear = cleared ? kMapCleared : kMapOpen;
  if (!cleared) land->cloud = std::string("0");
}

// Both bounds can be drawn, so they must follow the size of kPackages.
void sendPackage() { data()->requestSendMail(kPackages[Random::range(0, 3)], 1); }

}  // namespace

TestLayer::TestLayer(MasterScene* hub) : Screen("Csb/TestLayer.csb"), hub_(hub) {
  buttons(this, root(),
          {{"Button_Close", &TestLayer::close},
           {"Button_reset", &TestLayer::askToReset},
           {"Button_name", [] { data()->inappItemApplication("c_nickname", false, {}); }},
           {"Button_item", [] { data()->inappItemApplication("c_gender", false, {}); }},
           {"Button_message", sendPackage}},
          kQuiet);
  // The place in kDeeds decides the button: the first deed belongs to "Button_1". A deed put in
  // the middle moves all later ones to other buttons.
  int number = 0;
  for (auto deed : kDeeds)
    onPress(
        root()->find<Widget>(format("Button_%d", ++number)), [deed](Widget*) { deed(); }, kQuiet);
  for (int land = 1; land <= kLandButtons; ++land)
    for (bool open : {true, false})
      onPress(
          root()->find<Widget>(format(open ? "Button_open_%d" : "Button_close_%d", land)),
          [land, open](Widget*) { setLand(land, open); }, kQuiet);
}

void TestLayer::open(MasterScene* hub) {
  // Looks for the name under which the panel is opened, so a second call doesn't stack another
  // one.
  if (!hub->has("TestLayer")) make<TestLayer>(hub)->openOn(hub, HubLayerZ::Effects, "TestLayer");
}

void TestLayer::close() {
  data()->requestSaveUserData();
  Screen::close();
}

void TestLayer::askToReset() {
  hub_->defaultPopup({}, bind(this, &TestLayer::requesetReset), "Remove this account?", PopUpUI::YesNo);
}

// The account goes, and with it all that this device knows of it.
void TestLayer::requesetReset() {
  // Local data goes only after the server has removed the account. The handler for a refusal is
  // empty, so this device then keeps everything.
  auto removed = [this](const THttpResult&) {
    data()->RequestStopFlag = true;
    GameData::resetGameData();
    // Both callbacks end the game, so it doesn't go on with the wiped data.
    hub_->defaultPopup(&UtilManager::finishGame, &UtilManager::finishGame, "다시 시작해주세요", PopUpUI::Ok);
  };
  ask(data()->request("REMOVE_USERID", {}, {.done = removed, .refused = [](const THttpResult&) {}}));
}

}  // namespace game
