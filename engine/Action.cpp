#include "engine/Action.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "engine/Node.h"

namespace engine {

namespace {

constexpr double kGoesOn = -1;
// Frames of 1/60 s add up to a length like 0.15 s only almost.
constexpr double kAlmost = 1e-6;

using Curve = std::function<double(double)>;

// Something that runs from 0 to 1 over a length of time.
class Interval : public Action {
 public:
  explicit Interval(double seconds) : seconds_(std::max(seconds, 0.0)) {}

  void start(Node* node) override {
    Action::start(node);
    elapsed_ = 0;
  }

  double advance(double seconds) override {
    elapsed_ += seconds;
    if (elapsed_ + kAlmost < seconds_) {
      double t = elapsed_ / seconds_;
      progress(curve_ ? curve_(t) : t);
      return kGoesOn;
    }
    progress(1);
    return std::max(elapsed_ - seconds_, 0.0);
  }

  double length() const override { return seconds_; }
  void ease(Curve curve) { curve_ = std::move(curve); }

  Ptr<Action> copy() const final {
    Ptr<Interval> other = fresh();
    other->curve_ = curve_;
    return other;
  }

 protected:
  virtual Ptr<Interval> fresh() const = 0;
  // 1 is exactly the end; a curve may lead beyond 0 and 1 on the way.
  virtual void progress(double t) = 0;

 private:
  double seconds_, elapsed_ = 0;
  Curve curve_;
};

// A way through the parent's space. Whatever else moves the node meanwhile shifts the rest of the way.
class Way : public Interval {
 public:
  using Path = std::function<Vec2(double t)>;
  // Gives the path from where the node stands when the way begins; its end is path(1).
  using Plan = std::function<Path(Vec2 from)>;

  Way(double seconds, Plan plan) : Interval(seconds), plan_(std::move(plan)) {}
  Ptr<Interval> fresh() const override { return make<Way>(length(), plan_); }

  void start(Node* node) override {
    Interval::start(node);
    last_ = node->position();
    shift_ = {};
    path_ = plan_(last_);
  }

 protected:
  void progress(double t) override {
    shift_ += node_->position() - last_;
    node_->setPosition(path_(t) + shift_);
    last_ = node_->position();
  }

 private:
  Plan plan_;
  Path path_;
  Vec2 last_, shift_;
};

Vec2 between(Vec2 from, Vec2 to, double t) {
  return t == 1 ? to : from + (to - from) * static_cast<float>(t);
}

// Changes up to four numbers of a node from what they are at the start.
class Change : public Interval {
 public:
  struct Values {
    float v[4] = {};
  };
  using Read = Values (*)(const Node&);
  using Write = void (*)(Node&, const Values&);
  using Goal = std::function<Values(const Values& from)>;

  Change(double seconds, Read read, Write write, Goal goal)
      : Interval(seconds), read_(read), write_(write), goal_(std::move(goal)) {}
  Ptr<Interval> fresh() const override { return make<Change>(length(), read_, write_, goal_); }

  void start(Node* node) override {
    Interval::start(node);
    from_ = read_(*node);
    to_ = goal_(from_);
  }

 protected:
  void progress(double t) override {
    Values now = to_;
    if (t != 1)
      for (int i = 0; i < 4; ++i) now.v[i] = static_cast<float>(from_.v[i] + (to_.v[i] - from_.v[i]) * t);
    write_(*node_, now);
  }

 private:
  Read read_;
  Write write_;
  Goal goal_;
  Values from_, to_;
};

int byte(float value) { return std::clamp(static_cast<int>(std::lround(value)), 0, 255); }

class Blink : public Interval {
 public:
  Blink(double seconds, int times) : Interval(seconds), times_(std::max(times, 1)) {}
  Ptr<Interval> fresh() const override { return make<Blink>(length(), times_); }
  void start(Node* node) override {
    Interval::start(node);
    visible_ = node->visible();
  }

 protected:
  void progress(double t) override { node_->setVisible(t == 1 ? visible_ : std::fmod(t * times_, 1) > 0.5); }

 private:
  int times_;
  bool visible_ = true;
};

class Delay : public Interval {
 public:
  using Interval::Interval;
  Ptr<Interval> fresh() const override { return make<Delay>(length()); }

 protected:
  void progress(double) override {}
};

// Done at once.
class Call : public Action {
 public:
  explicit Call(std::function<void(Node*)> function) : function_(std::move(function)) {}
  Ptr<Action> copy() const override { return make<Call>(function_); }
  double advance(double seconds) override {
    HeldBranch held(node_);
    if (function_) function_(node_);
    return seconds;
  }

 private:
  std::function<void(Node*)> function_;
};

Actions copies(const Actions& actions) {
  Actions result;
  for (const Ptr<Action>& action : actions) result.push_back(action->copy());
  return result;
}

class Sequence : public Action {
 public:
  explicit Sequence(Actions steps) : steps_(std::move(steps)) { std::erase(steps_, nullptr); }
  Ptr<Action> copy() const override { return make<Sequence>(copies(steps_)); }

