/*
 * Checks pictures from file to screen: sheets and their textures, warnings for missing files, and
 * the pixels that sprites, panels, buttons, lines, texts and effects leave behind. The fixture
 * points the file root at a scratch folder, where tests write small pictures and sheets of known
 * colours. Tests that look at pixels open an offscreen window, then call seen(), which draws a
 * frame, saves the screen and reads it back at canvas points. Each call of seen() thus moves time
 * on by one frame.
 */
#include <SDL.h>
#include <SDL_image.h>

#include <array>
#include <filesystem>

#include "engine/Files.h"
#include "engine/SourceDir.h"
#include "engine/Widget.h"
#include "tests/engine/Picture.h"
#include "tests/engine/Scratch.h"
#include "tests/engine/Stage.h"

using namespace engine;

namespace {

constexpr Color kRed{255, 0, 0, 255}, kGreen{0, 255, 0, 255}, kBlue{0, 0, 255, 255};

class PicturesTest : public Stage {
 protected:
  PicturesTest() {
    Files::setRoot(scratch_.path());
    Files::setSearchPaths({});
    // Warnings from earlier work would spoil the counts that tests make.
    takeWarnings();
  }
  ~PicturesTest() override {
    // This body runs before the members die, so the scratch folder still exists here. The director
    // shuts down before unused textures are forgotten, as a texture still held isn't unused.
    director.shutDown();
    Textures::forgetUnused();
    Files::setRoot(root_);
  }
  std::string path(const std::string& name) { return scratch_.path() + name; }

  // Two frames, "left" (red) and "right" (green), in a sheet of 2 pixels a point.
  void putSheet(const std::string& name, const std::string& prefix = "") {
    putPicture(path(name + ".png"), {kRed, kGreen}, 20, 20);
    // Sizes and offsets are in pixels and the scale below is 2: a 20 pixel frame covers 10 points,
    // the whole picture 20 x 15, and the offset is 2 to the right and 1 down.
    auto frame = [&](const std::string& key, int x) {
      return "<key>" + prefix + key + "</key><dict><key>frame</key><string>{{" + std::to_string(x) +
             ",0},{20,20}}</string><key>offset</key><string>{4,-2}</string><key>rotated</key><false/>"
             "<key>sourceSize</key><string>{40,30}</string></dict>";
    };
    scratch_.put(name + ".plist",
                 "<?xml version=\"1.0\"?><plist version=\"1.0\"><dict><key>frames</key><dict>" +
                     frame("left.png", 0) + frame("right.png", 20) +
                     "</dict><key>metadata</key><dict><key>textureFileName</key><string>" +
                     std::filesystem::path(name).filename().string() +
                     ".png</string><key>scale</key><real>2</real></dict></dict></plist>");
  }

  void openWindow() {
    // No display is needed with this driver, and the override priority beats an environment
    // variable. SDL reads both hints when it starts, so they must be set before the window opens.
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    std::string reason;
    ASSERT_TRUE(director.renderer().open("Test", 1136, 640, reason)) << reason;
  }
  // The colours at points of the canvas, as they are on the screen.
  std::vector<Color> seen(const std::vector<Vec2>& points) {
    frames(1);
    std::string file = path("seen.png");
    EXPECT_TRUE(director.renderer().save(file));
    SDL_Surface* loaded = IMG_Load(file.c_str());
    // Afterwards the four bytes of a pixel are red, green, blue and alpha in memory, whatever
    // format the file was loaded in.
    SDL_Surface* surface = SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_RGBA32, 0);
    const Vec2 density = director.renderer().density();
    std::vector<Color> colors;
    for (Vec2 p : points) {
      // Canvas y grows upwards but rows are stored from the top: at one pixel a point, y = 165 is
      // row 640 - 1 - 165 = 474. A row takes pitch bytes, a pixel four.
      const uint8_t* at = static_cast<uint8_t*>(surface->pixels) +
                          (surface->h - 1 - static_cast<int>(p.y * density.y)) * surface->pitch +
                          static_cast<int>(p.x * density.x) * 4;
      colors.push_back({at[0], at[1], at[2], at[3]});
    }
    SDL_FreeSurface(loaded);
    SDL_FreeSurface(surface);
    return colors;
  }

