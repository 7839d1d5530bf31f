#pragma once

#include <string>

#include "engine/Animation.h"
#include "game/ui/Screen.h"

namespace game {

class MasterScene;

// Celebrates a new pet, ship or treasure, or a pet that grew: light gathers, and what was gained appears with
// its stars and its name. It only shows: whoever opens it has given and saved before.
class SummonLayer : public Screen {
 public:
  struct Gain;  // how each kind of gain is shown

  static Ptr<Screen> pet(MasterScene* hub, const std::string& name, int level, bool isNew);
  static Ptr<Screen> treasure(MasterScene* hub, const std::string& name, int level, bool isNew);
  static Ptr<Screen> ship(MasterScene* hub, const std::string& number);

  SummonLayer(MasterScene* hub, const Gain& gain, const std::string& name, Ptr<Node> item, int stars);
  // The opening of boxes goes on, which has waited for it.
  void close() override;
  void onBackKey() override {}
  void onExit() override;

 private:
  void gather();
  void reveal();

  MasterScene* hub_;
  const Gain& gain_;
  Node* place_;
  Ptr<Node> item_;
  Skeleton* light_ = nullptr;
  std::string name_;
  int stars_;
};

}  // namespace game
