#pragma once

#include <memory>
#include <string>

#include "engine/Driver.h"
#include "phone/JavaSide.h"
#include "phone/LocalServer.h"

namespace game {
class Application;
}

namespace phone {

// The whole game against the real server, played by a driver: for journeys and for the tour. Every one begins
// with an empty store and an empty server, and both keep the driver's time.
class Journey {
 public:
  struct Options {
    bool graphics = false;
    std::string language = "en";
    // The scratch folder of a journey whose process has died, while its server is run by another one: the
    // same phone, a moment later.
    std::string home;
    bool steady = false;  // as the driver's
  };
  Journey();
  explicit Journey(Options options);
  ~Journey();

  // From the logo on, also again after the game has ended or asks for a restart.
  void launch();
  // Through logo and title, as at a second start: a girl called Mina stands in the hub. `sections` are merged
  // into what the server keeps of her: R"("player": {"level": 30, "dia": 500})".
  void enterHub(const std::string& sections = {});
  // As the phone ends a game: at once, with nothing written or sent any more.
  void kill();
  // Puts the game away and takes another phone into the hand, which knows nothing of this one. Each keeps
  // what it has; "" is the first.
  void takePhone(const std::string& name);
  void toBackground();
  void toForeground();
  // Hours pass for the game and the server. What timers would have done again and again meanwhile, they do
  // once.
  void pass(double seconds);

  // Whether the crew fishes at the dock: its gold would blur a test's sums, so it does so for pictures.
  bool crew;

  // Whether the gifts and offers of the day still wait for her. Who only wants into the hub has seen them.
  bool morning = false;

  engine::Driver driver;
  LocalServer server;
  engine::Ptr<JavaSide> java;

 private:
  void setServerClock();
  void beginDay(const std::string& id);
  void drop();
  void restCrew();
  std::unique_ptr<game::Application> application_;
  // What time it is, whatever the phone's clock was set to.
  int64_t trueMicros() const;
  int64_t began_ = 0, serverMicros_ = 0;
  engine::Weak<engine::Node> lobby_, water_;
};

}  // namespace phone
