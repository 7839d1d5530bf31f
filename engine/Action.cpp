/*
 * Actions change a node bit by bit. advance() begins an action on its first call and hands the
 * seconds to goOn(), which answers kGoesOn or the seconds it had no use for. Sequence and Forever
 * pass such a rest to what comes next, so that steps join without gaps. An Interval turns seconds
 * into t and feeds it to a step, which its plan built from the node as it was at the beginning.
 */
#include "engine/Action.h"

#include <algorithm>
#include <cmath>

#include "engine/Director.h"

namespace engine {

namespace {

// Frames of 1/60 s add up to a length like 0.15 s only almost.
constexpr double kAlmost = 1e-6;
// A larger value makes backIn() and backOut() swing further; with 0, backIn() would be plain t
// cubed.
constexpr double kOvershoot = 1.70158;

// Asks about the action that the manager is running, not about the step or part inside it.
bool halted() { return Director::get().actions().halted(); }

// Done at once.
class Call : public Action {
 public:
  explicit Call(std::function<void(Node& node)> function) : function_(std::move(function)) {}

 private:
  double goOn(Node& node, double seconds) override {
    HeldBranch held(&node);
    function_(node);
    return seconds;
  }

  std::function<void(Node&)> function_;
};

class Sequence : public Action {
 public:
  explicit Sequence(Actions steps) : steps_(std::move(steps)) { std::erase(steps_, nullptr); }

 private:
  void begin(const Node&) override { next_ = 0; }

  double goOn(Node& node, double seconds) override {
    while (next_ < steps_.size()) {
      // The rest of one step feeds the next: steps of 0.1 s and 0.2 s given 0.15 s leave the
      // second one 0.05 s in.
      seconds = steps_[next_]->advance(node, seconds);
      if (seconds < 0) return kGoesOn;
      // The index moves on first, so that a halted sequence resumes behind the finished step; the
      // rest of the seconds is dropped. After the last step nothing is left to wait, and the
      // sequence ends even if halted.
      if (++next_ < steps_.size() && halted()) return kGoesOn;
    }
    return seconds;
  }

  Actions steps_;
  size_t next_ = 0;
};

class Together : public Action {
 public:
  explicit Together(Actions parts) : parts_(std::move(parts)) { std::erase(parts_, nullptr); }

 private:
  // A copy, since goOn() empties going_ and a repeated run needs the parts again.
  void begin(const Node&) override { going_ = parts_; }

  double goOn(Node& node, double seconds) override {
    double left = seconds;
    for (Ptr<Action>& part : going_) {
      if (halted()) break;
      const double rest = part->advance(node, seconds);
      if (rest < 0) continue;
      // The longest part decides: parts of 0.1 s and 0.2 s given 0.25 s leave 0.15 s and 0.05 s,
      // so 0.05 s go on.
      left = std::min(left, rest);
      part = nullptr;
    }
    std::erase(going_, nullptr);
    return going_.empty() ? left : kGoesOn;
  }

  Actions parts_, going_;
};

class Forever : public Action {
 public:
  explicit Forever(Ptr<Action> round) : round_(std::move(round)) {}

 private:
  double goOn(Node& node, double seconds) override {
    elapsed_ += seconds;
    const double left = round_->advance(node, seconds);
    if (left < 0) return kGoesOn;
    // With a round of 0.5 s and 0.6 s elapsed, 0.1 s is left and starts the next round. A round
    // that took no time has length 0, so nothing follows in this frame and the recursion cannot
    // run on.
    const double length = std::exchange(elapsed_, 0) - left;
    // Rounds end at most once a frame, however short they are.
    if (left < length && !halted()) goOn(node, left);
    return kGoesOn;
  }

