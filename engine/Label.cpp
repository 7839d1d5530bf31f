/*
 * Turns a text into placed letters and draws them as textured quads. Layout::arrange() runs
 * whenever the text or the style changes: it measures the letters, shrinks and wraps them, sets
 * their pens and returns the node's size. Drawing then has prepare() find glyph pictures for the
 * present resolution, and paint() lays them down in up to three coats. Positions are kept in
 * points, with y upwards, and only prepare() works in pixels, so a new scale needs new pictures
 * but no new layout.
 */
#include "engine/Label.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/Glyphs.h"
#include "engine/LineBreaks.h"

namespace engine {

namespace {

constexpr float kSmallest = 0.75f;  // to which a text shrinks before it is wrapped

// The advance is for a font size of 1 and is multiplied by Layout::size when used, so shrinking
// needs no new measuring. The pen is already in points.
struct Letter {
  char32_t code = 0;
  Font* font = nullptr;
  float advance = 0;  // with the kerning to the next one
  Vec2 pen;           // on the baseline, in the label's space
  int opacity = 255;
  Color color = kWhite;
};

// Letters from first up to, but not including, end. In a wrapped line the width leaves out the
// blanks at its end, though they still belong to it.
struct Line {
  size_t first = 0, end = 0;
  float width = 0;
};

// What a line costs; the cheapest lines are taken. Parting a word costs as much as two lines, or next to
// nothing where space is tight. Pauses and even lengths are weighed against each other.
constexpr float kLineCost = 100, kTornCost = 10000, kWordCost = 0.15f;

// Never is dear but not forbidden, so a word wider than the area can still be parted. A plain word
// end costs as much as leaving about 39 % of a line empty, since 0.39 squared is 0.15.
float costOf(LineEnd end, bool tight) {
  switch (end) {
    case LineEnd::Never:
      return kTornCost;
    case LineEnd::Poor:
      return tight ? 1 : 2 * kLineCost;
    case LineEnd::Word:
      return kWordCost;
    default:
      return 0;
  }
}

// The size at which letters are drawn for a scale on the screen. A label that grows or shrinks gets a new one
// only now and then.
float rasterScale(float scale) {
  // The result must be exactly 1 here, because draw() compares with it before it aligns the text
  // to pixels.
  if (std::abs(scale - 1) < 0.01f) return 1;
  constexpr float kStep = 1.25f;
  // Rounds up to a power of 1.25, so pictures are mostly scaled down, not up: 1.1 gives 1.25, and
  // 2 gives 2.44. The 0.01 keeps a scale that is itself such a power from slipping to the next one
  // through rounding.
  return std::pow(kStep, std::ceil(std::log(std::clamp(scale, 0.25f, 6.f)) / std::log(kStep) - 0.01f));
}

}  // namespace

struct Label::Layout {
  std::string text;
  TextStyle style;
  std::vector<Letter> letters;
  float size = 0;  // of the letters, after shrinking

  // What the letters looked like when they were last drawn.
  struct Drawn {
    // These point at glyphs the fonts own and count as current only while Font::atlasVersion()
    // stays the same.
    const Glyph* fill = nullptr;
    const Glyph* edge = nullptr;
    float x = 0, y = 0;  // the pen in whole pixels
  };
  // Runs parallel to letters once prepare() has filled it.
  std::vector<Drawn> drawn;
  float pixels = 0;
  int version = -1;

  float width(size_t first, size_t end) const {
    float sum = 0;
    for (size_t i = first; i < end; ++i) sum += letters[i].advance;
    return sum * size;
  }

  // The letters without the blanks at the end.
  Line line(size_t first, size_t end) const {
    size_t seen = end;
    while (seen > first && letters[seen - 1].code == ' ') --seen;
    return {first, end, width(first, seen)};
  }

  // Where space is tight, words of languages without blanks may be parted.
  std::vector<Line> lines(float most, bool tight) const {
    std::vector<Line> result;
    // Each round takes one stretch up to a line break, and ++first steps over the break itself.
    // "ab\n" gives two rows, the second empty, and an empty text gives one empty row, so it still
    // has a height.
    for (size_t first = 0;; ++first) {
      size_t end = first;
      while (end < letters.size() && letters[end].code != '\n') ++end;
      if (width(first, end) <= most)
        result.push_back({first, end, width(first, end)});
      else
        wrap(first, end, most, tight, result);
      first = end;
      if (end == letters.size()) return result;
    }
  }

