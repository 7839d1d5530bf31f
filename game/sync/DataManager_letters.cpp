// The letters of the mailbox: what is put into them, and what the player gets out of them.
#include <algorithm>

#include "game/core/Application.h"
#include "game/core/ServerClock.h"
#include "game/data/Goods.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/NoticeManager.h"
#include "game/sync/Parcels.h"

namespace game {

namespace {

// Rewards come under one headline. The server keeps what was bought for a hundred years; 3650 marks it.
constexpr int kRewardMail = 7, kMailDays = 3650;

// The wallet is saved at once, since no closing save follows here. In grant() the same call passes
// kSaveLater because one save at the end covers several goods.
void toWallet(const Letter& letter) { data()->plusUserData(toPurse(letter.type), letter.count, kSaveNow); }
void toBag(const Letter& letter) { data()->addItem(letter.type, letter.count); }
// Hands out the contents through grantPurchase() alone and so skips requestPurchase(), which would
// put the 30-day gifts on the server's books anew. The letter's count plays no part.
void applyPackage(const Letter& letter) { data()->grantPurchase(letter.type); }

// The kind is a template argument, not a captured value, so that each variant is a plain function
// whose address fits into Gift::give.
template <SummonBoxKind kind>
void openBoxes(const Letter& letter) {
  for (RunningScene* scene : Application::running()) scene->openBoxes({.kind = kind, .count = letter.count});
}

// The buff comes first, so that the save that follows already carries the longer time.
void addHours(const char* bonus, int hours) {
  data()->addBuff(bonus, hours);
  data()->requestSaveGameTimeData();
}

// A choice that matches no record leaves everything as it was, and nothing is saved. The kind must
// belong to the same table as the record, or the save would go out for the other one.
void addPieces(ObjTrePet* record, int count, TrePetSaveKind kind) {
  if (!record) return;
  record->addCountTreasurePet(count);
  data()->requestSavePetTreasureAllData(kind);
}

// The member give is a bare function pointer, so a lambda in the table must not capture; whatever
// it needs has to come from the letter.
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
       // For a chosen gift the type names only the sort, here "treasure", while letter.choice says
       // which one. The same holds for pets, fish and equipment.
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

}  // namespace

// A reward must not arrive twice: it is sent again only under a tag of its own, by which the server knows it.
void DataManager::requestSendMail(const std::string& type, int count, const std::string& tag,
                                  std::function<void()> arrived) {
  // While saves are stopped the letter is dropped and the arrived callback isn't called.
  if (RequestStopFlag) return;
  // A purchase passes its receipt as the tag, so each repeat carries the same event_id. Without
  // one the id is made from the clock: at time 1000 it is "CL1000".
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

// A type that isn't in kGifts is taken for the name of a piece of equipment. A new sort of gift
// therefore needs its own entry, or it ends in getEquipItem().
void DataManager::openLetter(const Letter& letter) {
  const Gift* gift = std::ranges::find(kGifts, letter.type, &Gift::type);
  if (gift != std::end(kGifts)) return gift->give(letter);
  getEquipItem(letter.type);
}

}  // namespace game
