#include "game/sync/Parcels.h"

#include <algorithm>

#include "game/core/Application.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/data/Goods.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"
#include "game/sync/NoticeManager.h"

namespace game {

namespace {

struct Parcel {
  std::string name;       // in her record
  std::string type, tag;  // what it is, and how the server knows it
  bool onHub = false;     // can't be unpacked elsewhere, and waits
  std::function<void()> unpack;
};

void give(const Parcel& parcel) {
  // First what the server keeps, so that nothing has been given when the way there is cut.
  data()->requestPurchase(parcel.type, parcel.tag, [parcel] {
    if (player()->wasGiven(parcel.name) || (parcel.onHub && !Application::CurrentMasterScene)) return;
    player()->noteGiven(parcel.name);
    parcel.unpack();
    // Clothes and pieces travel in requests of their own.
    if (std::ranges::count(ledger()->owed(Ledger::Player), "given")) data()->requestSaveUserData();
  });
}

// --- the letters that are on their way. Different players have letters with the same ids.

struct OpenLetter : Letter {
  std::string user;
};

std::vector<OpenLetter> openLetters() {
  std::vector<OpenLetter> letters;
  Json::parse(GameData::LoadGameData(DB_LETTERS)).each([&](std::string_view, const Json& json) {
    letters.push_back({{json.text("id"), json.text("type"), json.integer("count"), json.text("choice")},
                       json.text("user", phone()->getUserId())});
  });
  // Some phones keep those that have arrived, too: they have no type.
  std::erase_if(letters, [](const OpenLetter& letter) { return letter.type.empty(); });
  return letters;
}

void keep(const std::vector<OpenLetter>& letters) {
  JsonWriter list;
  list.beginArray();
  for (const OpenLetter& letter : letters) {
    list.beginObject().add("user", letter.user).add("id", letter.id).add("type", letter.type);
    list.add("count", letter.count).add("choice", letter.choice).endObject();
  }
  GameData::SaveGameData(DB_LETTERS, list.endArray().take());
}

bool isMine(const OpenLetter& letter) { return letter.user == phone()->getUserId(); }

// A letter's name in her record. Without the word in front it could be that of a purchase: some letters have
// a receipt for an id.
std::string nameOf(const Letter& letter) { return "letter " + letter.id; }

void forgetLetters(const std::vector<std::string>& names) {
  std::vector<OpenLetter> letters = openLetters();
  const auto isNamed = [&](const OpenLetter& one) {
    return isMine(one) && std::ranges::count(names, nameOf(one)) > 0;
  };
  if (std::erase_if(letters, isNamed)) keep(letters);
}

// Whoever didn't get an answer may have chosen anew: the last choice counts.
void noteLetter(const Letter& letter) {
  forgetLetters({nameOf(letter)});
  std::vector<OpenLetter> letters = openLetters();
  letters.push_back({letter, phone()->getUserId()});
  keep(letters);
}

bool isWaiting(const Letter& letter) { return !letter.type.empty() && !player()->wasGiven(nameOf(letter)); }

// --- the purchases that have arrived. The phone's store may not hear of it, and deliver them to whoever
// plays next.

constexpr size_t kReceipts = 30;

std::vector<std::string> receipts() {
  return UtilManager::tokenize(GameData::LoadGameData(DB_RECEIPTS), ",");
}

void noteReceipt(const std::string& receipt) {
  std::vector<std::string> known = receipts();
  known.push_back(receipt);
  std::string list;
  for (size_t i = known.size() > kReceipts ? known.size() - kReceipts : 0; i < known.size(); ++i)
    list += known[i] + ",";
  GameData::SaveGameData(DB_RECEIPTS, list);
}

void tellDelivery(const std::string& product) {
  for (RunningScene* scene : Application::running()) scene->deliveryChanged(product);
}

}  // namespace

Request takeLetter(const Letter& letter, std::function<void(bool ours)> taken) {
  if (isWaiting(letter)) noteLetter(letter);
  auto gone = [letter, taken] {
    // When it is there after all, it can be collected like any other.
    forgetLetters({nameOf(letter)});
    taken(false);
  };
  auto answered = [letter, taken, gone](const THttpResult& reply) {
    NoticeManager::getInstance()->isNew_Mail();
    if (reply.doc["remove"].integer("n") != 1) return gone();
    const bool ours = isWaiting(letter);
    if (ours)
      give({nameOf(letter), letter.type, letter.id, letter.type.ends_with("box"),
            [letter] { data()->openLetter(letter); }});
    taken(ours);
  };
  auto refused = [gone](const THttpResult& reply) {
    reply.code == THttpResult::kNothingThere ? gone() : data()->ErrorPopup(reply.code);
  };
  return data()->request("DEL_MAIL", [id = letter.id](JsonWriter& body) { body.add("event_id", id); },
                         {.done = answered, .refused = refused});
}

void takeOpenLetters() {
  for (const OpenLetter& letter : openLetters())
    if (isMine(letter) && isWaiting(letter)) send(data(), takeLetter(letter, [](bool) {}));
}

void takePurchase(const std::string& product, const std::string& receipt) {
  const Goods* goods = findGoods(product);
  if (data()->RequestStopFlag || !goods || !goods->money) return;  // it comes again
  if (std::ranges::count(receipts(), receipt)) return phone()->finishPurchase(receipt);
  // It stays open until the server has the record that it went into.
  if (player()->wasGiven(receipt)) return data()->requestSaveUserData();
  give({receipt, product, receipt, true, [product] {
          for (RunningScene* scene : Application::running()) scene->processInappFinish(product);
        }});
  tellDelivery(product);
}

void closeParcels(const std::vector<std::string>& given) {
  forgetLetters(given);
  const auto deliveries = phone()->deliveries();
  for (const auto& [receipt, product] : deliveries) {
    if (!std::ranges::count(given, receipt)) continue;
    noteReceipt(receipt);
    phone()->finishPurchase(receipt);
    tellDelivery(product);
  }
}

}  // namespace game
