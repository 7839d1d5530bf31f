#include "phone/Launcher.h"

#include <SDL.h>
#include <SDL_syswm.h>
#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <thread>

#include "engine/Clock.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Http.h"
#include "engine/Json.h"
#include "engine/Widget.h"
#include "game/core/Application.h"
#include "game/core/GameConfig.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "game/hub/TestLayer.h"
#include "game/player/UserData.h"
#include "game/ui/PopUpUI.h"

namespace phone {

using namespace engine;

namespace {

constexpr int kMouse = 0;  // its touch; fingers count from 1
constexpr int kAwayMillis = 100;
constexpr int kWatchFrames = 60;
constexpr double kShortestRest = 0.001;
constexpr int kLargeMemory = 4 << 20;

double secondsSince(int64_t& last) {
  int64_t now = Clock::get().steadyMicros();
  return static_cast<double>(now - std::exchange(last, now)) / 1e6;
}

// SDL stamps what it reads with the time of reading, once a frame. The display knows when it happened.
std::optional<uint32_t> clickTime(const SDL_SysWMmsg& message) {
  const XEvent& event = message.msg.x11.event;
  if (message.subsystem != SDL_SYSWM_X11 || (event.type != ButtonPress && event.type != ButtonRelease))
    return std::nullopt;
  return static_cast<uint32_t>(event.xbutton.time);
}

// Whether the screen stays lit, which keeps the machine awake, too.
void keepLit(bool lit) {
  if (lit) return SDL_DisableScreenSaver();
  SDL_EnableScreenSaver();
  // Where no desktop listens, SDL has asked the display instead, and never takes that back.
  SDL_SysWMinfo info;
  SDL_VERSION(&info.version);
  auto* window = static_cast<SDL_Window*>(Director::get().renderer().window());
  if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return;
  void* library = SDL_LoadObject("libXss.so.1");  // stays loaded, as SDL uses it
  if (!library) return;
  auto* suspend =
      reinterpret_cast<void (*)(Display*, Bool)>(SDL_LoadFunction(library, "XScreenSaverSuspend"));
  if (suspend) suspend(info.info.x11.display, False);
}

// Players get a game without it.
void openDeveloperPanel() {
#ifdef DEVELOPER
  if (game::MasterScene* hub = game::Application::CurrentMasterScene) game::TestLayer::open(hub);
#endif
}

// Says that this can't be opened here, where a button would seem to do nothing.
void tellRefusal() {
  constexpr int kAboveTheGame = 1000;
  constexpr const char* kName = "Refusal";
  Scene* scene = Director::get().scene();
  if (!scene || scene->child(kName)) return;
  Ptr<game::PopUpUI> notice = make<game::PopUpUI>();
  notice->defaultPopup({}, {}, game::text("P_CannotOpen"), game::PopUpUI::Ok);
  scene->add(notice, kAboveTheGame, -1, kName);
}

}  // namespace

bool prepare(const std::string& settings) {
  // Music and pictures come and go all the time. Without a fixed limit their memory would stay with the game.
  ::mallopt(M_MMAP_THRESHOLD, kLargeMemory);
  if (!game::GameConfig::load(settings)) return false;
  Http::setCertificate(Json::parse(Files::read(settings).value_or("")).text("CERTIFICATE"));
  return true;
}

Launcher::Launcher() : java_(make<JavaSide>()) {
  java_->opener = openOnDesktop;
  java_->refused = tellRefusal;
  java_->clipboard = [](const std::string& text) { SDL_SetClipboardText(text.c_str()); };
}

Launcher::~Launcher() = default;

bool Launcher::open(std::string& reason) {
  // One touch, one event.
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
  if (!Director::get().renderer().open("Brontavel", static_cast<int>(kCanvas.width),
                                       static_cast<int>(kCanvas.height), reason))
    return false;
  // Without a display SDL draws where nobody sees it.
  std::string_view driver = SDL_GetCurrentVideoDriver();
  if (!SDL_getenv("SDL_VIDEODRIVER") && (driver == "offscreen" || driver == "dummy" || driver == "evdev")) {
    reason = "No usable graphics: there is no display.";
    return false;
  }
  SDL_StopTextInput();
  SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
  return true;
}

void Launcher::run() {
  bool again = true;
  while (again) {
    runOnce();
    again = Director::get().restarting() && !closed_;
    application_.reset();
    Director::get().shutDown();
  }
}

void Launcher::runOnce() {
  application_ = std::make_unique<game::Application>();
  if (!application_->launch()) return;
  Director& director = Director::get();
  int64_t last = Clock::get().steadyMicros();
  int frames = 0;
  while (!director.ended()) {
    skipSleep();
    int64_t begin = Clock::get().steadyMicros();
    lastLook_ = std::exchange(look_, SDL_GetTicks());
    SDL_Event event;
    while (SDL_PollEvent(&event)) handle(event);
    if (away_) {
      SDL_WaitEventTimeout(nullptr, kAwayMillis);
      continue;
    }
    if (watch && ++frames % kWatchFrames == 0) watch();
    followTextField();
    if (desktopHasFailed()) tellRefusal();
    director.frame(secondsSince(last));
    // Where the screen doesn't set the pace. Whole milliseconds would be too rough: every 25th frame would
    // come too early to show anything new.
    const double left = kFrame - secondsSince(begin);
    if (left > kShortestRest) std::this_thread::sleep_for(std::chrono::duration<double>(left));
  }
}

Vec2 Launcher::canvasPoint(float x, float y) const {
  Size window = Director::get().renderer().windowSize();
  return {x / std::max(1.0f, window.width) * kCanvas.width,
          (1 - y / std::max(1.0f, window.height)) * kCanvas.height};
}

int Launcher::finger(int64_t device) {
  auto known = fingers_.find(device);
  if (known != fingers_.end()) return known->second;
  int id = kMouse + 1;
  while (std::any_of(fingers_.begin(), fingers_.end(), [id](auto& one) { return one.second == id; })) ++id;
  return fingers_[device] = id;
}

void Launcher::handle(const SDL_Event& event) {
  Director& director = Director::get();
  const SDL_TouchFingerEvent& touch = event.tfinger;
  Vec2 window{kCanvas.width, kCanvas.height};
  // A finger that has gone since the last look was surely there until then: on a slow screen the time of
  // reading would make a hold of a tap.
  const uint32_t stamp = event.common.timestamp, gone = lastLook_;
  switch (event.type) {
    case SDL_SYSWMEVENT:
      if (const auto time = clickTime(*event.syswm.msg)) click_ = time;
      break;
    case SDL_QUIT:
      closed_ = true;
      toBackground(true);
      director.end();
      break;
    case SDL_WINDOWEVENT:
      if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) toBackground(true);
      if (event.window.event == SDL_WINDOWEVENT_RESTORED) toBackground(false);
      break;
    case SDL_MOUSEBUTTONDOWN:
      if (event.button.button == SDL_BUTTON_LEFT)
        director.touchBegan(kMouse, canvasPoint(event.button.x, event.button.y), click_.value_or(stamp));
      break;
    case SDL_MOUSEMOTION:
      if (event.motion.state & SDL_BUTTON_LMASK)
        director.touchMoved(kMouse, canvasPoint(event.motion.x, event.motion.y));
      break;
    case SDL_MOUSEBUTTONUP:
      if (event.button.button == SDL_BUTTON_LEFT)
        director.touchEnded(kMouse, canvasPoint(event.button.x, event.button.y), click_.value_or(gone));
      break;
    case SDL_FINGERDOWN:
      director.touchBegan(finger(touch.fingerId), {touch.x * window.x, (1 - touch.y) * window.y}, stamp);
      break;
    case SDL_FINGERMOTION:
      director.touchMoved(finger(touch.fingerId), {touch.x * window.x, (1 - touch.y) * window.y});
      break;
    case SDL_FINGERUP:
      director.touchEnded(finger(touch.fingerId), {touch.x * window.x, (1 - touch.y) * window.y}, gone);
      fingers_.erase(touch.fingerId);
      break;
    case SDL_TEXTINPUT:
      composing_.clear();
      if (TextField* field = TextField::active()) field->typed(event.text.text);
      break;
    case SDL_TEXTEDITING:
      // A long phrase comes in pieces.
      composing_ = (event.edit.start > 0 ? composing_ : "") + event.edit.text;
      if (TextField* field = TextField::active()) field->composing(composing_);
      break;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      handleKey(event);
      break;
  }
}

