/*
 * Figures are nodes that leave pose, timing and drawing to a BonePlayer, which they create with
 * shared bone data. Armatures find their data in a registry by short name, skeletons in a cache by
 * the path of their json. Events come back through tell(), where each kind picks what its
 * listeners hear. Colliders and boxes take the current corners from the player and turn them into
 * the space that the caller needs.
 */
#include "engine/Animation.h"

#include <algorithm>

#include "engine/Bones.h"
#include "engine/Files.h"

namespace engine {

// --- both kinds

Figure::Figure(BoneDataPtr data) : player_(make<BonePlayer>(this, std::move(data))) {}
Figure::~Figure() = default;

void Figure::onEnter() { player_->enter(); }
void Figure::onExit() { player_->exit(); }

const std::string& Figure::animation() const { return player_->animation(); }
void Figure::setSpeed(float speed) { player_->setSpeed(speed); }
void Figure::pausePlayback() { player_->pause(true); }
void Figure::resumePlayback() { player_->pause(false); }
Vec2 Figure::bonePosition(std::string_view bone) const { return player_->position(bone); }
void Figure::setBlend(Blend blend) { player_->setBlend(blend); }

void Figure::draw(Renderer& renderer, const Affine& transform, Color tint) {
  player_->draw(renderer, transform, tint);
}

// --- armatures

namespace {

// Built at first use. std::less<> allows a lookup by string_view without making a string.
std::map<std::string, BoneDataPtr, std::less<>>& registry() {
  static std::map<std::string, BoneDataPtr, std::less<>> armatures;
  return armatures;
}

std::string_view nameOf(std::string_view path) {
  // Without a slash rfind() gives npos, and npos + 1 is 0, so the whole path stays. The folder
  // goes first, so that a dot in it doesn't count: "a.b/hero.x.json" becomes "hero.x".
  path = path.substr(path.rfind('/') + 1);
  return path.substr(0, path.rfind('.'));
}

}  // namespace

bool Armature::addFile(std::string_view path) {
  // Only the short name counts: files of the same name in two folders share one entry, and the
  // first one stays.
  if (known(nameOf(path))) return true;
  BoneDataPtr data = BoneData::load(path);
  if (data) registry().emplace(nameOf(path), data);
  return data != nullptr;
}

// Armatures already made keep their data, since they share its ownership.
void Armature::removeFile(std::string_view path) { registry().erase(std::string(nameOf(path))); }

bool Armature::known(std::string_view name) { return registry().contains(name); }
void Armature::forgetAll() { registry().clear(); }

Ptr<Armature> Armature::create(std::string_view name) {
  auto found = registry().find(name);
  if (found != registry().end()) return make<Armature>(found->second);
  warn("unknown armature: " + std::string(name));
  return make<Armature>();
}

Armature::Armature(BoneDataPtr data) : Figure(std::move(data)) {
  setSize(player_->data().size);
  // The middle of the content, so a size of 100 by 60 gives {50, 30}. Skeletons are placed at zero
  // instead.
  player_->place({size().width / 2, size().height / 2}, 1);
}

void Armature::play(std::string_view animation, Loop loop) {
  auto found = player_->data().animations.find(animation);
  // An animation that the data lacks counts as one that doesn't loop, unless the caller asks for a
  // loop.
  bool asFile = found != player_->data().animations.end() && found->second.loop;
  player_->play(animation, loop == Loop::AsFile ? asFile : loop == Loop::Yes);
}

void Armature::stop() { player_->stop(); }
bool Armature::playing() const { return player_->playing(); }

void Armature::onEvent(Listener listener) { listener_ = std::move(listener); }

void Armature::tell(Event event, std::string name) {
  Listener held = listener_;  // it may set another
  if (held && event != Event::InFile) held(this, event, name);
}

void Armature::setPicture(std::string_view bone, int index, std::string_view picture) {
  player_->setPicture(bone, index, picture);
}

void Armature::showPicture(std::string_view bone, int index) { player_->showPicture(bone, index); }
void Armature::setBoneVisible(std::string_view bone, bool visible) { player_->setVisible(bone, visible); }
void Armature::setBonePosition(std::string_view bone, Vec2 position) { player_->setPosition(bone, position); }
void Armature::setBoneScale(std::string_view bone, float x, float y) { player_->setScale(bone, {x, y}); }
Size Armature::pictureSize(std::string_view bone) const { return player_->pictureSize(bone); }

std::vector<Vec2> Armature::collider(std::string_view bone) const {
  const BoneData& data = player_->data();
  int index = data.bone(bone);
  for (const BoneData::Box& box : data.boxes) {
    // A box fits by its own name or by its bone. Without the test for kNone, an unknown name would
    // fit any box whose bone is kNone. The first fit wins.
    if (box.name != bone && (index == BoneData::kNone || box.bone != index)) continue;
    std::vector<Vec2> points = player_->corners(box);
    Affine toParent = this->toParent();
    // Scale and rotation stay in, only the place is taken out: for an armature at (200, 100), a
    // corner at (210, 130) in the parent gives (10, 30).
    for (Vec2& point : points) point = toParent * point - position();
    return points;
  }
  return {};
}

// --- skeletons

bool SkeletonCache::add(std::string_view json, std::string_view atlas) {
  // The json alone is the key, so for a known one the atlas is not looked at. A failed load is not
  // stored, and the next call tries again.
  if (skeletons_.contains(json)) return true;
  BoneDataPtr data = BoneData::load(json, atlas);
  if (data) skeletons_.emplace(json, data);
  return data != nullptr;
}

BoneDataPtr SkeletonCache::get(std::string_view json) const {
  auto found = skeletons_.find(json);
  return found == skeletons_.end() ? nullptr : found->second;
}

SkeletonCache& SkeletonCache::files() {
  static SkeletonCache cache;
  return cache;
}

Ptr<Skeleton> Skeleton::create(std::string_view json, std::string_view atlas, float scale) {
  SkeletonCache::files().add(json, atlas);
  // After a failed load get() returns null, and the skeleton is made without data.
  Ptr<Skeleton> skeleton = create(SkeletonCache::files().get(json));
  skeleton->player_->place({}, scale);
  return skeleton;
}

Skeleton::Skeleton(BoneDataPtr data) : Figure(std::move(data)) {}

void Skeleton::setAnimation(std::string_view name, bool loop) {
  // A copy, because `name` may point into the string that animation() returns, which play() is
  // about to change.
  std::string started(name);
  player_->play(started, loop);
  // Comes after play(), so an animation that the listener sets replaces this one and not the other
  // way round. Nothing here touches the node afterwards.
  if (Listener held = onStart) held(started);  // may remove this node
}

void Skeleton::tell(Event event, std::string name) {
  if (event == Event::Started) return;  // setAnimation() has told it
  // Completed and LoopCompleted both reach onComplete. The listener is copied, as it may replace
  // itself while it runs.
  if (Listener held = event == Event::InFile ? onEvent : onComplete) held(name);
}

void Skeleton::setSkin(std::string_view name) { player_->setSkin(name); }
void Skeleton::setMix(double seconds) { player_->setMix(seconds); }

namespace {

// Even-odd rule, for any polygon.
bool holds(const std::vector<Vec2>& polygon, Vec2 p) {
  bool inside = false;
  // j trails i by one and starts at the last corner, which closes the polygon. For an empty one it
  // wraps around, but the loop doesn't run.
  for (size_t i = 0, j = polygon.size() - 1; i < polygon.size(); j = i++) {
    Vec2 a = polygon[i], b = polygon[j];
    // Counts the edges to the right of p. The first test also rules out level edges, so b.y - a.y
    // is never 0. In a square from 0 to 10, (5, 5) crosses one edge and is inside; (-5, 5) crosses
    // two and is not.
    if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x) inside = !inside;
  }
  return inside;
}

}  // namespace

std::string Skeleton::boxAt(Vec2 point) const {
  // Where boxes overlap, the first in the data's order wins.
  for (const BoneData::Box& box : player_->data().boxes) {
    if (holds(player_->corners(box), point)) return box.name;
  }
  return {};
}

Rect Skeleton::box() const {
  std::vector<Vec2> corners = player_->corners();
  // minmax() needs at least one element.
  if (corners.empty()) return {};
  Affine toParent = this->toParent();
  // Turned before measuring, since rotation changes which corners lie outermost: a square of side
  // 10 at 45 degrees needs a box about 14.1 wide.
  for (Vec2& corner : corners) corner = toParent * corner;
  auto [left, right] = std::ranges::minmax(corners, {}, &Vec2::x);
  auto [bottom, top] = std::ranges::minmax(corners, {}, &Vec2::y);
  return {left.x, bottom.y, right.x - left.x, top.y - bottom.y};
}

}  // namespace engine
