#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Node.h"
#include "engine/Sprite.h"

namespace engine {

// What a file of bones, pictures and animations holds; shared by all who play it.
struct BoneData;
using BoneDataPtr = std::shared_ptr<const BoneData>;

class BonePlayer;

// What both kinds of figures have in common: they play one animation at a time on a set of bones.
class Figure : public Node {
 public:
  enum class Event { Started, Completed, LoopCompleted, InFile };

  ~Figure() override;

  const std::string& animation() const;
  void setSpeed(float speed);
  void pausePlayback();
  void resumePlayback();
  Vec2 bonePosition(std::string_view bone) const;  // in this node's space
  void setBlend(Blend blend);

  void draw(Renderer& renderer, const Affine& transform, Color tint) override;
  void onEnter() override;
  void onExit() override;

 protected:
  explicit Figure(BoneDataPtr data);

  const Ptr<BonePlayer> player_;

 private:
  friend BonePlayer;
  // `name` is a copy: who hears it may play another animation, and the figure's own name changes.
  virtual void tell(Event event, std::string name) = 0;
};

// A figure that the game dresses and moves by hand.
class Armature : public Figure {
 public:
  using Listener = std::function<void(Armature*, Event, const std::string& animation)>;
  enum class Loop { AsFile, Yes, No };

  // The registry: a file is known by its name without folder and extension. Adding twice does no harm.
  static bool addFile(std::string_view path);
  static void removeFile(std::string_view path);
  static bool known(std::string_view name);
  static void forgetAll();
  // Never null; an unknown name is logged and gives an armature that shows nothing.
  static Ptr<Armature> create(std::string_view name);

  explicit Armature(BoneDataPtr data = nullptr);

  void play(std::string_view animation, Loop loop = Loop::AsFile);
  // Keeps the pose. Right after play() that is the animation's first one.
  void stop();
  bool playing() const;
  // One listener. "Started" comes with the first step, so it can be set after play(). A looping animation
  // never "completes"; one that the file lacks ends at its first step.
  void onEvent(Listener listener);

  // Bones by name; a name may also mean a slot. An unknown bone or picture changes nothing. Positions are in
  // the armature's space, from the lower-left corner of its content. What is set here holds in every
  // animation: keys add to it, and a picture shown by hand stays.
  void setPicture(std::string_view bone, int index, std::string_view picture);
  void showPicture(std::string_view bone, int index);  // -1 none
  void setBoneVisible(std::string_view bone, bool visible);
  void setBonePosition(std::string_view bone, Vec2 position);
  void setBoneScale(std::string_view bone, float x, float y);
  Size pictureSize(std::string_view bone) const;
  // Corner points of the bone's collider in the parent's space less the armature's position, mirroring
  // included; empty without one.
  std::vector<Vec2> collider(std::string_view bone) const;

 private:
  void tell(Event event, std::string name) override;
  Listener listener_;
};

// Skeletons read once and shared by name. There are several such caches; emptying one leaves the others.
class SkeletonCache {
 public:
  bool add(std::string_view json, std::string_view atlas);
  BoneDataPtr get(std::string_view json) const;  // null when it was not added
  void clear() { skeletons_.clear(); }
  // The cache of skeletons that are made straight from files.
  static SkeletonCache& files();

 private:
  std::map<std::string, BoneDataPtr, std::less<>> skeletons_;
};

// A figure that plays its animations as they were drawn.
class Skeleton : public Figure {
 public:
  using Listener = std::function<void(const std::string& name)>;

  static Ptr<Skeleton> create(std::string_view json, std::string_view atlas, float scale = 1);
  static Ptr<Skeleton> create(BoneDataPtr data) { return make<Skeleton>(std::move(data)); }
  explicit Skeleton(BoneDataPtr data = nullptr);

  // onStart is called inside; replacing an animation completes nothing. One that the file lacks completes in
  // the next frame, so that nobody waits for ever.
  void setAnimation(std::string_view name, bool loop);
  void setSkin(std::string_view name);
  // How long the pose of one animation takes to melt into the next; at first they change at once.
  void setMix(double seconds);

  Listener onStart, onComplete, onEvent;  // complete: once per loop, too

  // A box of the current pose that holds the point (this node's space), or empty.
  std::string boxAt(Vec2 point) const;
  // The box around what is drawn, in the parent's space.
  Rect box() const override;

 private:
  void tell(Event event, std::string name) override;
};

}  // namespace engine
