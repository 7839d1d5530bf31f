// What travels to the server, and what its answers say of it.
#include <algorithm>

#include "engine/Files.h"
#include "game/core/ExitReason.h"
#include "game/core/HttpData.h"
#include "game/sync/Ledger_sections.h"

namespace game {

// Each name in the body becomes a line of the section its request saves, but play time goes to Day
// whatever the request. A name of a request that saves nothing is left out, unless it is play
// time. A body without "sso_key" makes the message travel alone, so carry() adds nothing to it.
Ledger::Message::Message(std::string body, bool alone) : body_(std::move(body)), alone_(alone) {
  ledger()->messages_.push_back(this);
  ledger()->written_.push_back(this);
  const Json request = Json::parse(body_);
  type_ = request.text("request_type");
  stamp_ = request.count("times");
  alone_ |= !request.has("sso_key");
  const Section saved = sectionSavedBy(type_);
  request.each([&](std::string_view name, const Json& value) {
    const Section section = isPlayTime(name) ? Day : saved;
    if (section != kSections) add({section, std::string(name), value.dump()});
  });
}

// Counts the line as on the way; close() takes that back once for each line. Sending a name again
// lifts an earlier refusal. The line is moved last because the page is filled from it first.
void Ledger::Message::add(Line line) {
  Page& page = ledger()->pages_[line.section];
  page.told[line.name] = line.value;
  page.refused.erase(line.name);
  page.toldMore = true;
  page.stamp = std::max(page.stamp, stamp_);
  ++page.onTheWay;
  lines_.push_back(std::move(line));
}

// A single save is whole by itself. Before the login nobody's record is here.
void Ledger::joinMessages() {
  // Emptied before the early return, so each message is considered for joining just once.
  const std::vector<Message*> leaving = std::exchange(written_, {});
  if (!isSignedIn() || leaving.empty() || std::ranges::count_if(messages_, &Message::saves) < 2) return;
  look();
  std::vector<Message::Line> missing;
  for (int i = 0; i < kSections; ++i) {
    const Page& page = pages_[i];
    Json::parse(page.now).each([&](std::string_view name, const Json& value) {
      const auto there = page.there.find(name);
      std::string now = value.dump();
      if (isNeverOwed(name) || page.refused.contains(name)) return;
      // A name that the server isn't known to have counts as missing, like one whose value
      // differs.
      if (there != page.there.end() && there->second == now) return;
      missing.push_back({static_cast<Section>(i), std::string(name), std::move(now)});
    });
  }
  for (Message* message : leaving) message->carry(missing);
}

bool Ledger::Message::saves() const {
  return std::ranges::any_of(lines_, [](const Line& line) { return !isPlayTime(line.name); });
}

// Needs the missing lines grouped by section, as joinMessages() collects them, because a section's
// object is opened when the section changes. With nothing to add, also_ stays empty and text()
// gives the plain body.
void Ledger::Message::carry(const std::vector<Line>& missing) {
  if (alone_ || lines_.empty()) return;
  JsonWriter json;
  json.beginObject();
  Section open = kSections;
  for (const Line& line : missing) {
    if (std::ranges::count(lines_, line)) continue;
    if (open != line.section) {
      if (open != kSections) json.endObject();
      open = line.section;
      json.key(kindOf(open).name).beginObject();
    }
    json.add(line.name, Json::parse(line.value));
    add(line);
  }
  if (open != kSections) also_ = json.endObject().endObject().take();
}

std::string Ledger::Message::text() const {
  if (also_.empty()) return body_;
  // The closing brace makes room: {"a":1} becomes {"a":1,"also":{...}}. The comma fits because
  // carry() skips a message without lines, so the body has a member.
  return body_.substr(0, body_.size() - 1) + ",\"also\":" + also_ + "}";
}

void Ledger::Message::close(bool arrived) {
  // A second call does nothing, and the ledger may be gone by now.
  if (!std::exchange(open_, false) || !Ledger::exists()) return;
  std::vector<Message*>& others = ledger()->messages_;
  std::erase(others, this);
  std::erase(ledger()->written_, this);
  for (const Line& line : lines_) {
    Page& page = ledger()->pages_[line.section];
    --page.onTheWay;
    if (arrived) {
      page.there[line.name] = line.value;
      continue;
    }
    // After a failure nobody knows what the server holds, so the name counts as missing again.
    page.there.erase(line.name);
    auto told = page.told.find(line.name);
    // Another value was told since, and that one stands.
    if (told == page.told.end() || told->second != line.value) continue;
    if (std::ranges::any_of(others, [&](Message* one) { return std::ranges::count(one->lines_, line) > 0; }))
      continue;
    page.told.erase(told);
    page.toldMore = true;
    page.copied = false;
  }
}

void Ledger::Message::answered(const THttpResult& reply) {
  const bool refused = reply.isError && !reply.noResponse && !hasExitReason(reply.code);
  // A question may well be answered with nothing.
  const bool nothingThere = reply.code == THttpResult::kNothingThere && sectionSavedBy(type_) == kSections;
  // A refusal may be due to what was added, so the request's own names aren't blamed for it.
  tooMuch_ = refused && !also_.empty() && !nothingThere;
  if (refused && !tooMuch_) refuse(reply);
  close(!reply.isError || refused_);
}

// Marks just the names of the section that the request saves. joinMessages() then leaves them out
// until add() sends them anew.
void Ledger::Message::refuse(const THttpResult& reply) {
  for (const Line& line : lines_) {
    if (line.section != sectionSavedBy(type_) || isNeverOwed(line.name)) continue;
    ledger()->pages_[line.section].refused.insert(line.name);
    refused_ = true;
  }
  if (refused_)
    warn("the server doesn't take " + type_ + ": " + std::to_string(reply.code) + " " + reply.errmsg);
}

}  // namespace game