  Scratch scratch_;

 private:
  // Set before the constructor's body changes the root, so the destructor can put the former one
  // back.
  std::string root_ = Files::root();
};

TEST_F(PicturesTest, ASheetAddedTwiceStaysUntilItIsRemovedTwice) {
  putSheet("UI/Kit");
  size_t before = Textures::bytes();
  EXPECT_EQ(Sheets::frame("left.png"), nullptr);
  EXPECT_TRUE(Sheets::add("UI/Kit.plist"));
  EXPECT_TRUE(Sheets::add("UI/Kit.plist"));
  Ptr<Sprite> sprite = Sprite::create("left.png");
  EXPECT_EQ(sprite->size(), (Size{20, 15})) << "two pixels a point";
  Sheets::remove("UI/Kit.plist");
  // Two adds need two removes; after the first the frames must still be found.
  EXPECT_NE(Sheets::frame("left.png"), nullptr);
  Sheets::remove("UI/Kit.plist");
  EXPECT_EQ(Sheets::frame("left.png"), nullptr);

  EXPECT_EQ(sprite->frame()->texture->width(), 40) << "a living sprite keeps its texture";
  EXPECT_GT(Textures::bytes(), before);
  // The sprite was the last holder, so its texture's memory must go with it.
  sprite = nullptr;
  EXPECT_EQ(Textures::bytes(), before);
}

TEST_F(PicturesTest, APictureThatStandsInTwoSheetsOutlivesOneOfThem) {
  putSheet("A");
  putSheet("B");
  HeldSheets first({"A.plist"});
  {
    // The missing sheet costs one warning and doesn't keep the other from loading.
    HeldSheets second({"B.plist", "None.plist"});
    EXPECT_EQ(takeWarnings().size(), 1u);
  }
  // Both sheets have a "left.png". When the second is released, the name must still lead to the
  // first.
  EXPECT_NE(Sheets::frame("left.png"), nullptr);
  EXPECT_EQ(Sheets::names("A.plist"), (std::vector<std::string>{"left.png", "right.png"}));
}

TEST_F(PicturesTest, AMissingPictureIsNamedAndTheGameGoesOn) {
  Ptr<Sprite> sprite = Sprite::create("UI/none.png");
  ASSERT_TRUE(sprite);
  scene->add(sprite);
  frames(1);
  std::vector<std::string> warnings = takeWarnings();
  ASSERT_EQ(warnings.size(), 1u);
  EXPECT_NE(warnings[0].find("UI/none.png"), std::string::npos);

  putPicture(path("a.png"), {kRed});
  sprite->setPicture("a.png");
  sprite->setPicture("UI/none.png");
  EXPECT_EQ(sprite->size(), (Size{10, 10})) << "a missing picture leaves the old one";
}

TEST_F(PicturesTest, AFileWrittenAgainShowsItsNewContent) {
  putPicture(path("shot.png"), {kRed});
  Ptr<Sprite> old = Sprite::create(path("shot.png"));
  // An unchanged file is read once: both sprites share one texture.
  EXPECT_EQ(Sprite::create(path("shot.png"))->frame()->texture.get(), old->frame()->texture.get());
  putPicture(path("shot.png"), {kRed, kGreen});
  // The new content is 20 pixels wide instead of 10. Only sprites made after the change see it;
  // the older one keeps what it has.
  EXPECT_EQ(Sprite::create(path("shot.png"))->size(), (Size{20, 10}));
  EXPECT_EQ(old->size(), (Size{10, 10}));
}

