#pragma once

#include <string>
#include <vector>

#include "game/ui/Screen.h"

namespace game {

class MasterScene;
struct Letter;
struct PieceKind;

// A gift out of the mail whose receiver the player chooses: pieces for a treasure or a pet, catches for the
// fish book, or one costume. The mail goes when the choice is made; without one it stays in the box. Who has
// them all gets dia instead.
class PieceSelectLayer : public Screen {
 public:
  PieceSelectLayer(MasterScene* hub, const std::string& kind, int count, const std::string& grade,
                   const std::string& mailId);
  void onBackKey() override {}
  // Who can still take such a gift, in the order of their cells.
  static std::vector<std::string> takers(std::string_view kind, const std::string& grade);

 private:
  void initListView(const std::vector<std::string>& names);
  void initCell(Widget* cell, const std::string& name);
  void choose(Widget* button, const std::string& name);
  void initInfo();
  void getSelectPiece();
  void take(const Letter& letter, std::function<void()> taken);
  void present();
  void offerDia();
  void leave();

  MasterScene* hub_;
  const PieceKind* kind_;  // null when the game doesn't know it
  const int count_;
  const std::string mailId_;
  std::string chosen_;
  Widget* chosenButton_ = nullptr;
};

}  // namespace game
