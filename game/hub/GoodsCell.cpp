#include "game/hub/GoodsCell.h"

#include <utility>

namespace game {

namespace {

constexpr Vec2 kPiecePlace{15, 85};
constexpr const char* kPieces[] = {"", "Icon_Piece_Fish.png", "Icon_Piece_Pet.png",
                                   "Icon_Piece_Treasure.png"};

// By a word in the picture's name.
constexpr std::pair<std::string_view, const char*> kGrades[] = {
    {"Legend", "Kit_Grade_Legend.png"}, {"Icon_Pet_", "Kit_Grade_Legend.png"},
    {"Hero", "Kit_Grade_Hero.png"},     {"TovelStone", "Kit_Grade_Hero.png"},
    {"Rare", "Kit_Grade_Rare.png"},     {"Dia", "Kit_Grade_Rare.png"}};

const char* gradeOf(std::string_view icon) {
  for (const auto& [word, frame] : kGrades)
    if (icon.find(word) != icon.npos) return frame;
  return "Kit_Grade_Normal.png";
}

}  // namespace

void showGoods(Widget* cell, const std::string& icon, Piece piece) {
  auto* picture = cell->find<Picture>("Icon");
  picture->setPicture(icon);
  cell->find<Picture>("Grade")->setPicture(gradeOf(icon));
  if (Node* before = picture->child("piece")) before->removeFromParent();
  if (piece == Piece::None) return;
  Ptr<Sprite> mark = Sprite::create(kPieces[static_cast<int>(piece)]);
  mark->setPosition(kPiecePlace);
  picture->add(mark, 1, -1, "piece");
}

}  // namespace game
