#pragma once

#include <string_view>

#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

// Row `number` of a list whose items are called "Panel_%d", or whatever `pattern` says. One that isn't there
// yet is cloned from row 1, the layout's own, and appended; its buttons must be wired again.
Widget* listRow(ListView* list, std::string_view pattern, int number);
// Removes the rows behind the first `count`; the first stays, hidden when `count` is 0. `above` items of the
// list stand before them and are none.
void keepRows(ListView* list, int count, int above = 0);
// One row for each item; `draw(row, item)` writes it and wires its buttons.
template <class Items, class Draw>
void fillRows(ListView* list, std::string_view pattern, const Items& items, Draw draw) {
  int count = 0;
  for (const auto& item : items) draw(listRow(list, pattern, ++count), item);
  keepRows(list, count, list->indexOf(listRow(list, pattern, 1)));
}

// Shows the arrows at the ends of a horizontal list as long as there is more to see on their side. A list
// that fits into its view has none.
void watchArrows(ScrollView* list, Node* left, Node* right);

}  // namespace game
