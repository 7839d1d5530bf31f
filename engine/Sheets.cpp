/*
 * Keeps the loaded picture sheets and finds frames by name in them, or makes frames from single
 * textures. add() reads a property list with its picture once and counts further calls; remove()
 * counts down and drops the frames with the last. A sheet and the index by name share the same
 * frame objects, so both must change together. Nothing here locks, so calls must not overlap
 * between threads.
 */
#include <algorithm>
#include <array>
#include <charconv>
#include <cstring>
#include <pugixml.hpp>
#include <unordered_map>
#include <utility>

#include "engine/Files.h"
#include "engine/PropertyList.h"
#include "engine/Sprite.h"

namespace engine {

namespace {

// Lets the maps be searched with a string_view without making a string for it. This needs
// std::equal_to<> beside it in the map.
struct Hash {
  using is_transparent = void;
  size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
template <class T>
using ByName = std::unordered_map<std::string, T, Hash, std::equal_to<>>;

struct Sheet {
  int count = 0;
  std::string picture;
  std::vector<FramePtr> frames;
};

struct AllSheets {
  ByName<Sheet> sheets;
  // A picture may stand in several sheets.
  ByName<std::vector<FramePtr>> frames;
};

AllSheets& all() {
  // Never deleted, so that it still stands while other statics are destroyed at exit.
  static auto* sheets = new AllSheets;
  return *sheets;
}

// The numbers in a text such as "{{2,4},{60,32}}".
template <size_t N>
std::array<float, N> numbers(std::string_view text) {
  std::array<float, N> result{};
  const char *at = text.data(), *end = at + text.size();
  // Skips to the next character that can belong to a number and reads on from there:
  // "{{2,4},{60,32}}" gives 2, 4, 60 and 32. Numbers that the text lacks stay 0.
  for (float& number : result) {
    while (at != end && !std::strchr("-.0123456789", *at)) ++at;
    at = std::from_chars(at, end, number).ptr;
  }
  return result;
}

bool read(std::string_view plist, Sheet& sheet) {
  std::optional<std::string> text = Files::need(plist, "sheet");
  if (!text) return false;
  pugi::xml_document document;
  PropertyList root = PropertyList::parse(document, *text);
  PropertyList frames = root["frames"], metadata = root["metadata"];
  std::string picture = metadata["textureFileName"].text();
  if (picture.empty()) {
    warn("Not a sheet: " + std::string(plist));
    return false;
  }
  sheet.picture = Files::beside(plist, picture);
  Ptr<Texture> texture = Textures::load(sheet.picture);
  if (!texture) return false;
  float scale = static_cast<float>(metadata["scale"].number(1));
  // The measures below are divided by it.
  if (scale <= 0) scale = 1;
  Textures::setScale(*texture, scale);

  frames.each([&](std::string_view name, const PropertyList& values) {
    auto [x, y, w, h] = numbers<4>(values["frame"].text());
    auto [dx, dy] = numbers<2>(values["offset"].text());
    auto [width, height] = numbers<2>(values["sourceSize"].text());
    auto [top, right, bottom, left] = numbers<4>(values["margins"].text());
    auto frame = std::make_shared<Frame>();
    frame->name = name;
    frame->texture = texture;
    // Stays in pixels of the texture, while the other measures are scaled: at scale 2, a frame of
    // 60 by 32 pixels without a source size gets the size 30 by 16.
    frame->pixels = {x, y, w, h};
    frame->offset = {dx / scale, dy / scale};
    frame->size = width > 0 && height > 0 ? Size{width / scale, height / scale} : Size{w / scale, h / scale};
    frame->margins = {top / scale, right / scale, bottom / scale, left / scale};
    sheet.frames.push_back(std::move(frame));
  });
  return true;
}

}  // namespace

bool Sheets::add(std::string_view plist) {
  auto known = all().sheets.find(plist);
  if (known != all().sheets.end()) {
    ++known->second.count;
    return true;
  }
  Sheet sheet;
  // Filed only after a full read, so a failed one leaves no entry and the next add() tries again.
  if (!read(plist, sheet)) return false;
  sheet.count = 1;
  for (const FramePtr& frame : sheet.frames) all().frames[frame->name].push_back(frame);
  all().sheets.emplace(plist, std::move(sheet));
  return true;
}

void Sheets::remove(std::string_view plist) {
  auto known = all().sheets.find(plist);
  if (known == all().sheets.end() || --known->second.count > 0) return;
  // Moved out first, since the frames and the picture's name are needed after the entry is gone.
  Sheet sheet = std::move(known->second);
  all().sheets.erase(known);
  for (const FramePtr& frame : sheet.frames) {
    auto at = all().frames.find(frame->name);
    // By identity, not by name: another sheet's frame of the same name stays.
    std::erase(at->second, frame);
    // No empty list may remain, since frame() takes the last element unasked.
    if (at->second.empty()) all().frames.erase(at);
  }
  Textures::forget(sheet.picture);
}

FramePtr Sheets::frame(std::string_view name) {
  auto at = all().frames.find(name);
  // Where several sheets have the name, the one added last wins.
  return at == all().frames.end() ? nullptr : at->second.back();
}

FramePtr Sheets::fromFile(std::string_view file) {
  Ptr<Texture> texture = Textures::load(file);
  if (!texture) return nullptr;
  return part(texture, {0, 0, static_cast<float>(texture->width()), static_cast<float>(texture->height())});
}

FramePtr Sheets::part(Ptr<Texture> texture, Rect pixels) {
  if (!texture) return nullptr;
  auto frame = std::make_shared<Frame>();
  // Read here because the texture is moved away below.
  const float scale = texture->pixelsPerPoint();
  frame->size = {pixels.width / scale, pixels.height / scale};
  frame->pixels = pixels;
  frame->texture = std::move(texture);
  return frame;
}

FramePtr Sheets::find(std::string_view picture) {
  if (FramePtr known = frame(picture)) return known;
  return fromFile(picture);
}

std::vector<std::string> Sheets::names(std::string_view plist) {
  std::vector<std::string> names;
  auto known = all().sheets.find(plist);
  if (known != all().sheets.end())
    for (const FramePtr& frame : known->second.frames) names.push_back(frame->name);
  return names;
}

// Keeps only the lists that were added, so that the destructor undoes just those counts.
HeldSheets::HeldSheets(std::vector<std::string> plists) {
  for (std::string& plist : plists)
    if (Sheets::add(plist)) plists_.push_back(std::move(plist));
}

HeldSheets::~HeldSheets() {
  for (const std::string& plist : plists_) Sheets::remove(plist);
}

}  // namespace engine
