#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Renderer.h"

namespace engine {

// A letter's picture in the atlas, in pixels; `left` and `top` lead from the pen on the baseline to its top
// left.
struct Glyph {
  Texture* page = nullptr;  // null for what shows nothing
  Rect pixels;
  float left = 0, top = 0;
  bool coloured = false;  // an emoji, which keeps its own colours
};

class Font;

struct WrittenLetter {
  char32_t code;
  Font* font;
};

// A font file: measures letters in parts of their size, and draws them into the atlas when they are first
// shown.
class Font {
 public:
  // The font of that name or file; one that is missing is named in the log and replaced by another. Null when
  // there is none at all.
  static Font* named(std::string_view font);
  // This font, or the first fallback that has the letter; null when none has it.
  Font* having(char32_t letter);
  // The text's letters, each with this font or the first fallback that has it. Half-width katakana and ornate
  // letters that none of them has stand there in their plain form.
  std::vector<WrittenLetter> write(std::string_view text);

  float ascent() const { return ascent_; }
  float lineHeight() const { return lineHeight_; }
  float advance(char32_t letter);
  float kerning(char32_t left, char32_t right);
  // What the letter covers, from the pen on the baseline, y up.
  Rect ink(char32_t letter);

  // `pixels` is the height of the letters; `quarter` moves the letter right by so many quarters of a pixel;
  // `outline` gives its edge, so many pixels thick, with the letter itself filled.
  const Glyph& glyph(char32_t letter, float pixels, int quarter, float outline);

  // The atlas is emptied when it has grown too large, between frames; then this number changes.
  static int atlasVersion();
  static void tidyAtlas();

  ~Font();

 private:
  struct State;
  explicit Font(const std::string& path);
  std::unique_ptr<State> state_;
  float ascent_ = 0.8f, lineHeight_ = 1;
};

// Whole characters; a bad byte counts as one.
std::u32string decodeUtf8(std::string_view text);

}  // namespace engine
