/*
 * Turns pictures, rectangles and triangles given in canvas points into SDL geometry in window
 * pixels. Drawing calls append to one batch in State, which is handed to SDL when texture, blend
 * or clip changes, before a smaller copy is made, and at the end of the frame. begin() measures
 * the window and opens the frame, finish() flushes it and end() also presents it; outside of
 * these, drawing calls do nothing. Pictures are read when first needed: at once, or noted during
 * the first pass of complete() and read together before a second.
 */
#include "engine/Renderer.h"

#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <utility>
#include <vector>

#include "engine/Director.h"
#include "engine/Files.h"

namespace engine {

namespace {

// Textures hold colours multiplied by their alpha, so that nothing dark bleeds in where a picture is scaled.
SDL_BlendMode mode(Blend blend) {
  // Colour is source + destination * (1 - alpha), as the source is multiplied already: white at
  // alpha 128, held as 128, gives 128 over black and 255 over white.
  static const SDL_BlendMode normal = SDL_ComposeCustomBlendMode(
      SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD, SDL_BLENDFACTOR_ONE,
      SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
  // Colours add up, while the alpha of what lies below stays as it was.
  static const SDL_BlendMode add =
      SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE, SDL_BLENDOPERATION_ADD,
                                 SDL_BLENDFACTOR_ZERO, SDL_BLENDFACTOR_ONE, SDL_BLENDOPERATION_ADD);
  return blend == Blend::Add ? add : normal;
}

// Adding 127 rounds to the nearest: 255 at alpha 128 gives 32767 / 255 = 128. At alpha 255 every
// value stays as it is.
SDL_Color premultiplied(Color c) {
  auto part = [&](int value) { return static_cast<uint8_t>((value * c.a + 127) / 255); };
  return {part(c.r), part(c.g), part(c.b), c.a};
}

constexpr int kTitleBar = 40;  // pixels that a desktop needs above the window
// Below this size letters can't be read, nor buttons touched.
constexpr int kSmallestWidth = 568, kSmallestHeight = 320;

// A window too large for the screen becomes smaller in its shape: its outer buttons would lie off screen.
void fitScreen(int& width, int& height) {
  SDL_Rect room;
  if (SDL_GetDisplayUsableBounds(0, &room) != 0) return;
  // The 1.0 keeps a small window from growing. A window of 2000 x 1500 in a room of 1600 x 790
  // gets min(1, 0.8, 750 / 1500) = 0.5, thus 1000 x 750.
  const double part = std::min({1.0, 1.0 * room.w / width, 1.0 * (room.h - kTitleBar) / height});
  // The smallest size has the last word, even at the cost of the shape.
  width = std::max(static_cast<int>(width * part), kSmallestWidth);
  height = std::max(static_cast<int>(height * part), kSmallestHeight);
}

constexpr Rect kWholeCanvas{0, 0, kCanvas.width, kCanvas.height};

Rect overlap(const Rect& a, const Rect& b) {
  float left = std::max(a.x, b.x), bottom = std::max(a.y, b.y);
  return {left, bottom, std::max(std::min(a.right(), b.right()) - left, 0.f),
          std::max(std::min(a.top(), b.top()) - bottom, 0.f)};
}

}  // namespace

// The gathered vertices and indices all belong to the current `texture` and `blend`; whoever
// changes one of these, or the clip, has to flush first.
struct Renderer::State {
  SDL_Window* window = nullptr;
  SDL_Renderer* renderer = nullptr;
  Vec2 density{1, 1};
  bool drawing = false;
  // While set, begin() leaves `drawing` false, and so the drawing calls return early.
  bool resting = false;
  bool gathering = false;  // pictures that nobody has read are only noted
  // Held strongly, so that a picture released during the first pass still exists when it is read.
  std::vector<Ptr<const Texture>> missing;

  std::vector<SDL_Vertex> vertices;
  std::vector<int> indices;
  // Null stands for plain colour.
  SDL_Texture* texture = nullptr;
  Blend blend = Blend::Normal;
  // Each is already cut to the one below it, so the last alone tells what is visible.
  std::vector<Rect> clips;

