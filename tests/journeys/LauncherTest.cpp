#include "phone/Launcher.h"

#include <SDL.h>
#include <SDL_syswm.h>
#include <gtest/gtest.h>

#include <cstring>

#include "../engine/Scratch.h"
#include "engine/Clock.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/SourceDir.h"
#include "engine/Widget.h"
#include "game/player/UserData.h"

using namespace engine;

namespace {

constexpr Vec2 kField{200, 500}, kNothing{900, 600};

// A screen with a button, a text field and the back key, under the real launcher.
struct Front : Layer {
  Front() {
    setKeyboardEnabled(true);
    button->setSize({200, 100});
    button->setPosition(kCentre);
    button->onTouch([this](Widget* self, TouchPhase phase) {
      touches += "BMEC"[static_cast<int>(phase)];
      if (phase == TouchPhase::Ended) held = self->touch().held;
    });
    add(button);
    field->setSize({200, 50});
    field->setPosition(kField);
    add(field);
  }
  void onBackKey() override { ++backs; }

  Ptr<Button> button = make<Button>();
  Ptr<TextField> field = make<TextField>();
  std::string touches;
  uint32_t held = 0;
  int backs = 0;
};

// The machine's, after a night with the lid shut.
struct Morning : Clock {
  static constexpr int64_t kNight = 8 * 3'600'000'000;
  int64_t wallMicros() const override { return machine.wallMicros() + kNight; }
  int64_t steadyMicros() const override { return machine.steadyMicros(); }
  int64_t bootMicros() const override { return machine.bootMicros() + kNight; }
  const Clock& machine = Clock::get();
};

void push(SDL_Event event) { SDL_PushEvent(&event); }

// What the display tells of a button before SDL does.
void click(int type, uint32_t millis) {
  SDL_SysWMmsg message{};
  message.subsystem = SDL_SYSWM_X11;
  message.msg.x11.event.type = type;
  message.msg.x11.event.xbutton.time = millis;
  SDL_Event event{};
  event.type = SDL_SYSWMEVENT;
  event.syswm.msg = &message;
  push(event);
}

void mouse(uint32_t type, Vec2 canvas) {
  Size window = Director::get().renderer().windowSize();
  SDL_Event event{};
  event.type = type;
  event.button.button = SDL_BUTTON_LEFT;
  event.button.x = static_cast<int>(canvas.x / kCanvas.width * window.width);
  event.button.y = static_cast<int>((1 - canvas.y / kCanvas.height) * window.height);
  push(event);
}

void tap(Vec2 canvas) {
  mouse(SDL_MOUSEBUTTONDOWN, canvas);
  mouse(SDL_MOUSEBUTTONUP, canvas);
}

void finger(uint32_t type, Vec2 canvas) {
  SDL_Event event{};
  event.type = type;
  event.tfinger.x = canvas.x / kCanvas.width;
  event.tfinger.y = 1 - canvas.y / kCanvas.height;
  push(event);
}

void key(uint32_t type, SDL_Keycode code) {
  SDL_Event event{};
  event.type = type;
  event.key.keysym.sym = code;
  push(event);
}

// SDL 2 as a layer over SDL 3, which its number tells, dies of words that come from the program itself.
bool takesWords() {
  SDL_version version;
  SDL_GetVersion(&version);
  return version.patch < 50;
}

void text(uint32_t type, const char* words, int start = 0) {
  if (!takesWords()) return;
  SDL_Event event{};
  event.type = type;
  if (type == SDL_TEXTEDITING) event.edit.start = start;
  std::strcpy(type == SDL_TEXTINPUT ? event.text.text : event.edit.text, words);
  push(event);
}

void window(uint8_t what) {
  SDL_Event event{};
  event.type = SDL_WINDOWEVENT;
  event.window.event = what;
  push(event);
}

}  // namespace

