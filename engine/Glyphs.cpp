/*
 * Finds fonts by name, measures their letters with HarfBuzz and draws them with FreeType into
 * shared texture pages. One Fontbook holds aliases, fallbacks, loaded fonts and the atlas, while
 * each Font caches its own measures and pictures. Text enters through write(), which decodes it
 * and pairs each letter with a font; advance() and kerning() give the distances between letters,
 * and glyph() draws a letter on first use and returns the kept picture afterwards. tidyAtlas()
 * drops the pages and raises a version, by which a font notices in its next glyph() that its
 * pictures are gone.
 */
#include "engine/Glyphs.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include FT_TRUETYPE_TABLES_H
#include <hb.h>
#include <unicode/normalizer2.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <unordered_map>
#include <utility>

#include "engine/Files.h"
#include "engine/Format.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace engine {

namespace {

constexpr int kPage = 1024;
constexpr size_t kMostPages = 8;
// Letters from here on (East Asian) stand in squares: no pair of them is kerned.
constexpr char32_t kSquares = 0x2E80;
// Smaller letters aren't moved to whole pixels: full stops would fall below the line and look like commas.
constexpr float kSmall = 16;

// What only says how the letter before it is drawn, or joins two: an emoji's variants, skin and key. A family
// is shown as its people, one after another.
bool isSilent(char32_t letter) {
  constexpr std::pair<char32_t, char32_t> kSilent[] = {{0, 0x1F},          {0x200B, 0x200D},
                                                       {0x20E3, 0x20E3},   {0xFE00, 0xFE0F},
                                                       {0x1F3FB, 0x1F3FF}, {0xE0020, 0xE007F}};
  return std::ranges::any_of(
      kSilent, [&](const auto& range) { return letter >= range.first && letter <= range.second; });
}

// Half-width, full-width and ornate letters as the ordinary ones that a reader takes them for.
std::u32string plainForm(std::u32string_view letters) {
  icu::UnicodeString written;
  for (char32_t letter : letters) written.append(static_cast<UChar32>(letter));
  UErrorCode error = U_ZERO_ERROR;
  const icu::Normalizer2* plain = icu::Normalizer2::getNFKCInstance(error);
  std::string utf8;
  // Without a normaliser the letters come back as they were. Half-width ｶ and ﾞ join into ガ; a
  // mark left alone comes out as the combining U+3099 and moves to U+309B.
  std::u32string result =
      decodeUtf8((U_SUCCESS(error) ? plain->normalize(written, error) : written).toUTF8String(utf8));
  // A voice mark that belongs to no letter stands for itself, as in (ﾟДﾟ).
  for (char32_t& letter : result)
    if (letter == U'\u3099' || letter == U'\u309a') letter += 2;
  return result;
}

// Pages of letters, filled row by row.
struct Atlas {
  std::vector<Ptr<Texture>> pages;
  // Starting at the far corner leaves the first add() no room: x wraps to 0, y stays 1024, and a
  // page is opened before pages.back() is used.
  int x = kPage, y = kPage, row = 0;
  int version = 0;

  // Draws a letter's picture in a free place, with a pixel of air around it.
  Glyph add(int width, int height, const uint8_t* rgba, float left, float top) {
    // With its air, a picture may be 1022 pixels wide and high; a larger one gets no page.
    if (width + 2 > kPage || height + 2 > kPage) return {};
    if (x + width + 2 > kPage) {
      x = 0;
      y += row;
      row = 0;
    }
    if (y + height + 2 > kPage) {
      std::vector<uint8_t> clear(static_cast<size_t>(kPage) * kPage * 4);
      pages.push_back(Textures::fromPixels(clear.data(), kPage, kPage));
      x = y = row = 0;
    }
    Textures::write(*pages.back(), x + 1, y + 1, width, height, rgba);
    const Rect pixels{static_cast<float>(x + 1), static_cast<float>(y + 1), static_cast<float>(width),
                      static_cast<float>(height)};
    x += width + 2;
    row = std::max(row, height + 2);
    return {pages.back(), pixels, left, top};
  }
};

// The names point to fonts that the map by path owns. Nothing is erased from that map, so a Font
// pointer outlives its name, and names leading to one path share a Font.
struct Fontbook {
  std::map<std::string, std::string, std::less<>> aliases;
  std::vector<std::string> fallbacks;
  std::map<std::string, std::unique_ptr<Font>, std::less<>> fonts;  // by path
  std::map<std::string, Font*, std::less<>> names;                  // as they were asked for
  Atlas atlas;
  FT_Library library = nullptr;

