/*
 * Matches a list's rows to its data, with row 1 as the template, and polls the scroll position for
 * the arrows. fillRows has listRow find or clone each row in turn, then keepRows trims from the
 * back and spares the template.
 */
#include "game/ui/Lists.h"

#include "engine/Format.h"

namespace game {

namespace {

constexpr double kWatchSeconds = 0.1;
constexpr float kSlack = 15;  // so near the end nobody needs to be told

void setArrows(const ScrollView& list, Node* left, Node* right) {
  // `x` runs from 0 down to `end`: a view of 400 over 1000 of content ends at -600. There the left
  // arrow shows below -15, the right one above -585.
  const float x = list.innerPosition().x, end = list.size().width - list.innerSize().width;
  const bool scrolls = end < -kSlack, moved = x < -kSlack;
  left->setVisible(scrolls && moved);
  right->setVisible(scrolls && (!moved || x > end + kSlack));
}

}  // namespace

Widget* listRow(ListView* list, std::string_view pattern, int number) {
  std::string name = format(pattern, number);
  if (Widget* row = list->item(name)) return row;
  Widget* first = list->item(format(pattern, 1));
  if (!first) return list->find<Widget>(name);
  Ptr<Widget> row = first->clone();
  row->setName(name);
  // The template may be hidden, as keepRows leaves it for an empty list.
  row->setVisible(true);
  list->append(row);
  return row;
}

void keepRows(ListView* list, int count, int above) {
  above = std::max(above, 0);
  while (list->items() > above + std::max(count, 1)) list->removeItem(list->items() - 1);
  if (list->items() > above) list->item(above)->setVisible(count > 0);
}

void watchArrows(ScrollView* list, Node* left, Node* right) {
  left->setVisible(false);
  right->setVisible(false);
  list->schedule("arrows", kWatchSeconds, [list, left = Ptr<Node>(left), right = Ptr<Node>(right)](float) {
    setArrows(*list, left, right);
  });
}

}  // namespace game
