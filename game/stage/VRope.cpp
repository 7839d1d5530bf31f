#include "game/stage/VRope.h"

#include <cmath>

#include "game/stage/Hook.h"
#include "game/stage/Player.h"
#include "game/stage/StageHost.h"

namespace game {

namespace {

constexpr int kPoints = 26;
constexpr float kLength = 160, kSegment = kLength / (kPoints - 1);
constexpr float kStep = 0.01f;
constexpr Vec2 kGravity{5, 9.8f};
constexpr int kPasses = 4;
constexpr int kTied = 8;
constexpr float kThreadWidth = 2.5f;
constexpr float kOverlap = 0.5f;  // so that no gap shows between two segments
constexpr Color kThread{255, 255, 0, 180};

}  // namespace

VRope::VRope(StageHost* host)
    : host_(host),
      points_(kPoints),
      rodTip_(host->getPlayer()->getPolePoint()),
      hook_(host->getHook()->tip()) {
  Vec2 way = (hook_ - rodTip_).normalized();
  for (int i = 0; i < kPoints; ++i) points_[i].rest(rodTip_ + way * (kSegment * i));

  thread_ = add(make<Shapes>(), -1);
  Ptr<Texture> texture = Textures::load("Effect/rope_texture.png");
  for (int i = 0; i + 1 < kPoints; ++i) {
    Ptr<Sprite> segment = texture ? Sprite::create(texture, {0, 0, kSegment * texture->pixelsPerPoint(),
                                                             static_cast<float>(texture->height())})
                                  : make<Sprite>();
    segments_.push_back(segment);
    add(segment, 10);
    Ptr<Node> stick = make<Node>();
    stick->setSize(segment->size());
    sticks_.push_back(stick);
    add(stick);
  }
  updateSprites();
}

// The rod moves after the line's own step. A figure that stands before the line in the scene has its timers
// before these, so here the rod is where it will be drawn.
void VRope::onEnter() {
  schedule("tie", 0, [this](float) {
    if (held()) return;
    rodTip_ = host_->getPlayer()->getPolePoint();
    hook_ = host_->getHook()->tip();
    updateSprites();
  });
}

void VRope::fall(Point& point) {
  point.at -= kGravity * (kStep * 0.5f);
  Vec2 next = point.at + (point.at - point.before);
  point.before = point.at;
  point.at = next;
}

// Pulls two neighbours half the error each towards the length of a segment.
void VRope::contract(Point& a, Point& b) {
  float distance = a.at.distance(b.at);
  if (distance == 0) return;
  Vec2 error = (b.at - a.at) * ((kSegment - distance) / distance * 0.5f);
  a.at -= error;
  b.at += error;
}

void VRope::updateWithPoints(Vec2 rodTip, Vec2 hook, bool force) {
  if (held() && !force) return;
  rodTip_ = rodTip;
  hook_ = hook;
  points_.front().rest(rodTip);
  points_.back().rest(hook);
  for (int i = 1; i + 1 < kPoints; ++i) fall(points_[i]);
  for (int pass = 0; pass < kPasses; ++pass)
    for (int i = 0; i + 1 < kPoints; ++i) contract(points_[i], points_[i + 1]);
}

void VRope::resetWithPoints(Vec2 rodTip, Vec2 hook) {
  rodTip_ = rodTip;
  hook_ = hook;
  for (int i = 0; i < kPoints; ++i)
    points_[i].rest(rodTip + (hook - rodTip) * (static_cast<float>(i) / (kPoints - 1)));
}

void VRope::updateSprites(bool force) {
  if (held() && !force) return;
  // A stretched chain pulls its last points off the rod and the hook. What is seen is tied to both, and the
  // points near them follow.
  std::vector<Vec2> places = points();
  Vec2 atRod = rodTip_ - places.front(), atHook = hook_ - places.back();
  for (int i = 0; i < kTied; ++i) {
    float part = 1 - static_cast<float>(i) / kTied;
    places[i] += atRod * part;
    places[kPoints - 1 - i] += atHook * part;
  }
  thread_->clear();
  for (int i = 0; i + 1 < kPoints; ++i) {
    sticks_[i]->setPosition((points_[i].at + points_[i + 1].at) / 2);
    Vec2 a = places[i], b = places[i + 1];
    segments_[i]->setPosition((a + b) / 2);
    segments_[i]->setRotation(-degrees(std::atan2(a.y - b.y, a.x - b.x)));
    segments_[i]->setScaleX((a.distance(b) + kOverlap) / kSegment);
    thread_->line(a, b, kThreadWidth, kThread);
  }
}

std::vector<Vec2> VRope::points() const {
  std::vector<Vec2> places;
  for (const Point& point : points_) places.push_back(point.at);
  return places;
}

}  // namespace game
