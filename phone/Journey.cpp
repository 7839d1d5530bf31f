#include "phone/Journey.h"

#include <cstdlib>
#include <stdexcept>

#include "engine/Http.h"
#include "game/core/Application.h"
#include "game/core/NativeManager.h"
#include "game/core/Request.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "phone/Launcher.h"

namespace phone {

using namespace engine;

namespace {

// The server counts whole seconds, so it is told of every new one.
constexpr int64_t kSecond = 1'000'000;
constexpr double kPhoneAnswers = 0.1;  // seconds

Driver::Options driverOptions(const Journey::Options& options) {
  Driver::Options result;
  result.graphics = options.graphics;
  return result;
}

// What the title screen does with the login's reply, and what it loads.
void signIn(game::DataManager& data, const Json& reply) {
  using namespace game;
  constexpr std::pair<const char*, GAMEDATA> kTables[] = {{"dachievement", DB_DOWN_ACHIEVEMENT},
                                                          {"dpet", DB_DOWN_PET},
                                                          {"dtreasure", DB_DOWN_TREASURE},
                                                          {"dmedal", DB_DOWN_MEDAL},
                                                          {"dequip", DB_DOWN_EQUIP},
                                                          {"dmap", DB_DOWN_MAP},
                                                          {"dnshop", DB_DOWN_SHOP},
                                                          {"dbuild", DB_DOWN_BUILD}};
  GameData::SaveGameData(DB_SSO_KEY, reply.text("sso_key"));
  for (const auto& [name, key] : kTables) UserData::getInstance()->saveDownJson(reply[name], key);
  data.userDataSetup(reply);
  data.addMainPlist();
  data.addCostumePlist();
  for (auto load :
       {&DataManager::addNoramlArmature, &DataManager::addRareArmature, &DataManager::addBossArmature,
        &DataManager::addTrashArmature, &DataManager::addSpecialArmature, &DataManager::addPetArmature,
        &DataManager::addEffectArmature})
    (data.*load)(true);
  data.addPlayerSpineAtlas();
  data.addEffectSpineAtlas();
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
  if (!server.running()) return;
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

void Journey::enterHub(const std::string& sections) {
  launch();
  driver.step(kPhoneAnswers);
  const std::string id = game::NativeManager::getInstance()->getUserId();
  server.control("player", "{\"user_id\": \"" + id + "\", \"player\": {\"nick_name\": \"Mina\"}}");
  if (!sections.empty()) server.control("player", "{\"user_id\": \"" + id + "\", " + sections + "}");

  game::DataManager* data = game::DataManager::getInstance();
  game::send(data, {.body =
                        [data](JsonWriter& body) {
                          body.add("request_type", "GET_FIRST_CONNECT").add("setplayer", true);
                          data->writeDefault(body, true, false);
                          body.add("down_version", 0);
                        },
                    .done = [data](const game::THttpResult& reply) { signIn(*data, reply.doc); }});
  driver.until([] { return Http::waiting() == 0; }, 60);
  Director::get().replace(game::MasterScene::createScene());
  driver.step();
}

void Journey::toBackground() { application_->enterBackground(); }

void Journey::toForeground() { application_->enterForeground(); }

void Journey::pass(double seconds) {
  driver.clock().advance(seconds);
  setServerClock();
  Director::get().frame(seconds);
}

}  // namespace phone