  double length() const override {
    double sum = 0;
    for (const Ptr<Action>& step : steps_) sum += step->length();
    return sum;
  }

  void start(Node* node) override {
    Action::start(node);
    next_ = 0;
    begun_ = false;
  }

  double advance(double seconds) override {
    while (next_ < steps_.size()) {
      Action& step = *steps_[next_];
      if (!std::exchange(begun_, true)) step.start(node_);
      seconds = step.advance(seconds);
      if (seconds < 0) return kGoesOn;
      ++next_;
      begun_ = false;
      if (next_ < steps_.size() && halted()) return kGoesOn;
    }
    return seconds;
  }

 private:
  Actions steps_;
  size_t next_ = 0;
  bool begun_ = false;
};

class Together : public Action {
 public:
  explicit Together(Actions parts) : parts_(std::move(parts)) { std::erase(parts_, nullptr); }
  Ptr<Action> copy() const override { return make<Together>(copies(parts_)); }

  double length() const override {
    double longest = 0;
    for (const Ptr<Action>& part : parts_) longest = std::max(longest, part->length());
    return longest;
  }

  void start(Node* node) override {
    Action::start(node);
    done_.assign(parts_.size(), false);
    late_.assign(parts_.size(), 0);
    for (const Ptr<Action>& part : parts_) part->start(node);
  }

  double advance(double seconds) override {
    double left = std::numeric_limits<double>::max();
    bool goesOn = false;
    for (size_t i = 0; i < parts_.size(); ++i) {
      if (done_[i]) continue;
      // A part before this one has just paused the node's actions: this one catches up afterwards.
      if (halted()) {
        late_[i] += seconds;
        goesOn = true;
        continue;
      }
      double rest = parts_[i]->advance(seconds + std::exchange(late_[i], 0));
      done_[i] = rest >= 0;
      if (rest < 0) goesOn = true;
      left = std::min(left, rest);
    }
    if (goesOn) return kGoesOn;
    return parts_.empty() ? seconds : std::min(left, seconds);
  }

 private:
  Actions parts_;
  std::vector<bool> done_;
  std::vector<double> late_;
};

// Runs copies of an action one after another.
class Repeat : public Action {
 public:
  static constexpr int kForever = -1;

  Repeat(Ptr<Action> action, int times) : action_(std::move(action)), times_(times) {}
  Ptr<Action> copy() const override { return make<Repeat>(action_, times_); }
  double length() const override { return times_ == kForever ? 0 : action_->length() * times_; }

  void start(Node* node) override {
    Action::start(node);
    done_ = 0;
    begin();
  }

  double advance(double seconds) override {
    while (times_ == kForever || done_ < times_) {
      Ptr<Action> current = current_;
      double left = current->advance(seconds);
      if (left < 0) return kGoesOn;
      ++done_;
      if (times_ == kForever) {
        // Endless rounds end at most once a frame, however short they are.
        double round = action_->length();
        begin();
        if (round > 0 && !halted()) current_->advance(std::fmod(left, round));
        return kGoesOn;
      }
      if (done_ < times_) begin();
      if (done_ < times_ && halted()) return kGoesOn;
      seconds = left;
    }
    return seconds;
  }

 private:
  void begin() {
    current_ = action_->copy();
    current_->start(node_);
  }
  Ptr<Action> action_, current_;
  int times_, done_ = 0;
};

// Bends the time of anything that isn't a single interval, a sequence for example. It never runs backwards.
class Eased : public Action {
 public:
  Eased(Ptr<Action> action, Curve curve) : action_(std::move(action)), curve_(std::move(curve)) {}
  Ptr<Action> copy() const override { return make<Eased>(action_->copy(), curve_); }
  double length() const override { return action_->length(); }

  void start(Node* node) override {
    Action::start(node);
    elapsed_ = given_ = 0;
    action_->start(node);
  }

  double advance(double seconds) override {
    elapsed_ += seconds;
    double whole = length();
    bool over = elapsed_ + kAlmost >= whole;
    double wanted = over ? whole : std::clamp(curve_(elapsed_ / whole), 0.0, 1.0) * whole;
    double step = std::max(wanted - given_, 0.0);
    given_ += step;
    double left = action_->advance(over ? step + kAlmost : step);
    return over && left >= 0 ? std::max(elapsed_ - whole, 0.0) : kGoesOn;
  }

