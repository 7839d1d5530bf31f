#pragma once

#include <SDL.h>

#include "engine/Director.h"

// The work of one frame is over when its last pixel is drawn.
inline void await(SDL_Renderer* renderer) {
  uint32_t pixel = 0;
  SDL_Rect corner{0, 0, 1, 1};
  SDL_RenderReadPixels(renderer, &corner, SDL_PIXELFORMAT_RGBA32, &pixel, 4);
}

// That of the game's window.
inline SDL_Renderer* windowRenderer() {
  return SDL_GetRenderer(static_cast<SDL_Window*>(engine::Director::get().renderer().window()));
}