  // Finds the cheapest way from the start to the end of the text. A place is settled before lines
  // are started from it, because each line leads to a later place.
  void wrap(size_t first, size_t end, float most, bool tight, std::vector<Line>& result) const {
    std::u32string text;
    for (size_t i = first; i < end; ++i) text += letters[i].code;
    const std::vector<LineEnd> ends = lineEnds(text);
    // Where the cheapest line before each place begins, and what all lines up to there cost.
    struct Way {
      float cost = std::numeric_limits<float>::max();
      size_t from = 0;
    };
    // One place before each letter and one after the last.
    std::vector<Way> ways(text.size() + 1);
    ways[0].cost = 0;
    for (size_t from = 0; from < text.size(); ++from) {
      float taken = 0, blanks = 0;
      for (size_t to = from + 1; to <= text.size(); ++to) {
        const Letter& letter = letters[first + to - 1];
        const float step = letter.advance * size;
        // Blanks at the end of a line may hang over the edge: their width is taken off until
        // another letter follows.
        blanks = letter.code == ' ' ? blanks + step : 0;
        taken += step;
        // A single letter is accepted however narrow the area is. Without that some places could
        // not be reached, and the walk back would have no valid lines.
        if (taken - blanks > most && to > from + 1) break;
        const bool last = to == text.size();
        // The unused share of the line. Squared, it favours even lengths: two centred lines filled
        // to 90 % and 30 % cost 0.01 + 0.49, two at 60 % cost 0.32. The last line is free of it
        // unless centred, as it may well be short.
        const float slack = last && style.align != Align::Center ? 0 : 1 - (taken - blanks) / most;
        const float cost = ways[from].cost + kLineCost + slack * slack + (last ? 0 : costOf(ends[to], tight));
        if (cost < ways[to].cost) ways[to] = {cost, from};
      }
    }
    // The walk goes from the last line to the first, so each is inserted in front of the one
    // before, behind the rows of earlier stretches.
    const auto at = static_cast<std::ptrdiff_t>(result.size());
    for (size_t to = text.size(); to > 0; to = ways[to].from)
      result.insert(result.begin() + at, line(first + ways[to].from, first + to));
  }

  // A number or a single word can't.
  bool canWrap() const {
    std::u32string text;
    for (const Letter& letter : letters) text += letter.code;
    // Relies on the order of LineEnd, in which Word and the values after it are good places to
    // break.
    return std::ranges::any_of(lineEnds(text), [](LineEnd end) { return end >= LineEnd::Word; });
  }

  // Without a font the label keeps its area but has no letters, and draw() and inkBox() then find
  // nothing.
  Size arrange() {
    letters.clear();
    drawn.clear();
    // Makes prepare() look again even if scale and atlas are unchanged, since the letters are new.
    version = -1;
    Font* font = Font::named(style.font);
    if (!font) return style.area;
    for (const auto& [code, own] : font->write(text)) {
      // Letters can come from different fonts, and kerning is known only within one. It goes into
      // the previous letter's advance, which moves the pen of this one.
      if (!letters.empty() && letters.back().font == own)
        letters.back().advance += own->kerning(letters.back().code, code);
      letters.push_back({code, own, own->advance(code)});
    }

    // Must be set before anything is measured, as width() multiplies by it.
    size = style.size;
    constexpr float kNoLimit = std::numeric_limits<float>::max();
    auto widest = [](const std::vector<Line>& lines) {
      float width = 0;
      for (const Line& line : lines) width = std::max(width, line.width);
      return width;
    };
    // A text that just fits must not wrap because of rounding.
    float most = style.area.width > 0 ? style.area.width + 0.01f : kNoLimit;
    if (style.shrink && most < kNoLimit)
      if (float width = widest(lines(kNoLimit, false)); width > most)
        size = style.size * std::max(canWrap() ? kSmallest : 0, style.area.width / width);
    const float lineHeight = font->lineHeight() * size;
    std::vector<Line> rows = lines(most, false);
    // Too high: breaks rated Poor now cost 1, not 200, which may save a line. Rows that still
    // don't fit stick out.
    if (style.area.height > 0 && lineHeight * static_cast<float>(rows.size()) > style.area.height)
      rows = lines(most, true);
    const float height = lineHeight * static_cast<float>(rows.size());
    Size box{style.area.width > 0 ? style.area.width : widest(rows),
             style.area.height > 0 ? style.area.height : height};
    // The upper edge of the first row. With a box 100 high and rows of 60 it is 100 at the top, 80
    // centred and 60 at the bottom.
    float top = box.height;
    if (style.valign == VAlign::Center) top = (box.height + height) / 2;
    if (style.valign == VAlign::Bottom) top = height;
    for (const Line& row : rows) {
      float x = 0;
      if (style.align == Align::Center) x = (box.width - row.width) / 2;
      if (style.align == Align::Right) x = box.width - row.width;
      for (size_t i = row.first; i < row.end; ++i) {
        letters[i].pen = {x, top - font->ascent() * size};
        x += letters[i].advance * size;
      }
      top -= lineHeight;
    }
    return box;
  }