TEST_F(PicturesTest, PixelsStandWhereTheyShould) {
  putSheet("Kit");
  HeldSheets sheets({"Kit.plist"});  // before the window: the picture is read when it is first drawn
  openWindow();
  auto at = [&](Ptr<Node> node, Vec2 position, float scale = 1) {
    node->setAnchor({0, 0});
    node->setPosition(position);
    node->setScale(scale);
    scene->add(node);
    return node;
  };
  scene->add(make<ColorBox>(kBlue));
  // The whole picture has 20 x 15 points, the drawn part 10 x 10 of them, its middle at 12, 6.5.
  at(Sprite::create("left.png"), {100, 100}, 10);
  // Flipping mirrors the whole picture, not just the drawn part: 7 to 17 becomes 3 to 13, so green
  // covers x from 430 to 530.
  auto flipped = make<Sprite>(Sheets::frame("right.png"));
  flipped->setFlipX(true);
  at(flipped, {400, 100}, 10);
  // The rectangle is in pixels of the sheet: it takes the last 10 red columns and the first 10
  // green ones, so the colours meet at x = 750.
  Ptr<Sprite> part = Sprite::create(Sheets::frame("left.png")->texture, {10, 0, 20, 20});
  at(part, {700, 100}, 10);
  auto half = make<ColorBox>(kRed, Size{100, 100});
  half->setOpacity(128);
  at(half, {100, 400});
  auto glow = make<Sprite>(Sheets::frame("left.png"));
  glow->setBlend(Blend::Add);
  at(glow, {400, 400}, 10);

  // Red at 128 / 255 over blue gives 128 red and leaves 127 blue. Added light keeps the blue whole
  // and gives pink.
  const Color purple{128, 0, 127, 255}, pink{255, 0, 255, 255};
  // The first sprite's red covers 170 to 270 by 115 to 215, so the points at x = 165 and y = 112
  // lie just outside it and show the background.
  EXPECT_EQ(seen({{165, 165},
                  {175, 120},
                  {265, 165},
                  {172, 112},
                  {430, 165},
                  {535, 165},
                  {720, 150},
                  {780, 150},
                  {150, 450},
                  {520, 465}}),
            (std::vector<Color>{kBlue, kRed, kRed, kBlue, kGreen, kBlue, kRed, kGreen, purple, pink}));
}

TEST_F(PicturesTest, StretchedPicturesKeepTheirMarginsAndPanelsClip) {
  putPicture(path("box.png"), {kRed, kGreen, kRed});
  openWindow();
  // A copy, so that the margins set here don't change the frame that fromFile gave.
  Frame frame = *Sheets::fromFile("box.png");
  frame.margins = {0, 10, 0, 10};
  auto picture = make<Picture>();
  picture->setFrame(std::make_shared<Frame>(frame));
  picture->setAnchor({0, 0});
  picture->setSize({300, 50});
  auto panel = make<Panel>();
  panel->setPosition(100, 100);
  panel->setSize({200, 25});
  panel->setClipping(true);
  panel->add(picture);
  scene->add(panel);
  // The panel shows x from 100 to 300 and y from 100 to 125. Red keeps its 10 points at the left,
  // and the green middle is cut off before the right margin.
  EXPECT_EQ(seen({{105, 110}, {115, 110}, {295, 110}, {305, 110}, {150, 130}}),
            (std::vector<Color>{kRed, kGreen, kGreen, kBlack, kBlack}));
  panel->setClipping(false);
  // Unclipped, the picture reaches x = 400 and its last 10 points are red again.
  EXPECT_EQ(seen({{305, 110}, {385, 110}, {395, 110}, {150, 130}}),
            (std::vector<Color>{kGreen, kGreen, kRed, kGreen}));
}