  const Rect& clip() const { return clips.empty() ? kWholeCanvas : clips.back(); }

  void use(SDL_Texture* wanted, Blend wantedBlend) {
    if (texture == wanted && blend == wantedBlend) return;
    // Must come before the assignments: flush() draws with the old texture and blend.
    flush();
    texture = wanted;
    blend = wantedBlend;
  }

  void flush() {
    if (indices.empty()) return;
    // The blend mode is set at each flush, as halved() changes it on the texture. Without a
    // texture, SDL takes the renderer's own mode.
    if (texture)
      SDL_SetTextureBlendMode(texture, mode(blend));
    else
      SDL_SetRenderDrawBlendMode(renderer, mode(blend));
    SDL_RenderGeometry(renderer, texture, vertices.data(), static_cast<int>(vertices.size()), indices.data(),
                       static_cast<int>(indices.size()));
    vertices.clear();
    indices.clear();
  }

  void applyClip() {
    // What was gathered so far was meant for the clip before.
    flush();
    if (clips.empty()) {
      SDL_RenderSetClipRect(renderer, nullptr);
      return;
    }
    const Rect& c = clips.back();
    auto pixel = [](float points, float scale) { return static_cast<int>(std::lround(points * scale)); };
    // Edges are rounded, not sizes, so that neighbours meet without a gap: at density 1.5, clips
    // of 0..3 and 3..5 end up at pixels 0..5 and 5..8.
    int left = pixel(c.x, density.x), right = pixel(c.right(), density.x);
    // The canvas counts upwards and SDL downwards, so the upper edge comes from the height minus
    // top().
    int top = pixel(kCanvas.height - c.top(), density.y), bottom = pixel(kCanvas.height - c.y, density.y);
    SDL_Rect rect{left, top, right - left, bottom - top};
    SDL_RenderSetClipRect(renderer, &rect);
  }

  SDL_FPoint pixel(Vec2 canvas) const {
    return {canvas.x * density.x, (kCanvas.height - canvas.y) * density.y};
  }

  // Corners from the lower left, counter-clockwise; `uv` from the picture's top left.
  void quad(const Affine& transform, const Rect& rect, float u0, float v0, float u1, float v1,
            SDL_Color color) {
    Vec2 origin = transform * Vec2{rect.x, rect.y};
    Vec2 right{transform.a * rect.width, transform.b * rect.width};
    Vec2 up{transform.c * rect.height, transform.d * rect.height};
    // The box around the turned quad: each side reaches out either below or above the origin. With
    // right (3, 4) and up (-4, 3), x spans -4..3 and y spans 0..7.
    float x0 = origin.x + std::min(right.x, 0.f) + std::min(up.x, 0.f);
    float x1 = origin.x + std::max(right.x, 0.f) + std::max(up.x, 0.f);
    float y0 = origin.y + std::min(right.y, 0.f) + std::min(up.y, 0.f);
    float y1 = origin.y + std::max(right.y, 0.f) + std::max(up.y, 0.f);
    const Rect& seen = clip();
    // Only the box is tested, so a turned quad may pass without being visible; SDL's clip cuts the
    // rest.
    if (x1 <= seen.x || x0 >= seen.right() || y1 <= seen.y || y0 >= seen.top()) return;

    // Indices count from the start of the whole batch, not of this quad: after two quads they are
    // 8, 9, 10 and 8, 10, 11.
    int first = static_cast<int>(vertices.size());
    const SDL_Vertex corners[] = {{pixel(origin), color, {u0, v1}},
                                  {pixel(origin + right), color, {u1, v1}},
                                  {pixel(origin + right + up), color, {u1, v0}},
                                  {pixel(origin + up), color, {u0, v0}}};
    vertices.insert(vertices.end(), std::begin(corners), std::end(corners));
    const int order[] = {first, first + 1, first + 2, first, first + 2, first + 3};
    indices.insert(indices.end(), std::begin(order), std::end(order));
  }
};

Renderer::Renderer() : state_(std::make_unique<State>()) {}

Renderer::~Renderer() {
  // The renderer goes first, as it draws into the window.
  if (state_->renderer) SDL_DestroyRenderer(state_->renderer);
  if (state_->window) SDL_DestroyWindow(state_->window);
}

void Renderer::rest() { state_->resting = true; }

bool Renderer::open(const std::string& title, int width, int height, std::string& reason) {
  state_->resting = false;
  // A second call only renames and resizes the window, and ends a rest; `reason` stays untouched.
  if (isOpen()) {
    SDL_SetWindowTitle(state_->window, title.c_str());
    SDL_SetWindowSize(state_->window, width, height);
    return true;
  }
  auto fail = [&](const char* what) {
    reason = std::string("No usable graphics: ") + what + " (" + SDL_GetError() + ").";
    return false;
  };
  // Hints have to be set before the things that read them: the video driver, the renderer and its
  // textures.
  SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
  SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "0");
  SDL_SetHint(SDL_HINT_APP_NAME, title.c_str());
  // The older way to OpenGL ends the program where there is no driver, and the newer one complains at length.
  SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
  // The 0 keeps a value that the environment already has.
  SDL_setenv("EGL_LOG_LEVEL", "fatal", 0);
  // On Wayland some desktops give a window no title bar, and none tells when it is minimised.
  SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,wayland,kmsdrm,offscreen");
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return fail("there is no display");
  IMG_Init(IMG_INIT_PNG);  // pictures are read on several threads