void Launcher::handleKey(const SDL_Event& event) {
  bool down = event.type == SDL_KEYDOWN;
  SDL_Keycode key = event.key.keysym.sym;
  if (TextField* field = TextField::active()) {
    if (!down) return;
    const bool enter = key == SDLK_RETURN || key == SDLK_KP_ENTER;
    // While syllables are put together, the keys are the input method's. An Enter that it hands on ended the
    // last one, which is still to come.
    if (!composing_.empty()) {
      entered_ = enter;
      return;
    }
    if (key == SDLK_BACKSPACE) field->backspace();
    if (enter) return field->enter();
    if (key == SDLK_ESCAPE) field->close();
    return;
  }
  if (down && key == SDLK_F2) openDeveloperPanel();
  if ((key != SDLK_ESCAPE && key != SDLK_AC_BACK) || event.key.repeat) return;
  if (down)
    Director::get().backPressed();
  else
    Director::get().backReleased();
}

void Launcher::toBackground(bool away) {
  if (away == away_ || !application_) return;
  away_ = away;
  keepLit(!away);
  if (away)
    application_->enterBackground();
  else
    application_->enterForeground();
}

// A phone takes the game away before it sleeps. This machine doesn't, and its nights are no play time.
void Launcher::skipSleep() {
  const Clock& clock = Clock::get();
  const int64_t more = (clock.bootMicros() - clock.steadyMicros()) / 1'000'000 - slept_;
  if (more <= 0) return;
  slept_ += more;
  auto& day = game::player()->dailyRecord;
  if (day && day->DLastTime != 0) day->DLastTime = game::UtilManager::notAhead(day->DLastTime + more);
}

// The keyboard is the system's: it opens and closes with the game's text field, and shows beside it what the
// player may choose from.
void Launcher::followTextField() {
  TextField* field = TextField::active();
  if ((field != nullptr) != typing_) {
    typing_ = field != nullptr;
    composing_.clear();
    if (typing_) {
      SDL_StartTextInput();
      // What the input method said when the last field closed is in that field already.
      SDL_PumpEvents();
      SDL_FlushEvents(SDL_TEXTEDITING, SDL_TEXTINPUT);
    } else {
      SDL_StopTextInput();
    }
  }
  const bool entered = entered_ && composing_.empty();
  if (entered) entered_ = false;
  if (!field) return;
  if (entered) return field->enter();
  Rect box = field->canvasBox();
  Size window = Director::get().renderer().windowSize();
  float x = window.width / kCanvas.width, y = window.height / kCanvas.height;
  SDL_Rect place{static_cast<int>(box.x * x), static_cast<int>((kCanvas.height - box.top()) * y),
                 static_cast<int>(box.width * x), static_cast<int>(box.height * y)};
  SDL_SetTextInputRect(&place);
}

}  // namespace phone
