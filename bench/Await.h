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

// What the work takes, to the last pixel.
template <class F>
double secondsOf(F work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  await(windowRenderer());
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Plays a second: what each of its frames takes.
inline double secondsPerFrame(engine::Driver& driver) {
  constexpr int kSecond = 60;  // frames
  const double all = secondsOf([&] {
    for (int frame = 0; frame < kSecond; ++frame) {
      driver.clock().advance(engine::kFrame);
      engine::Director::get().frame(engine::kFrame);
    }
  });
  return all / kSecond;
}