  const bool onScreen = std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen";
  if (onScreen) fitScreen(width, height);
  uint32_t flags = SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
  state_->window =
      SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
  if (!state_->window) return fail("no window can be opened");

  SDL_SetWindowMinimumSize(state_->window, kSmallestWidth, kSmallestHeight);
  // The outer loop sets the preference, whatever order SDL lists its drivers in. One that can't be
  // created leaves null, and the search goes on.
  for (std::string_view wanted : {"opengles2", "opengl"}) {
    for (int i = 0; i < SDL_GetNumRenderDrivers() && !state_->renderer; ++i) {
      SDL_RendererInfo info;
      if (SDL_GetRenderDriverInfo(i, &info) == 0 && info.name == wanted)
        state_->renderer = SDL_CreateRenderer(
            state_->window, i, SDL_RENDERER_ACCELERATED | (onScreen ? SDL_RENDERER_PRESENTVSYNC : 0));
    }
  }
  if (state_->renderer) return true;
  // Called before the window is destroyed, while SDL's message is still about the renderer.
  fail("OpenGL ES 2 is missing");
  // Leaves null behind, so that the destructor doesn't destroy the window again and open() can be
  // tried once more.
  SDL_DestroyWindow(std::exchange(state_->window, nullptr));
  return false;
}

bool Renderer::isOpen() const { return state_->renderer != nullptr; }
void* Renderer::window() const { return state_->window; }

// Without a window, the canvas itself gives the size.
Size Renderer::windowSize() const {
  int width = static_cast<int>(kCanvas.width), height = static_cast<int>(kCanvas.height);
  if (state_->window) SDL_GetWindowSize(state_->window, &width, &height);
  return {static_cast<float>(width), static_cast<float>(height)};
}

Vec2 Renderer::density() const { return state_->density; }

void Renderer::begin() {
  if (!isOpen() || state_->resting) return;
  int width = 0, height = 0;
  SDL_GetRendererOutputSize(state_->renderer, &width, &height);
  // Measured anew for each frame, as the window can be resized. Each direction has its own
  // density, so a window of another shape stretches the canvas; at least one pixel keeps it above
  // 0.
  state_->density = {static_cast<float>(std::max(width, 1)) / kCanvas.width,
                     static_cast<float>(std::max(height, 1)) / kCanvas.height};
  state_->drawing = true;
  clear();
}

