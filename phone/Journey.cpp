/*
 * Runs the game against a server of its own and takes it through starts, ends and jumps in time.
 * The constructor brings up driver, server and phone; launch() or enterHub() then starts the game,
 * and drop() or kill() ends it. One time runs through all of it: trueMicros() counts on from
 * began_, and setServerClock() hands it to the server, whose own clock is stopped. afterFrame does
 * so whenever a second has gone by, and also rests the crew when that is off.
 */
#include "phone/Journey.h"

#include <cstdlib>
#include <stdexcept>

#include "engine/Files.h"
#include "engine/Store.h"
#include "game/core/Application.h"
#include "game/core/GameData.h"
#include "game/core/NativeManager.h"
#include "game/core/ServerClock.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/sync/Ledger.h"
#include "phone/Launcher.h"

namespace phone {

using namespace engine;

namespace {

// The server counts whole seconds, so it is told of every new one.
constexpr int64_t kSecond = 1'000'000;
constexpr double kPhoneAnswers = 0.1, kPatience = 60;  // seconds
constexpr int64_t kOpenedAgain = 2;                    // likewise

}  // namespace

Journey::Journey() : Journey(Options()) {}

// The server's folder lies in the driver's, and members are made in the order of their
// declaration, so driver has to be declared before server.
Journey::Journey(Options options)
    : crew(options.graphics),
      driver({.graphics = options.graphics, .scratch = options.home, .steady = options.steady}),
      server(driver.scratch() + "/server", true),
      java(make<JavaSide>()) {
  ::setenv("LC_ALL", (options.language + ".UTF-8").c_str(), 1);
  const bool again = !options.home.empty();
  if (!(again ? server.join() : server.start()) || !prepare(server.settings()))
    throw std::runtime_error("no game server");
  // With the server at 1000 the phone starts at 1002, so its time goes on from there and never
  // back.
  if (again) driver.clock().setWall((server.control("clock").count("now") + kOpenedAgain) * kSecond);
  // Taken after setWall(), so that it holds the final time. A wall clock of 5000 seconds and 20
  // since boot give 4980; trueMicros() adds the time since boot again and stays right even if the
  // wall clock is set differently later.
  began_ = driver.clock().wallMicros() - driver.clock().bootMicros();
  driver.afterFrame = [this] {
    if (trueMicros() - serverMicros_ >= kSecond) setServerClock();
    if (!crew) restCrew();
  };
  setServerClock();
}

Journey::~Journey() {
  // The callback uses this object, so it goes before anything else does.
  driver.afterFrame = nullptr;
  application_.reset();
}

int64_t Journey::trueMicros() const { return began_ + driver.clock().bootMicros(); }

void Journey::setServerClock() {
  // serverMicros_ stays old while the server is away, so afterFrame tries again in each frame
  // until it is back.
  if (!server.running()) return;
  serverMicros_ = trueMicros();
  JsonWriter json;
  json.beginObject().add("now", serverMicros_ / kSecond).add("stopped", true).endObject();
  server.control("clock", json.take());
}

void Journey::drop() {
  if (!application_) return;
  application_.reset();
  Director::get().shutDown();
}

// An end without a farewell. The store's file is read before the drop and written back after it,
// which undoes what the game saves on its way out, and the server is away meanwhile, so it hears
// nothing of it either. Opening the store again loads the restored content.
void Journey::kill() {
  Store& store = Store::get();
  const std::string kept = Files::read(store.path()).value_or("");
  server.goAway();
  drop();
  server.comeBack();
  Files::write(store.path(), kept);
  store.open(store.path());
}

// The old game is dropped first, so that what it still writes lands in its own folder.
void Journey::takePhone(const std::string& name) {
  drop();
  Files::setWritable(driver.scratch() + "/" + name);
  game::GameData::InitGameData();
}

void Journey::launch() {
  drop();
  application_ = std::make_unique<game::Application>();
  if (!application_->launch()) throw std::runtime_error("the game doesn't start");
}

void Journey::enterHub(const std::string& sections) {
  launch();
  // Gives the phone's side time to answer the first messages before the user id is asked for.
  driver.step(kPhoneAnswers);
  const std::string id = game::NativeManager::getInstance()->getUserId();
  server.control("player",
                 "{\"user_id\": \"" + id + "\", \"player\": {\"nick_name\": \"Mina\", \"gender\": 2}}");
  if (!morning) beginDay(id);
  // `sections` is the inside of a JSON object without its braces, such as "gold": 5. It is sent
  // after beginDay(), so it comes last.
  if (!sections.empty()) {
    server.control("player", "{\"user_id\": \"" + id + "\", " + sections + "}");
    // The phone's own copies are newer and would win.
    game::Ledger::removeCopies();
  }

  // The papers are read, the guest is known, and the lessons are over.
  for (game::GAMEDATA step : {game::DB_TERMS, game::DB_SIGN}) game::GameData::SaveGameData(step, "YES");
  game::GameData::SaveGameData(game::DB_TUTORIAL, "0");
  // The tap is itself the condition, so it is tried until the button takes it.
  auto touched = [this] { return driver.tap("Bg_Title_1/Button_Start"); };
  auto inHub = [] { return game::Application::CurrentMasterScene.get() != nullptr; };
  if (!driver.until(touched, kPatience) || !driver.until(inHub, kPatience))
    throw std::runtime_error("no way into the hub: " + driver.why());
}

// The lobby is made anew whenever she comes back to it, and the dock whenever somebody there changes.
void Journey::restCrew() {
  const game::MasterScene* hub = game::Application::CurrentMasterScene;
  game::MainScene* lobby = hub ? hub->mainScene() : nullptr;
  if (!lobby) return;
  // The search for the water is done once for each lobby; the docks are gone through in every
  // frame, because a new one starts out moving.
  if (lobby != lobby_.get()) {
    lobby_ = lobby;
    water_ = lobby->find<ScrollView>("ScrollView_Auto")->content();
  }
  for (const Ptr<Node>& dock : water_->children()) {
    if (dock->held()) continue;
    dock->pauseBranch();
    dock->pauseTimers();
  }
}

// Uses the true time and not the phone's wall clock, which may have been set to something else.
void Journey::beginDay(const std::string& id) {
  const int64_t now = trueMicros() / kSecond;
  const std::string second = std::to_string(now);
  server.control("player", "{\"user_id\": \"" + id + "\", \"dailygift\": {\"day\": " + second +
                               "}, \"dailyreward\": {\"MDate\": " + second + "}}");
  game::GameData::SaveGameData(game::DB_DAILY, false);
  for (game::GAMEDATA offer : {game::DB_EVENTPOPUP, game::DB_VIPPOPUP})
    game::GameData::SaveGameData(offer, game::UtilManager::TimeSecToDateFormat(now, 3));
}

// This and toForeground() need a launched game: application_ is empty before launch() and after
// drop().
void Journey::toBackground() { application_->enterBackground(); }

void Journey::toForeground() { application_->enterForeground(); }

// The whole time passes in one leap: pass(3600) gives actions and timers a single update of 3600
// seconds, or none while the director is paused. The server is told before the frame, so that what
// the game asks in it meets the new time.
void Journey::pass(double seconds) {
  driver.clock().advance(seconds);
  setServerClock();
  Director& director = Director::get();
  if (!director.paused()) {
    director.actions().update(seconds);
    director.scheduler().update(seconds);
  }
  director.frame(kFrame);
}

}  // namespace phone
