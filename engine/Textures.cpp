/*
 * Loads pictures once per path and caches them with a stamp of their file. For a PNG, load reads
 * only the size and notes the path; Renderer::read later decodes such files side by side and
 * uploads them. Other pictures are decoded on the spot. Colours are multiplied by alpha before
 * they are uploaded here. Two counters follow the bytes of textures: measured and shown add to
 * them and the destructor subtracts, so a texture has to be measured before it is shown.
 */
#include <SDL.h>
#include <SDL_image.h>
#include <sys/stat.h>

#include <cstring>
#include <future>
#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Json.h"
#include "engine/Sprite.h"

namespace engine {

namespace {

// Tells a file from the one that was written over it.
struct Stamp {
  int64_t node = 0, size = 0, seconds = 0, nanoseconds = 0;
  bool operator==(const Stamp&) const = default;
};

// All zeros when stat fails, so two failed calls compare equal and such a file counts as
// unchanged.
Stamp stampOf(const std::string& path) {
  struct stat s {};
  if (stat(path.c_str(), &s) != 0) return {};
  return {static_cast<int64_t>(s.st_ino), s.st_size, s.st_mtim.tv_sec, s.st_mtim.tv_nsec};
}

struct Known {
  Ptr<Texture> held;
  Weak<Texture> texture;  // somebody may still show what is no longer held here
  Stamp stamp;
};

// Made with new and never deleted, so that no cached texture is destroyed while the program's
// statics are torn down; its destructor needs the Director.
std::map<std::string, Known, std::less<>>& cache() {
  static auto* all = new std::map<std::string, Known, std::less<>>;
  return *all;
}

// In place. Most pixels of our pictures are clear or opaque.
void premultiply(uint8_t* rgba, size_t pixels) {
  for (uint8_t *pixel = rgba, *end = rgba + pixels * 4; pixel != end; pixel += 4) {
    const unsigned alpha = pixel[3];
    if (alpha == 255) continue;
    // Adding 127 rounds to the nearest: 150 at alpha 100 gives 15127 / 255 = 59, where plain
    // division would give 58.
    for (int c = 0; c < 3; ++c) pixel[c] = static_cast<uint8_t>((pixel[c] * alpha + 127) / 255);
  }
}

std::vector<uint8_t> premultiplied(const uint8_t* rgba, size_t pixels) {
  std::vector<uint8_t> out(rgba, rgba + pixels * 4);
  premultiply(out.data(), pixels);
  return out;
}

// With its colours premultiplied; null when the file can't be read.
using Picture = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;
Picture decode(const std::string& path) {
  Picture picture(IMG_Load(path.c_str()), SDL_FreeSurface);
  // The new surface is made before reset frees the old one. A failed conversion leaves null, which
  // the next check catches.
  if (picture && picture->format->format != SDL_PIXELFORMAT_RGBA32)
    picture.reset(SDL_ConvertSurfaceFormat(picture.get(), SDL_PIXELFORMAT_RGBA32, 0));
  // Rows of 4-byte pixels have no padding.
  if (picture)
    premultiply(static_cast<uint8_t*>(picture->pixels),
                static_cast<size_t>(picture->w) * static_cast<size_t>(picture->h));
  return picture;
}

// From the head of a PNG, so that logic without a window needs no decoding.
bool measure(const std::string& path, int& width, int& height) {
  uint8_t head[24];
  SDL_RWops* file = SDL_RWFromFile(path.c_str(), "rb");
  if (!file) return false;
  bool png = SDL_RWread(file, head, 1, sizeof head) == sizeof head && std::memcmp(head, "\x89PNG", 4) == 0;
  SDL_RWclose(file);
  if (!png) return false;
  // PNG stores width and height at bytes 16 and 20, highest byte first: 0, 0, 1, 0 is 256. A set
  // top bit makes the result negative, and the last line refuses it.
  auto number = [&](int at) {
    return head[at] << 24 | head[at + 1] << 16 | head[at + 2] << 8 | head[at + 3];
  };
  width = number(16);
  height = number(20);
  return width > 0 && height > 0;
}

// Pixels a point of single pictures, by file name.
float scaleOf(std::string_view file) {
  // The parsed scales are kept until the search paths lead to another file; a change within the
  // same file isn't noticed.
  static std::string from;
  static Json scales;
  std::string path = Files::find("scales.json").value_or("");
  if (path != from) {
    from = path;
    scales = path.empty() ? Json() : Json::parse(Files::read(path).value_or(""));
  }
  double scale = scales.number(file, 1);
  return scale > 0 ? static_cast<float>(scale) : 1;
}

// A texture's share is worked out again from its size when it dies, so the size must not change
// after measured.
size_t living = 0, onCard = 0;  // bytes of all textures

size_t sizeOf(const Texture& texture) {
  return static_cast<size_t>(texture.width()) * static_cast<size_t>(texture.height()) * 4;
}

}  // namespace

Texture::~Texture() {
  living -= sizeOf(*this);
  if (handle_) onCard -= sizeOf(*this);
  for (void* handle : {handle_, smaller_[0], smaller_[1]})
    if (handle) Director::get().renderer().drop(handle);
}

void Texture::measured(int width, int height) {
  width_ = width;
  height_ = height;
  living += sizeOf(*this);
}

void Texture::shown(void* handle) const {
  handle_ = handle;
  if (handle) onCard += sizeOf(*this);
}

// Decoding runs on a thread for each picture, while the uploads stay on the calling thread and
// follow the order of the list. A picture whose size no longer matches what was measured is
// refused, since the texture's size has been handed out already. The path is cleared after a
// failure, too.
void Renderer::read(const std::vector<Ptr<const Texture>>& textures) const {
  std::vector<std::future<Picture>> pictures;
  for (const auto& texture : textures)
    pictures.push_back(std::async(std::launch::async, decode, texture->file_));
  for (size_t i = 0; i < textures.size(); ++i) {
    const Texture& texture = *textures[i];
    const Picture picture = pictures[i].get();
    if (picture && picture->w == texture.width_ && picture->h == texture.height_)
      texture.shown(upload(static_cast<const uint8_t*>(picture->pixels), picture->w, picture->h));
    else
      warn("Unreadable picture: " + texture.file_);
    texture.file_.clear();
  }
}

Ptr<Texture> Textures::load(std::string_view file) {
  std::optional<std::string> path = Files::find(file);
  if (!path) {
    warn("Missing picture: " + std::string(file));
    return nullptr;
  }
  // Taken before the file is read: if it is overwritten meanwhile, the next load sees another
  // stamp and reads it again.
  Stamp stamp = stampOf(*path);
  Known& known = cache()[*path];
  // A texture that was forgotten but is still shown somewhere is taken back instead of loaded
  // twice. With another stamp a new texture takes its place here, and the old one lives on with
  // its holders.
  if (known.texture && known.stamp == stamp) {
    known.held = known.texture.get();
    return known.held;
  }

  const Renderer& renderer = Director::get().renderer();
  Ptr<Texture> texture = make<Texture>();
  int width = 0, height = 0;
  if (measure(*path, width, height)) {
    texture->measured(width, height);
    texture->file_ = *path;
  } else {
    const Picture picture = decode(*path);
    if (!picture) {
      warn("Unreadable picture: " + *path);
      // The lookup above made the entry, so it has to go again; the reference to it is dead from
      // here on.
      cache().erase(*path);
      return nullptr;
    }
    texture->measured(picture->w, picture->h);
    texture->shown(renderer.upload(static_cast<const uint8_t*>(picture->pixels), picture->w, picture->h));
    if (!renderer.isOpen()) texture->file_ = *path;
  }
  texture->scale_ = scaleOf(file);
  known = {texture, texture, stamp};
  return texture;
}

void Textures::warm(std::string_view file) {
  const Renderer& renderer = Director::get().renderer();
  if (!renderer.isOpen()) return;
  if (Ptr<Texture> texture = load(file)) renderer.handle(*texture);
}

void Textures::forget(std::string_view file) {
  std::optional<std::string> path = Files::find(file);
  // A file that is gone can't be found any more, so its name is tried as the key itself.
  auto at = cache().find(path ? std::string_view(*path) : file);
  if (at == cache().end()) return;
  at->second.held = nullptr;
  if (!at->second.texture) cache().erase(at);
}

void Textures::forgetUnused() {
  for (auto at = cache().begin(); at != cache().end();) {
    Known& known = at->second;
    // One reference means that only this cache holds it. Letting go empties the weak pointer as
    // well, and the next line then erases the entry.
    if (known.held && known.held->references() == 1) known.held = nullptr;
    at = known.texture ? std::next(at) : cache().erase(at);
  }
}

Ptr<Texture> Textures::fromPixels(const uint8_t* rgba, int width, int height, float pixelsPerPoint) {
  Ptr<Texture> texture = make<Texture>();
  texture->measured(width, height);
  texture->scale_ = pixelsPerPoint;
  size_t pixels = static_cast<size_t>(width) * static_cast<size_t>(height);
  texture->shown(Director::get().renderer().upload(premultiplied(rgba, pixels).data(), width, height));
  return texture;
}

// The new pixels are premultiplied like those of the first upload, or the patch would blend
// differently. Without a handle there is nothing to update.
void Textures::write(const Texture& texture, int x, int y, int width, int height, const uint8_t* rgba) {
  if (!texture.handle_) return;
  SDL_Rect rect{x, y, width, height};
  size_t pixels = static_cast<size_t>(width) * static_cast<size_t>(height);
  SDL_UpdateTexture(static_cast<SDL_Texture*>(texture.handle_), &rect, premultiplied(rgba, pixels).data(),
                    width * 4);
}

void Textures::setScale(Texture& texture, float pixelsPerPoint) { texture.scale_ = pixelsPerPoint; }

size_t Textures::bytes() { return living; }
size_t Textures::bytesOnCard() { return onCard; }

}  // namespace engine
