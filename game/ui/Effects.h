#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <string>

#include "engine/Widget.h"
#include "game/core/Game.h"

namespace game {

// Of titles, and around bright words on the water.
constexpr Color kNavy{18, 50, 79};

// The little jump with which windows open. They hear no touch before they stand still.
void popIn(Node* window);

// A help bubble: fades in, stays a second, fades out. Touched again while it shows, it stays as long once
// more. Where a finger holds it, it stays until it is shown anew.
constexpr double kWhileHeld = std::numeric_limits<double>::infinity(), kToReadSentences = 4.6;
void showBubble(Node* bubble, double seconds = 1);

// A burst of light that fills the screen from `position` on and is gone at once.
void flash(Node* parent, Vec2 position, int z);

// The light, the stars and the sound with which something gains a level, above the others on its panel.
void showLevelUp(Node* panel, Vec2 position, int z = 1);

// The light in which a pet appears, or a fish that it calls.
void showSummoning(Node* figure);

// The arrow of something that can gain a level: shown only then, and stretching upwards again and again.
void beatArrow(Node* arrow, bool canRise);

// The bar of "Csb/LoadingScene.csb", and the fish that pulls it.
void fillLoadingBar(Node* layout, float percent);

// Counts a result up to `total`, a step each frame: about a second and a half however large it is, and a
// little less with a smaller `pace`. `write` makes the text of a number; `then` runs when it is there.
constexpr int kTripPace = 2339, kSweepPace = 1339;
void countUp(Text* text, int64_t total, std::function<std::string(int64_t)> write,
             std::function<void()> then = {}, int pace = kTripPace);

// The animation of "Ani_Effect_Emoticon" that shows a feeling; nothing for a number without one.
std::string getEmoticonType(int type);

}  // namespace game
