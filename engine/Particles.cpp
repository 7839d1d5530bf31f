/*
 * Runs a particle effect described by a property list. create() reads the settings once, a timer
 * set in onEnter() calls update() to move, retire and emit sparks, and draw() blends size and
 * colour by each spark's share of life spent. Sparks are kept in the node's own space, so they
 * move along with it.
 */
#include <algorithm>
#include <cmath>
#include <pugixml.hpp>
#include <random>

#include "engine/Files.h"
#include "engine/PropertyList.h"
#include "engine/Sprite.h"

namespace engine {

namespace {

// Looks only: the game's own random numbers stay untouched.
float spread(float middle, float reach) {
  // The fixed seed gives the same sequence in every run, shared by all effects.
  static std::minstd_rand random(1);
  return middle + reach * std::uniform_real_distribution<float>(-1, 1)(random);
}

}  // namespace

struct Particles::Settings {
  FramePtr picture;
  size_t max = 0;
  // A negative duration emits until stop() is called.
  double duration = -1, rate = 0;
  float life = 1, lifeVar = 0, angle = 0, angleVar = 0, speed = 0, speedVar = 0, spin = 0;
  Vec2 gravity, posVar;
  float startSize = 16, endSize = 16;
  Color startColor, endColor;
  Blend blend = Blend::Normal;
};

struct Particles::Spark {
  Vec2 at, speed;
  float age, life, turn;
};

Particles::Particles() : settings_(std::make_unique<Settings>()) {}
Particles::~Particles() = default;

Ptr<Particles> Particles::create(std::string_view plist) {
  auto particles = Ptr<Particles>::adopt(new Particles);
  std::optional<std::string> text = Files::need(plist, "particles");
  // The defaults have max 0 and no picture, so an effect without its file emits and draws nothing.
  if (!text) return particles;
  pugi::xml_document document;
  PropertyList list = PropertyList::parse(document, *text);
  auto number = [&](const char* key, double otherwise = 0) {
    return static_cast<float>(list[key].number(otherwise));
  };

  Settings& s = *particles->settings_;
  s.picture = Sheets::find(list["texture"].text());
  // Clamped while still a double, because converting a negative number to size_t is undefined.
  s.max = static_cast<size_t>(std::clamp(list["max"].number(100), 0.0, 5000.0));
  s.duration = list["duration"].number(-1);
  s.life = number("life", 1);
  s.lifeVar = number("lifeVar");
  // The default rate keeps about max sparks alive: 100 sparks that live 2 seconds need 50 a
  // second. It depends on max and life, which must be read first.
  s.rate = list["rate"].number(static_cast<double>(s.max) / std::max(s.life, 0.01f));
  s.angle = number("angle");
  s.angleVar = number("angleVar");
  s.speed = number("speed");
  s.speedVar = number("speedVar");
  s.gravity = {number("gravityX"), number("gravityY")};
  s.posVar = {number("posVarX"), number("posVarY")};
  s.startSize = number("startSize", 16);
  s.endSize = number("endSize", s.startSize);
  s.startColor = parseColor(list["startColor"].text());
  s.endColor = parseColor(list["endColor"].text());
  s.spin = number("spin");
  s.blend = list["add"].flag() ? Blend::Add : Blend::Normal;
  return particles;
}

void Particles::onEnter() {
  schedule("particles", 0, [this](float seconds) { update(seconds); });
}

// Restarts the clock and the emission; sparks already in flight stay.
void Particles::start() {
  emitting_ = true;
  age_ = due_ = 0;
}

void Particles::stop() { emitting_ = false; }

void Particles::update(double seconds) {
  const Settings& s = *settings_;
  auto step = static_cast<float>(seconds);
  for (Spark& spark : sparks_) {
    spark.age += step;
    spark.speed += s.gravity * step;
    spark.at += spark.speed * step;
    spark.turn += s.spin * step;
  }
  // Expired sparks go before new ones are made, so their places can be filled in the same frame.
  std::erase_if(sparks_, [](const Spark& spark) { return spark.age >= spark.life; });

  if (emitting_) {
    age_ += seconds;
    // due_ carries fractions between frames: at 50 a second and 60 frames, 0.83 emits nothing,
    // then 1.67 emits one and leaves 0.67.
    for (due_ += seconds * s.rate; due_ >= 1; --due_) {
      // The loop still counts due_ down, so births are dropped while the effect is full rather
      // than saved up for a burst.
      if (sparks_.size() >= s.max) continue;
      float angle = radians(spread(s.angle, s.angleVar));
      // The sine is negated, so 90 degrees gives the direction (0, -1).
      Vec2 way = Vec2{std::cos(angle), -std::sin(angle)} * spread(s.speed, s.speedVar);
      sparks_.push_back(
          {{spread(0, s.posVar.x), spread(0, s.posVar.y)}, way, 0, spread(s.life, s.lifeVar), 0});
    }
    if (s.duration >= 0 && age_ >= s.duration) emitting_ = false;
  }
  // Must stay the last step: removal may release the last reference to this object.
  if (vanish_ && !emitting_ && sparks_.empty()) removeFromParent();
}

void Particles::draw(Renderer& renderer, const Affine& transform, Color tint) {
  const Settings& s = *settings_;
  if (!s.picture || s.picture->size.width <= 0) return;
  auto mix = [](float from, float to, float t) { return from + (to - from) * t; };
  for (const Spark& spark : sparks_) {
    // Sizes are widths, turned into a scale: 16 on a picture 64 wide gives 0.25, and the height
    // follows in proportion.
    float t = spark.age / spark.life, size = mix(s.startSize, s.endSize, t) / s.picture->size.width;
    auto part = [&](uint8_t from, uint8_t to) { return static_cast<uint8_t>(mix(from, to, t)); };
    Color color{part(s.startColor.r, s.endColor.r), part(s.startColor.g, s.endColor.g),
                part(s.startColor.b, s.endColor.b), part(s.startColor.a, s.endColor.a)};
    // The right-hand matrix moves the picture's centre to the origin first, so the spark turns and
    // scales about its middle.
    Affine centred = Affine::placing(spark.at, spark.turn, {size, size}) *
                     Affine{1, 0, 0, 1, -s.picture->size.width / 2, -s.picture->size.height / 2};
    renderer.frame(*s.picture, transform * centred, color * tint, s.blend);
  }
}

}  // namespace engine
