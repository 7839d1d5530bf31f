#pragma once

#include <string>

namespace phone {

// Plays the game by touching its real widgets, from the logo to every screen, and writes a picture of each
// into `folder`, and beside them in tour.txt what no picture tells. False when a screen doesn't appear,
// something is missing, a text leaves its box, or the game ends. `language` is a device's language code: ko,
// en, ja, zh, tw. With `from`, the tour begins with the picture of that name, or with what leads to it.
bool playTour(const std::string& folder, const std::string& language, const std::string& from = {});

}  // namespace phone
