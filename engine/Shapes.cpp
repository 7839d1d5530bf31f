#include <algorithm>
#include <cmath>

#include "engine/Director.h"
#include "engine/Sprite.h"

namespace engine {

namespace {

// The window's pixel on the canvas, but at least a point: thinner lines would break into dashes.
float pixel() {
  const Vec2 density = Director::get().renderer().density();
  return std::max(1 / std::min(density.x, density.y), 1.0f);
}

}  // namespace

void Shapes::clear() {
  vertices_.clear();
  indices_.clear();
}

// Convex, with an edge that fades out over a pixel, so that slanted lines look smooth.
void Shapes::polygon(const std::vector<Vec2>& points, Color color) {
  int first = static_cast<int>(vertices_.size()), count = static_cast<int>(points.size());
  if (count < 3) return;
  auto at = [&](int i) { return points[static_cast<size_t>((i + count) % count)]; };
  float area = 0;
  for (int i = 0; i < count; ++i) area += at(i).x * at(i + 1).y - at(i + 1).x * at(i).y;
  float turn = area < 0 ? -1 : 1;
  auto outwards = [&](Vec2 from, Vec2 to) {
    Vec2 along = (to - from).normalized();
    return Vec2{along.y, -along.x} * turn;
  };

  const float fade = pixel();
  Color none = color;
  none.a = 0;
  for (int i = 0; i < count; ++i) {
    Vec2 before = outwards(at(i - 1), at(i)), after = outwards(at(i), at(i + 1)), sum = before + after;
    // So long that both edges move by half of it; a sharp corner is cut short.
    Vec2 way = sum * (fade / std::max(sum.x * sum.x + sum.y * sum.y, 0.5f));
    vertices_.push_back({at(i) - way, {}, color});
    vertices_.push_back({at(i) + way, {}, none});
  }
  for (int i = 0; i < count; ++i) {
    int inner = first + 2 * i, next = first + 2 * ((i + 1) % count);
    if (i > 1) indices_.insert(indices_.end(), {first, inner - 2, inner});
    indices_.insert(indices_.end(), {inner, inner + 1, next + 1, inner, next + 1, next});
  }
}

void Shapes::line(Vec2 from, Vec2 to, float width, Color color) {
  Vec2 along = (to - from).normalized();
  Vec2 side = Vec2{-along.y, along.x} * (std::max(width, pixel()) / 2);
  polygon({from - side, to - side, to + side, from + side}, color);
}

void Shapes::dot(Vec2 centre, float radius, Color color) {
  // Sides so short that the edge looks round.
  int corners = std::clamp(static_cast<int>(radius * 2), 8, 64);
  std::vector<Vec2> points;
  for (int i = 0; i < corners; ++i) {
    float angle = static_cast<float>(2 * kPi * i / corners);
    points.push_back(centre + Vec2{std::cos(angle), std::sin(angle)} * radius);
  }
  polygon(points, color);
}

void Shapes::draw(Renderer& renderer, const Affine& transform, Color tint) {
  std::vector<Vertex> placed(vertices_);
  for (Vertex& vertex : placed) {
    vertex.position = transform * vertex.position;
    vertex.color = vertex.color * tint;
  }
  renderer.triangles(nullptr, placed, indices_);
}

}  // namespace engine
