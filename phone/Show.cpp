/*
 * Draws one asset into a single picture, with the game started only for its fonts and texts.
 * showAsset puts a plain ground into an empty scene and lets the file's ending choose between a
 * layout, a grid of frames and rows of poses. Only the poses need time to pass, so showFigure
 * steps the driver itself; the others are drawn by the step that follows the choice. Texts that
 * leave their box are printed but don't change the result.
 */
#include "phone/Show.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <exception>

#include "engine/Bones.h"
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
  // The width is measured at full size and the size shrinks in proportion: a text 280 wide in a
  // room of 140 gets size 7. An empty text counts as 1 wide, so nothing is divided by zero.
  style.size = std::min(kCaption, kCaption * room / std::max(1.0f, Fonts::width(text, style.font, kCaption)));
  auto label = make<Label>(text, style);
  label->setAnchor({0, 0});
  label->setPosition(at);
  parent.add(label);
}

// One row for each animation, its poses spread over its length.
void showFigure(Driver& driver, Scene& scene, const std::string& asset) {
  const std::string atlas = asset.substr(0, asset.rfind('.')) + ".atlas";
  // Without data the scene keeps only its ground, and a picture is still taken.
  const BoneDataPtr data = BoneData::load(asset, Files::exists(atlas) ? atlas : "");
  if (!data) return;

  const Size cell{kCanvas.width / kPoses,
                  kCanvas.height / std::max(1.0f, static_cast<float>(data->animations.size()))};
  // The tighter direction decides. 21 of the cell's height stay free for the caption.
  const float fit = std::min(cell.width / std::max(data->size.width, 1.0f),
                             (cell.height - kCaption * 1.5f) / std::max(data->size.height, 1.0f));
  // Rods and tails reach out of the figure's size.
  const float scale = std::min(1.0f, fit * 0.7f);
  struct Pose {
    Ptr<Skeleton> figure;
    double until;
  };
  std::vector<Pose> poses;
  double longest = 0;
  // Rows are filled from the top of the canvas downwards.
  float bottom = kCanvas.height;
  for (const auto& [name, animation] : data->animations) {
    bottom -= cell.height;
    for (int i = 0; i < kPoses; ++i) {
      auto figure = Skeleton::create(data);
      figure->setAnimation(name, false);
      figure->setScale(scale);
      figure->setPosition(cell.width * (static_cast<float>(i) + 0.5f), bottom + cell.height / 2);
      scene.add(figure);
      // An animation of 2 seconds is held at 0, 0.25 and so on up to 1.75; its very end gets no
      // pose.
      poses.push_back({figure, animation.length * i / kPoses});
    }
    longest = std::max(longest, animation.length);
    caption(scene, name, {4, bottom + 2}, cell.width * 2);
  }
  // All figures play at once and each is halted when its moment comes, so one run through the
  // longest animation serves every row. The check comes before the step, which keeps the first
  // pose at time 0.
  for (double time = 0; time <= longest; time += kFrame) {
    for (const Pose& pose : poses)
      if (time >= pose.until) pose.figure->pausePlayback();
    driver.step();
  }
}

void showSheet(Scene& scene, const std::string& asset) {
  Sheets::add(asset);
  std::vector<std::string> names = Sheets::names(asset);
  std::sort(names.begin(), names.end());
  // Ten frames give 5 columns, the root of 18 rounded up, and 2 rows. An empty sheet still counts
  // as one cell.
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
    // Small frames are never enlarged, and the lower bound keeps the scale positive where a cell
    // is lower than its caption.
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
    Driver driver({.graphics = true});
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
