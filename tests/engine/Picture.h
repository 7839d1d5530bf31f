#pragma once

#include <SDL_image.h>

#include <filesystem>
#include <string>

// Writes a PNG of one colour.
inline void putPicture(const std::string& path, int width, int height, uint32_t rgba = 0xffffffff) {
  std::filesystem::create_directories(std::filesystem::path(path).parent_path());
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA8888);
  SDL_FillRect(surface, nullptr, rgba);
  IMG_SavePNG(surface, path.c_str());
  SDL_FreeSurface(surface);
}
