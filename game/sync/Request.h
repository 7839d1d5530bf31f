#pragma once

#include <functional>
#include <string>

#include "engine/Json.h"
#include "game/core/GameConfig.h"
#include "game/core/HttpData.h"

namespace game {

// What to do when nothing usable came back.
enum class NoReply {
  SendAgain,  // at once, built anew from what holds then
  Fatal,      // the game can't go on
};

// A question to the game server; DataManager::request() makes one. The callables hold what belongs to this
// one question, so that a reply never needs a member to know what it answers:
//
//   send(this, data()->request("DEL_MAIL", [id](JsonWriter& body) { body.add("event_id", id); },
//                              {.done = [this, id](const THttpResult& reply) { remove(id); }}));
//
// Nothing is called once the target is gone, and nothing is sent while the data manager's stop flag is set.
// One that is made and not sent is a mistake.
struct [[nodiscard]] Request {
  // Writes the members between the braces; called anew for each sending.
  std::function<void(JsonWriter& body)> body;
  // A reply with the code 0.
  std::function<void(const THttpResult& reply)> done = {};
  // Any other code. Without it the game tells why it can't go on, and ends: DataManager::ErrorPopup().
  std::function<void(const THttpResult& reply)> refused = {};
  NoReply noReply = NoReply::SendAgain;
  // In place of sending the same question again.
  std::function<void()> again = {};
  // Before any of the others, as soon as nothing more will come: the place to end waiting.
  std::function<void()> over = {};
  std::string url = GameConfig::get_GAME_SERVER();
  bool evenWhenStopped = false;
};

// False when the stop flag kept it back.
bool send(Ref* target, Request request);

}  // namespace game
