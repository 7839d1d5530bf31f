#include "game/sync/Ledger.h"

#include <algorithm>

#include "engine/Http.h"
#include "game/core/ExitReason.h"
#include "game/core/HttpData.h"
#include "game/core/NativeManager.h"
#include "game/sync/Ledger_sections.h"

namespace game {

namespace {

std::string recordOf(Ledger::Section section) {
  JsonWriter json;
  json.beginObject();
  kindOf(section).write(json);
  return json.endObject().take();
}

}  // namespace

// Nothing is told to the server that the device hasn't kept: a game that dies in between loses nothing.
Ledger::Ledger() {
  Http::setBeforeLeaving([this] { return keep(true); });
}

Ledger::~Ledger() {
  Http::setBeforeLeaving({});
  keep();
}

// --- the login

Json Ledger::copyOf(Section section, const Json& server) {
  const SectionKind& kind = kindOf(section);
  const Json copy = Json::parse(GameData::LoadGameData(kind.copy));
  if (GameData::isOn(DB_TESTMODE) || !copy.isObject() || !server.isObject()) return {};
  // A server that doesn't know when it was told can't be older.
  const int64_t ours = copy.count("times"), theirs = server.count("times");
  if (!copy.has("times") || theirs == 0 || ours < theirs) return {};
  if (!copy["user_id"].isText() || copy.text("user_id") != phone()->getUserId()) return {};
  const Names needed = kind.needed();
  const bool whole = std::ranges::all_of(needed, [&](const std::string& name) { return copy.has(name); });
  return whole ? copy : Json();
}

Ledger::Newest Ledger::newest(Section section, const Json& server) {
  const Json copy = copyOf(section, server);
  return copy.count("times") > server.count("times") ? Newest{copy, true} : Newest{server};
}

void Ledger::begin(const Json& reply) {
  login_ = GameData::LoadGameData(DB_SSO_KEY);
  for (int i = 0; i < kSections; ++i) {
    const auto section = static_cast<Section>(i);
    const Json server = reply[kindOf(section).name];
    // The record that was read out of the server's section is what the server has, whatever was filled in.
    const Json known = newest(section, server).fromDevice ? server : Json::parse(recordOf(section));
    Page& page = pages_[section];
    page.told.clear();
    known.each([&](std::string_view name, const Json& value) { page.told.emplace(name, value.dump()); });
    page.toldMore = true;
    page.stamp = server.count("times");
  }
  sendOwed();
}

void Ledger::forget() {
  login_.reset();
  removeCopies();
}

void Ledger::removeCopies() {
  for (int i = 0; i < kSections; ++i) GameData::SaveGameData(kindOf(static_cast<Section>(i)).copy, "0");
}

// A wipe of the device ends the login, too.
bool Ledger::isSignedIn() const { return login_ && *login_ == GameData::LoadGameData(DB_SSO_KEY); }

// --- requests

Ledger::Message::Message(const std::string& body) {
  const Json request = Json::parse(body);
  const Section saved = sectionSavedBy(request.text("request_type"));
  request.each([&](std::string_view name, const Json& value) {
    const Section section = isPlayTime(name) ? Day : saved;
    if (section == kSections) return;
    Page& page = ledger()->pages_[section];
    const Line& line = lines_.emplace_back(Line{section, std::string(name), value.dump()});
    page.told[line.name] = line.value;
    page.toldMore = true;
    page.stamp = std::max(page.stamp, request.count("times"));
    ++page.onTheWay;
  });
}

void Ledger::Message::close(bool arrived) {
  for (const Line& line : std::exchange(lines_, {})) {
    if (!Ledger::exists()) return;
    Page& page = ledger()->pages_[line.section];
    --page.onTheWay;
    auto told = page.told.find(line.name);
    if (arrived || told == page.told.end() || told->second != line.value) continue;
    page.told.erase(told);
    page.toldMore = true;
    page.copied = false;
  }
}

void Ledger::Message::answered(const THttpResult& reply) {
  close(!reply.isError);
  if (isSignedInElsewhere(reply.code)) ledger()->forget();
}

// --- what is still to be sent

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

bool Ledger::keep(bool patient) {
  if (isSignedIn()) {
    look();
    for (int i = 0; i < kSections; ++i) writeCopy(static_cast<Section>(i));
  }
  return GameData::flush(patient);
}

void Ledger::writeCopy(Section section) {
  Page& page = pages_[section];
  const bool told = page.owed.empty() && page.onTheWay == 0;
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
  json.beginObject().add("times", stamp).add("user_id", phone()->getUserId());
  kind.write(json);
  GameData::SaveGameData(kind.copy, json.endObject().take());
}

}  // namespace game