// One after another, in a process without a screen.
TEST(JourneyLauncher, HandsOnWhatTheWindowTells) {
  ::setenv("SDL_VIDEODRIVER", "offscreen", 0);
  ::setenv("SDL_AUDIODRIVER", "dummy", 0);
  Scratch scratch;
  Files::setRoot(sourceDir() + "/assets");
  Files::setWritable(scratch.path());
  phone::Launcher launcher;
  std::string reason;
  ASSERT_TRUE(launcher.open(reason)) << reason;

  Ptr<Front> screen = make<Front>();
  Director& director = Director::get();
  bool paused = false, lit = false;
  std::string edited, phrase, entered;
  int boost = 0;
  constexpr uint32_t kLongFrame = 200;
  uint32_t clicked = 0;
  Morning morning;
  const std::vector<std::function<void()>> steps = {
      [&] {
        auto scene = make<Scene>();
        scene->add(screen);
        director.replace(scene);
      },
      [&] { click(ButtonPress, 5000), mouse(SDL_MOUSEBUTTONDOWN, kCentre); },
      [&] { click(ButtonRelease, 5777), mouse(SDL_MOUSEBUTTONUP, kCentre); },
      // A quick tap while a frame takes long.
      [&] { clicked = screen->held, finger(SDL_FINGERDOWN, kCentre); },
      [&] { SDL_Delay(kLongFrame), finger(SDL_FINGERUP, kCentre); },
      [&] { key(SDL_KEYDOWN, SDLK_ESCAPE), key(SDL_KEYUP, SDLK_ESCAPE); },
      // Escape closes the keyboard first, and the screen hears nothing of it.
      [] { tap(kField); },
      [&] { text(SDL_TEXTEDITING, "나"), key(SDL_KEYDOWN, SDLK_BACKSPACE), text(SDL_TEXTINPUT, "낚시"); },
      [&] { key(SDL_KEYDOWN, SDLK_BACKSPACE), key(SDL_KEYDOWN, SDLK_ESCAPE), key(SDL_KEYUP, SDLK_ESCAPE); },
      [&] { edited = screen->field->text(), screen->field->setText(""); },
      // What she reads there counts, also while the input method would still change it.
      [] { tap(kField); },
      [&] { text(SDL_TEXTEDITING, "あいうえおかきくけこ"), text(SDL_TEXTEDITING, "さし", 10); },
      [] { tap(kNothing); },
      [&] { phrase = screen->field->text(), screen->field->setText(""); },
      // Enter comes before the syllable that it ends.
      [] { tap(kField); },
      [&] {
        screen->field->onEnter = [&] { entered = screen->field->text(); };
        text(SDL_TEXTEDITING, "시"), key(SDL_KEYDOWN, SDLK_RETURN), key(SDL_KEYUP, SDLK_RETURN);
      },
      [&] { text(SDL_TEXTEDITING, ""), text(SDL_TEXTINPUT, "시"); },
      [&] { window(SDL_WINDOWEVENT_MINIMIZED), window(SDL_WINDOWEVENT_RESTORED); },
      [&] { paused = director.paused(), lit = !SDL_IsScreenSaverEnabled(); },
      // The event only keeps the next step for the next frame.
      [&] {
        game::player()->setDailyReward(Json::parse(R"({"BGold": 3600})")), Clock::use(&morning);
        push(SDL_Event{SDL_USEREVENT});
      },
      [&] { boost = game::player()->getBuff(&game::DailyRewardRecord::BGold); },
      // The window is closed while the game is being built anew.
      [&] { director.restart(), push(SDL_Event{SDL_QUIT}); },
  };
  size_t next = 0;
  std::function<void()> go = [&] {
    if (next >= steps.size()) return;
    // A long frame has several steps, but only the next frame looks at the window.
    if (!SDL_HasEvents(SDL_FIRSTEVENT, SDL_LASTEVENT)) steps[next++]();
    director.scheduler().nextFrame(go);
  };
  director.scheduler().nextFrame(go);
  launcher.run();
  Clock::use(nullptr);

  EXPECT_EQ(screen->touches, "BEBE");
  EXPECT_EQ(clicked, 777u) << "not how long the frames took";
  EXPECT_LT(screen->held, kLongFrame / 2);
  EXPECT_EQ(screen->backs, 1);
  EXPECT_FALSE(paused);
  EXPECT_TRUE(lit) << "she plays again";
  EXPECT_TRUE(SDL_IsScreenSaverEnabled()) << "the game has gone to the background";
  EXPECT_GT(boost, 3500) << "the machine slept, and nobody played";
  EXPECT_EQ(next, steps.size());
  EXPECT_EQ(launcher.java().count("getInitialData"), 2) << "a restart makes the game anew";

  if (!takesWords()) GTEST_SKIP() << "no words: this SDL takes none from a program";
  EXPECT_EQ(edited, "낚");
  EXPECT_EQ(phrase, "あいうえおかきくけこさし");
  EXPECT_EQ(entered, "시");
}
