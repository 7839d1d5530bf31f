/*
 * Small value types for points, sizes, boxes, colours and transforms, with their arithmetic
 * inline. The y axis points up: a Rect is held by its lower left corner, and its top is y plus
 * height. An Affine carries points from a node's space outwards, products chain several of them,
 * and inverse() leads back. Equality compares floats exactly, so results of different calculations
 * may differ by rounding.
 */
#pragma once

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <string_view>

namespace engine {

constexpr double kPi = 3.14159265358979323846;
inline float radians(float degrees) { return degrees * static_cast<float>(kPi / 180); }
inline float degrees(float radians) { return radians * static_cast<float>(180 / kPi); }

struct Vec2 {
  float x = 0, y = 0;

  Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
  Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
  Vec2 operator*(float f) const { return {x * f, y * f}; }
  Vec2 operator/(float f) const { return {x / f, y / f}; }
  Vec2 operator-() const { return {-x, -y}; }
  Vec2& operator+=(Vec2 o) { return *this = *this + o; }
  Vec2& operator-=(Vec2 o) { return *this = *this - o; }
  bool operator==(const Vec2&) const = default;

  float length() const { return std::hypot(x, y); }
  float distance(Vec2 o) const { return (*this - o).length(); }
  // Zero stays zero.
  Vec2 normalized() const {
    // The test keeps a vector without length from being divided by 0, which would give NaN.
    float l = length();
    return l > 0 ? *this / l : *this;
  }
};

struct Size {
  float width = 0, height = 0;
  bool operator==(const Size&) const = default;
  Size operator*(float f) const { return {width * f, height * f}; }
};

struct Rect {
  float x = 0, y = 0, width = 0, height = 0;

  static Rect around(Vec2 centre, Size size) {
    return {centre.x - size.width / 2, centre.y - size.height / 2, size.width, size.height};
  }
  float left() const { return x; }
  float right() const { return x + width; }
  float bottom() const { return y; }
  float top() const { return y + height; }
  Vec2 centre() const { return {x + width / 2, y + height / 2}; }
  // All four edges belong to the box, so two boxes side by side both contain a point on their
  // common edge.
  bool contains(Vec2 p) const { return p.x >= x && p.x <= right() && p.y >= y && p.y <= top(); }
  // Touching edges count as meeting.
  bool meets(const Rect& o) const { return x <= o.right() && o.x <= right() && y <= o.top() && o.y <= top(); }
  bool operator==(const Rect&) const = default;
};

// The default is opaque white, which leaves the other colour unchanged in a product.
struct Color {
  uint8_t r = 255, g = 255, b = 255, a = 255;
  bool operator==(const Color&) const = default;
  Color operator*(Color o) const {
    // Takes 255 as 1 and rounds down: 128 times 128 gives 64. The product is formed as int, so it
    // doesn't overflow a byte.
    auto mul = [](int p, int q) { return static_cast<uint8_t>(p * q / 255); };
    return {mul(r, o.r), mul(g, o.g), mul(b, o.b), mul(a, o.a)};
  }
};

constexpr Size kCanvas{1136, 640};
// Half of kCanvas, written out, so the two have to change together.
constexpr Vec2 kCentre{568, 320};

constexpr Color kWhite{255, 255, 255, 255};
constexpr Color kBlack{0, 0, 0, 255};

// "#rrggbb" or "#rrggbbaa", as the asset files write colours; anything else gives `otherwise`.
inline Color parseColor(std::string_view hex, Color otherwise = kWhite) {
  // The length is tested first, so hex[0] is never read from an empty text.
  if ((hex.size() != 7 && hex.size() != 9) || hex[0] != '#') return otherwise;
  uint32_t value = 0;
  const char* end = hex.data() + hex.size();
  // Parsing stops at the first character that is no hex digit, so "#12g456" doesn't reach the end
  // and is refused.
  if (std::from_chars(hex.data() + 1, end, value, 16).ptr != end) return otherwise;
  // Adds full opacity, so both forms are taken apart alike: "#ff8000" becomes 0xff8000ff.
  if (hex.size() == 7) value = value << 8 | 0xff;
  return {static_cast<uint8_t>(value >> 24), static_cast<uint8_t>(value >> 16),
          static_cast<uint8_t>(value >> 8), static_cast<uint8_t>(value)};
}

// Maps points of a node into those of its parent or of the canvas.
struct Affine {
  // A point goes to x' = a*x + c*y + tx and y' = b*x + d*y + ty. The defaults change nothing.
  float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

  // First scales, then turns clockwise, then moves.
  static Affine placing(Vec2 to, float degrees, Vec2 scale) {
    // Without a turn, sine and cosine are skipped, which saves time.
    if (degrees == 0) return {scale.x, 0, 0, scale.y, to.x, to.y};
    float angle = radians(degrees), sine = std::sin(angle), cosine = std::cos(angle);
    // With y pointing up, the minus belongs in b: a turn by 90 degrees takes (1, 0) to (0, -1),
    // which is clockwise.
    return {cosine * scale.x, -sine * scale.x, sine * scale.y, cosine * scale.y, to.x, to.y};
  }

  Vec2 operator*(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
  // The upright box around where `box` comes to lie.
  Rect operator*(const Rect& box) const {
    // After a turn any corner can be the outermost, so all four are compared. The move is the same
    // for each and is added at the end. The braces matter: that form of minmax returns values, not
    // references to temporaries.
    auto [left, right] = std::minmax({a * box.left() + c * box.bottom(), a * box.right() + c * box.bottom(),
                                      a * box.left() + c * box.top(), a * box.right() + c * box.top()});
    auto [bottom, top] = std::minmax({b * box.left() + d * box.bottom(), b * box.right() + d * box.bottom(),
                                      b * box.left() + d * box.top(), b * box.right() + d * box.top()});
    return {left + tx, bottom + ty, right - left, top - bottom};
  }
  // First `o`, then this.
  Affine operator*(const Affine& o) const {
    // The order counts: doubling times a move by 10 moves by 20, while the move times doubling
    // moves by 10.
    return {a * o.a + c * o.b, b * o.a + d * o.b,        a * o.c + c * o.d,
            b * o.c + d * o.d, a * o.tx + c * o.ty + tx, b * o.tx + d * o.ty + ty};
  }
  // A transform that flattens everything (scale 0) has none, and gives the identity.
  Affine inverse() const {
    float det = a * d - b * c;
    if (det == 0) return {};
    Affine r{d / det, -b / det, -c / det, a / det, 0, 0};
    // The move has to bring (tx, ty) back to the origin, so it needs the inverted factors: for
    // scale 2 and a move of 10 they are 0.5, and the new move is -5.
    r.tx = -(r.a * tx + r.c * ty);
    r.ty = -(r.b * tx + r.d * ty);
    return r;
  }
};

}  // namespace engine
