#include "game/character/CharacterScene.h"

#include <algorithm>

#include "engine/Animation.h"
#include "engine/Director.h"
#include "game/core/Buttons.h"
#include "game/core/LogLine.h"
#include "game/core/NativeManager.h"
#include "game/core/UtilManager.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr int kFirstTutorialStep = 1;

struct Look {
  const char* button;
  const char* node;
  const char* skeleton;
  Vec2 place;
  int gender;
  const char* infos[4];
};
constexpr Look kGirl{"Button_Girl",
                     "SpineCatPlayer",
                     "Ani/Princess_main",
                     {295, 280},
                     2,
                     {"Cat_Info_0", "Cat_Info_1", "Cat_Info_2", "Cat_Info_3"}};
constexpr Look kBoy{"Button_Boy",
                    "SpineDogPlayer",
                    "Ani/Prince_main",
                    {287, 280},
                    1,
                    {"Dog_Info_0", "Dog_Info_1", "Cat_Info_2", "Dog_Info_3"}};
constexpr float kFigureScale = 1.3f;  // down to the lower edge
constexpr const char* kInfoLines[] = {"Text_Info_Girl", "Text_Info_Girl_1", "Text_Info_Girl_2",
                                      "Text_Info_Girl_3"};

Node* figure(Node* root, const Look& look) {
  if (Node* there = root->child(look.node)) return there;
  const std::string file = look.skeleton;
  Ptr<Skeleton> made = Skeleton::create(file + ".json", file + ".atlas");
  made->setPosition(look.place);
  made->setAnchor({0.5f, 0.5f});
  made->setScale(kFigureScale);
  made->setSkin("basic");
  made->setAnimation("ani_basic", true);
  root->add(made, 1, -1, look.node);
  return made;
}

bool holdsBadWord(const std::string& name) {
  const std::vector<std::string>& words = data()->badWords();
  return std::any_of(words.begin(), words.end(),
                     [&](const std::string& word) { return !word.empty() && name.find(word) != name.npos; });
}

}  // namespace

Ptr<Scene> CharacterScene::createScene() {
  Ptr<Scene> scene = make<Scene>();
  scene->add(make<CharacterScene>());
  return scene;
}

CharacterScene::CharacterScene() : StartScreen("Csb/CharacterScene.csb") {
  buttons(this, root(),
          {{"Button_Girl", [this] { drawCharter(true); }},
           {"Button_Boy", [this] { drawCharter(false); }},
           {"Button_CreatCharacter", &CharacterScene::drawNickPanel},
           {"Panel_NickName/Button_Yes", &CharacterScene::setNewPlayer},
           {"Panel_NickName/Button_No", &CharacterScene::endNickPanel}});
  // Both come lit out of the layout.
  UtilManager::ButtonDisableToNormal(root()->find<Button>(kBoy.button));
  drawCharter(true);
  phone()->igawFirstTimeExperience("First_Game");
}

void CharacterScene::onBackKey() {
  phone()->igawPrepareEndPopup();
  askToQuit([] { phone()->igawCancelEnd(); });
}

void CharacterScene::drawCharter(bool girl) {
  const Look &chosen = girl ? kGirl : kBoy, &other = girl ? kBoy : kGirl;
  Node* info = root()->find("Panel_CharacterInfo");
  for (size_t line = 0; line < std::size(kInfoLines); ++line)
    info->find<Text>(kInfoLines[line])->setText(text(chosen.infos[line]));
  figure(root(), chosen)->setVisible(true);
  if (Node* hidden = root()->child(other.node)) hidden->setVisible(false);
  if (std::exchange(isGirl_, girl) == girl) return;
  for (const Look& look : {kGirl, kBoy})
    UtilManager::ButtonDisableToNormal(root()->find<Button>(look.button));
}

// --- the name

void CharacterScene::drawNickPanel() { root()->find("Panel_NickName")->setVisible(true); }

void CharacterScene::endNickPanel() {
  Node* panel = root()->find("Panel_NickName");
  panel->setVisible(false);
  panel->find<TextField>("TextField_NickName")->setText("");
}

void CharacterScene::setNewPlayer() {
  if (!pendingName_.empty()) return;
  const std::string name = root()->find<TextField>("TextField_NickName")->text();
  if (UtilManager::onlySpaces(name)) {
    popup(text("T_Ch_InputName"));
  } else if (holdsBadWord(name)) {
    popup(text("T_Ch_NoWord"));
  } else {
    pendingName_ = name;
    requestEnableNickName();
  }
}

void CharacterScene::requestEnableNickName() {
  auto ask = [this](JsonWriter& body) {
    body.add("request_type", "ENABLE_NICKNAME");
    data()->writeDefault(body, true, false);
    body.add("nick_name", pendingName_);
  };
  auto answered = [this](const THttpResult& reply) {
    if (reply.doc.flag("data")) return requestInitPlayer();
    pendingName_.clear();
    popup(text("T_Ch_SameName"));
  };
  send(this,
       {.body = ask, .done = answered, .refused = [this](const THttpResult& r) { exitWithPopup(r.code); }});
}

void CharacterScene::requestInitPlayer() {
  auto ask = [this](JsonWriter& body) {
    body.add("request_type", "INIT_PLAYER").add("setplayer", true);
    data()->writeDefault(body, true, false);
    body.add("nick_name", pendingName_).add("gender", (isGirl_ ? kGirl : kBoy).gender);
  };
  send(this, {.body = ask,
              .done = [this](const THttpResult& reply) { begin(reply.doc); },
              .refused = [this](const THttpResult& r) { exitWithPopup(r.code); }});
}

void CharacterScene::begin(const Json& reply) {
  player()->saveDownTables(reply);
  data()->userDataSetup(reply);
  LogLine().balances().send("NewUser");
  phone()->igawFirstTimeExperience("NewUser");
  data()->setTutorial(kFirstTutorialStep);
  Director::get().replace(MasterScene::createScene());
}

}  // namespace game
