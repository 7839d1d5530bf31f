#include <algorithm>
#include <cmath>

#include "engine/Sprite.h"

namespace engine {

void Shapes::clear() {
  vertices_.clear();
  indices_.clear();
}

void Shapes::polygon(const std::vector<Vec2>& points, Color color) {
  int first = static_cast<int>(vertices_.size()), count = static_cast<int>(points.size());
  for (Vec2 point : points) vertices_.push_back({point, {}, color});
  for (int i = 2; i < count; ++i) indices_.insert(indices_.end(), {first, first + i - 1, first + i});
}

void Shapes::line(Vec2 from, Vec2 to, float width, Color color) {
  Vec2 along = (to - from).normalized();
  Vec2 side = Vec2{-along.y, along.x} * (width / 2);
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
