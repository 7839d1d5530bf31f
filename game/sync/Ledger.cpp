#include "game/sync/Ledger.h"

#include <algorithm>

#include "engine/Http.h"
#include "game/core/NativeManager.h"
#include "game/core/ServerClock.h"
#include "game/data/Records.h"
#include "game/sync/Ledger_sections.h"

namespace game {

namespace {

// A copy with something owed is one second younger than the server's record, so the second one after that is
// younger than any.
constexpr int64_t kAfterAnyCopy = 2;

std::string recordOf(Ledger::Section section) {
  JsonWriter json;
  json.beginObject();
  kindOf(section).write(json);
  return json.endObject().take();
}

}  // namespace

// Nothing is told to the server that the device hasn't kept: a game that dies in between loses nothing.
Ledger::Ledger() {
  Http::setBeforeLeaving([this] {
    joinMessages();
    return keep(true);
  });
}

Ledger::~Ledger() {
  Http::setBeforeLeaving({});
  keep();
}

// --- the login

void Ledger::begin(const Json& reply, const Records& records) {
  const int64_t now = UtilManager::getServerNowTime();
  int64_t latest = 0;
  for (int i = 0; i < kSections; ++i) {
    const auto section = static_cast<Section>(i);
    const Json server = reply[kindOf(section).name];
    const bool fromDevice = records[i].fromDevice;
    // The record that was read out of the server's section is what the server has, whatever was filled in.
    // Only from what was saved by a clock that was ahead, it hears which times were put right: else they
    // would begin anew at each login.
    const bool wasAhead = readLong(server["times"]) > now;
    const Json known = fromDevice || wasAhead ? server : Json::parse(recordOf(section));
    Page& page = pages_[i];
    page.told.clear();
    page.refused.clear();
    known.each([&](std::string_view name, const Json& value) { page.told.emplace(name, value.dump()); });
    page.there = page.told;
    page.toldMore = true;
    page.stamp = std::max(readLong(records[i].copy["times"]) - 1, readLong(server["times"]));
    latest = std::max(latest, page.stamp);
  }
  known_ = lastSaved(reply);
  owner_ = {phone()->getUserId(), GameData::LoadGameData(DB_SSO_KEY),
            latest > now ? latest + kAfterAnyCopy : now};
  sendOwed();
}

// --- whose it is

// A wipe of the device ends the login, too.
bool Ledger::isSignedIn() const { return owner_ && owner_->key == GameData::LoadGameData(DB_SSO_KEY); }

int64_t Ledger::stamp() const {
  return std::max(UtilManager::getServerNowTime(), owner_ ? owner_->since : 0);
}

void Ledger::forget() {
  owner_.reset();
  removeCopies();
}

void Ledger::removeCopies() {
  for (int i = 0; i < kSections; ++i) GameData::SaveGameData(kindOf(static_cast<Section>(i)).copy, "0");
}

void Ledger::rename(const std::string& id) {
  keep();
  if (owner_) owner_->id = id;
  for (int i = 0; i < kSections; ++i) {
    const GAMEDATA key = kindOf(static_cast<Section>(i)).copy;
    const Json copy = Json::parse(GameData::LoadGameData(key));
    if (!copy.isObject()) continue;
    JsonWriter json;
    json.beginObject();
    copy.each([&](std::string_view name, const Json& value) {
      name == "user_id" ? json.add(name, id) : json.add(name, value);
    });
    GameData::SaveGameData(key, json.endObject().take());
  }
}

// --- what is still to be sent

// Compares everything in each frame, which takes some 20 microseconds. Marks set wherever a record changes
// would be quicker, but a forgotten one would lose what the player has earned.
void Ledger::look() {
  for (int i = 0; i < kSections; ++i) {
    Page& page = pages_[i];
    std::string now = recordOf(static_cast<Section>(i));
    if (now == page.now && !page.toldMore) continue;
    page.copied &= now == page.now || (i == Day && isOnlyLater(page.now, now));
    page.now = std::move(now);
    page.toldMore = false;
    page.owed.clear();
    Json::parse(page.now).each([&](std::string_view name, const Json& value) {
      auto told = page.told.find(name);
      if (!isNeverOwed(name) && (told == page.told.end() || told->second != value.dump()))
        page.owed.emplace_back(name);
    });
  }
}

const std::vector<std::string>& Ledger::owed(Section section) {
  look();
  return pages_[section].owed;
}

void Ledger::sendOwed() {
  if (!isSignedIn()) return;
  look();
  for (int i = 0; i < kSections; ++i) {
    const Names owed = pages_[i].owed;
    if (!owed.empty()) kindOf(static_cast<Section>(i)).send(owed);
  }
}

bool Ledger::isAllTold() {
  look();
  return messages_.empty() && std::ranges::all_of(pages_, [](const Page& page) { return page.owed.empty(); });
}

bool Ledger::keep(bool patient) {
  if (isSignedIn()) {
    look();
    for (int i = 0; i < kSections; ++i) writeCopy(static_cast<Section>(i));
  }
  return GameData::flush(patient);
}

void Ledger::writeCopy(Section section) {
  Page& page = pages_[section];
  const bool told = page.owed.empty() && page.refused.empty() && page.onTheWay == 0;
  const int64_t stamp = page.stamp + (told ? 0 : 1);
  // Of the time that was played since, the server tells at the next login.
  const bool stays = page.copyStamp == stamp || (section == Day && (page.copyTold || !told));
  if (page.copied && stays) return;
  page.copied = true;
  page.copyTold = told;
  page.copyStamp = stamp;
  const SectionKind& kind = kindOf(section);
  if (GameData::isOn(DB_TESTMODE)) return GameData::SaveGameData(kind.copy, "0");
  JsonWriter json;
  json.beginObject().add("times", stamp).add("user_id", owner_->id);
  if (section == Player) json.add(kKnown, known_);
  kind.write(json);
  GameData::SaveGameData(kind.copy, json.endObject().take());
}

}  // namespace game
