/*
 * Fills a surface with equal columns and saves it, making the folders on the way, so that tests
 * know the colour of each pixel they load.
 */
#pragma once

#include <SDL_image.h>

#include <filesystem>
#include <string>
#include <vector>

#include "engine/Geometry.h"

// Writes a PNG of columns, each of one colour and `width` pixels wide.
inline void putPicture(const std::string& path, const std::vector<engine::Color>& columns = {engine::kWhite},
                       int width = 10, int height = 10) {
  int whole = static_cast<int>(columns.size()) * width;
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, whole, height, 32, SDL_PIXELFORMAT_RGBA32);
  for (int i = 0; const engine::Color& c : columns) {
    SDL_Rect rect{i++ * width, 0, width, height};
    // Filling replaces pixels instead of blending, so a translucent colour keeps its alpha in the
    // file.
    SDL_FillRect(surface, &rect, SDL_MapRGBA(surface->format, c.r, c.g, c.b, c.a));
  }
  std::filesystem::create_directories(std::filesystem::path(path).parent_path());
  IMG_SavePNG(surface, path.c_str());
  SDL_FreeSurface(surface);
}
