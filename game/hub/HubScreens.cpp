#include "game/hub/HubScreens.h"

namespace game {

// One line for each screen, in the order of the header.
const HubScreens& hubScreens() {
  static const HubScreens table{

      // --- in place of the lobby

      // --- over the hub

      // --- over the lobby

  };
  return table;
}

}  // namespace game