TEST_F(PicturesTest, AButtonLooksPressedWhileLettingGoWouldPressIt) {
  putPicture(path("up.png"), {kRed}, 40, 40);
  putPicture(path("down.png"), {kGreen}, 40, 40);
  openWindow();
  auto button = put<Button>("up.png", "down.png");
  button->setPosition(kCentre);
  auto at = [](float away) { return kCentre + Vec2{away, 0}; };
  std::string phases;
  // The phase serves as an index into the four letters, so the string depends on the order of the
  // enumerators.
  button->onTouch([&](Widget*, TouchPhase phase) { phases += "BMEC"[static_cast<int>(phase)]; });
  director.touchBegan(0, at(30));  // beside the picture, but within a fingertip
  // The picture ends 20 points from its middle, yet 31 still counts as on the button. At 100 it
  // looks released, and coming back presses it again.
  for (const auto& [away, look] : {std::pair{31.0f, kGreen}, {100.0f, kRed}, {29.0f, kGreen}}) {
    director.touchMoved(0, at(away));
    EXPECT_EQ(seen({kCentre})[0], look) << away;
  }
  director.touchEnded(0, at(29));
  // Leaving the button on the way doesn't cancel the touch: each move is reported, then the end.
  EXPECT_EQ(phases, "BMMME");
}

TEST_F(PicturesTest, SmallPicturesAreAsEvenAsLargeOnes) {
  // Stripes much finer than the screen: every pixel must be their mean, wherever the picture lies.
  std::vector<Color> stripes;
  for (int i = 0; i < 64; ++i) stripes.push_back(i % 2 ? kWhite : kBlack);
  putPicture(path("stripes.png"), stripes, 1, 64);
  openWindow();
  Ptr<Sprite> sprite = Sprite::create("stripes.png");
  sprite->setPosition(100, 100);
  sprite->setScale(0.25f);
  scene->add(sprite);
  // At a quarter of its size each screen pixel covers four stripes, two black and two white, so
  // the mean is about 128. Picking single stripes would give 0 or 255.
  for (Color c : seen({{96, 100}, {97, 100}, {99, 100}, {103, 100}})) EXPECT_NEAR(c.r, 128, 2);
}

TEST_F(PicturesTest, ThinLinesAreWholeInEveryWindow) {
  openWindow();
  auto lines = put<Shapes>();
  for (const Size window : {Size{1136, 640}, Size{640, 360}}) {
    SCOPED_TRACE(window.width);
    std::string reason;
    director.renderer().open("Test", static_cast<int>(window.width), static_cast<int>(window.height), reason);
    frames(1);
    lines->clear();
    lines->line({100, 100}, {130, 500}, 1, kWhite);
    const Vec2 density = director.renderer().density();
    std::vector<Vec2> points;
    // Steps of one screen pixel, so each pixel of a row is counted about once.
    for (float y = 110; y < 490; y += 1 / density.y)
      for (float x = 90; x < 140; x += 1 / density.x) points.push_back({x, y});
    std::map<float, int> light;
    const std::vector<Color> colors = seen(points);
    for (size_t i = 0; i < points.size(); ++i) light[points[i].y] += colors[i].r;
    // A line one pixel wide gives each row about 255 in all, spread over neighbouring pixels or
    // not. In the smaller window one point is only about 0.56 pixels and would give some 143, so
    // thin lines must be drawn wider there.
    for (const auto& [y, sum] : light) EXPECT_GT(sum, 220) << "a gap at " << y;
  }
}

