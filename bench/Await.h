#pragma once

#include <SDL.h>

#include <chrono>

#include "engine/Driver.h"

// The work of one frame is over when its last pixel is drawn.
inline void await(SDL_Renderer* renderer) {
  uint32_t pixel = 0;
  SDL_Rect corner{0, 0, 1, 1};
  SDL_RenderReadPixels(renderer, &corner, SDL_PIXELFORMAT_RGBA32, &pixel, 4);
}

inline SDL_Renderer* windowRenderer() {
  return SDL_GetRenderer(static_cast<SDL_Window*>(engine::Director::get().renderer().window()));
}

// Plays a second: what each of its frames takes, from the timers to the last pixel.
inline double secondsPerFrame(engine::Driver& driver) {
  constexpr int kSecond = 60;  // frames
  const auto start = std::chrono::steady_clock::now();
  for (int frame = 0; frame < kSecond; ++frame) {
    driver.clock().advance(engine::kFrame);
    engine::Director::get().frame(engine::kFrame);
  }
  await(windowRenderer());
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() / kSecond;
}
