#include "game/ui/Lists.h"

#include <algorithm>

#include "engine/Action.h"
#include "engine/Format.h"
#include "game/ui/Buttons.h"

namespace game {

namespace {

constexpr double kWatchSeconds = 0.1, kTurnSeconds = 0.25;
constexpr float kSlack = 15;  // so near the end nobody needs to be told

void setArrows(const ScrollView& list, Node* left, Node* right) {
  const float x = list.innerPosition().x, end = list.size().width - list.innerSize().width;
  const bool scrolls = end < -kSlack, moved = x < -kSlack;
  left->setVisible(scrolls && moved);
  right->setVisible(scrolls && (!moved || x > end + kSlack));
}

void turnList(ScrollView* list, float way) {
  list->stopScrolling();
  const Vec2 now = list->innerPosition();
  const float end = std::min(list->size().width - list->innerSize().width, 0.0f);
  list->inner()->run(moveTo(kTurnSeconds, {std::clamp(now.x + way, end, 0.0f), now.y}));
}

}  // namespace

Widget* listRow(ListView* list, std::string_view pattern, int number) {
  std::string name = format(pattern, number);
  if (Widget* row = list->item(name)) return row;
  Widget* first = list->item(format(pattern, 1));
  if (!first) return list->find<Widget>(name);
  Ptr<Widget> row = first->clone();
  row->setName(name);
  row->setVisible(true);
  list->append(row);
  return row;
}

void keepRows(ListView* list, int count, int above) {
  above = std::max(above, 0);
  while (list->items() > above + std::max(count, 1)) list->removeItem(list->items() - 1);
  if (list->items() > above) list->item(above)->setVisible(count > 0);
}

void watchArrows(ScrollView* list, Widget* left, Widget* right) {
  for (Widget* arrow : {left, right}) {
    arrow->setVisible(false);
    onPress(arrow, [list, back = arrow == left](Widget*) {
      turnList(list, back ? list->size().width : -list->size().width);
    });
  }
  list->schedule(
      "arrows", kWatchSeconds,
      [list, left = Ptr<Widget>(left), right = Ptr<Widget>(right)](float) { setArrows(*list, left, right); });
}

}  // namespace game
