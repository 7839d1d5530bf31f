#pragma once

#include <string>

#include "game/core/Screen.h"

namespace game {

class MasterScene;
struct PieceKind;

// A gift out of the mail whose receiver the player chooses: pieces for a treasure or a pet, catches for the
// fish book, or one costume. The mail goes when the choice is made; without one it stays in the box.
class PieceSelectLayer : public Screen {
 public:
  PieceSelectLayer(MasterScene* hub, const std::string& kind, int count, const std::string& grade,
                   const std::string& mailId);
  void onBackKey() override {}

 private:
  void initListView(const std::string& grade);
  void initCell(Widget* cell, const std::string& name);
  void choose(Widget* button, const std::string& name);
  void initInfo();
  void getSelectPiece();
  void present();
  void leave();

  MasterScene* hub_;
  const PieceKind* kind_;  // null when nobody knows it
  const int count_;
  const std::string mailId_;
  std::string chosen_;
  Widget* chosenButton_ = nullptr;
};

}  // namespace game
