#include "phone/Journey.h"

#include <cstdlib>
#include <stdexcept>

#include "game/core/Application.h"
#include "phone/Launcher.h"

namespace phone {

using namespace engine;

namespace {

// The server counts whole seconds, so it is told of every new one.
constexpr int64_t kSecond = 1'000'000;

Driver::Options driverOptions(const Journey::Options& options) {
  Driver::Options result;
  result.graphics = options.graphics;
  return result;
}

}  // namespace

Journey::Journey() : Journey(Options()) {}

Journey::Journey(Options options)
    : driver(driverOptions(options)), server(driver.scratch() + "/server", true), java(make<JavaSide>()) {
  ::setenv("LANG", (options.language + ".UTF-8").c_str(), 1);
  if (!server.start() || !prepare(server.settings())) throw std::runtime_error("no game server");
  driver.afterFrame = [this] {
    if (driver.clock().wallMicros() - serverMicros_ >= kSecond) setServerClock();
  };
  setServerClock();
}

Journey::~Journey() {
  driver.afterFrame = nullptr;
  application_.reset();
}

void Journey::setServerClock() {
  serverMicros_ = driver.clock().wallMicros();
  JsonWriter json;
  json.beginObject().add("now", serverMicros_ / kSecond).add("stopped", true).endObject();
  server.control("clock", json.take());
}

void Journey::launch() {
  if (application_) {
    application_.reset();
    Director::get().shutDown();
  }
  application_ = std::make_unique<game::Application>();
  if (!application_->launch()) throw std::runtime_error("the game doesn't start");
}

void Journey::toBackground() { application_->enterBackground(); }

void Journey::toForeground() { application_->enterForeground(); }

void Journey::pass(double seconds) {
  driver.clock().advance(seconds);
  setServerClock();
  Director::get().frame(seconds);
}

}  // namespace phone
