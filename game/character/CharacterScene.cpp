/*
 * Lets a new player choose a figure and a name, has the server make the player, and goes on to the
 * hub. The choice of the figure stays on the device until INIT_PLAYER carries it along with the
 * name. A name passes the checks here, then the question whether it is free, and a free one leads
 * straight to INIT_PLAYER. pendingName_ keeps a second question from starting meanwhile, and made_
 * bars the way back once the player is being made.
 */
#include "game/character/CharacterScene.h"

#include "engine/Animation.h"
#include "engine/Director.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/story/Lessons.h"
#include "game/sync/DataManager.h"
#include "game/sync/LogLine.h"
#include "game/ui/Buttons.h"
#include "game/ui/Pictures.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

struct Look {
  const char* button;
  const char* node;
  const char* skeleton;
  Vec2 place;
  int gender;
  // Text keys, matched by index with kInfoLines: drawCharter walks both arrays together, so they
  // must stay equally long.
  const char* infos[4];
};
constexpr Look kGirl{"Button_Girl",
                     "SpineCatPlayer",
                     "Ani/Princess_main",
                     {295, 340},
                     2,
                     {"Cat_Info_0", "Cat_Info_1", "Cat_Info_2", "Cat_Info_3"}};
// He and the girl share the third line.
constexpr Look kBoy{"Button_Boy",
                    "SpineDogPlayer",
                    "Ani/Prince_main",
                    {287, 340},
                    1,
                    {"Dog_Info_0", "Dog_Info_1", "Cat_Info_2", "Dog_Info_3"}};
// The widgets carry the girl's name but show the lines of whichever figure is chosen.
constexpr const char* kInfoLines[] = {"Text_Info_Girl", "Text_Info_Girl_1", "Text_Info_Girl_2",
                                      "Text_Info_Girl_3"};

}  // namespace

// The figure is kept under its node name, by which drawCharter later finds the one to hide. The
// captured look is one of the two constants above, so the reference stays valid.
Skeleton* CharacterScene::figure(Node* root, bool girl) {
  const Look& look = girl ? kGirl : kBoy;
  return childOf<Skeleton>(root, look.node, 1, [&look] {
    // One path serves both files: Ani/Princess_main gives Ani/Princess_main.json and
    // Ani/Princess_main.atlas.
    const std::string file = look.skeleton;
    Ptr<Skeleton> made = Skeleton::create(file + ".json", file + ".atlas");
    made->setPosition(look.place);
    made->setSkin("basic");
    made->setAnimation("ani_basic", true);
    return made;
  });
}

Ptr<Scene> CharacterScene::createScene() { return make<Scene>(make<CharacterScene>()); }

CharacterScene::CharacterScene() : StartScreen("Csb/CharacterScene.csb") {
  buttons(this, root(),
          {{"Button_Girl", [this] { drawCharter(true); }},
           {"Button_Boy", [this] { drawCharter(false); }},
           {"Button_CreatCharacter", &CharacterScene::drawNickPanel},
           {"Panel_NickName/Button_Yes", &CharacterScene::setNewPlayer},
           {"Panel_NickName/Button_No", &CharacterScene::endNickPanel}});
  // In the layout both buttons look chosen.
  UtilManager::ButtonDisableToNormal(root()->find<Button>(kBoy.button));
  // isGirl_ is already true, so this draws the texts and the figure but returns before it turns
  // the buttons. That is why the boy's button is turned by hand above.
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
  figure(root(), girl)->setVisible(true);
  // The other figure exists only if it has been chosen before; on the first call there is no boy
  // to hide.
  if (Node* hidden = root()->child(other.node)) hidden->setVisible(false);
  // Stores the choice and compares it with the one before. Choosing the same figure again must end
  // here, since each pass below turns both buttons over and would mark the wrong one.
  if (std::exchange(isGirl_, girl) == girl) return;
  for (const Look& look : {kGirl, kBoy})
    UtilManager::ButtonDisableToNormal(root()->find<Button>(look.button));
}

// --- the name

void CharacterScene::drawNickPanel() { root()->find("Panel_NickName")->setVisible(true); }

void CharacterScene::endNickPanel() {
  // INIT_PLAYER is on its way with this name, so the panel stays.
  if (made_) return;
  // The open question goes first: a late answer that the name is free would lead to
  // requestInitPlayer with the name already emptied below.
  HttpData::cancelRequest(this);
  pendingName_.clear();
  Node* panel = root()->find("Panel_NickName");
  panel->setVisible(false);
  panel->find<TextField>("TextField_NickName")->setText("");
}

void CharacterScene::setNewPlayer() {
  // This holds from the question to the end of making the player, because a free name stays in
  // pendingName_. It is emptied when the name is taken or the panel is closed.
  if (!pendingName_.empty()) return;
  const std::string name = root()->find<TextField>("TextField_NickName")->text();
  if (UtilManager::onlySpaces(name)) {
    popup(text("T_Ch_InputName"));
  } else if (texts()->holdsBadWord(name)) {
    popup(text("T_Ch_NoWord"));
  } else {
    pendingName_ = name;
    requestEnableNickName();
  }
}

void CharacterScene::requestEnableNickName() {
  Request question = data()->requestEnableNickName(pendingName_, [this](bool free) {
    if (free) return requestInitPlayer();
    pendingName_.clear();
    popup(text("T_Ch_SameName"));
  });
  // A refused request is something else than a taken name: it goes to exitWithPopup with its code,
  // while a taken name leaves the panel open for another try.
  question.refused = [this](const THttpResult& reply) { exitWithPopup(reply.code); };
  send(this, question);
}

void CharacterScene::requestInitPlayer() {
  // Set before the request goes out, so that endNickPanel can't cancel it.
  made_ = true;
  auto fields = [this](JsonWriter& body) {
    // The name is the one that was asked about, and the gender is read from the chosen look: 2 for
    // the girl, 1 for the boy.
    body.add("nick_name", pendingName_).add("gender", (isGirl_ ? kGirl : kBoy).gender);
  };
  data()->setTutorial(Lesson::Sailing);  // also when the game ends before the answer has come
  send(this, data()->request("INIT_PLAYER", fields,
                             {.done = [this](const THttpResult& reply) { begin(reply.doc); },
                              .refused = [this](const THttpResult& r) { exitWithPopup(r.code); }},
                             kLogin));
}

void CharacterScene::begin(const Json& reply) {
  // The reply's tables and user data are taken in before the hub is created, which would otherwise
  // start without the new player.
  data()->saveDownTables(reply);
  data()->userDataSetup(reply);
  LogLine().balances().send("NewUser");
  phone()->igawFirstTimeExperience("NewUser");
  Director::get().replace(MasterScene::createScene());
}

}  // namespace game