// Throws away what was gathered without drawing it, along with the clips. complete() relies on
// this to wipe its first pass.
void Renderer::clear() {
  state_->vertices.clear();
  state_->indices.clear();
  state_->clips.clear();
  SDL_RenderSetClipRect(state_->renderer, nullptr);
  SDL_SetRenderDrawColor(state_->renderer, 0, 0, 0, 255);
  SDL_RenderClear(state_->renderer);
}

// `draw` may run twice and so must be repeatable. If nothing was missing, the first pass stands as
// the result.
void Renderer::complete(const std::function<void()>& draw) {
  state_->gathering = true;
  draw();
  state_->gathering = false;
  if (state_->missing.empty()) return;
  // The list is emptied before the second pass, in which handle() reads at once whatever is still
  // missing.
  read(std::exchange(state_->missing, {}));
  clear();
  draw();
}

void* Renderer::handle(const Texture& texture) const {
  // Without a file there is nothing to read, and the handle may be null.
  if (texture.handle_ || texture.file_.empty()) return texture.handle_;
  std::vector<Ptr<const Texture>>& missing = state_->missing;
  if (!state_->gathering)
    read({&texture});
  else if (std::find(missing.begin(), missing.end(), &texture) == missing.end())
    missing.emplace_back(&texture);
  // Still null if the picture was only noted or couldn't be read; callers then leave it out.
  return texture.handle_;
}

void Renderer::finish() {
  // A second call does nothing, as the first has cleared the flag.
  if (!std::exchange(state_->drawing, false)) return;
  state_->flush();
}

void Renderer::end() {
  // Checked before finish(), which clears it: a frame that never began is not presented.
  if (!state_->drawing) return;
  finish();
  SDL_RenderPresent(state_->renderer);
}

void Renderer::frame(const Frame& frame, const Affine& transform, Color color, Blend blend, bool flipX,
                     bool flipY) {
  if (!state_->drawing || color.a == 0 || !frame.texture) return;
  // Comes before use(), since making a smaller copy flushes the batch.
  auto* texture = static_cast<SDL_Texture*>(fitting(*frame.texture, transform));
  if (!texture) return;
  state_->use(texture, blend);

  const Texture& t = *frame.texture;
  const Rect& p = frame.pixels;
  float scale = 1 / t.pixelsPerPoint(), w = p.width * scale, h = p.height * scale;
  // Flipping mirrors the whole picture, so the trimmed part changes sides: 40 of 100 points with
  // offset 10 begin at 30 + 10 = 40, flipped at 30 - 10 = 20.
  Vec2 offset{flipX ? -frame.offset.x : frame.offset.x, flipY ? -frame.offset.y : frame.offset.y};
  Rect rect{(frame.size.width - w) / 2 + offset.x, (frame.size.height - h) / 2 + offset.y, w, h};
  // Coordinates are fractions of the full texture, so they hold for its smaller copies, too.
  float perU = 1.f / static_cast<float>(t.width()), perV = 1.f / static_cast<float>(t.height());
  float u0 = p.x * perU, u1 = p.right() * perU, v0 = p.y * perV, v1 = p.top() * perV;
  if (flipX) std::swap(u0, u1);
  if (flipY) std::swap(v0, v1);
  state_->quad(transform, rect, u0, v0, u1, v1, premultiplied(color));
}

