/*
 * Keeps a text diary of a played tour: for each step the sounds heard, the requests the server
 * got, and what has changed in the balances and on the screen. begin() reads the player from the
 * server into saved_ as the state to compare with; each write() then tells the differences against
 * saved_, balances_ and texts_ and moves them on to the present. Json is flattened into maps from
 * a dotted path to a text, so that old and new compare as strings. Times are replaced by fixed
 * words before anything is compared or written, or two runs would differ.
 */
#include "phone/TourNotes.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <regex>
#include <set>
#include <sstream>
#include <typeinfo>
#include <utility>

#include "engine/Audio.h"
#include "engine/Director.h"
#include "engine/Format.h"
#include "engine/Label.h"
#include "game/core/NativeManager.h"
#include "game/player/UserData.h"
#include "phone/Journey.h"

namespace phone {

using namespace engine;

namespace {

// What lies below this folder is told as the music playing now, everything else as sounds with how
// often they were heard.
constexpr std::string_view kMusicFolder = "Sound/BGM/";

// What every request says: who asks, from where, and what time it is. "also" is told apart.
const std::set<std::string_view> kFrame = {
    "request_type", "setplayer",    "user_id", "times",     "device_id", "os_type", "new_os_type", "locale",
    "app_version",  "down_version", "sso_key", "DPlayTime", "DLastTime", "BGold",   "BMove",       "also"};
// The same in a line for the log service, and what the balances tell.
const std::set<std::string_view> kLogFrame = {"user_id", "device", "nick",     "os",     "lo",    "ver",
                                              "level",   "heart",  "gold",     "dia",    "tovel", "dark",
                                              "mileage", "spend",  "pre_gold", "pre_dia"};

// The section of the player in which the server keeps what a save tells.
const std::map<std::string_view, std::string> kSections = {
    {"SAVE_USER_DATA", "player."},    {"SAVE_EQUIP_DATA", "player."},
    {"SAVE_TILE_DATA", "player."},    {"SAVE_SHOP_DATA", "player."},
    {"SAVE_VIP_DATA", "player."},     {"SAVE_ACHIEVE_DATA", "achievement."},
    {"SAVE_PET_DATA", "pet."},        {"SAVE_TREASURE_DATA", "treasure."},
    {"SAVE_MEDAL_DATA", "medal."},    {"SAVE_BUILD_DATA", "build."},
    {"SAVE_BOWL_DATA", "bowl."},      {"SAVE_GUILD_DATA", "guild."},
    {"SAVE_WORLDBOSS", "worldboss."}, {"SAVE_DAILYREWARD", "dailyreward."}};

// In place of the seconds or milliseconds of these years.
constexpr const char* kTime = "time";

// The first pattern takes whole numbers of ten digits or more that begin with 16 to 19, so
// 1700000000 becomes "time". The second takes a clock with or without a date before it: "05-31
// 12:30:00" and "1:05" both become "0:00".
std::string withoutTimes(std::string text) {
  static const std::regex kSecond(R"(\b1[6-9]\d{8,}\b)"), kClock(R"(((\d{4}-)?\d\d-\d\d +)?\d+(:\d\d)+)");
  return std::regex_replace(std::regex_replace(text, kSecond, kTime), kClock, "0:00");
}

// Lists of places in the fog have a thousand letters.
std::string valueOf(const Json& value) {
  // Measured before times are replaced: a text of 100 bytes is still written out, one of 101
  // becomes "(101 letters)".
  constexpr size_t kLongest = 100;
  std::string text = value.isText() ? value.asText() : value.dump();
  return text.size() > kLongest ? format("(%d letters)", text.size()) : withoutTimes(std::move(text));
}

using Values = std::map<std::string, std::string>;

// By their path, as "Slime.Lv". A list of numbers is one value.
void addValues(const std::string& path, const Json& json, Values& values) {
  // The first element decides for the whole list. With objects or lists inside, each element gets
  // its index as a key: [{"a": 1}, {"a": 2}] at "x" gives "x.0.a" and "x.1.a". An empty object
  // leaves no value at all.
  const bool isList = json[0].isObject() || json[0].isArray();
  if (!json.isObject() && !isList) {
    values[path] = valueOf(json);
    return;
  }
  size_t index = 0;
  json.each([&](std::string_view key, const Json& value) {
    addValues(path + "." + (isList ? std::to_string(index++) : std::string(key)), value, values);
  });
}

// The section brings its own dot, or is empty for a bare name. kFrame is held against the
// outermost names alone; a deeper member that is called the same stays in.
void addMembers(const std::string& section, const Json& members, Values& values) {
  members.each([&](std::string_view name, const Json& value) {
    if (!kFrame.contains(name)) addValues(section + std::string(name), value, values);
  });
}

// "equip=Hair_2,gold=500,"
void addLogged(const std::string& text, Values& values) {
  std::istringstream pairs(text);
  for (std::string pair; std::getline(pairs, pair, ',');) {
    // A pair without "=" is all name; the std::min below then gives it an empty value, where
    // substr would throw for a start beyond the end.
    const std::string name = pair.substr(0, pair.find('='));
    if (!kLogFrame.contains(name))
      values[name] = withoutTimes(pair.substr(std::min(name.size() + 1, pair.size())));
  }
}

// "+5", or the new value where there was no number before.
std::string change(const std::string& before, const std::string& now) {
  char *endBefore = nullptr, *endNow = nullptr;
  const long long difference =
      std::strtoll(now.c_str(), &endNow, 10) - std::strtoll(before.c_str(), &endBefore, 10);
  // Both texts must be numbers to their last letter, so "12.5" or "Hair_2" is told as it is. The
  // empty ones are ruled out by themselves, because strtoll stops at their end as it does after a
  // whole number. From "500" to "450" gives "-50", the sign coming from %lld.
  const bool numbers = !before.empty() && !now.empty() && !*endBefore && !*endNow;
  return numbers ? format("%s%lld", difference > 0 ? "+" : "", difference) : now;
}

std::string titleOf(const Json& request) {
  const int code = request.integer("code");
  return request.text("request") + (code ? format(" (%d)", code) : "");
}

std::string joined(const std::vector<std::string>& words) {
  std::string all;
  for (const std::string& word : words) all += (all.empty() ? "" : ", ") + word;
  return all;
}

// What can be seen below a node: the classes of its layers, and its texts.
struct Seen {
  // A node stands before its children, and these follow in drawing order.
  std::vector<std::string> layers, texts;

