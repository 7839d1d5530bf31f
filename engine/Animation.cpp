#include "engine/Animation.h"

#include <algorithm>
#include <map>

#include "engine/Bones.h"
#include "engine/Files.h"

namespace engine {

// --- both kinds

Figure::Figure(std::function<void(BoneEvent, const std::string& name)> listener)
    : player_(make<BonePlayer>(this, std::move(listener))) {}

Figure::~Figure() { player_->leave(); }

void Figure::onEnter() { player_->enter(); }
void Figure::onExit() { player_->exit(); }

const std::string& Figure::animation() const { return player_->animation(); }

double Figure::length(std::string_view animation) const {
  auto found = player_->data().animations.find(animation);
  return found == player_->data().animations.end() ? 0 : found->second.length;
}

void Figure::pausePlayback() { player_->pause(true); }
void Figure::resumePlayback() { player_->pause(false); }
Vec2 Figure::bonePosition(std::string_view bone) const { return player_->position(bone); }
void Figure::setBlend(Blend blend) { player_->setBlend(blend); }

void Figure::draw(Renderer& renderer, const Affine& transform, Color tint) {
  player_->draw(renderer, transform, tint);
}

// --- armatures

namespace {

std::map<std::string, BoneDataPtr, std::less<>>& registry() {
  static std::map<std::string, BoneDataPtr, std::less<>> armatures;
  return armatures;
}

std::string_view nameOf(std::string_view path) {
  path = path.substr(path.rfind('/') + 1);
  return path.substr(0, path.rfind('.'));
}

}  // namespace

bool Armature::addFile(std::string_view path) {
  if (known(nameOf(path))) return true;
  BoneDataPtr data = BoneData::load(path);
  if (data) registry().emplace(nameOf(path), data);
  return data != nullptr;
}

void Armature::removeFile(std::string_view path) {
  if (auto found = registry().find(nameOf(path)); found != registry().end()) registry().erase(found);
}

bool Armature::known(std::string_view name) { return registry().contains(name); }

void Armature::forgetAll() { registry().clear(); }

Ptr<Armature> Armature::create(std::string_view name) {
  Ptr<Armature> armature = make<Armature>();
  auto found = registry().find(name);
  if (found == registry().end()) {
    warn("unknown armature: " + std::string(name));
    return armature;
  }
  armature->armature_ = name;
  Size size = found->second->size;
  armature->setSize(size);
  armature->player_->setData(found->second, {size.width / 2, size.height / 2}, 1);
  return armature;
}

Armature::Armature()
    : Figure([this](BoneEvent event, const std::string& name) {
        Listener held = listener_;
        if (!held) return;
        if (event == BoneEvent::Started) held(this, Event::Started, name);
        if (event == BoneEvent::Completed) held(this, Event::Completed, name);
        if (event == BoneEvent::LoopCompleted) held(this, Event::LoopCompleted, name);
      }) {}

const std::string& Armature::armature() const { return armature_; }

void Armature::play(std::string_view animation, Loop loop) {
  auto found = player_->data().animations.find(animation);
  bool asFile = found != player_->data().animations.end() && found->second.loop;
  player_->play(animation, loop == Loop::AsFile ? asFile : loop == Loop::Yes, BonePlayer::Start::Told);
}

void Armature::stop() { player_->stop(); }
void Armature::setSpeed(float speed) { player_->setSpeed(speed); }
bool Armature::playing() const { return player_->playing(); }

void Armature::onEvent(Listener listener) { listener_ = std::move(listener); }

void Armature::setPicture(std::string_view bone, int index, std::string_view frame) {
  if (player_->data().slot(bone) != BoneData::kNone) player_->setPicture(bone, index, Sheets::find(frame));
}

void Armature::setPicture(std::string_view bone, int index, FramePtr frame) {
  player_->setPicture(bone, index, std::move(frame));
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
    if (box.name != bone && (index == BoneData::kNone || box.bone != index)) continue;
    std::vector<Vec2> points = player_->corners(box);
    Affine toParent = this->toParent();
    for (Vec2& point : points) point = toParent * point - position();
    return points;
  }
  return {};
}

