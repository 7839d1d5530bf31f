/*
 * Reads bone animations from JSON and plays them for a Figure. The BoneData that load() builds is
 * shared and stays as read; a BonePlayer keeps its own rest poses and pictures, so dressing one
 * figure leaves the others alone. Each step moves the time on, tells the owner what happened and
 * marks the pose dirty. The pose itself is worked out by solve() only when somebody draws or asks
 * for a place, so whatever reads world_ or the parts' shown state has to call solve() first.
 */
#include "engine/Bones.h"

#include <algorithm>
#include <cmath>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Json.h"

namespace engine {

namespace {

constexpr double kTolerance = 1e-5;  // frames of 1/60 s don't sum up to a length exactly
// Bounds both the lists in a file and the index given to setPicture(), which grows a list up to
// that index.
constexpr int kMostPictures = 256;

// One coordinate of a cubic curve that starts at 0 and ends at 1, with `a` and `b` as its inner
// control points.
float bezier(float a, float b, float t) {
  float u = 1 - t;
  return 3 * u * u * t * a + 3 * u * t * t * b + t * t * t;
}

// The track must be sorted and not empty, as an empty one has no first key to return. Before the
// first key its value holds, after the last key the last value. Between them the earlier key's
// curve shapes the way: with 10 at time 0 and 30 at time 2, a straight line gives 15 at 0.5.
std::array<float, 4> sample(const Track& track, double time) {
  auto after = std::upper_bound(track.begin(), track.end(), time,
                                [](double t, const Key& key) { return t < key.time; });
  if (after == track.begin()) return after->value;
  const Key& from = *(after - 1);
  if (after == track.end()) return from.value;
  // The later key lies strictly after `time`, and `from` at or before it, so the divisor is above
  // zero even when keys share a time.
  float part = from.curve(static_cast<float>((time - from.time) / (after->time - from.time)));
  std::array<float, 4> value{};
  for (size_t i = 0; i < value.size(); ++i) {
    value[i] = from.value[i] + (after->value[i] - from.value[i]) * part;
  }
  return value;
}

Color colorOf(const std::array<float, 4>& value) {
  // Curves may overshoot, and a float outside the range of uint8_t must not be converted, so it is
  // clamped first.
  auto channel = [](float v) { return static_cast<uint8_t>(std::clamp(v, 0.0f, 255.0f)); };
  return {channel(value[0]), channel(value[1]), channel(value[2]), channel(value[3])};
}

}  // namespace

// Turns the part of the time between two keys, 0 to 1, into the part of the way between their
// values.
float Curve::operator()(float t) const {
  switch (kind) {
    case Kind::Line:
      return t;
    case Kind::Sine:
      return 0.5f - 0.5f * std::cos(t * static_cast<float>(kPi));
    case Kind::In:
      return t * t;
    case Kind::Out:
      return 1 - (1 - t) * (1 - t);
    // Goes past the goal and returns: halfway in time it stands at about 1.09.
    case Kind::Back: {
      constexpr float s = 1.70158f;
      float u = t - 1;
      return u * u * ((s + 1) * u + s) + 1;
    }
    case Kind::Step:
      // Holds the earlier value until the time of the next key, when sample() moves on to that
      // key.
      return 0;
    case Kind::Bezier: {
      // `t` is a time, not the curve's own parameter, so the parameter is found by halving. That
      // works only while time rises along the curve, which the clamp in readCurve() ensures; 16
      // halvings leave an interval of 1/65536.
      float low = 0, high = 1;
      for (int i = 0; i < 16; ++i) {
        float middle = (low + high) / 2;
        (bezier(control[0], control[2], middle) < t ? low : high) = middle;
      }
      return bezier(control[1], control[3], (low + high) / 2);
    }
  }
  return t;
}

// --- the file

namespace {

// Of several items with the same name the first is found.
template <class T>
int indexOf(const std::vector<T>& items, std::string_view name) {
  for (size_t i = 0; i < items.size(); ++i) {
    if (items[i].name == name) return static_cast<int>(i);
  }
  return BoneData::kNone;
}

float real(const Json& json, float otherwise = 0) { return static_cast<float>(json.asDouble(otherwise)); }

// Scale falls back to 1, since 0 would shrink the picture to nothing.
Pose readPose(const Json& json) {
  return {{real(json["x"]), real(json["y"])},
          real(json["rotation"]),
          {real(json["scaleX"], 1), real(json["scaleY"], 1)}};
}

// Colors take the same four channels as other keys, so sample() can blend them; colorOf() turns
// them back.
std::array<float, 4> channelsOf(Color color) {
  return {float(color.r), float(color.g), float(color.b), float(color.a)};
}

// An array holds the two control points as time, value, time, value; the values may leave 0..1 to
// overshoot. Otherwise it is a name, and an unknown one gives a straight line.
Curve readCurve(const Json& json) {
  if (json.isArray()) {
    // Beyond 0..1 in time, a curve would have several values at once.
    auto time = [&](int i) { return std::clamp(real(json[i]), 0.0f, 1.0f); };
    return {Curve::Kind::Bezier, {time(0), real(json[1]), time(2), real(json[3])}};
  }
  static const std::map<std::string, Curve::Kind, std::less<>> kinds{
      {"sine", Curve::Kind::Sine}, {"in", Curve::Kind::In},     {"out", Curve::Kind::Out},
      {"back", Curve::Kind::Back}, {"step", Curve::Kind::Step}, {"line", Curve::Kind::Line}};
  auto found = kinds.find(json.asText());
  return {found == kinds.end() ? Curve::Kind::Line : found->second, {}};
}

// A key is an array of time, then `values` numbers, then the curve: with two values the curve
// stands at index 3. A key has room for four values at most.
Track readTrack(const Json& keys, int values) {
  Track track;
  keys.each([&](std::string_view, const Json& json) {
    Key key{json[0].asDouble(), {}, readCurve(json[values + 1])};
    for (int i = 0; i < values; ++i) key.value[i] = real(json[i + 1]);
    track.push_back(key);
  });
  // sample() searches by halving and needs the order; keys with equal times stay as in the file.
  std::ranges::stable_sort(track, {}, &Key::time);
  return track;
}

Track readColors(const Json& keys) {
  Track track;
  keys.each([&](std::string_view, const Json& json) {
    track.push_back({json[0].asDouble(), channelsOf(parseColor(json[1].asText())), readCurve(json[2])});
  });
  std::ranges::stable_sort(track, {}, &Key::time);
  return track;
}

std::vector<FramePtr> readPictures(const Json& names) {
  std::vector<FramePtr> pictures;
  names.each([&](std::string_view, const Json& name) {
    // Whatever the lookup gives takes its place in the list, so the indices used by `show` stay
    // those of the file.
    if (pictures.size() < kMostPictures) pictures.push_back(Sheets::find(name.asText()));
  });
  return pictures;
}

// Parents first, in whatever order the file has them; bones that hang in a circle become roots.
std::vector<BoneData::Bone> readBones(const Json& json) {
  struct Read {
    BoneData::Bone bone;
    std::string parent;
  };
  std::vector<Read> waiting;
  json.each([&](std::string_view, const Json& bone) {
    waiting.push_back({{bone.text("name"), BoneData::kNone, readPose(bone)}, bone.text("parent")});
  });
  std::vector<BoneData::Bone> bones;
  // Each round places the bones whose parent is already placed. So a parent's index is below its
  // children's, which solve() relies on.
  while (!waiting.empty()) {
    std::vector<Read> later;
    for (Read& read : waiting) {
      read.bone.parent = read.parent.empty() ? BoneData::kNone : indexOf(bones, read.parent);
      if (read.parent.empty() || read.bone.parent != BoneData::kNone)
        bones.push_back(std::move(read.bone));
      else
        later.push_back(std::move(read));
    }
    // A round that places nothing would repeat forever, so one bone is cut loose. If A hangs on B
    // and B on A, A becomes a root and B then finds its parent. A bone whose parent doesn't exist
    // ends as a root too.
    if (later.size() == waiting.size()) later[0].parent.clear();
    waiting = std::move(later);
  }
  return bones;
}

// Tracks name their bones and slots, so `data` must have both already; tracks with unknown names
// are dropped.
BoneData::Animation readAnimation(const BoneData& data, const Json& json) {
  BoneData::Animation animation;
  animation.length = std::max(json.number("length"), 0.0);
  animation.loop = json.flag("loop");
  json["bones"].each([&](std::string_view name, const Json& tracks) {
    if (int bone = data.bone(name); bone != BoneData::kNone) {
      animation.bones.push_back({bone, readTrack(tracks["rotate"], 1), readTrack(tracks["move"], 2),
                                 readTrack(tracks["scale"], 2)});
    }
  });
  json["slots"].each([&](std::string_view name, const Json& tracks) {
    int slot = data.slot(name);
    if (slot == BoneData::kNone) return;
    BoneData::SlotTracks read{slot, {}, readColors(tracks["color"])};
    tracks["show"].each([&](std::string_view, const Json& key) {
      read.show.emplace_back(key[0].asDouble(), key[1].asInt());
    });
    // solve() lets the last key that is due win, so the keys must be in order of time.
    std::ranges::stable_sort(read.show, {}, &std::pair<double, int>::first);
    animation.slots.push_back(std::move(read));
  });
  json["events"].each([&](std::string_view, const Json& event) {
    animation.events.emplace_back(event[0].asDouble(), event[1].asText());
  });
  // tellEvents() walks through them with a single index and stops at the first that is not yet
  // due.
  std::ranges::stable_sort(animation.events, {}, &std::pair<double, std::string>::first);
  return animation;
}

}  // namespace

int BoneData::bone(std::string_view name) const { return indexOf(bones, name); }
int BoneData::slot(std::string_view name) const { return indexOf(slots, name); }

BoneDataPtr BoneData::load(std::string_view file, std::string_view atlas) {
  std::optional<std::string> text = Files::need(file, "animation");
  if (!text) return nullptr;
  Json json = Json::parse(*text);
  if (!json.isObject()) {
    warn("damaged animation: " + std::string(file));
    return nullptr;
  }

  auto data = std::make_shared<BoneData>();
  std::vector<std::string> sheets;
  json["sheets"].each([&](std::string_view, const Json& sheet) { sheets.push_back(sheet.asText()); });
  if (!atlas.empty()) sheets.emplace_back(atlas);
  // The sheets come before slots and skins, whose pictures are looked up by name while reading.
  data->sheets = HeldSheets(std::move(sheets));
  data->name = json.text("name", file);
  data->size = {real(json["size"][0]), real(json["size"][1])};
  // Bones come first, then slots, then skins, boxes and animations: each looks up indices in what
  // was read before.
  data->bones = readBones(json["bones"]);

  json["slots"].each([&](std::string_view, const Json& json) {
    Slot slot;
    slot.name = json.text("name");
    // A slot that names no bone hangs on the bone of its own name.
    slot.bone = data->bone(json.text("bone", slot.name));
    slot.pictures = readPictures(json["pictures"]);
    slot.show = json.integer("show");
    // The anchor is a part of the picture's size; without one it is the middle.
    slot.anchor = {real(json["anchor"][0], 0.5f), real(json["anchor"][1], 0.5f)};
    slot.place = readPose(json);
    slot.color = parseColor(json.text("color"));
    slot.add = json.flag("add");
    data->slots.push_back(std::move(slot));
  });
  json["skins"].each([&](std::string_view name, const Json& parts) {
    std::vector<SkinPart>& skin = data->skins[std::string(name)];
    parts.each([&](std::string_view slot, const Json& pictures) {
      if (int index = data->slot(slot); index != kNone) skin.push_back({index, readPictures(pictures)});
    });
  });
  json["boxes"].each([&](std::string_view, const Json& json) {
    Box box{json.text("name"), data->bone(json.text("bone", json.text("name"))), {}};
    // The points are a flat list of x and y; a last number without a partner is left out.
    for (size_t i = 0; i + 1 < json["points"].size(); i += 2) {
      box.points.push_back({real(json["points"][i]), real(json["points"][i + 1])});
    }
    data->boxes.push_back(std::move(box));
  });
  json["animations"].each([&](std::string_view name, const Json& animation) {
    data->animations.emplace(name, readAnimation(*data, animation));
  });
  return data;
}

// --- playing

BonePlayer::BonePlayer(Figure* owner, BoneDataPtr data)
    : owner_(owner), data_(data ? std::move(data) : std::make_shared<BoneData>()) {
  // These are copies, which the setters below change for this player alone.
  for (const BoneData::Bone& bone : data_->bones) rest_.push_back(bone.rest);
  for (const BoneData::Slot& slot : data_->slots) parts_.push_back({slot.pictures, slot.place});
}

void BonePlayer::enter() {
  // The function holds a bare `this`, so exit() has to stop it under the same key.
  Director::get().scheduler().schedule(this, "play", 0, [this](float seconds) { step(seconds); });
}

void BonePlayer::exit() { Director::get().scheduler().stop(this, "play"); }

void BonePlayer::play(std::string_view name, bool loop) {
  auto found = data_->animations.find(name);
  // An unknown name still plays, as an animation of length 0: the next step tells Started and
  // Completed, so whoever waits for the end is not left waiting.
  animation_ = found == data_->animations.end() ? nullptr : &found->second;
  if (!animation_ && !data_->name.empty()) warn("no animation " + std::string(name) + " in " + data_->name);
  name_ = name;
  loop_ = loop;
  playing_ = true;
  // Started is told by the next step, not from within this call.
  begun_ = false;
  // The last solved pose is what sampleBones() fades out of. Before the first solve it is empty,
  // and nothing is mixed.
  if (mix_ > 0) before_ = keys_;
  time_ = 0;
  nextEvent_ = 0;
  dirty_ = true;
  // step() compares this number after each call to a listener, to see whether its animation is
  // still the one playing.
  ++run_;
}

// Time and animation stay, so the figure keeps the pose it has.
void BonePlayer::stop() {
  playing_ = false;
  ++run_;
}

// False when a listener has stopped or replaced the animation.
bool BonePlayer::tellEvents(double until, int run) {
  while (animation_ && nextEvent_ < animation_->events.size()) {
    const auto& [time, name] = animation_->events[nextEvent_];
    if (time > until + kTolerance) break;
    // Counted before telling: a listener that calls play() sets the index to 0, and adding to it
    // afterwards would skip the first event.
    ++nextEvent_;
    owner_->tell(Figure::Event::InFile, name);
    if (run != run_) return false;
  }
  return true;
}

void BonePlayer::step(double seconds) {
  if (!playing_ || waits()) return;
  Ptr<Node> held(owner_);  // listeners may remove it
  const int run = run_;
  if (!begun_) {
    begun_ = true;
    owner_->tell(Figure::Event::Started, name_);
    // A listener may also have made the player wait; then no time passes in this step, and Started
    // is not told again later.
    if (run != run_ || waits()) return;
  }

  const double length = animation_ ? animation_->length : 0;
  time_ += seconds * speed_;
  dirty_ = true;
  const bool ended = time_ + kTolerance >= length;
  // Events are told before the end, and none that lie beyond the length.
  if (!tellEvents(std::min(time_, length), run) || !ended) return;
  // A loop of length 0 would end at every step and has no remainder to go on from, so it completes
  // once.
  if (!loop_ || length <= 0) {
    time_ = length;
    playing_ = false;
    owner_->tell(Figure::Event::Completed, name_);
  } else {
    // What ran over the end counts for the next round: length 1 and time 1.25 go on at 0.25. The
    // tolerance may end a round slightly early, hence the max; fmod covers steps longer than a
    // whole round.
    time_ = std::fmod(std::max(time_ - length, 0.0), length);
    nextEvent_ = 0;
    owner_->tell(Figure::Event::LoopCompleted, name_);
    // Events at the start of the new round, such as one at time 0, are due in this same step.
    if (run == run_) tellEvents(time_, run);
  }
}

void BonePlayer::solve() {
  if (!dirty_) return;
  dirty_ = false;
  // Start from the file's own look, or a slot without a track would keep what an earlier animation
  // left there.
  for (size_t i = 0; i < parts_.size(); ++i) {
    parts_[i].shown = data_->slots[i].show;
    parts_[i].color = data_->slots[i].color;
  }
  sampleBones();
  if (animation_) {
    for (const BoneData::SlotTracks& tracks : animation_->slots) {
      Part& part = parts_[tracks.slot];
      if (!tracks.color.empty()) part.color = colorOf(sample(tracks.color, time_));
      // The last key that is due wins; before the first one the slot's own picture stays.
      for (const auto& [time, picture] : tracks.show) {
        if (time <= time_ + kTolerance) part.shown = picture;
      }
    }
  }
  world_.resize(rest_.size());
  for (size_t i = 0; i < rest_.size(); ++i) {
    const Pose &rest = rest_[i], &key = keys_[i];
    // Keys add to the rest's move and rotation but multiply its scale: a rest of 2 and a key of
    // 1.5 give 3.
    const Pose pose{rest.move + key.move,
                    rest.rotation + key.rotation,
                    {rest.scale.x * key.scale.x, rest.scale.y * key.scale.y}};
    world_[i] = carrier(data_->bones[i].parent) * pose.affine();
  }
}

// What the animation adds to each bone's rest.
void BonePlayer::sampleBones() {
  // Bones without a track keep this neutral pose and so stay at rest.
  keys_.assign(rest_.size(), Pose{});
  if (animation_) {
    for (const BoneData::BoneTracks& tracks : animation_->bones) {
      Pose& key = keys_[tracks.bone];
      if (!tracks.rotate.empty()) key.rotation = sample(tracks.rotate, time_)[0];
      if (!tracks.move.empty()) {
        auto move = sample(tracks.move, time_);
        key.move = {move[0], move[1]};
      }
      if (!tracks.scale.empty()) {
        auto scale = sample(tracks.scale, time_);
        key.scale = {scale[0], scale[1]};
      }
    }
  }
  // With a mix_ of 0 this empties before_ at time 0 already, so the division below is not reached.
  if (time_ >= mix_) before_.clear();
  if (before_.empty()) return;
  // Falls from 1 to 0: after a quarter of mix_ about 0.85 of the old pose is left, after half of
  // it 0.5.
  const float old = 1 - Curve{Curve::Kind::Sine}(static_cast<float>(time_ / mix_));
  for (size_t i = 0; i < keys_.size(); ++i) {
    Pose& key = keys_[i];
    key.move += (before_[i].move - key.move) * old;
    key.rotation += (before_[i].rotation - key.rotation) * old;
    key.scale += (before_[i].scale - key.scale) * old;
  }
}

// --- dressing

void BonePlayer::setPicture(std::string_view bone, int index, std::string_view picture) {
  // The name is looked up among the slots. An unknown slot or picture, or an index out of range,
  // changes nothing.
  int slot = data_->slot(bone);
  if (slot == BoneData::kNone || index < 0 || index >= kMostPictures) return;
  FramePtr frame = Sheets::find(picture);
  if (!frame) return;
  std::vector<FramePtr>& pictures = parts_[slot].pictures;
  // Places skipped by the growth stay empty, and frame() gives null for them.
  if (pictures.size() <= static_cast<size_t>(index)) pictures.resize(index + 1);
  pictures[index] = std::move(frame);
}

void BonePlayer::showPicture(std::string_view bone, int index) {
  if (int slot = data_->slot(bone); slot != BoneData::kNone) parts_[slot].forced = std::max(index, -1);
}

void BonePlayer::setVisible(std::string_view name, bool visible) {
  // The name of a bone covers every slot that hangs directly on it, but not those on its child
  // bones.
  int bone = data_->bone(name);
  for (size_t i = 0; i < parts_.size(); ++i) {
    const BoneData::Slot& slot = data_->slots[i];
    if (slot.name == name || (bone != BoneData::kNone && slot.bone == bone)) parts_[i].hidden = !visible;
  }
}

void BonePlayer::setPosition(std::string_view name, Vec2 position) {
  // The shift below is measured from where the bone stands now, so world_ must be current.
  solve();
  int bone = data_->bone(name), slot = data_->slot(name);
  if (bone != BoneData::kNone) {
    Affine back = carrier(data_->bones[bone].parent).inverse();
    // Only the difference is added to the rest, in the parent's space, so the animation goes on
    // moving the bone from there. Under an unturned, unscaled parent, a bone at 10 that is sent to
    // 15 gets 5 more.
    rest_[bone].move += back * position - back * (world_[bone] * Vec2{});
    dirty_ = true;
  } else if (slot != BoneData::kNone) {
    // A slot's place is applied when it is drawn and is not part of world_, so nothing has to be
    // solved again.
    parts_[slot].place.move = carrier(data_->slots[slot].bone).inverse() * position;
  }
}

void BonePlayer::setScale(std::string_view name, Vec2 scale) {
  int bone = data_->bone(name), slot = data_->slot(name);
  if (bone != BoneData::kNone)
    rest_[bone].scale = scale;
  else if (slot != BoneData::kNone)
    parts_[slot].place.scale = scale;
  dirty_ = true;
}

void BonePlayer::setSkin(std::string_view name) {
  auto found = data_->skins.find(name);
  if (found == data_->skins.end()) return;
  // All slots go back to the file's pictures first, so nothing of the previous skin remains.
  // Pictures given by setPicture() are lost with it.
  for (size_t i = 0; i < parts_.size(); ++i) parts_[i].pictures = data_->slots[i].pictures;
  for (const BoneData::SkinPart& part : found->second) parts_[part.slot].pictures = part.pictures;
}

// --- looking

const Frame* BonePlayer::frame(size_t slot) const {
  const Part& part = parts_[slot];
  // Unless it is kFree, the forced index outranks the one solve() took from the animation.
  int index = part.forced == kFree ? part.shown : part.forced;
  // An index outside the list is no error but means that nothing is shown, so callers must expect
  // null.
  if (index < 0 || static_cast<size_t>(index) >= part.pictures.size()) return nullptr;
  return part.pictures[index].get();
}

// Read from the right: the anchor is shifted to the origin, then the slot's place applies, then
// its bone. A picture 80 wide with anchor 0.5 starts at -40. As a const method it cannot solve, so
// callers do that first.
Affine BonePlayer::pictureAffine(size_t slot, const Frame& frame) const {
  const BoneData::Slot& data = data_->slots[slot];
  Affine corner{1, 0, 0, 1, -data.anchor.x * frame.size.width, -data.anchor.y * frame.size.height};
  return carrier(data.bone) * parts_[slot].place.affine() * corner;
}

Size BonePlayer::pictureSize(std::string_view bone) {
  solve();
  int slot = data_->slot(bone);
  const Frame* shown = slot == BoneData::kNone ? nullptr : frame(slot);
  // This is the picture's own size, without the scale of slot or bone.
  return shown ? shown->size : Size{};
}

Vec2 BonePlayer::position(std::string_view name) {
  solve();
  int bone = data_->bone(name), slot = data_->slot(name);
  // A bone goes before a slot of the same name; a name that is neither gives the figure's own
  // origin.
  if (bone != BoneData::kNone) return world_[bone] * Vec2{};
  if (slot != BoneData::kNone) return carrier(data_->slots[slot].bone) * parts_[slot].place.move;
  return base_ * Vec2{};
}

std::vector<Vec2> BonePlayer::corners(const BoneData::Box& box) {
  solve();
  std::vector<Vec2> points = box.points;
  for (Vec2& point : points) point = carrier(box.bone) * point;
  return points;
}

std::vector<Vec2> BonePlayer::corners() {
  solve();
  std::vector<Vec2> corners;
  for (size_t i = 0; i < parts_.size(); ++i) {
    const Frame* shown = frame(i);
    // Only what can be seen counts; the tint is not known here, so a figure faded out by it still
    // has corners.
    if (!shown || parts_[i].hidden || parts_[i].color.a == 0) continue;
    Affine place = pictureAffine(i, *shown);
    float w = shown->size.width, h = shown->size.height;
    for (Vec2 corner : {Vec2{}, Vec2{w, 0}, Vec2{w, h}, Vec2{0, h}}) corners.push_back(place * corner);
  }
  return corners;
}

void BonePlayer::draw(Renderer& renderer, const Affine& transform, Color tint) {
  solve();
  // Slots are drawn in the order of the file, so later ones cover earlier ones.
  for (size_t i = 0; i < parts_.size(); ++i) {
    const Frame* shown = frame(i);
    Color color = parts_[i].color * tint;
    if (!shown || parts_[i].hidden || color.a == 0) continue;
    // A slot marked `add` keeps adding its light whatever blend the whole figure has.
    Blend blend = data_->slots[i].add ? Blend::Add : blend_;
    renderer.frame(*shown, transform * pictureAffine(i, *shown), color, blend);
  }
}

}  // namespace engine
