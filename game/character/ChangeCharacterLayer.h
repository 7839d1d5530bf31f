#pragma once

#include <string>

#include "game/ui/Screen.h"

namespace game {

class MasterScene;

// What the two tickets out of the mail do: one gives the player another name, the other turns the girl into
// the boy and back, after which the game starts anew. The ticket is spent when the server has the change.
class ChangeCharacterLayer : public Screen {
 public:
  static Ptr<Screen> showNickNameChanger(MasterScene* hub, const std::string& mailId);
  static Ptr<Screen> showCharacterEffect(MasterScene* hub, const std::string& mailId);
  ChangeCharacterLayer(MasterScene* hub, const std::string& mailId);
  void onBackKey() override {}

 private:
  // --- the name
  void askForName();
  void checkEnable();
  void requestEnableNickName();

  // --- the gender
  void transform();
  void changeGender();

  void save(const std::string& name, int gender, void (ChangeCharacterLayer::*then)());
  void nameChanged();
  void genderChanged();

  MasterScene* hub_;
  const std::string mailId_;
  // The name that the server is asked about. What is typed meanwhile doesn't count.
  std::string pendingName_;
};

}  // namespace game