TEST_F(PicturesTest, TextsAreDrawnWithTheirOutlineBehind) {
  openWindow();
  TextStyle style{
      .font = sourceDir() + "/assets/res/Common/Fonts/NanumGothicBold.ttf", .size = 80, .color = kGreen};
  style.outlineColor = kRed;
  style.outline = 6;
  auto label = put<Label>("II", style);
  label->setPosition(kCentre);
  // Walks along one row through the middle of the letters. Mixed colours at soft edges count
  // neither as red or green nor as a change.
  auto count = [&] {
    std::vector<Vec2> row;
    for (float x = 500; x < 640; ++x) row.push_back({x, 320});
    int red = 0, green = 0, changes = 0;
    Color last = kBlack;
    for (Color c : seen(row)) {
      red += c == kRed;
      green += c == kGreen;
      if ((c == kRed || c == kGreen || c == kBlack) && c != last) ++changes, last = c;
    }
    return std::array{red, green, changes};
  };
  auto [red, green, changes] = count();
  EXPECT_GT(red, 15);
  EXPECT_GT(green, 10);
  label->setLetterOpacity(0, 0);
  auto [redLeft, greenLeft, changesLeft] = count();
  // One of two equal letters is gone, so half the green is left.
  EXPECT_NEAR(greenLeft, green / 2, 2) << "letters fade alone, with their outline";
  EXPECT_LT(redLeft, red);
  EXPECT_EQ(changesLeft, 4) << "black, red, green, red, black";
}

// Wider than the hole of an "o", the outline fills it.
TEST_F(PicturesTest, NothingShinesThroughSmallLetters) {
  openWindow();
  TextStyle style{
      .font = sourceDir() + "/assets/res/Common/Fonts/NanumGothicBold.ttf", .size = 40, .color = kGreen};
  style.outlineColor = kRed;
  for (const float outline : {8.0f, 12.0f, 18.0f}) {
    style.outline = outline;
    auto label = put<Label>("o", style);
    label->setPosition(kCentre);
    const Vec2 hole = label->canvasBox().centre();
    std::vector<Vec2> places;
    // 17 x 9 = 153 points around the middle of the label; soft edges may mix colours, but pure
    // black would be the background.
    for (float x = -8; x <= 8; ++x)
      for (float y = -6; y <= 2; ++y) places.push_back(hole + Vec2{x, y});
    EXPECT_EQ(std::ranges::count(seen(places), kBlack), 0) << outline;
    // Otherwise the next label would be drawn over this one.
    label->removeFromParent();
  }
}

TEST_F(PicturesTest, AStreakFollowsAndFades) {
  putPicture(path("line.png"));
  openWindow();
  auto streak = put<MotionStreak>(0.35, 0.1f, 15, kRed, "line.png");
  for (int i = 0; i <= 10; ++i) {
    streak->setPosition(200 + 10 * static_cast<float>(i), 300);
    frames(1);
  }
  // The streak passed 230 six steps before 290, so it has faded further there, though not yet
  // wholly.
  EXPECT_GT(seen({{290, 300}})[0].r, seen({{230, 300}})[0].r);
  EXPECT_GT(seen({{230, 300}})[0].r, 0);
  // At 60 frames a second this is about 0.42 s, longer than the 0.35 s that a piece of the streak
  // lives.
  frames(25);
  EXPECT_EQ(seen({{290, 300}})[0], kBlack);
}

TEST_F(PicturesTest, SparksStopAndVanish) {
  putPicture(path("spark.png"));
  scratch_.put(
      "Effect/sparks.plist",
      "<plist><dict><key>texture</key><string>spark.png</string><key>max</key><integer>50</integer>"
      "<key>duration</key><real>0.5</real><key>life</key><real>0.3</real><key>rate</key><real>60</real>"
      "<key>speed</key><real>100</real><key>add</key><true/></dict></plist>");
  Ptr<Particles> particles = Particles::create("Effect/sparks.plist");
  particles->setVanishWhenDone(true);
  scene->add(particles);
  // Emission lasts 0.5 s, which is 30 frames: after 29 it still runs, after 32 it is over.
  frames(29);
  EXPECT_TRUE(particles->emitting());
  frames(3);
  EXPECT_FALSE(particles->emitting());
  // Sparks live 0.3 s, or 18 frames, so the last ones are still in the air and keep the node in
  // the scene.
  EXPECT_TRUE(particles->parent());
  frames(20);
  EXPECT_FALSE(particles->parent());
}

}  // namespace
