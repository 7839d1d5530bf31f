#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/Json.h"
#include "game/sync/Ledger.h"

namespace game {

using Names = std::vector<std::string>;

// One section of the player's record: where it stands in the login's answer and on the device, and how it is
// written and sent.
struct SectionKind {
  const char* name;
  GAMEDATA copy;
  void (*write)(JsonWriter& json);
  void (*send)(const Names& owed);
};

// In the copy of the player's own section: what lastSaved() gave at the login.
constexpr std::string_view kKnown = "known";

const SectionKind& kindOf(Ledger::Section section);
// The latest stamp of all sections in the login's answer.
int64_t lastSaved(const Json& reply);
// The section that a request saves; kSections for one that saves nothing.
Ledger::Section sectionSavedBy(std::string_view request);
// Those that every request carries, whatever it saves.
bool isPlayTime(std::string_view name);
// Whether nothing has happened between two looks at the day but that the game was played: the play time
// grows, and boosts run out.
bool isOnlyLater(std::string_view before, std::string_view now);
// A name is the player's only once the server has it, and the charges for auto-fishing stay on the device.
bool isNeverOwed(std::string_view name);

}  // namespace game
