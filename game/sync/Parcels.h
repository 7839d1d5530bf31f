#pragma once

#include <functional>
#include <string>
#include <vector>

#include "game/sync/Request.h"

namespace game {

// Parcels reach the player exactly once, wherever the game ends: what was paid for with real money, and what
// is in the letters of the mailbox. Her record notes each of them in the moment in which she gets it. Until
// the server has that record, the parcel comes again: a purchase from the phone's store, and a letter from
// the device, since the mailbox forgets what was taken out of it.

// A letter of the mailbox, and what is in it. Where the player chooses, `choice` tells what: "Legend_2".
struct Letter {
  std::string id, type;
  int count = 0;
  std::string choice = {};
};

// Takes a letter out of the box and gives what is in it: asks until it is answered, also after the game was
// closed. `taken` hears afterwards whether there was something to give.
//   ask(takeLetter({id, "gold", 500}, [this](bool ours) { ... }));
Request takeLetter(const Letter& letter, std::function<void(bool ours)> taken);
// This player's that were on their way when the game closed or the hub was left.
void takeOpenLetters();
// The phone's store delivers it, and does so again until it hears that it has arrived.
void takePurchase(const std::string& product, const std::string& receipt);
// The server has the record with these in it.
void closeParcels(const std::vector<std::string>& given);

}  // namespace game