  Ptr<Action> round_;
  double elapsed_ = 0;  // of this round
};

// At the end `to` comes back exactly, without rounding. A t beyond 0 and 1 leads past the ends.
float between(float from, float to, double t) {
  return t == 1 ? to : static_cast<float>(from + (to - from) * t);
}

Vec2 between(Vec2 from, Vec2 to, double t) {
  return t == 1 ? to : from + (to - from) * static_cast<float>(t);
}

uint8_t byteBetween(int from, int to, double t) {
  const float value = between(static_cast<float>(from), static_cast<float>(to), t);
  // A curve may overshoot: from 0 to 255 at t = 1.1 gives about 280, which would wrap around in a
  // byte.
  return static_cast<uint8_t>(std::clamp<long>(std::lround(value), 0, 255));
}

// A way through the parent's space: `path` tells where it leads at t from where it began. Whatever else moves
// the node meanwhile shifts the rest of the way.
template <class Path>
Ptr<Interval> travel(double seconds, Path path) {
  return make<Interval>(seconds, [=](const Node& start) {
    const Vec2 from = start.position();
    return [=, last = from, shift = Vec2()](Node& node, double t) mutable {
      // What others moved since the last step: if this step left the node at x = 50 and it is now
      // at 60, shift grows by 10, and a way to 100 ends at 110.
      shift += node.position() - last;
      node.setPosition(path(from, t) + shift);
      last = node.position();
    };
  });
}

// `read` tells what the node was like when it began, and `write` changes that.
template <class Read, class Write>
Ptr<Interval> change(double seconds, Read read, Write write) {
  return make<Interval>(seconds, [=](const Node& start) {
    // Each step writes a value worked out from the start, so of two changes to the same property
    // the later one wins; they don't add up as moves do.
    return [=, from = std::invoke(read, start)](Node& node, double t) { write(node, from, t); };
  });
}

}  // namespace

double Action::advance(Node& node, double seconds) {
  if (!std::exchange(begun_, true)) begin(node);
  const double left = goOn(node, seconds);
  // A rest of 0 is an end, too. Clearing the flag lets repeat() and Forever use the same object
  // again.
  if (left >= 0) begun_ = false;
  return left;
}

Interval::Interval(double seconds, std::function<Step(const Node& node)> plan)
    : seconds_(std::max(seconds, 0.0)), plan_(std::move(plan)) {}

void Interval::begin(const Node& node) {
  elapsed_ = 0;
  step_ = plan_(node);
}

double Interval::goOn(Node& node, double seconds) {
  elapsed_ += seconds;
  // A length of 0 never gets in here, so the division below has no zero to meet.
  if (elapsed_ + kAlmost < seconds_) {
    const double t = elapsed_ / seconds_;
    step_(node, curve_ ? curve_(t) : t);
    return kGoesOn;
  }
  // Past the curve, whose value at 1 may be slightly off: the steps compare t with 1 to land
  // exactly on their goal.
  step_(node, 1);
  // Within kAlmost the difference can be just below 0, which would read as kGoesOn.
  return std::max(elapsed_ - seconds_, 0.0);
}

Ptr<Interval> moveTo(double seconds, Vec2 position) {
  return travel(seconds, [=](Vec2 from, double t) { return between(from, position, t); });
}

Ptr<Interval> moveBy(double seconds, Vec2 way) {
  return travel(seconds, [=](Vec2 from, double t) { return between(from, from + way, t); });
}

Ptr<Interval> jumpBy(double seconds, Vec2 way, float height, int jumps) {
  return travel(seconds, [=](Vec2 from, double t) {
    const double part = std::fmod(t * jumps, 1);
    // A parabola over each jump, 0 at both ends and `height` in the middle: with 2 jumps, t = 0.25
    // gives part = 0.5 and the full height.
    const auto up = static_cast<float>(t == 1 ? 0 : height * 4 * part * (1 - part));
    return between(from, from + way, t) + Vec2{0, up};
  });
}

Ptr<Interval> bezierTo(double seconds, Vec2 control1, Vec2 control2, Vec2 end) {
  return travel(seconds, [=](Vec2 from, double t) {
    if (t == 1) return end;
    const auto u = static_cast<float>(t), v = 1 - u;
    return from * (v * v * v) + control1 * (3 * v * v * u) + control2 * (3 * v * u * u) + end * (u * u * u);
  });
}

Ptr<Interval> scaleTo(double seconds, float scale) { return scaleTo(seconds, scale, scale); }

Ptr<Interval> scaleTo(double seconds, float scaleX, float scaleY) {
  const auto scale = [](const Node& node) { return Vec2{node.scaleX(), node.scaleY()}; };
  return change(seconds, scale, [=](Node& node, Vec2 from, double t) {
    node.setScale(between(from.x, scaleX, t), between(from.y, scaleY, t));
  });
}

Ptr<Interval> rotateBy(double seconds, float degrees) {
  return change(seconds, &Node::rotation, [=](Node& node, float from, double t) {
    node.setRotation(between(from, from + degrees, t));
  });
}

Ptr<Interval> fadeIn(double seconds) { return fadeTo(seconds, 255); }
Ptr<Interval> fadeOut(double seconds) { return fadeTo(seconds, 0); }

Ptr<Interval> fadeTo(double seconds, int opacity) {
  return change(seconds, &Node::opacity,
                [=](Node& node, int from, double t) { node.setOpacity(byteBetween(from, opacity, t)); });
}

Ptr<Interval> tintTo(double seconds, Color color) {
  return change(seconds, &Node::color, [=](Node& node, Color from, double t) {
    // Alpha is read anew at each step, so a tint leaves alone what others do to it.
    node.setColor({byteBetween(from.r, color.r, t), byteBetween(from.g, color.g, t),
                   byteBetween(from.b, color.b, t), node.color().a});
  });
}

Ptr<Interval> blink(double seconds, int times) {
  return change(seconds, &Node::visible, [=](Node& node, bool visible, double t) {
    // Each blink is hidden first, then shown: with 2 blinks, hidden up to t = 0.25 and shown until
    // 0.5. The end restores what the node was at the beginning.
    node.setVisible(t == 1 ? visible : std::fmod(t * times, 1) > 0.5);
  });
}

Ptr<Interval> delay(double seconds) {
  return make<Interval>(seconds, [](const Node&) { return [](Node&, double) {}; });
}

Ptr<Interval> easeIn(Ptr<Interval> action, float rate) {
  // Sets the curve on the given action itself and returns it; easing it again replaces the curve.
  return action->eased([=](double t) { return std::pow(t, rate); });
}

Ptr<Interval> backIn(Ptr<Interval> action) {
  // Runs backwards first: t = 0.5 gives about -0.09. backOut() is its mirror image and gives about
  // 1.09 there.
  return action->eased([](double t) { return t * t * ((kOvershoot + 1) * t - kOvershoot); });
}

Ptr<Interval> backOut(Ptr<Interval> action) {
  return action->eased([](double t) {
    const double u = t - 1;
    return u * u * ((kOvershoot + 1) * u + kOvershoot) + 1;
  });
}

Ptr<Action> show() {
  return make<Call>([](Node& node) { node.setVisible(true); });
}
Ptr<Action> hide() {
  return make<Call>([](Node& node) { node.setVisible(false); });
}
Ptr<Action> removeSelf() {
  return make<Call>([](Node& node) { node.removeFromParent(); });
}
Ptr<Action> call(std::function<void()> function) {
  return make<Call>([function = std::move(function)](Node&) {
    if (function) function();
  });
}

Ptr<Action> sequence(Actions steps) { return make<Sequence>(std::move(steps)); }
Ptr<Action> together(Actions parts) { return make<Together>(std::move(parts)); }
// The same object stands in the list `times` times, which works because an ended action begins
// anew. With 0 or less the sequence is empty and ends at once.
Ptr<Action> repeat(Ptr<Action> action, int times) { return sequence(Actions(std::max(times, 0), action)); }
Ptr<Action> forever(Ptr<Action> action) { return make<Forever>(std::move(action)); }

}  // namespace engine
