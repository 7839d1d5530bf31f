#pragma once

#include <string>

#include "engine/Animation.h"
#include "game/hub/StartScreen.h"

namespace game {

// Where a new player begins: a girl or a boy, and a name that nobody has. The server makes the player, and
// the hub follows.
class CharacterScene : public StartScreen {
 public:
  static Ptr<Scene> createScene();
  // The girl or the boy, in this screen's layout, which the change of a character shows again.
  static Skeleton* figure(Node* root, bool girl);
  CharacterScene();
  void onBackKey() override;

 private:
  void drawCharter(bool girl);

  // --- the name
  void drawNickPanel();
  void endNickPanel();
  void setNewPlayer();
  void requestEnableNickName();
  void requestInitPlayer();
  void begin(const Json& reply);

  bool isGirl_ = true;
  // The name that the server is asked about or makes a player of. What is typed meanwhile doesn't count.
  std::string pendingName_;
  bool made_ = false;  // the server has been told to make her: nothing is taken back any more
};

}  // namespace game
