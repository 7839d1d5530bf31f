/*
 * Plays the running game from code: the input methods become touch, key and text calls, and game
 * time passes through step(), which advances the manual clock and plays one frame after another.
 * Looking up a node goes from drawnNodes(), the drawing order, through matches() to reach(), which
 * finds a canvas point where a touch would land on it; tap() builds on both. Failing lookups leave
 * their reason in why_, which is mutable since const methods write it. The constructor sets state
 * shared by the whole process (environment, Files, Clock, renderer), and the destructor unhooks
 * the clock again.
 */
#include "engine/Driver.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <thread>

#include "engine/Files.h"
#include "engine/Http.h"
#include "engine/Label.h"
#include "engine/SourceDir.h"

namespace engine {

namespace {

constexpr int kFinger = 0;
constexpr int kTapFrames = 4;
constexpr int kFramesAhead = 20;  // that the renderer may have unfinished
constexpr auto kServerWait = std::chrono::milliseconds(2);
constexpr auto kLongestServerWait = std::chrono::seconds(60);
constexpr float kInkTolerance = 2;

// All nodes below, those drawn first in front.
void collect(Node* node, std::vector<Node*>& drawn) {
  // Children with a negative z lie behind their parent, the others in front, so A (z -1) and B (z
  // 0) under P give A, P, B. A hidden child takes its whole subtree out of the list.
  const auto& children = node->children();
  for (const Ptr<Node>& child : children)
    if (child->visible() && child->z() < 0) collect(child, drawn);
  drawn.push_back(node);
  for (const Ptr<Node>& child : children)
    if (child->visible() && child->z() >= 0) collect(child, drawn);
}

std::vector<Node*> drawnNodes() {
  std::vector<Node*> drawn;
  if (Scene* scene = Director::get().scene()) collect(scene, drawn);
  return drawn;
}

// "Panel/Button_OK": the last part is the node's own name, the others are names above it, in that order.
bool matches(const Node* node, std::string_view path) {
  size_t slash = path.rfind('/');
  if (node->name() != path.substr(slash == path.npos ? 0 : slash + 1)) return false;
  // Each remaining part climbs to the nearest ancestor of that name and may pass over other levels
  // on the way. The climb moves before it compares, so one node can't serve two parts of the path.
  while (slash != path.npos) {
    path = path.substr(0, slash);
    slash = path.rfind('/');
    std::string_view name = path.substr(slash == path.npos ? 0 : slash + 1);
    do node = node->parent();
    while (node && node->name() != name);
    if (!node) return false;
  }
  return true;
}

std::string pathOf(const Node* node) {
  std::string path;
  // Nodes without a name are left out; matches() passes over such levels too.
  for (; node; node = node->parent())
    if (!node->name().empty()) path = node->name() + (path.empty() ? "" : "/" + path);
  return path.empty() ? "(no name)" : path;
}

}  // namespace

Driver::Driver() : Driver(Options()) {}

Driver::Driver(Options options)
    : clock_(options.wallMicros), scratch_(std::move(options.scratch)), steady_(options.steady) {
  // No screen and no sound card needed, unless the caller chose some.
  ::setenv("SDL_VIDEODRIVER", "offscreen", 0);
  ::setenv("SDL_AUDIODRIVER", "dummy", 0);
  // Ctrl+C ends a hanging test. SDL would only take it for the window's close button.
  ::setenv("SDL_NO_SIGNAL_HANDLERS", "1", 0);
  if (scratch_.empty()) {
    std::string folder = (std::filesystem::temp_directory_path() / "brontavel-XXXXXX").string();
    // mkdtemp writes the final name over the six X, so it needs the string's own buffer.
    if (!::mkdtemp(folder.data())) throw std::runtime_error("no scratch folder");
    scratch_ = folder;
    // Only a folder made here may be deleted at the end; one given by the caller stays.
    ownScratch_ = true;
  }
  Files::setRoot(sourceDir() + "/assets");
  Files::setSearchPaths({"res"});
  Files::setWritable(scratch_);
  Clock::use(&clock_);
  Renderer& renderer = Director::get().renderer();
  std::string reason;
  renderer.rest();  // an earlier driver's window stays open
  if (options.graphics &&
      !renderer.open("Brontavel", static_cast<int>(kCanvas.width), static_cast<int>(kCanvas.height), reason))
    throw std::runtime_error("no graphics: " + reason);
}

Driver::~Driver() {
  // The game shuts down while its clock and folder still exist. Clock must then let go of clock_,
  // which dies with this object.
  Director::get().shutDown();
  Clock::use(nullptr);
  // With an error code, a clean-up that fails doesn't throw out of the destructor, which would end
  // the program.
  std::error_code ignored;
  if (ownScratch_) std::filesystem::remove_all(scratch_, ignored);
}

void Driver::step(double seconds) {
  // Rounds to whole frames but plays at least one: 0.1 s gives 6 frames, and 0 still gives 1.
  int frames = std::max(1, static_cast<int>(std::lround(seconds / kFrame)));
  for (int i = 0; i < frames; ++i) {
    clock_.advance(kFrame);
    Director::get().frame(kFrame);
    // frames_ runs on across calls, so the renderer is also caught up every 20 frames when each
    // call plays just one.
    if (++frames_ % kFramesAhead == 0) Director::get().renderer().catchUp();
    if (afterFrame) afterFrame();
    steady_ ? Http::awaitAll() : Http::await(kFrame);
  }
}

bool Driver::until(const std::function<bool()>& condition, double seconds) {
  auto begin = std::chrono::steady_clock::now();
  // The condition is tested before the first frame and again after the last. A frame that leaves a
  // request waiting isn't counted, but only during the first 60 real seconds of the call; after
  // that every frame counts, so a silent server can't keep the loop going for good.
  for (double passed = 0; !condition();) {
    if (passed >= seconds) return false;
    step();
    bool asked = Http::waiting() > 0 && std::chrono::steady_clock::now() - begin < kLongestServerWait;
    if (!asked) passed += kFrame;
  }
  return true;
}

bool Driver::listen(const std::function<bool()>& condition, double seconds) {
  return until(
      [&] {
        // The sleep is part of the condition, so it comes before each frame. The default 20 s are
        // 1200 frames and thus take at least 2.4 s of real time.
        if (condition()) return true;
        std::this_thread::sleep_for(kServerWait);
        return false;
      },
      seconds);
}

// Where a finger can touch the node: as near to its centre as possible.
std::optional<Vec2> Driver::reach(const Node* node) const {
  Rect box = node->canvasBox();
  float left = std::max(box.left(), 0.0f), right = std::min(box.right(), kCanvas.width);
  float bottom = std::max(box.bottom(), 0.0f), top = std::min(box.top(), kCanvas.height);
  // A box without width or height still passes, as only a reversed range means that nothing is on
  // the canvas.
  if (left > right || bottom > top) {
    why_ = pathOf(node) + " lies outside the canvas";
    return std::nullopt;
  }

  std::vector<Vec2> points;
  constexpr int kSteps = 8;
  // Tries 7 by 7 inner points and leaves out the edges: from 0 to 80 these are 10, 20 and so on up
  // to 70.
  for (int i = 1; i < kSteps; ++i)
    for (int j = 1; j < kSteps; ++j)
      points.push_back({left + (right - left) * i / kSteps, bottom + (top - bottom) * j / kSteps});
  // The centre of the whole box, not of the part on the canvas, decides which points come first.
  Vec2 centre = box.centre();
  std::sort(points.begin(), points.end(),
            [&](Vec2 a, Vec2 b) { return a.distance(centre) < b.distance(centre); });

  std::vector<Node*> drawn = drawnNodes();
  // A node that isn't in the list compares as its end, and so as in front of all the others.
  auto place = [&](const Node* one) { return std::find(drawn.begin(), drawn.end(), one); };
  const auto* widget = dynamic_cast<const Widget*>(node);
  // Set in advance: it stays if every point is clipped, and otherwise gives way to what covers the
  // last unclipped point.
  why_ = pathOf(node) + " is clipped away";
  for (Vec2 point : points) {
    bool clipped = false;
    for (const Node* above = node->parent(); above; above = above->parent()) clipped |= !above->lets(point);
    if (clipped) continue;
    Widget* taker = Director::get().widgetAt(point);
    // A touch on a text or an icon belongs to the button that carries it.
    if (taker && node->isIn(taker)) return point;
    // A taker inside the node or drawn behind it doesn't cover it. That is enough for a node that
    // takes no touches itself; a widget that does take them is refused here all the same, since
    // the touch would not arrive at it.
    bool covered = taker && !taker->isIn(node) && place(taker) > place(node);
    if (!covered && !(widget && widget->takesTouches())) return point;
    why_ = pathOf(node) + " is covered by " + (taker ? pathOf(taker) : "a layer");
  }
  return std::nullopt;
}

Node* Driver::see(std::string_view name) const {
  std::vector<Node*> drawn = drawnNodes();
  why_ = "nothing shown is called " + std::string(name);
  // Goes from front to back, so the topmost reachable match wins. Each match tried rewrites why_,
  // which therefore means something only after a failure.
  for (auto node = drawn.rbegin(); node != drawn.rend(); ++node)
    if (matches(*node, name) && reach(*node)) return *node;
  return nullptr;
}

bool Driver::tap(std::string_view name) {
  Node* node = see(name);
  if (!node) return false;
  if (auto* widget = dynamic_cast<Widget*>(node); widget && !widget->enabled()) {
    why_ = pathOf(node) + " is disabled";
    return false;
  }
  std::optional<Vec2> point = reach(node);
  if (!point) return false;
  // No touch has been sent up to here, so a tap that returns false has played no frame.
  if (!Director::get().heeds(*point)) {
    why_ = pathOf(node) + " has only just come up";
    return false;
  }
  why_.clear();
  tapAt(*point);
  return true;
}

// Doesn't check what lies there. Press and release play a frame each, with 4 in between: 6 frames
// in all.
void Driver::tapAt(Vec2 point) {
  press(point);
  step(kTapFrames * kFrame);
  release();
}

void Driver::press(Vec2 point) {
  finger_ = point;
  Director::get().touchBegan(kFinger, point);
  step();
}

void Driver::moveTo(Vec2 point, double seconds) {
  // The start is kept, since finger_ changes in the loop. Each place is worked out from it afresh,
  // so rounding errors don't add up.
  Vec2 from = finger_;
  int frames = std::max(1, static_cast<int>(std::lround(seconds / kFrame)));
  for (int i = 1; i <= frames; ++i) {
    finger_ = from + (point - from) * (static_cast<float>(i) / static_cast<float>(frames));
    Director::get().touchMoved(kFinger, finger_);
    step();
  }
}

void Driver::release() {
  Director::get().touchEnded(kFinger, finger_);
  step();
}

// The default 0.3 s make 18 moves, plus one frame each for press and release.
void Driver::drag(Vec2 from, Vec2 to, double seconds) {
  press(from);
  moveTo(to, seconds);
  release();
}

void Driver::back() {
  Director::get().backPressed();
  step();
  Director::get().backReleased();
  step();
}

void Driver::type(std::string_view text) {
  bool enter = text.ends_with('\n');
  if (enter) text.remove_suffix(1);
  if (TextField* field = TextField::active()) field->typed(text);
  // The active field is asked for again, as typing may have changed which one it is.
  if (TextField* field = TextField::active(); field && enter) field->enter();
  step();
}

bool Driver::picture(const std::string& path) {
  // Plays a frame first, so that changes made since the last one get into the picture.
  step();
  Renderer& renderer = Director::get().renderer();
  if (!renderer.isOpen()) warn("no picture without {.graphics = true}: " + path);
  return renderer.save(path);
}

std::vector<std::string> Driver::overflowing() const {
  std::vector<std::string> found;
  for (Node* node : drawnNodes()) {
    auto* label = dynamic_cast<Label*>(node);
    if (!label || label->text().empty()) continue;
    Rect ink = label->inkBox();
    const Size area = label->style().area;
    // A side of 0 sets no limit. With a width of 200 the ink may reach from -2 to 202.
    bool out =
        (area.width > 0 && (ink.left() < -kInkTolerance || ink.right() > area.width + kInkTolerance)) ||
        (area.height > 0 && (ink.bottom() < -kInkTolerance || ink.top() > area.height + kInkTolerance));

    // Whatever its own area, a text stays on the button that carries it, and on the canvas unless a list
    // hides the rest of it.
    Rect onCanvas = label->toCanvas() * ink;
    bool clipped = false, carried = false;
    for (Node* above = label->parent(); above; above = above->parent()) {
      // Two opposite corners stand for the text; one that an ancestor hides is enough to count as
      // clipped.
      clipped |= !above->lets({onCanvas.left(), onCanvas.bottom()}) ||
                 !above->lets({onCanvas.right(), onCanvas.top()});
      auto* button = dynamic_cast<Button*>(above);
      // Only the nearest button with a normal picture counts as the carrier; those further up are
      // passed over.
      if (carried || !button || button->picture(Button::State::Normal).empty()) continue;
      carried = true;
      Rect box = button->canvasBox();
      // A text whose centre lies outside the button isn't held to its edges. Only left and right
      // are compared.
      out |= box.contains(onCanvas.centre()) &&
             (onCanvas.left() < box.left() - kInkTolerance || onCanvas.right() > box.right() + kInkTolerance);
    }
    out |= !clipped && (onCanvas.left() < -kInkTolerance || onCanvas.right() > kCanvas.width + kInkTolerance);
    if (out) found.push_back(pathOf(label) + ": " + label->text());
  }
  return found;
}

}  // namespace engine
