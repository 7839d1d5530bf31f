#pragma once

// The engine's names are the game's own words everywhere below this folder.
namespace engine {}
namespace game {
using namespace engine;
}
