// The letters of the mailbox: what is put into them, and how it reaches the player exactly once.
#include <algorithm>

#include "game/core/Application.h"
#include "game/core/NativeManager.h"
#include "game/core/ServerClock.h"
#include "game/data/Goods.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"
#include "game/sync/NoticeManager.h"

namespace game {

namespace {

// Rewards come under one headline, and wait for ten years.
constexpr int kRewardMail = 7, kMailDays = 3650;

// --- what each kind gives

void toWallet(const Letter& letter) { data()->plusUserData(letter.type, letter.count, kSaveNow); }
void toBag(const Letter& letter) { data()->addItem(letter.type, letter.count); }
void applyPackage(const Letter& letter) { data()->grantPurchase(letter.type); }

template <SummonBoxKind kind>
void openBoxes(const Letter& letter) {
  for (RunningScene* scene : Application::running()) scene->openBoxes({.kind = kind, .count = letter.count});
}

void addHours(const char* bonus, int hours) {
  data()->addBuff(bonus, hours);
  data()->requestSaveGameTimeData();
}

void addPieces(ObjTrePet* record, int count, int kind) {
  if (!record) return;
  record->addCountTreasurePet(count);
  data()->requestSavePetTreasureAllData(kind);
}

struct Gift {
  std::string_view type;
  void (*give)(const Letter& letter);
};
constexpr Gift kGifts[] = {
    {"gold", toWallet},
    {"dia", toWallet},
    {"heart", [](const Letter& letter) { data()->addHeart(letter.count, true); }},
    {"tstone", toWallet},
    {"dstone", toWallet},
    {"mileage", toWallet},
    {"gmedal", toWallet},
    {"net", toBag},
    {"chat", toBag},
    {"ship", toBag},
    {"spirit", toBag},
    {"nbox", openBoxes<kBoxNormal>},
    {"tbox", openBoxes<kBoxTovel>},
    {"rbox", openBoxes<kBoxRare>},
    {"mbox", openBoxes<kBoxMileage>},
    {"c_buffgold", [](const Letter& letter) { addHours("gold", letter.count); }},
    {"c_buffmove", [](const Letter& letter) { addHours("move", letter.count); }},
    {"p_navy", applyPackage},
    {"p_gold30d", applyPackage},
    {"p_dia30d", applyPackage},

    // What the player has chosen.
    {"treasure",
     [](const Letter& letter) {
       addPieces(player()->dataTrePet.getTreasurePage(letter.choice), letter.count, kSaveTreasures);
     }},
    {"pet",
     [](const Letter& letter) {
       addPieces(player()->dataTrePet.getPetPage(letter.choice), letter.count, kSavePets);
     }},
    {"fish",
     [](const Letter& letter) {
       achievements()->addFishCount(letter.choice, letter.count, kSaveNow);
       achievements()->requestSaveAchieveAllData(kPageFish);
     }},
    {"equip", [](const Letter& letter) { data()->getEquipItem(letter.choice); }}};

// --- the notes on the device: the last letters that were collected on it. Different players have letters
// with the same ids. One without a type has been given, and the server knows it.

constexpr size_t kNotes = 30;

struct Note : Letter {
  std::string user;
};

std::vector<Note> notes() {
  std::vector<Note> notes;
  Json::parse(GameData::LoadGameData(DB_LETTERS)).each([&](std::string_view, const Json& json) {
    Note note{{json.text("id"), json.text("type"), json.integer("count"), json.text("choice")},
              json.text("user", phone()->getUserId())};
    // Earlier versions didn't note whose they are: what may have been somebody else's closes no letter.
    if (json.has("user") || !note.type.empty()) notes.push_back(note);
  });
  return notes;
}

void keep(const std::vector<Note>& notes) {
  JsonWriter list;
  list.beginArray();
  for (size_t i = notes.size() > kNotes ? notes.size() - kNotes : 0; i < notes.size(); ++i) {
    const Note& note = notes[i];
    list.beginObject().add("user", note.user).add("id", note.id).add("type", note.type);
    list.add("count", note.count).add("choice", note.choice).endObject();
  }
  list.endArray();
  GameData::SaveGameData(DB_LETTERS, list.take());
}

bool isMine(const Note& note) { return note.user == phone()->getUserId(); }

auto findNote(std::vector<Note>& notes, const std::string& id) {
  return std::ranges::find_if(notes, [&](const Note& note) { return note.id == id && isMine(note); });
}

// Whoever didn't get an answer may have chosen anew: the last choice counts.
void open(const Letter& letter) {
  std::vector<Note> all = notes();
  const auto note = findNote(all, letter.id);
  if (letter.type.empty() || (note != all.end() && note->type.empty())) return;
  if (note != all.end()) all.erase(note);
  all.push_back({letter, phone()->getUserId()});
  keep(all);
}

// In the player's record. What was bought may come as a letter that is called like its receipt.
std::string givenName(const std::string& id) { return "letter " + id; }

bool isOpen(const std::string& id) {
  std::vector<Note> all = notes();
  const auto note = findNote(all, id);
  return note != all.end() && !note->type.empty() && !player()->wasGiven(givenName(id));
}

// It was not to be had. When it is there after all, it can be collected like any other.
void forget(const std::string& id) {
  std::vector<Note> all = notes();
  const auto note = findNote(all, id);
  if (note == all.end()) return;
  all.erase(note);
  keep(all);
}

// Stays open until everything has arrived: what the server keeps is asked for again at the next start, and
// boxes wait for the hub, where they are opened.
void give(const Letter& letter) {
  if (letter.type.ends_with("box") && !Application::CurrentMasterScene) return;
  data()->requestPurchase(letter.type, letter.id, [letter] {
    if (!isOpen(letter.id)) return;
    player()->noteGiven(givenName(letter.id));
    data()->openLetter(letter);
    // Clothes and pieces travel in requests of their own.
    if (std::ranges::count(ledger()->owed(Ledger::Player), "given")) data()->requestSaveUserData();
  });
}

}  // namespace

// A reward must not arrive twice: it is sent again only under a tag of its own, by which the server knows it.
void DataManager::requestSendMail(const std::string& type, int count, const std::string& tag,
                                  std::function<void()> arrived) {
  if (RequestStopFlag) return;
  const std::string id = tag.empty() ? "CL" + std::to_string(UtilManager::getNowTime()) : tag;
  auto fields = [=](JsonWriter& body) {
    body.add("event_id", id).add("index", kRewardMail).add("type", type);
    body.add("count", count).add("limit", kMailDays);
  };
  auto done = [arrived = std::move(arrived)](const THttpResult&) {
    NoticeManager::getInstance()->isNew_Mail();
    if (arrived) arrived();
  };
  save("SAVE_MAIL", fields, {.done = done, .noReply = tag.empty() ? NoReply::Fatal : NoReply::SendAgain});
}

void DataManager::openLetter(const Letter& letter) {
  const auto* gift = std::find_if(std::begin(kGifts), std::end(kGifts),
                                  [&](const Gift& each) { return each.type == letter.type; });
  if (gift != std::end(kGifts)) return gift->give(letter);
  if (equipKind(letter.type) != kEquipKinds) getEquipItem(letter.type);
}

Request DataManager::takeLetter(const Letter& letter, std::function<void(bool ours)> taken) {
  open(letter);
  auto gone = [id = letter.id, taken] {
    forget(id);
    taken(false);
  };
  auto answered = [letter, taken, gone](const THttpResult& reply) {
    NoticeManager::getInstance()->isNew_Mail();
    if (reply.doc["remove"].integer("n") != 1) return gone();
    const bool ours = isOpen(letter.id);
    if (ours) give(letter);
    taken(ours);
  };
  auto refused = [this, gone](const THttpResult& reply) {
    reply.code == THttpResult::kNothingThere ? gone() : ErrorPopup(reply.code);
  };
  return request("DEL_MAIL", [id = letter.id](JsonWriter& body) { body.add("event_id", id); },
                 {.done = answered, .refused = refused});
}

void DataManager::closeLetters(const std::vector<std::string>& given) {
  std::vector<Note> all = notes();
  bool closes = false;
  for (Note& note : all) {
    if (note.type.empty() || !isMine(note) || !std::ranges::count(given, givenName(note.id))) continue;
    note.type.clear();
    closes = true;
  }
  if (closes) keep(all);
}

void DataManager::takeOpenLetters() {
  for (const Note& note : notes())
    if (isMine(note) && isOpen(note.id)) send(this, takeLetter(note, [](bool) {}));
}

}  // namespace game
