#include "phone/Show.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <exception>

#include "engine/Animation.h"
#include "engine/Driver.h"
#include "engine/Files.h"
#include "engine/Label.h"
#include "game/core/Application.h"
#include "phone/JavaSide.h"

namespace phone {

using namespace engine;

namespace {

constexpr int kPoses = 8;
constexpr float kCaption = 14;
constexpr Color kGround{90, 110, 125, 255};

// As large as the room allows.
void caption(Node& parent, const std::string& text, Vec2 at, float room) {
  TextStyle style;
  style.size = std::min(kCaption, kCaption * room / std::max(1.0f, Fonts::width(text, style.font, kCaption)));
  auto label = make<Label>(text, style);
  label->setAnchor({0, 0});
  label->setPosition(at);
  parent.add(label);
}

// One row for each animation, its poses spread over its length.
void showFigure(Driver& driver, Scene& scene, const std::string& asset) {
  std::string name = asset.substr(asset.rfind('/') + 1);
  name = name.substr(0, name.rfind('.'));
  AnimationFacts facts = inspectAnimation(asset);
  for (const std::string& missing : facts.missing) std::printf("missing picture: %s\n", missing.c_str());
  bool armature = asset.ends_with(".ExportJson");
  if (armature) Armature::addFile(asset);
  std::string atlas = asset.substr(0, asset.rfind('.')) + ".atlas";

  struct Pose {
    Ptr<Node> figure;
    double until;
  };
  std::vector<Pose> poses;
  int rows = std::max<int>(1, static_cast<int>(facts.animations.size()));
  Size cell{kCanvas.width / kPoses, kCanvas.height / static_cast<float>(rows)};
  double longest = 0;
  for (int row = 0; row < static_cast<int>(facts.animations.size()); ++row) {
    const std::string& animation = facts.animations[row];
    float bottom = kCanvas.height - cell.height * static_cast<float>(row + 1);
    for (int i = 0; i < kPoses; ++i) {
      Ptr<Node> figure;
      double length = 0;
      if (armature) {
        auto one = Armature::create(name);
        one->play(animation, Armature::Loop::No);
        length = one->length(animation);
        figure = one;
      } else {
        auto one = Skeleton::create(asset, atlas);
        one->setAnimation(animation, false);
        length = one->length(animation);
        figure = one;
      }
      longest = std::max(longest, length);
      scene.add(figure);
      Rect drawn = figure->box();
      float fit = std::min(cell.width / std::max(drawn.width, 1.0f),
                           (cell.height - kCaption * 1.5f) / std::max(drawn.height, 1.0f));
      // Rods and tails reach out of the box.
      figure->setScale(std::min(1.0f, fit * 0.7f));
      drawn = figure->box();
      Vec2 centre{cell.width * (static_cast<float>(i) + 0.5f), bottom + cell.height / 2};
      figure->setPosition(figure->position() + centre - drawn.centre());
      poses.push_back({figure, length * i / kPoses});
    }
    caption(scene, animation, {4, bottom + 2}, cell.width * 2);
  }
  for (double time = 0; time <= longest; time += kFrame) {
    for (Pose& pose : poses) {
      if (time < pose.until) continue;
      if (auto* one = dynamic_cast<Armature*>(pose.figure.get())) one->pausePlayback();
      if (auto* one = dynamic_cast<Skeleton*>(pose.figure.get())) one->pausePlayback();
    }
    driver.step();
  }
}

void showSheet(Scene& scene, const std::string& asset) {
  Sheets::add(asset);
  std::vector<std::string> names = Sheets::names(asset);
  std::sort(names.begin(), names.end());
  int columns = std::max(1, static_cast<int>(std::ceil(std::sqrt(names.size() * 1.8))));
  int rows = std::max(1, static_cast<int>((names.size() + columns - 1) / columns));
  Size cell{kCanvas.width / static_cast<float>(columns), kCanvas.height / static_cast<float>(rows)};
  for (size_t i = 0; i < names.size(); ++i) {
    auto sprite = Sprite::create(names[i]);
    Vec2 corner{cell.width * static_cast<float>(i % columns),
                kCanvas.height - cell.height * static_cast<float>(i / columns + 1)};
    Size size = sprite->size();
    float fit = std::min((cell.width - 6) / std::max(size.width, 1.0f),
                         (cell.height - kCaption - 6) / std::max(size.height, 1.0f));
    sprite->setScale(std::clamp(fit, 0.01f, 1.0f));
    sprite->setPosition({corner.x + cell.width / 2, corner.y + (cell.height + kCaption) / 2});
    scene.add(sprite);
    caption(scene, names[i].substr(0, names[i].rfind('.')), corner + Vec2{3, 1}, cell.width - 6);
  }
}

}  // namespace

bool showAsset(const std::string& asset, const std::string& picture, const std::string& language) {
  ::setenv("LC_ALL", (language + ".UTF-8").c_str(), 1);
  try {
    Driver::Options options;
    options.graphics = true;
    Driver driver(options);
    auto java = make<JavaSide>();
    // The game brings its fonts and texts.
    game::Application application;
    application.launch();
    takeWarnings();
    if (!Files::exists(asset)) {
      std::fprintf(stderr, "There is no %s below assets/.\n", asset.c_str());
      return false;
    }

    auto scene = make<Scene>();
    scene->add(make<ColorBox>(kGround, kCanvas), -1);
    Director::get().replace(scene);
    driver.step();
    if (asset.ends_with(".csb"))
      scene->add(loadLayout(asset));
    else if (asset.ends_with(".plist"))
      showSheet(*scene, asset);
    else
      showFigure(driver, *scene, asset);
    driver.step();
    for (const std::string& text : driver.overflowing())
      std::printf("text leaves its box: %s\n", text.c_str());
    return driver.picture(picture);
  } catch (const std::exception& problem) {
    std::fprintf(stderr, "%s\n", problem.what());
    return false;
  }
}

}  // namespace phone
