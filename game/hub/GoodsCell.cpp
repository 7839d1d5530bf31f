/*
 * Dresses a list cell by the name of its picture alone: a table of words picks the frame, and the
 * caller's piece the mark.
 */
#include "game/hub/GoodsCell.h"

#include <utility>

namespace game {

namespace {

// The frames, by a word in the name of the picture.
constexpr std::pair<std::string_view, const char*> kGrades[] = {
    {"Legend", "Kit_Grade_Legend.png"}, {"Icon_Pet_", "Kit_Grade_Legend.png"},
    {"Hero", "Kit_Grade_Hero.png"},     {"TovelStone", "Kit_Grade_Hero.png"},
    {"Darksoul", "Kit_Grade_Hero.png"}, {"Rare", "Kit_Grade_Rare.png"},
    {"Dia", "Kit_Grade_Rare.png"}};

// The first word in the table's order wins, so a pet gets the legend frame whatever follows
// "Icon_Pet_". "Icon_Get_Dia.png" gets the rare one.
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
  markPiece(picture, piece);
}

}  // namespace game
