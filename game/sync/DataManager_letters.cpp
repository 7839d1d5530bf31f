// The letters of the mailbox: what is put into them, and how it reaches the player exactly once.
#include <algorithm>

#include "game/core/Application.h"
#include "game/core/UtilManager.h"
#include "game/hub/MasterScene.h"
#include "game/hub/NoticeManager.h"
#include "game/player/UserData.h"
#include "game/shop/AchManager.h"
#include "game/shop/SummonBoxDraw.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

// Rewards come under one headline, and wait for ten years.
constexpr int kRewardMail = 7, kMailDays = 3650;

// --- what each kind gives

void toWallet(const Letter& letter) { data()->plusUserData(letter.type, letter.count, true); }
void toBag(const Letter& letter) { player()->addItem(letter.type, letter.count); }
void applyPackage(const Letter& letter) { data()->inappItemApplication(letter.type, true, letter.id); }

// Boxes are opened on the hub; elsewhere they go back into the mail.
template <SummonBoxKind kind>
void openBoxes(const Letter& letter) {
  if (MasterScene* hub = Application::CurrentMasterScene)
    hub->showSummonBox(kind, letter.count, false, false);
  else
    data()->requestSendMail(letter.type, letter.count, "again-" + letter.id);
}

void addHours(const char* bonus, int hours) {
  player()->addBuff(bonus, hours);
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
       achievements()->addFishCount(letter.choice, letter.count, true);
       achievements()->requestSaveAchieveAllData(2);
     }},
    {"equip", [](const Letter& letter) { data()->getEquipItem(letter.choice); }}};

// --- the notes on the device: the last letters that it has begun to take. One without a type has been given.

constexpr size_t kNotes = 30;

std::vector<Letter> notes() {
  std::vector<Letter> letters;
  Json::parse(GameData::LoadGameData(DB_LETTERS)).each([&](std::string_view, const Json& note) {
    letters.push_back({note.text("id"), note.text("type"), note.integer("count"), note.text("choice")});
  });
  return letters;
}

void keep(const std::vector<Letter>& letters) {
  JsonWriter list;
  list.beginArray();
  for (size_t i = letters.size() > kNotes ? letters.size() - kNotes : 0; i < letters.size(); ++i) {
    const Letter& letter = letters[i];
    list.beginObject().add("id", letter.id).add("type", letter.type).add("count", letter.count);
    list.add("choice", letter.choice).endObject();
  }
  list.endArray();
  GameData::SaveGameData(DB_LETTERS, list.take());
}

void note(const Letter& letter) {
  if (letter.type.empty()) return;
  std::vector<Letter> letters = notes();
  if (std::none_of(letters.begin(), letters.end(), [&](const Letter& one) { return one.id == letter.id; }))
    letters.push_back(letter);
  keep(letters);
}

// True the first time.
bool strikeOut(const std::string& id) {
  std::vector<Letter> letters = notes();
  for (Letter& letter : letters) {
    if (letter.id != id || letter.type.empty()) continue;
    letter.type.clear();
    keep(letters);
    return true;
  }
  return false;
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
    if (arrived) arrived();
  };
  save("SAVE_MAIL", fields, {.done = done, .noReply = tag.empty() ? NoReply::Fatal : NoReply::SendAgain});
  NoticeManager::getInstance()->isNew_Mail();
}

void DataManager::openLetter(const Letter& letter) {
  const auto* gift = std::find_if(std::begin(kGifts), std::end(kGifts),
                                  [&](const Gift& each) { return each.type == letter.type; });
  if (gift != std::end(kGifts)) return gift->give(letter);
  if (equipKind(letter.type) != kEquipKinds) getEquipItem(letter.type);
}

Request DataManager::takeLetter(const Letter& letter, std::function<void(bool ours)> taken) {
  note(letter);
  auto answered = [this, letter, taken = std::move(taken)](const THttpResult& reply) {
    const bool ours = reply.doc["remove"].integer("n") == 1;
    if (strikeOut(letter.id) && ours) openLetter(letter);
    NoticeManager::getInstance()->isNew_Mail();
    taken(ours);
  };
  auto refused = [this, id = letter.id](const THttpResult& reply) {
    reply.code == THttpResult::kNothingThere ? void(strikeOut(id)) : ErrorPopup(reply.code);
  };
  return request("DEL_MAIL", [id = letter.id](JsonWriter& body) { body.add("event_id", id); },
                 {.done = answered, .refused = refused});
}

void DataManager::takeOpenLetters() {
  for (const Letter& letter : notes())
    if (!letter.type.empty()) send(this, takeLetter(letter, [](bool) {}));
}

}  // namespace game
