#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Ref.h"

namespace engine {

// A picture on the graphics card, or only its size when there is no window.
class Texture : public Ref {
 public:
  ~Texture() override;
  // In pixels.
  int width() const { return width_; }
  int height() const { return height_; }
  float pixelsPerPoint() const { return scale_; }

 private:
  friend class Renderer;
  friend class Textures;
  void measured(int width, int height);
  void shown(void* handle) const;
  mutable std::string file_;        // read when the picture is first drawn
  mutable void* handle_ = nullptr;  // SDL_Texture
  // Copies of half and a quarter the size, for where it is drawn much smaller than it is.
  mutable void* smaller_[2] = {};
  int width_ = 0, height_ = 0;
  float scale_ = 1;
};

// How far from each edge a picture keeps its shape when it is stretched, in points.
struct Margins {
  float top = 0, right = 0, bottom = 0, left = 0;
  bool any() const { return top > 0 || right > 0 || bottom > 0 || left > 0; }
};

// Part of a texture: what a sprite shows.
struct Frame {
  std::string name;
  Ptr<Texture> texture;
  Rect pixels;  // in the texture, from its top left
  Vec2 offset;  // of the trimmed picture's centre from the whole one's, in points
  Size size;    // the whole picture, in points
  Margins margins;
};
using FramePtr = std::shared_ptr<const Frame>;

enum class Blend { Normal, Add };

struct Vertex {
  Vec2 position;  // on the canvas
  Vec2 uv;        // 0..1 in the texture, from its top left
  Color color;
};

// Draws on the canvas: gathers quads of one texture and hands them over together. Nodes get it in draw().
class Renderer {
 public:
  Renderer();
  ~Renderer();

  // Opens a window (or an invisible one, where the video driver says so). False with a reason when there is
  // no usable graphics.
  bool open(const std::string& title, int width, int height, std::string& reason);
  bool isOpen() const;
  // The window stays, but nothing is drawn until it is opened again, except what save() asks for.
  void rest();
  void* window() const;  // SDL_Window
  Size windowSize() const;
  // Pixels of the window for a point of the canvas; letters are drawn as finely.
  Vec2 density() const;

  void begin();
  void end();     // and shows it
  void finish();  // without showing it

  // Runs `draw`; when it needed pictures that nobody has read yet, reads them side by side and runs it again.
  void complete(const std::function<void()>& draw);

  // The frame in its own size, its lower-left corner at the origin of `transform`.
  void frame(const Frame& frame, const Affine& transform, Color color, Blend blend = Blend::Normal,
             bool flipX = false, bool flipY = false);
  // The frame stretched to `size`, keeping the shape within its margins.
  void stretched(const Frame& frame, const Affine& transform, Size size, Color color);
  void rectangle(const Affine& transform, Rect rect, Color color);
  // No texture: plain colour.
  void triangles(const Texture* texture, std::span<const Vertex> vertices, std::span<const int> indices,
                 Blend blend = Blend::Normal);

  // Axis-parallel, in canvas points; they nest.
  void pushClip(Rect canvas);
  void popClip();

  // Waits until everything handed over is drawn. Without a screen nobody else does.
  void catchUp();
  // The picture on the screen, as a PNG.
  bool save(const std::string& path);

 private:
  friend class Texture;
  friend class Textures;
  void clear();
  void* handle(const Texture& texture) const;
  void read(const std::vector<Ptr<const Texture>>& textures) const;
  void drop(void* handle);
  void* fitting(const Texture& texture, const Affine& transform);
  void* halved(void* from, int width, int height);
  void* upload(const uint8_t* premultiplied, int width, int height) const;
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace engine