 private:
  Ptr<Action> action_;
  Curve curve_;
  double elapsed_ = 0, given_ = 0;
};

Ptr<Action> eased(Ptr<Action> action, Curve curve) {
  if (auto* interval = dynamic_cast<Interval*>(action.get())) {
    interval->ease(std::move(curve));
    return action;
  }
  return make<Eased>(std::move(action), std::move(curve));
}

constexpr double kOvershoot = 1.70158;

}  // namespace

Ptr<Action> moveTo(double seconds, Vec2 position) {
  return make<Way>(seconds, [=](Vec2 from) { return [=](double t) { return between(from, position, t); }; });
}

Ptr<Action> moveBy(double seconds, Vec2 way) {
  return make<Way>(seconds,
                   [=](Vec2 from) { return [=](double t) { return between(from, from + way, t); }; });
}

Ptr<Action> jumpBy(double seconds, Vec2 way, float height, int jumps) {
  return make<Way>(seconds, [=](Vec2 from) {
    return [=](double t) {
      double part = std::fmod(t * jumps, 1);
      auto up = static_cast<float>(t == 1 ? 0 : height * 4 * part * (1 - part));
      return between(from, from + way, t) + Vec2{0, up};
    };
  });
}

Ptr<Action> bezierTo(double seconds, Vec2 control1, Vec2 control2, Vec2 end) {
  return make<Way>(seconds, [=](Vec2 from) {
    return [=](double t) {
      if (t == 1) return end;
      auto u = static_cast<float>(t), v = 1 - u;
      return from * (v * v * v) + control1 * (3 * v * v * u) + control2 * (3 * v * u * u) + end * (u * u * u);
    };
  });
}

Ptr<Action> scaleTo(double seconds, float scale) { return scaleTo(seconds, scale, scale); }

Ptr<Action> scaleTo(double seconds, float scaleX, float scaleY) {
  return make<Change>(
      seconds,
      [](const Node& n) {
        return Change::Values{{n.scaleX(), n.scaleY()}};
      },
      [](Node& n, const Change::Values& to) { n.setScale(to.v[0], to.v[1]); },
      [=](const Change::Values&) {
        return Change::Values{{scaleX, scaleY}};
      });
}

Ptr<Action> rotateBy(double seconds, float degrees) {
  return make<Change>(
      seconds, [](const Node& n) { return Change::Values{{n.rotation()}}; },
      [](Node& n, const Change::Values& to) { n.setRotation(to.v[0]); },
      [=](const Change::Values& from) { return Change::Values{{from.v[0] + degrees}}; });
}

Ptr<Action> fadeIn(double seconds) { return fadeTo(seconds, 255); }
Ptr<Action> fadeOut(double seconds) { return fadeTo(seconds, 0); }

Ptr<Action> fadeTo(double seconds, int opacity) {
  return make<Change>(
      seconds, [](const Node& n) { return Change::Values{{static_cast<float>(n.opacity())}}; },
      [](Node& n, const Change::Values& to) { n.setOpacity(byte(to.v[0])); },
      [=](const Change::Values&) { return Change::Values{{static_cast<float>(opacity)}}; });
}

Ptr<Action> tintTo(double seconds, Color color) {
  auto values = [](Color c) {
    return Change::Values{{static_cast<float>(c.r), static_cast<float>(c.g), static_cast<float>(c.b)}};
  };
  return make<Change>(
      seconds,
      [](const Node& n) {
        Color c = n.color();
        return Change::Values{{static_cast<float>(c.r), static_cast<float>(c.g), static_cast<float>(c.b)}};
      },
      [](Node& n, const Change::Values& to) {
        auto part = [&](int i) { return static_cast<uint8_t>(byte(to.v[i])); };
        n.setColor({part(0), part(1), part(2), n.color().a});
      },
      [=](const Change::Values&) { return values(color); });
}

Ptr<Action> blink(double seconds, int times) { return make<Blink>(seconds, times); }

Ptr<Action> show() {
  return make<Call>([](Node* node) { node->setVisible(true); });
}
Ptr<Action> hide() {
  return make<Call>([](Node* node) { node->setVisible(false); });
}
Ptr<Action> delay(double seconds) { return make<Delay>(seconds); }
Ptr<Action> call(std::function<void()> function) {
  return make<Call>([function = std::move(function)](Node*) {
    if (function) function();
  });
}
Ptr<Action> removeSelf() {
  return make<Call>([](Node* node) { node->removeFromParent(); });
}

Ptr<Action> sequence(Actions steps) { return make<Sequence>(std::move(steps)); }
Ptr<Action> together(Actions parts) { return make<Together>(std::move(parts)); }
Ptr<Action> repeat(Ptr<Action> action, int times) {
  return make<Repeat>(std::move(action), std::max(times, 0));
}
Ptr<Action> forever(Ptr<Action> action) { return make<Repeat>(std::move(action), Repeat::kForever); }

Ptr<Action> easeIn(Ptr<Action> action, float rate) {
  return eased(std::move(action), [=](double t) { return std::pow(t, rate); });
}
Ptr<Action> backIn(Ptr<Action> action) {
  return eased(std::move(action), [](double t) { return t * t * ((kOvershoot + 1) * t - kOvershoot); });
}
Ptr<Action> backOut(Ptr<Action> action) {
  return eased(std::move(action), [](double t) {
    double u = t - 1;
    return u * u * ((kOvershoot + 1) * u + kOvershoot) + 1;
  });
}

}  // namespace engine
