/*
 * Draws a fading ribbon along the path of a moving node. setPosition() records points, the timer
 * set in onEnter() ages them and drops the faded ones, and draw() builds a strip of triangles from
 * the rest, oldest first.
 */
#include <algorithm>

#include "engine/Sprite.h"

namespace engine {

// The floor of 0.001 keeps the division by fade_ in draw() finite.
MotionStreak::MotionStreak(double fadeSeconds, float minSegment, float width, Color color,
                           std::string_view texture)
    : texture_(texture.empty() ? nullptr : Textures::load(texture)),
      fade_(std::max(fadeSeconds, 0.001)),
      minSegment_(minSegment),
      width_(width),
      tint_(color) {}

void MotionStreak::onEnter() {
  schedule("streak", 0, [this](float seconds) { grow(seconds); });
}

void MotionStreak::setPosition(Vec2 position) {
  Node::setPosition(position);
  // A move shorter than minSegment_ from the last recorded point adds none, so the ribbon's end
  // can lag a little behind the node.
  if (points_.empty() || points_.back().at.distance(position) >= minSegment_) points_.push_back({position});
}

void MotionStreak::reset() { points_.clear(); }

void MotionStreak::grow(double seconds) {
  for (Point& point : points_) point.age += seconds;
  std::erase_if(points_, [this](const Point& point) { return point.age >= fade_; });
}

void MotionStreak::draw(Renderer& renderer, const Affine& transform, Color tint) {
  if (points_.size() < 2) return;
  // The tail stays where the node has been: it lies in the parent's space.
  Affine parent = transform * toParent().inverse();
  std::vector<Vertex> vertices;
  std::vector<int> indices;
  for (size_t i = 0; i < points_.size(); ++i) {
    // The direction runs from the previous point to the next; at either end the point itself takes
    // the place of the missing neighbour.
    Vec2 along = (points_[std::min(i + 1, points_.size() - 1)].at - points_[i ? i - 1 : 0].at).normalized();
    Vec2 side = Vec2{-along.y, along.x} * (width_ / 2);
    // With a fade of 1 second, an age of 0.25 leaves 0.75: alpha 191 and texture row 0.25.
    float left = 1 - static_cast<float>(points_[i].age / fade_);
    Color color = tint_ * tint * Color{255, 255, 255, static_cast<uint8_t>(255 * left)};
    vertices.push_back({parent * (points_[i].at + side), {0, 1 - left}, color});
    vertices.push_back({parent * (points_[i].at - side), {1, 1 - left}, color});
    // Each point after the first is joined to the pair of vertices before it: i = 1 gives the
    // triangles 0, 1, 2 and 1, 2, 3.
    if (int at = static_cast<int>(i) * 2; i > 0)
      indices.insert(indices.end(), {at - 2, at - 1, at, at - 1, at, at + 1});
  }
  renderer.triangles(texture_, vertices, indices);
}

}  // namespace engine
