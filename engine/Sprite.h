#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/Node.h"
#include "engine/Renderer.h"

namespace engine {

// Pictures by file, found through the search paths; a file in the writable folder is read again once it has
// changed. A missing file is named in the log and gives null.
class Textures {
 public:
  // Its pixels are read when it is first drawn.
  static Ptr<Texture> load(std::string_view file);
  // Reads them now, for what will appear in the middle of a game.
  static void warm(std::string_view file);
  static void forget(std::string_view file);
  static void forgetUnused();
  // From pixels in memory: 4 bytes each, red first.
  static Ptr<Texture> fromPixels(const uint8_t* rgba, int width, int height, float pixelsPerPoint = 1);
  // Replaces a part of such a texture.
  static void write(const Texture& texture, int x, int y, int width, int height, const uint8_t* rgba);
  // Pixels a point, where a sheet names its own.
  static void setScale(Texture& texture, float pixelsPerPoint);
  // Pixels of all textures that live now, 4 bytes each.
  static size_t bytes();
  // Only those whose pixels are on the graphics card.
  static size_t bytesOnCard();
};

// Named frames out of sheets. Sheets are counted: added twice, one stays until it is removed twice. Living
// sprites keep their picture.
class Sheets {
 public:
  static bool add(std::string_view plist);
  static void remove(std::string_view plist);
  // Null when no sheet that is loaded has it.
  static FramePtr frame(std::string_view name);
  static FramePtr fromFile(std::string_view file);
  // Part of a texture, in pixels from its top left; null without one.
  static FramePtr part(Ptr<Texture> texture, Rect pixels);
  // The frame of that name or, when there is none, the file.
  static FramePtr find(std::string_view picture);
  static std::vector<std::string> names(std::string_view plist);
};

// Holds sheets for as long as it lives.
class HeldSheets {
 public:
  HeldSheets() = default;
  explicit HeldSheets(std::vector<std::string> plists);
  HeldSheets(HeldSheets&& other) noexcept : plists_(std::exchange(other.plists_, {})) {}
  HeldSheets& operator=(HeldSheets&& other) noexcept {
    std::swap(plists_, other.plists_);
    return *this;
  }
  ~HeldSheets();

 private:
  std::vector<std::string> plists_;
};

// A picture.
class Sprite : public Node {
 public:
  Sprite() = default;
  explicit Sprite(FramePtr frame) { setFrame(std::move(frame)); }
  // By frame name, or by file when no sheet has it.
  static Ptr<Sprite> create(std::string_view picture);
  static Ptr<Sprite> create(Ptr<Texture> texture, Rect pixels);

  // Null leaves the old picture.
  void setFrame(FramePtr frame);
  void setPicture(std::string_view picture) { setFrame(Sheets::find(picture)); }
  const FramePtr& frame() const { return frame_; }

  void setFlipX(bool flip) { flipX_ = flip; }
  bool flipX() const { return flipX_; }
  void setBlend(Blend blend) { blend_ = blend; }

  void draw(Renderer& renderer, const Affine& transform, Color tint) override;

 private:
  FramePtr frame_;
  bool flipX_ = false;
  Blend blend_ = Blend::Normal;
};

// A box of one colour.
class ColorBox : public Node {
 public:
  ColorBox(Color color = kBlack, Size size = kCanvas);
  void draw(Renderer& renderer, const Affine& transform, Color tint) override;

 private:
  Color fill_;
};

// Lines, dots and polygons, kept until cleared.
class Shapes : public Node {
 public:
  void clear();
  void line(Vec2 from, Vec2 to, float width, Color color);
  void dot(Vec2 centre, float radius, Color color);
  void polygon(const std::vector<Vec2>& points, Color color);
  void draw(Renderer& renderer, const Affine& transform, Color tint) override;

 private:
  std::vector<Vertex> vertices_;
  std::vector<int> indices_;
};

// A tail of one texture behind a moving point.
class MotionStreak : public Node {
 public:
  MotionStreak(double fadeSeconds, float minSegment, float width, Color color, std::string_view texture);
  using Node::setPosition;
  void setPosition(Vec2 position) override;
  void reset();
  void draw(Renderer& renderer, const Affine& transform, Color tint) override;
  void onEnter() override;

 private:
  struct Point {
    Vec2 at;
    double age = 0;
  };
  void grow(double seconds);
  std::vector<Point> points_;
  Ptr<Texture> texture_;
  double fade_;
  float minSegment_, width_;
  Color tint_;
};

// Sparks, bubbles, snow, from a `.plist`.
class Particles : public Node {
 public:
  static Ptr<Particles> create(std::string_view plist);
  void start();
  void stop();
  bool emitting() const { return emitting_; }
  void setVanishWhenDone(bool vanish) { vanish_ = vanish; }
  void onEnter() override;
  void draw(Renderer& renderer, const Affine& transform, Color tint) override;

 private:
  struct Settings;
  struct Spark;
  Particles();
  ~Particles() override;
  void update(double seconds);
  std::unique_ptr<Settings> settings_;
  std::vector<Spark> sparks_;
  double age_ = 0, due_ = 0;
  bool emitting_ = true, vanish_ = false;
};

}  // namespace engine