  void look(Node* node) {
    // Returning here leaves out everything below a hidden or fully transparent node, too.
    if (!node->visible() || node->opacity() == 0) return;
    // A plain Layer says nothing about which screen is open, so its subclasses alone are listed.
    if (dynamic_cast<Layer*>(node) && typeid(*node) != typeid(Layer))
      layers.push_back(className(typeid(*node)));
    if (auto* label = dynamic_cast<Label*>(node)) read(*label, label->text());
    if (auto* label = dynamic_cast<BitmapLabel*>(node)) read(*label, label->text());
    for (const Ptr<Node>& child : node->drawingOrder()) look(child);
  }

 private:
  // Climbs from the label itself to the nearest node that has a name; without one it ends at the
  // root, whose name may be empty.
  static std::string placeOf(const Node& label) {
    const Node* named = &label;
    while (named->parent() && named->name().empty()) named = named->parent();
    return named->name();
  }
  void read(const Node& label, const std::string& text) {
    const Vec2 centre = label.canvasBox().centre();
    // A text counts as readable when the centre of its box lies on the canvas and each node above
    // it lets that point through; the first refusal ends the climb.
    bool readable = !text.empty() && Rect{0, 0, kCanvas.width, kCanvas.height}.contains(centre);
    for (const Node* above = label.parent(); above && readable; above = above->parent())
      readable = above->lets(centre);
    if (!readable) return;
    std::string words = withoutTimes(text);
    // Each text has to stay on one line of the file.
    std::ranges::replace(words, '\n', ' ');
    // A number says little by itself.
    const bool isNumber =
        std::ranges::none_of(words, [](unsigned char c) { return c >= 0x80 || std::isalpha(c); });
    // "12/30" below a node named Text_Cost is written as "12/30  (Text_Cost)". Letters outside
    // ASCII are known by their bytes from 0x80 on, so Korean or Japanese words aren't taken for
    // numbers.
    texts.push_back(isNumber ? words + "  (" + placeOf(label) + ")" : words);
  }
};

}  // namespace

TourNotes::TourNotes(const std::string& path, Journey& journey) : journey_(journey), file_(path) {
  // The listener holds a pointer to this object; the destructor takes it off, or a later sound
  // would be added to a vector that is gone.
  Audio::setListener([this](const std::string& file) { heard_.push_back(file); });
}

TourNotes::~TourNotes() { Audio::setListener({}); }

// heard_ isn't emptied here: what sounded on the way in is told by the next write().
void TourNotes::begin() {
  saved_.clear();
  balances_.clear();
  texts_.clear();
  asked_.clear();
  // Titles are enough here: the player is read from the server after these requests, and changes
  // count from that state on.
  eachRequest([this](const Json& request) { asked_ += "  asked   " + titleOf(request) + '\n'; });
  const std::string id = game::NativeManager::getInstance()->getUserId();
  journey_.server.control("player?user_id=" + id).each([&](std::string_view section, const Json& members) {
    // The keys come out as "player.gold", the same form that kSections gives to the members of a
    // save; otherwise writeRequest() would find nothing to compare with.
    if (members.isObject()) addMembers(std::string(section) + ".", members, saved_);
  });
}

void TourNotes::write(std::string_view step) {
  file_ << step << '\n';
  writeSounds();
  file_ << std::exchange(asked_, {});
  eachRequest([this](const Json& request) { writeRequest(request); });
  writeBalances();
  writeScreen();
  // Should the game end in the next step, the file still holds everything up to this one.
  file_.flush();
}

// Two spaces and eight columns for the kind; begin() writes the same width by hand. An empty kind
// sets a line under the request above it.
void TourNotes::line(std::string_view kind, std::string_view words) {
  file_ << format("  %-8s", std::string(kind)) << words << '\n';
}

void TourNotes::writeSounds() {
  // "Sound/BGM/Hub.mp3" gives "Hub". Without a slash rfind returns npos, and adding 1 makes it 0,
  // the start of the name.
  const auto nameOf = [](const std::string& file) {
    const size_t name = file.rfind('/') + 1;
    return file.substr(name, file.rfind('.') - name);
  };
  // The map sorts by name, so this list keeps the order in which the sounds were first heard.
  std::vector<std::string> order;
  std::map<std::string, int> times;
  for (const std::string& file : std::exchange(heard_, {}))
    if (!file.starts_with(kMusicFolder) && times[file]++ == 0) order.push_back(file);
  for (const std::string& file : order)
    line("sound", nameOf(file) + (times[file] > 1 ? format(" x%d", times[file]) : ""));

  // Music goes on over many steps, so it is asked for as it plays now and told at each step, even
  // when it hasn't changed.
  std::vector<std::string> music;
  for (const std::string& file : Audio::playingFiles())
    if (file.starts_with(kMusicFolder)) music.push_back(nameOf(file));
  line("music", music.empty() ? "none" : joined(music));
}

void TourNotes::eachRequest(const std::function<void(const Json&)>& tell) {
  journey_.server.control("requests")["requests"].each([&](std::string_view, const Json& request) {
    if (request.text("request") != "HISTORY") tell(request);  // the chat's comes whenever it is ready
  });
}

void TourNotes::writeRequest(const Json& request) {
  line("asked", titleOf(request));
  const std::string type = request.text("request");
  const Json body = Json::parse(request.text("body"));
  const auto section = kSections.find(type);
  // What goes into said is written out whole; what goes into saved is compared with the last known
  // state, and its changes alone are written.
  Values said, saved;
  if (type == "LOG")
    addLogged("type=" + body.text("logType") + "," + body.text("body"), said);
  else if (section == kSections.end())
    addMembers("", body, said);
  else
    addMembers(section->second, body, saved);
  // Such a request may carry changes to other sections as well, under their names; they are
  // compared like a save.
  body["also"].each(
      [&](std::string_view name, const Json& also) { addMembers(std::string(name) + ".", also, saved); });

  for (const auto& [name, value] : said) line("", name + " " + value);
  for (const auto& [name, now] : saved) {
    // A member not known before counts as "0": a new 5 is told as "+5", a new 0 not at all.
    std::string& before = saved_.try_emplace(name, "0").first->second;
    if (now != before && now != kTime && before != kTime) line("", name + " " + change(before, now));
    // Taken over even when no line was written, so that the next request is measured against this
    // one.
    before = now;
  }
}

void TourNotes::writeBalances() {
  const game::DataPlayer& has = game::UserData::getInstance()->dataPlayer;
  const std::pair<const char*, int64_t> kBalances[] = {
      {"level", has.level},   {"heart", has.heart},     {"gold", has.gold},
      {"dia", has.dia},       {"tovel", has.tovel},     {"dark", has.dark},
      {"gmedal", has.gmedal}, {"mileage", has.mileage}, {"spend", has.spend}};
  std::vector<std::string> changes;
  for (const auto& [name, now] : kBalances) {
    // At the first look after begin() a balance is told whole, "gold 500", unless it is 0. Later
    // looks give the difference, "gold -20".
    const auto [known, fresh] = balances_.try_emplace(name, now);
    if (fresh && now != 0) changes.push_back(format("%s %lld", name, now));
    if (now != known->second)
      changes.push_back(format("%s %s%lld", name, now > known->second ? "+" : "", now - known->second));
    known->second = now;
  }
  if (!changes.empty()) line("has", joined(changes));
}

void TourNotes::writeScreen() {
  Seen seen;
  seen.look(Director::get().scene());
  line("open", joined(seen.layers));
  // Texts are counted, not just remembered: when one "OK" was there and now there are two, the
  // first uses up the old count and the second is written. A text that goes away isn't told, but
  // it is written again when it comes back.
  std::map<std::string, int> before = std::exchange(texts_, {});
  for (const std::string& text : seen.texts) {
    ++texts_[text];
    if (before[text]-- <= 0) line("text", text);
  }
}

}  // namespace phone
