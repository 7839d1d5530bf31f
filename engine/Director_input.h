#pragma once

#include <map>
#include <vector>

#include "engine/Director.h"
#include "engine/Widget.h"

namespace engine {

// Whether letting go there presses the widget.
bool isOn(const Widget& widget, const Touch& touch);

// Who hears the fingers that are down, and the back key while it is pressed.
struct Director::Input {
  struct Heard {
    Weak<Node> node;
    Ptr<TouchListener> listener;
  };
  // Who would have heard a touch there.
  struct Spot {
    Vec2 place;
    Weak<Node> hearer;
  };
  struct Finger {
    Touch touch;
    uint32_t began = 0;
    std::vector<Vec2> way;  // where it has been since the last step
    Weak<Widget> widget;
    std::vector<Weak<ScrollView>> views;  // around the widget, the innermost first
    std::vector<Heard> listeners;
    std::vector<Spot> ground;  // under it and beside it, when it came down
  };
  struct Tap {
    double seconds = -1;
    std::vector<Spot> ground;
  };
  std::map<int, Finger> fingers;
  Tap lastTap;
  Weak<Layer> backLayer;
};

}  // namespace engine