  Fontbook() { FT_Init_FreeType(&library); }
};

Fontbook& book() {
  static auto* all = new Fontbook;
  return *all;
}

template <class Value>
using ByNumber = std::unordered_map<uint64_t, Value>;

// Twice the area within a contour; its sign tells which way round it goes.
int64_t areaOf(const FT_Outline& outline, int first, int last) {
  // The square (0,0) (2,0) (2,2) (0,2) gives 8, and -8 the other way round. Points that steer
  // curves count as corners.
  int64_t area = 0;
  for (int i = first, before = last; i <= last; before = i++)
    area += int64_t{outline.points[before].x} * outline.points[i].y -
            int64_t{outline.points[i].x} * outline.points[before].y;
  return area;
}

// An edge that is wider than the hole of an "o" fills it. The stroker would turn the hole inside out instead.
void fillHoles(const FT_Outline& letter, FT_Outline& stroked, FT_Pos edge) {
  if (letter.n_contours != stroked.n_contours) return;
  std::vector<int64_t> areas;
  for (int i = 0, first = 0; i < letter.n_contours; first = letter.contours[i++] + 1)
    areas.push_back(areaOf(letter, first, letter.contours[i]));
  // Outer contours outweigh their holes, so the sum has the sign of the outer ones, whichever way
  // round the font draws them.
  const int64_t whole = std::accumulate(areas.begin(), areas.end(), int64_t{0});
  for (int i = 0, first = 0, begin = 0; i < letter.n_contours; ++i) {
    const int last = letter.contours[i], end = stroked.contours[i];
    const auto [left, right] = std::minmax_element(letter.points + first, letter.points + last + 1,
                                                   [](auto& a, auto& b) { return a.x < b.x; });
    const auto [low, high] = std::minmax_element(letter.points + first, letter.points + last + 1,
                                                 [](auto& a, auto& b) { return a.y < b.y; });
    const bool hole = (areas[i] < 0) != (whole < 0);
    // The edge closes in from both sides: at 2 pixels, 128 in 64ths, a hole 192 wide is within 256
    // and gets filled. Moving its points to one place leaves it no area but keeps the outline's
    // counts intact.
    if (hole && std::min(right->x - left->x, high->y - low->y) <= 2 * edge)
      std::fill(stroked.points + begin, stroked.points + end + 1, stroked.points[begin]);
    first = last + 1;
    begin = end + 1;
  }
}

}  // namespace

// FreeType and HarfBuzz read from the data without copying it, so it must stay unchanged while the
// face and the shaper live.
struct Font::State {
  std::string data;
  FT_Face face = nullptr;
  hb_font_t* shaper = nullptr;
  float unit = 1;  // size of a font unit, in parts of the letters' height
  ByNumber<float> advances, kernings;
  ByNumber<Glyph> glyphs;
  int version = 0;

  uint32_t index(char32_t letter) const { return FT_Get_Char_Index(face, letter); }
  // A font of pictures has them in one size.
  bool isColoured() const { return !FT_IS_SCALABLE(face) && face->num_fixed_sizes > 0; }
  Glyph drawPicture(char32_t letter, float pixels) const;
};

Font::Font(const std::string& path) : state_(std::make_unique<State>()) {
  State& s = *state_;
  s.data = Files::read(path).value_or("");
  auto size = static_cast<unsigned>(s.data.size());
  if (FT_New_Memory_Face(book().library, reinterpret_cast<const FT_Byte*>(s.data.data()), size, 0, &s.face) !=
      0) {
    // A null face marks a font that couldn't be loaded; named() checks for it and looks for
    // another.
    s.face = nullptr;
    return;
  }
  hb_blob_t* blob = hb_blob_create(s.data.data(), size, HB_MEMORY_MODE_READONLY, nullptr, nullptr);
  hb_face_t* face = hb_face_create(blob, 0);
  s.shaper = hb_font_create(face);
  // HarfBuzz measures in font units by default: at 1000 to the height, an advance of 500 becomes
  // 0.5.
  s.unit = 1.f / static_cast<float>(std::max(hb_face_get_upem(face), 1u));
  hb_face_destroy(face);
  hb_blob_destroy(blob);

  // Some fonts name a second set of heights that leaves all air below the line: their letters would stand too
  // high in a box.
  if (const auto* heights = static_cast<const TT_HoriHeader*>(FT_Get_Sfnt_Table(s.face, FT_SFNT_HHEA))) {
    // The descender is negative below the line, so subtracting it adds: 880, -120 and no gap at
    // 1000 units give an ascent of 0.88 and a line height of 1. Without this table the class's
    // defaults stay.
    ascent_ = static_cast<float>(heights->Ascender) * s.unit;
    lineHeight_ = static_cast<float>(heights->Ascender - heights->Descender + heights->Line_Gap) * s.unit;
  }
}

