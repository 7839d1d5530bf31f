#pragma once

#include <array>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/Animation.h"

namespace engine {

// How a value goes from one key to the next.
struct Curve {
  enum class Kind { Line, Sine, In, Out, Back, Step, Bezier };
  Kind kind = Kind::Line;
  std::array<float, 4> control{};
  float operator()(float t) const;
};

struct Key {
  double time = 0;
  std::array<float, 4> value{};
  Curve curve;
};
using Track = std::vector<Key>;

// Where a bone or a picture lies on what carries it.
struct Pose {
  Vec2 move;
  float rotation = 0;
  Vec2 scale{1, 1};
  Affine affine() const { return Affine::placing(move, rotation, scale); }
};

struct BoneData {
  static constexpr int kNone = -1;

  struct Bone {
    std::string name;
    int parent = kNone;  // always before its children
    Pose rest;
  };
  struct Slot {
    std::string name;
    int bone = kNone;
    std::vector<FramePtr> pictures;
    int show = 0;
    Vec2 anchor{0.5f, 0.5f};
    Pose place;
    Color color;
    bool add = false;
  };
  struct Box {
    std::string name;
    int bone = kNone;
    std::vector<Vec2> points;
  };
  struct BoneTracks {
    int bone = kNone;
    Track rotate, move, scale;
  };
  struct SlotTracks {
    int slot = kNone;
    std::vector<std::pair<double, int>> show;
    Track color;
  };
  struct Animation {
    double length = 0;
    bool loop = false;
    std::vector<BoneTracks> bones;
    std::vector<SlotTracks> slots;
    std::vector<std::pair<double, std::string>> events;
  };
  struct SkinPart {
    int slot = kNone;
    std::vector<FramePtr> pictures;
  };

  std::string name;
  Size size;
  HeldSheets sheets;
  std::vector<Bone> bones;
  std::vector<Slot> slots;
  std::vector<Box> boxes;
  std::map<std::string, Animation, std::less<>> animations;
  std::map<std::string, std::vector<SkinPart>, std::less<>> skins;

  int bone(std::string_view name) const;
  int slot(std::string_view name) const;
  // Null, with a line in the log, when the file can't be read.
  static BoneDataPtr load(std::string_view file, std::string_view atlas = {});
};

// Plays one animation at a time on a figure's bones, in the time of the scheduler, while the figure is in
// the running scene. Its timer is its own, so that the figure's timers can be stopped and paused apart.
class BonePlayer : public Ref {
 public:
  // Without data it shows nothing.
  BonePlayer(Figure* owner, BoneDataPtr data);
  const BoneData& data() const { return *data_; }
  // Where the bones' own origin lies in the owner, and how large they are there.
  void place(Vec2 origin, float scale) { base_ = Affine::placing(origin, 0, {scale, scale}); }

  void enter();
  void exit();

  // An unknown animation is an empty one: it ends at once, so that nobody waits for ever.
  void play(std::string_view name, bool loop);
  void stop();
  void pause(bool paused) { paused_ = paused; }
  void setSpeed(float speed) { speed_ = std::max(speed, 0.0f); }
  void setMix(double seconds) { mix_ = seconds; }
  bool playing() const { return playing_; }
  const std::string& animation() const { return name_; }

  void setPicture(std::string_view bone, int index, std::string_view picture);
  void showPicture(std::string_view bone, int index);
  void setVisible(std::string_view bone, bool visible);
  void setPosition(std::string_view bone, Vec2 position);
  void setScale(std::string_view bone, Vec2 scale);
  void setSkin(std::string_view name);
  void setBlend(Blend blend) { blend_ = blend; }

  // All in the owner's space.
  Size pictureSize(std::string_view bone);
  Vec2 position(std::string_view bone);
  std::vector<Vec2> corners(const BoneData::Box& box);
  // Four for each picture that shows.
  std::vector<Vec2> corners();
  void draw(Renderer& renderer, const Affine& transform, Color tint);

 private:
  struct Part {  // a slot, as code has dressed it
    std::vector<FramePtr> pictures;
    Pose place;
    int forced = kFree, shown = 0;
    bool hidden = false;
    Color color;
  };
  static constexpr int kFree = -2;

  bool waits() const { return paused_ || owner_->held(); }
  void step(double seconds);
  bool tellEvents(double until, int run);
  void solve();
  void sampleBones();
  const Frame* frame(size_t slot) const;
  Affine carrier(int bone) const { return bone == BoneData::kNone ? base_ : world_[bone]; }
  Affine pictureAffine(size_t slot, const Frame& frame) const;

  Figure* const owner_;
  const BoneDataPtr data_;
  const BoneData::Animation* animation_ = nullptr;
  std::string name_;
  double time_ = 0;
  size_t nextEvent_ = 0;
  int run_ = 0;  // counts plays and stops, so that a step notices what a listener did
  float speed_ = 1;
  bool loop_ = false, playing_ = false, begun_ = false, paused_ = false, dirty_ = true;
  Blend blend_ = Blend::Normal;
  Affine base_;
  double mix_ = 0;
  std::vector<Pose> rest_, keys_, before_;  // before_: the keys that still melt away
  std::vector<Affine> world_;
  std::vector<Part> parts_;
};

}  // namespace engine