void Renderer::stretched(const Frame& frame, const Affine& transform, Size size, Color color) {
  if (!state_->drawing || color.a == 0 || !frame.texture || frame.size.width <= 0 || frame.size.height <= 0)
    return;
  if (!frame.margins.any()) {
    // Without margins, scaling the transform is enough: a frame 20 wide for a size of 50 gets the
    // factor 2.5.
    Affine wider = transform * Affine{size.width / frame.size.width, 0, 0, size.height / frame.size.height};
    return this->frame(frame, wider, color);
  }
  auto* texture = static_cast<SDL_Texture*>(fitting(*frame.texture, transform));
  if (!texture) return;
  state_->use(texture, Blend::Normal);

  const Texture& t = *frame.texture;
  const Margins& m = frame.margins;
  // Margins that don't fit shrink together.
  float fit = std::min(
      {1.f, size.width / std::max(m.left + m.right, 1e-3f), size.height / std::max(m.top + m.bottom, 1e-3f)});
  float dots = t.pixelsPerPoint();
  const Rect& p = frame.pixels;
  float perU = 1.f / static_cast<float>(t.width()), perV = 1.f / static_cast<float>(t.height());
  // Four lines bound three columns. Margins of 10 and 10 in a width of 15 give fit 0.75 and lines
  // at 0, 7.5, 7.5 and 15: the middle vanishes.
  float x[] = {0, m.left * fit, size.width - m.right * fit, size.width};
  // From the top down, as the rows of the texture run.
  float y[] = {size.height, size.height - m.top * fit, m.bottom * fit, 0};
  // Where each third begins and ends in the texture. The stretched middle keeps half a pixel away from its
  // neighbours, which would be smeared over it.
  struct Span {
    float from, to;
  };
  auto thirds = [](float start, float first, float last, float end, float scale) {
    // A middle under one pixel would turn inside out if half a pixel were taken from both ends.
    float air = last - first >= 1 ? 0.5f : 0;
    return std::array<Span, 3>{{{start * scale, first * scale},
                                {(first + air) * scale, (last - air) * scale},
                                {last * scale, end * scale}}};
  };
  // `fit` is left out here: margins that don't fit are drawn smaller, not cut off.
  auto u = thirds(p.x, p.x + m.left * dots, p.right() - m.right * dots, p.right(), perU);
  auto v = thirds(p.y, p.y + m.top * dots, p.top() - m.bottom * dots, p.top(), perV);
  SDL_Color tint = premultiplied(color);
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) {
      Rect part{x[column], y[row + 1], x[column + 1] - x[column], y[row] - y[row + 1]};
      if (part.width > 0 && part.height > 0)
        state_->quad(transform, part, u[column].from, v[row].from, u[column].to, v[row].to, tint);
    }
}

void Renderer::rectangle(const Affine& transform, Rect rect, Color color) {
  if (!state_->drawing || color.a == 0) return;
  state_->use(nullptr, Blend::Normal);
  state_->quad(transform, rect, 0, 0, 0, 0, premultiplied(color));
}

void Renderer::triangles(const Texture* texture, std::span<const Vertex> vertices,
                         std::span<const int> indices, Blend blend) {
  if (!state_->drawing || indices.empty()) return;
  void* wanted = texture ? handle(*texture) : nullptr;
  // A picture that isn't there is left out, not drawn as plain colour.
  if (texture && !wanted) return;
  state_->use(static_cast<SDL_Texture*>(wanted), blend);
  int first = static_cast<int>(state_->vertices.size());
  for (const Vertex& v : vertices)
    state_->vertices.push_back({state_->pixel(v.position), premultiplied(v.color), {v.uv.x, v.uv.y}});
  // The caller counts from its own first vertex, the batch from `first`.
  for (int index : indices) state_->indices.push_back(first + index);
}

void Renderer::pushClip(Rect canvas) {
  // Recorded even when nothing is drawn, so that each popClip() finds its partner.
  state_->clips.push_back(overlap(canvas, state_->clip()));
  if (state_->drawing) state_->applyClip();
}

void Renderer::popClip() {
  if (state_->clips.empty()) return;
  state_->clips.pop_back();
  if (state_->drawing) state_->applyClip();
}

bool Renderer::save(const std::string& path) {
  if (!isOpen()) return false;
  // What was shown can't be read back once it is on the screen, so it is drawn again.
  const bool resting = std::exchange(state_->resting, false);
  begin();
  Director::get().draw();
  // Not end(): once presented, the picture could no longer be read back.
  finish();
  state_->resting = resting;
  int width = 0, height = 0;
  SDL_GetRendererOutputSize(state_->renderer, &width, &height);
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 24, SDL_PIXELFORMAT_RGB24);
  SDL_RWops* file = SDL_RWFromFile(path.c_str(), "wb");
  bool saved = surface && file &&
               SDL_RenderReadPixels(state_->renderer, nullptr, SDL_PIXELFORMAT_RGB24, surface->pixels,
                                    surface->pitch) == 0 &&
               IMG_SavePNG_RW(surface, file, 0) == 0;
  // A full disk may show only now.
  if (file && SDL_RWclose(file) != 0) saved = false;
  // No broken picture is left behind, but only a regular file is removed, never a device or
  // directory.
  if (!saved) {
    warn("Picture not saved: " + path + " (" + SDL_GetError() + ")");
    std::error_code ignored;
    if (std::filesystem::is_regular_file(path, ignored)) std::filesystem::remove(path, ignored);
  }
  SDL_FreeSurface(surface);
  return saved;
}