Font::~Font() {
  if (state_->shaper) hb_font_destroy(state_->shaper);
  if (state_->face) FT_Done_Face(state_->face);
}

Font* Font::named(std::string_view name) {
  Fontbook& b = book();
  // A null is remembered as well, so a missing font is searched for and logged once until forget()
  // clears the names.
  if (auto known = b.names.find(name); known != b.names.end()) return known->second;
  // Known before the fallbacks are asked: they may be damaged, too, and would ask for it in turn.
  Font*& font = b.names[std::string(name)];
  auto alias = b.aliases.find(name);
  std::optional<std::string> path = Files::find(alias == b.aliases.end() ? name : alias->second);
  if (path) {
    std::unique_ptr<Font>& held = b.fonts[*path];
    if (!held) held.reset(new Font(*path));
    if (held->state_->face) font = held.get();
  }
  // A damaged fallback runs through this same search, but finds its own name already entered as
  // null, which ends the recursion. The reference stays valid meanwhile, as a std::map doesn't
  // move its entries.
  if (!font) {
    warn("Missing font: " + std::string(name));
    for (const std::string& other : b.fallbacks)
      if (!font && Files::exists(other)) font = named(other);
  }
  return font;
}

Font* Font::having(char32_t letter) {
  // Silent letters stay with the font that was asked. FreeType's index 0 means that the font lacks
  // the letter.
  if (isSilent(letter) || state_->index(letter)) return this;
  for (const std::string& name : book().fallbacks)
    if (Font* other = named(name); other && other->state_->index(letter)) return other;
  return nullptr;
}

std::vector<WrittenLetter> Font::write(std::string_view text) {
  const std::u32string letters = decodeUtf8(text);
  std::vector<WrittenLetter> written;
  written.reserve(letters.size());
  for (size_t i = 0; i < letters.size();) {
    if (Font* font = having(letters[i])) {
      written.push_back({letters[i++], font});
      continue;
    }
    // Together, as a half-width mark belongs to the letter before it.
    const size_t first = i;
    while (i < letters.size() && !having(letters[i])) ++i;
    for (char32_t letter : plainForm(std::u32string_view(letters).substr(first, i - first))) {
      Font* font = having(letter);
      // What no font has even in plain form goes to this one, which draws its glyph 0 for it.
      written.push_back({letter, font ? font : this});
    }
  }
  return written;
}

float Font::advance(char32_t letter) {
  if (isSilent(letter)) return 0;
  auto [at, fresh] = state_->advances.try_emplace(letter);
  if (fresh)
    at->second =
        static_cast<float>(hb_font_get_glyph_h_advance(state_->shaper, state_->index(letter))) * state_->unit;
  return at->second;
}

float Font::kerning(char32_t left, char32_t right) {
  if (left <= ' ' || right <= ' ' || left >= kSquares || right >= kSquares) return 0;
  auto [at, fresh] = state_->kernings.try_emplace(uint64_t{left} << 32 | right);
  if (!fresh) return at->second;
  const uint32_t pair[] = {left, right};
  hb_buffer_t* buffer = hb_buffer_create();
  hb_buffer_add_utf32(buffer, pair, 2, 0, 2);
  hb_buffer_guess_segment_properties(buffer);
  // Ligatures are off, since a pair merged into one glyph would leave no first advance to compare.
  const hb_feature_t apart{HB_TAG('l', 'i', 'g', 'a'), 0, 0, static_cast<unsigned>(-1)};
  hb_shape(state_->shaper, buffer, &apart, 1);
  unsigned count = 0;
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
  // Kerning is the change to the left letter's advance: 540 instead of 600 units, at 1000 to the
  // height, gives -0.06. If the pair doesn't come out as two glyphs, the 0 from try_emplace stays.
  if (count == 2) at->second = static_cast<float>(positions[0].x_advance) * state_->unit - advance(left);
  hb_buffer_destroy(buffer);
  return at->second;
}