// --- skeletons

struct SkeletonCache::State {
  std::map<std::string, BoneDataPtr, std::less<>> skeletons;
};

SkeletonCache::SkeletonCache() : state_(std::make_unique<State>()) {}
SkeletonCache::~SkeletonCache() = default;

bool SkeletonCache::add(std::string_view json, std::string_view atlas) {
  if (state_->skeletons.contains(json)) return true;
  BoneDataPtr data = BoneData::load(json, atlas);
  if (data) state_->skeletons.emplace(json, data);
  return data != nullptr;
}

BoneDataPtr SkeletonCache::get(std::string_view json) const {
  auto found = state_->skeletons.find(json);
  return found == state_->skeletons.end() ? nullptr : found->second;
}

void SkeletonCache::clear() { state_->skeletons.clear(); }

SkeletonCache& SkeletonCache::files() {
  static SkeletonCache cache;
  return cache;
}

Ptr<Skeleton> Skeleton::create(std::string_view json, std::string_view atlas, float scale) {
  SkeletonCache::files().add(json, atlas);
  Ptr<Skeleton> skeleton = make<Skeleton>();
  if (BoneDataPtr data = SkeletonCache::files().get(json)) skeleton->player_->setData(data, {}, scale);
  return skeleton;
}

Ptr<Skeleton> Skeleton::create(BoneDataPtr data) {
  Ptr<Skeleton> skeleton = make<Skeleton>();
  if (data) skeleton->player_->setData(std::move(data), {}, 1);
  return skeleton;
}

Skeleton::Skeleton()
    : Figure([this](BoneEvent event, const std::string& name) {
        Listener held = event == BoneEvent::InFile ? onEvent : onComplete;
        if (held) held(name);
      }) {}

void Skeleton::setAnimation(std::string_view name, bool loop) {
  std::string started(name);
  player_->play(started, loop, BonePlayer::Start::Silent);
  if (Listener held = onStart) held(started);  // may remove this node
}

void Skeleton::setSkin(std::string_view name) { player_->setSkin(name); }
void Skeleton::setTimeScale(float scale) { player_->setSpeed(scale); }
void Skeleton::setMix(double seconds) { player_->setMix(seconds); }

namespace {

// Even-odd rule, for any polygon.
bool holds(const std::vector<Vec2>& polygon, Vec2 p) {
  bool inside = false;
  for (size_t i = 0, j = polygon.size() - 1; i < polygon.size(); j = i++) {
    Vec2 a = polygon[i], b = polygon[j];
    if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x) inside = !inside;
  }
  return inside;
}

// The smallest box around all points added.
class Bounds {
 public:
  void add(Vec2 p) {
    low_ = any_ ? Vec2{std::min(low_.x, p.x), std::min(low_.y, p.y)} : p;
    high_ = any_ ? Vec2{std::max(high_.x, p.x), std::max(high_.y, p.y)} : p;
    any_ = true;
  }
  Rect rect() const { return {low_.x, low_.y, high_.x - low_.x, high_.y - low_.y}; }

 private:
  Vec2 low_, high_;
  bool any_ = false;
};

}  // namespace

std::string Skeleton::boxAt(Vec2 point) const {
  for (const BoneData::Box& box : player_->data().boxes) {
    if (holds(player_->corners(box), point)) return box.name;
  }
  return {};
}

Rect Skeleton::box() const {
  Bounds bounds;
  Affine toParent = this->toParent();
  player_->eachPicture([&](const std::array<Vec2, 4>& corners) {
    for (Vec2 corner : corners) bounds.add(toParent * corner);
  });
  return bounds.rect();
}

}  // namespace engine