void Renderer::catchUp() {
  if (!isOpen()) return;
  // Reading back a pixel makes SDL and the driver carry out everything before it; its value
  // doesn't matter.
  const SDL_Rect corner{0, 0, 1, 1};
  uint32_t pixel = 0;
  SDL_RenderReadPixels(state_->renderer, &corner, SDL_PIXELFORMAT_RGBA32, &pixel, sizeof pixel);
}

void Renderer::drop(void* handle) {
  // Somebody may let go of a picture while the scene is drawn.
  if (state_->texture == handle) {
    // Quads gathered so far still need the texture, so they are drawn before it is destroyed.
    state_->flush();
    state_->texture = nullptr;
  }
  SDL_DestroyTexture(static_cast<SDL_Texture*>(handle));
}

// A screen's pixel looks at four of the texture's. Where more of them fall into it, a smaller copy is drawn:
// otherwise icons would look rough and flicker when they move.
void* Renderer::fitting(const Texture& texture, const Affine& t) {
  void* whole = handle(texture);
  float across = (t.a * t.a + t.b * t.b) * state_->density.x * state_->density.x;
  float up = (t.c * t.c + t.d * t.d) * state_->density.y * state_->density.y;
  // Texture pixels per screen pixel, squared, in the direction that is shrunk least, so that
  // neither blurs. 4 pixels per point at one screen pixel per point give 16, above 6.25: the half
  // is taken, leaving 4, and the loop ends.
  float dots = texture.pixelsPerPoint() * texture.pixelsPerPoint() / std::max({across, up, 1e-6f});
  constexpr float kMost = 2.5f * 2.5f;  // squared, as all of these
  void* best = whole;
  for (int i = 0; i < 2 && best && dots > kMost; ++i, dots /= 4) {
    // Made once and kept with the texture. The second copy is made from the first, so each step
    // only halves.
    void*& smaller = texture.smaller_[i];
    if (!smaller)
      smaller =
          halved(best, std::max(texture.width() >> (i + 1), 1), std::max(texture.height() >> (i + 1), 1));
    if (smaller) best = smaller;
  }
  return best;
}

void* Renderer::halved(void* from, int width, int height) {
  SDL_Renderer* renderer = state_->renderer;
  // The gathered quads belong to the window and must be out before the target changes.
  state_->flush();
  SDL_Texture* to =
      SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, width, height);
  if (!to) return nullptr;
  auto* whole = static_cast<SDL_Texture*>(from);
  SDL_SetRenderTarget(renderer, to);
  // Copies colour and alpha as they are, instead of blending with the new texture's undefined
  // content.
  SDL_SetTextureBlendMode(whole, SDL_BLENDMODE_NONE);
  SDL_RenderCopy(renderer, whole, nullptr, nullptr);
  SDL_SetRenderTarget(renderer, nullptr);
  return to;
}

void* Renderer::upload(const uint8_t* premultiplied, int width, int height) const {
  if (!isOpen()) return nullptr;
  SDL_Texture* texture =
      SDL_CreateTexture(state_->renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width, height);
  if (!texture) {
    warn(std::string("A picture does not fit the graphics memory: ") + SDL_GetError());
    return nullptr;
  }
  // Rows lie close together, four bytes a pixel: a width of 100 makes 400 bytes.
  if (premultiplied) SDL_UpdateTexture(texture, nullptr, premultiplied, width * 4);
  return texture;
}

}  // namespace engine