Rect Font::ink(char32_t letter) {
  hb_glyph_extents_t e;
  if (letter == ' ' || isSilent(letter) ||
      !hb_font_get_glyph_extents(state_->shaper, state_->index(letter), &e))
    return {};
  float u = state_->unit;
  // HarfBuzz's height runs downwards from the top: a top of 700 with a height of -710 gives a box
  // from -10, 710 high.
  return {static_cast<float>(e.x_bearing) * u, static_cast<float>(e.y_bearing + e.height) * u,
          static_cast<float>(e.width) * u, static_cast<float>(-e.height) * u};
}

Glyph Font::State::drawPicture(char32_t letter, float pixels) const {
  if (FT_Select_Size(face, 0) != 0 || FT_Load_Glyph(face, index(letter), FT_LOAD_COLOR) != 0) return {};
  const FT_Bitmap& picture = face->glyph->bitmap;
  if (picture.pixel_mode != FT_PIXEL_MODE_BGRA) return {};
  // The font's size is in 64ths of a pixel; pictures 128 pixels high shown at 32 are scaled by
  // 0.25.
  const float scale = pixels / (static_cast<float>(face->available_sizes[0].y_ppem) / 64);
  const auto scaled = [&](unsigned length) {
    return std::max(1, static_cast<int>(std::lround(static_cast<float>(length) * scale)));
  };
  const int width = scaled(picture.width), height = scaled(picture.rows);

  // Each pixel is the mean of those it covers; their colours are already multiplied by their alpha.
  std::vector<uint8_t> rgba;
  rgba.reserve(static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
  const auto span = [](int at, int of, unsigned length) {
    // Shrinking 5 pixels to 2 gives the ranges 0 to 2 and 2 to 5, ends excluded. Enlarging 2 to 4
    // would leave the first range empty, so the maximum widens it to one pixel.
    const unsigned first = static_cast<unsigned>(at) * length / static_cast<unsigned>(of);
    return std::pair{first,
                     std::max(first + 1, static_cast<unsigned>(at + 1) * length / static_cast<unsigned>(of))};
  };
  for (int row = 0; row < height; ++row)
    for (int column = 0; column < width; ++column) {
      const auto [top, bottom] = span(row, height, picture.rows);
      const auto [left, right] = span(column, width, picture.width);
      unsigned sum[4] = {};
      for (unsigned r = top; r < bottom; ++r)
        for (unsigned c = left; c < right; ++c)
          for (unsigned channel = 0; channel < 4; ++channel)
            sum[channel] += picture.buffer[r * static_cast<unsigned>(picture.pitch) + c * 4 + channel];
      // Dividing by the summed alpha undoes the premultiplication: an opaque red pixel averaged
      // with a clear one stays full red, at alpha 127. The 1 avoids dividing by zero where all is
      // clear.
      const unsigned alpha = std::max(sum[3], 1u), count = (bottom - top) * (right - left);
      for (unsigned channel : {2u, 1u, 0u})
        rgba.push_back(static_cast<uint8_t>(std::min(sum[channel] * 255 / alpha, 255u)));
      rgba.push_back(static_cast<uint8_t>(sum[3] / count));
    }
  Glyph drawn =
      book().atlas.add(width, height, rgba.data(), static_cast<float>(face->glyph->bitmap_left) * scale,
                       static_cast<float>(face->glyph->bitmap_top) * scale);
  drawn.coloured = true;
  return drawn;
}

const Glyph& Font::glyph(char32_t letter, float pixels, int quarter, float outline) {
  State& s = *state_;
  // Stores the current version and compares the one before it. Glyphs from an older version point
  // to pages the atlas has let go.
  if (std::exchange(s.version, atlasVersion()) != atlasVersion()) s.glyphs.clear();
  // Sizes and outlines to a 16th of a pixel.
  auto size = static_cast<uint64_t>(std::clamp(std::lround(pixels * 16), 16L, 8000L));
  auto edge = static_cast<uint64_t>(std::clamp(std::lround(outline * 16), 0L, 1023L));
  // Each part has its own bits: 24 for the letter, 16 for a size up to 8000, 12 for an edge up to
  // 1023, then the quarter. A height of 20.03 rounds to 320 and shares the picture of 20.
  uint64_t key = uint64_t{letter} | size << 24 | edge << 40 | static_cast<uint64_t>(quarter) << 52;
  auto [at, fresh] = s.glyphs.try_emplace(key);
  Glyph& result = at->second;
  // A fresh entry is empty and stays so if drawing fails, so a failed letter isn't tried again
  // until the glyphs are cleared.
  if (!fresh || letter == ' ' || isSilent(letter)) return result;
  if (s.isColoured()) {
    if (outline == 0) result = s.drawPicture(letter, pixels);
    return result;
  }

  const FT_Int32 hinting = pixels < kSmall ? FT_LOAD_NO_HINTING : FT_LOAD_TARGET_LIGHT;
  // Turns 16ths into FreeType's 64ths: 20 pixels are 320, then 1280. At 72 dots per inch a point
  // is a pixel.
  FT_Set_Char_Size(s.face, 0, static_cast<FT_F26Dot6>(size * 4), 72, 72);
  FT_Glyph picture = nullptr;
  if (FT_Load_Glyph(s.face, s.index(letter), hinting | FT_LOAD_NO_BITMAP) != 0 ||
      FT_Get_Glyph(s.face->glyph, &picture) != 0)
    return result;
  if (edge > 0) {
    FT_Stroker stroker = nullptr;
    FT_Stroker_New(book().library, &stroker);
    FT_Stroker_Set(stroker, static_cast<FT_Fixed>(edge * 4), FT_STROKER_LINECAP_ROUND,
                   FT_STROKER_LINEJOIN_ROUND, 0);
    // Takes the outer border and frees the glyph it replaces. The face still holds the unstroked
    // letter, which fillHoles() needs for comparison.
    FT_Glyph_StrokeBorder(&picture, stroker, 0, 1);
    FT_Stroker_Done(stroker);
    fillHoles(s.face->glyph->outline, reinterpret_cast<FT_OutlineGlyph>(picture)->outline, edge * 4);
  }
  FT_Vector shift{quarter * 16, 0};
  // Success swaps the outline for a bitmap and frees it, so one glyph is left to release below
  // either way.
  if (FT_Glyph_To_Bitmap(&picture, FT_RENDER_MODE_NORMAL, &shift, 1) == 0) {
    auto* drawn = reinterpret_cast<FT_BitmapGlyph>(picture);
    const FT_Bitmap& bitmap = drawn->bitmap;
    const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
    std::vector<uint8_t> rgba(static_cast<size_t>(width) * static_cast<size_t>(height) * 4, 255);
    for (int row = 0; row < height; ++row)
      for (int column = 0; column < width; ++column)
        rgba[static_cast<size_t>(row * width + column) * 4 + 3] = bitmap.buffer[row * bitmap.pitch + column];
    // A letter without ink has no pixels and keeps its null page.
    if (!rgba.empty())
      result = book().atlas.add(width, height, rgba.data(), static_cast<float>(drawn->left),
                                static_cast<float>(drawn->top));
  }
  FT_Done_Glyph(picture);
  return result;
}

int Font::atlasVersion() { return book().atlas.version; }

void Font::tidyAtlas() {
  Atlas& atlas = book().atlas;
  if (atlas.pages.size() <= kMostPages) return;
  // The corner position forces a new page on the next add(). Glyphs fetched earlier mustn't be
  // drawn after this; glyph() has to be asked again.
  atlas = {{}, kPage, kPage, 0, atlas.version + 1};
}

std::u32string decodeUtf8(std::string_view text) {
  std::u32string letters;
  while (!text.empty()) {
    std::string_view one = firstCharacters(text, 1);
    text.remove_prefix(one.size());
    auto lead = static_cast<uint8_t>(one[0]);
    char32_t letter = lead;
    // Strips the length bits from the first byte: for three bytes the mask is 0x0F. E3 81 82 gives
    // 3, then 193, then 12354, which is あ.
    if (one.size() > 1) letter = lead & (0x7F >> one.size());
    for (char byte : one.substr(1)) letter = letter << 6 | (static_cast<uint8_t>(byte) & 0x3F);
    letters.push_back(one.size() == 1 && lead >= 0x80 ? U'\xFFFD' : letter);
  }
  return letters;
}

// --- Fonts

void Fonts::alias(std::string_view name, std::string_view file) {
  book().aliases[std::string(name)] = file;
  forget();
}

void Fonts::setFallbacks(std::vector<std::string> files) {
  book().fallbacks = std::move(files);
  forget();
}

// Loaded fonts stay, so pointers to them remain valid and their files aren't read again under a
// new name.
void Fonts::forget() { book().names.clear(); }

}  // namespace engine