  // Finds the letters' pictures for `scale` pixels a point.
  void prepare(float scale) {
    if (pixels == scale && version == Font::atlasVersion()) return;
    pixels = scale;
    // Read before the look-ups, so a change of atlas during them leads to another search at the
    // next draw.
    version = Font::atlasVersion();
    drawn.resize(letters.size());
    for (size_t i = 0; i < letters.size(); ++i) {
      const Letter& letter = letters[i];
      float x = letter.pen.x * scale;
      // Quarters of a pixel keep the letters' distances even; large ones don't need it.
      float quarters = size * scale < 48 ? std::floor((x - std::floor(x)) * 4) : 0;
      // At x = 10.6 the pen goes to pixel 10 and the picture is the one shifted by two quarters.
      Drawn& d = drawn[i];
      d.x = std::floor(x);
      d.y = std::round(letter.pen.y * scale);
      d.fill = &letter.font->glyph(letter.code, size * scale, static_cast<int>(quarters), 0);
      d.edge = style.outline > 0 ? &letter.font->glyph(letter.code, size * scale, static_cast<int>(quarters),
                                                       style.outline * scale)
                                 : nullptr;
    }
  }

  // One coat of all letters: the shadow, the outline or the letters themselves.
  void paint(Renderer& renderer, const Affine& transform, Color tint, bool edges, Color color,
             bool own) const {
    std::vector<Vertex> vertices;
    std::vector<int> indices;
    const Texture* page = nullptr;
    // One call draws from one page, so a change of page sends off what was gathered. Indices start
    // at 0 again with the emptied vertices.
    auto flush = [&] {
      if (page) renderer.triangles(page, vertices, indices);
      vertices.clear();
      indices.clear();
    };
    // Needs prepare() to have run, which sets pixels and fills drawn.
    float point = 1 / pixels;
    for (size_t i = 0; i < letters.size(); ++i) {
      // Without an outline the shadow is cast by the letters themselves.
      const Glyph* glyph = edges && drawn[i].edge ? drawn[i].edge : drawn[i].fill;
      if (!glyph || !glyph->page || letters[i].opacity == 0) continue;
      if (page != glyph->page) {
        flush();
        page = glyph->page;
      }
      // Glyphs with colours of their own take just the opacity of the text's colour. A letter's
      // opacity applies to every coat, its colour only to the last.
      const Color paint = own && glyph->coloured ? Color{255, 255, 255, color.a} : color;
      Color shade = paint * tint * Color{255, 255, 255, static_cast<uint8_t>(letters[i].opacity)};
      if (own) shade = shade * letters[i].color;
      float left = (drawn[i].x + glyph->left) * point, top = (drawn[i].y + glyph->top) * point;
      float right = left + glyph->pixels.width * point, bottom = top - glyph->pixels.height * point;
      float u = 1.f / static_cast<float>(page->width()), v = 1.f / static_cast<float>(page->height());
      const Rect& p = glyph->pixels;
      int first = static_cast<int>(vertices.size());
      // The page's y runs downwards, so p.y belongs to the upper corners and p.top() to the lower
      // ones.
      vertices.push_back({transform * Vec2{left, top}, {p.x * u, p.y * v}, shade});
      vertices.push_back({transform * Vec2{right, top}, {p.right() * u, p.y * v}, shade});
      vertices.push_back({transform * Vec2{right, bottom}, {p.right() * u, p.top() * v}, shade});
      vertices.push_back({transform * Vec2{left, bottom}, {p.x * u, p.top() * v}, shade});
      for (int corner : {0, 1, 2, 0, 2, 3}) indices.push_back(first + corner);
    }
    flush();
  }
};

float Fonts::width(std::string_view text, std::string_view font, float size) {
  // With no area given, the label's size is that of its text.
  return Label(text, {.font = std::string(font), .size = size}).size().width;
}

Label::Label(std::string_view text, TextStyle style) : layout_(std::make_unique<Layout>()) {
  layout_->text = text;
  layout_->style = std::move(style);
  setSize(layout_->arrange());
}

Label::~Label() = default;

void Label::setText(std::string_view text) {
  // The same text keeps the letters' opacities and colours; another one starts with fresh letters.
  if (layout_->text == text) return;
  layout_->text = text;
  setSize(layout_->arrange());
}

const std::string& Label::text() const { return layout_->text; }
const TextStyle& Label::style() const { return layout_->style; }

void Label::setStyle(TextStyle style) {
  layout_->style = std::move(style);
  // Copied because arrange() clears the letters. The text is the same, so the indices still match,
  // but a font that isn't found leaves none to restore.
  std::vector<Letter> old = layout_->letters;
  setSize(layout_->arrange());
  for (size_t i = 0; i < std::min(old.size(), layout_->letters.size()); ++i) {
    layout_->letters[i].opacity = old[i].opacity;
    layout_->letters[i].color = old[i].color;
  }
}

int Label::letters() const { return static_cast<int>(layout_->letters.size()); }

void Label::setLetterOpacity(int index, int opacity) {
  if (index >= 0 && index < letters())
    layout_->letters[static_cast<size_t>(index)].opacity = std::clamp(opacity, 0, 255);
}

int Label::letterOpacity(int index) const {
  return index >= 0 && index < letters() ? layout_->letters[static_cast<size_t>(index)].opacity : 0;
}

void Label::setLetterColor(int index, Color color) {
  if (index >= 0 && index < letters()) layout_->letters[static_cast<size_t>(index)].color = color;
}

Rect Label::inkBox() const {
  constexpr float kFar = std::numeric_limits<float>::max();
  float left = kFar, bottom = kFar, right = -kFar, top = -kFar, edge = layout_->style.outline;
  for (const Letter& letter : layout_->letters) {
    Rect ink = letter.font->ink(letter.code);
    // Skips blanks, which would otherwise widen the box. If nothing has ink, left stays at kFar
    // and the result is an empty box.
    if (ink.width <= 0) continue;
    left = std::min(left, letter.pen.x + ink.left() * layout_->size - edge);
    right = std::max(right, letter.pen.x + ink.right() * layout_->size + edge);
    bottom = std::min(bottom, letter.pen.y + ink.bottom() * layout_->size - edge);
    top = std::max(top, letter.pen.y + ink.top() * layout_->size + edge);
  }
  return left == kFar ? Rect{} : Rect{left, bottom, right - left, top - bottom};
}

void Label::draw(Renderer& renderer, const Affine& transform, Color tint) {
  Layout& l = *layout_;
  if (!renderer.isOpen() || tint.a == 0 || l.letters.empty()) return;
  Vec2 density = renderer.density();
  // The longer of the two transformed axes, so a text stretched one way is sharp enough in that
  // direction.
  float scale = std::max(std::hypot(transform.a, transform.b), std::hypot(transform.c, transform.d));
  if (scale <= 0) return;
  float raster = rasterScale(scale);
  l.prepare(std::max(density.x, density.y) * raster);

  // An upright text stands on whole pixels, which keeps its edges sharp.
  Affine place = transform;
  if (raster == 1 && place.b == 0 && place.c == 0) {
    // At two pixels a point, 10.3 becomes 20.6 pixels, then 21, and so 10.5 points.
    place.tx = std::round(place.tx * density.x) / density.x;
    place.ty = std::round(place.ty * density.y) / density.y;
  }
  if (l.style.shadowColor.a > 0) {
    // The offset is applied inside the label's space, so the shadow turns and grows with the text.
    Affine beside = place * Affine{1, 0, 0, 1, l.style.shadow.x, l.style.shadow.y};
    l.paint(renderer, beside, tint, true, l.style.shadowColor, false);
  }
  if (l.style.outline > 0) l.paint(renderer, place, tint, true, l.style.outlineColor, false);
  l.paint(renderer, place, tint, false, l.style.color, true);
}

}  // namespace engine
