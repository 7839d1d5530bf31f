/*
 * Loads the player's letters, lists those that can still be collected and collects the one that is
 * pressed. load asks the server, read turns the answer into mails_, and initPanel draws the rows
 * from it. A press leads to collect, which first takes the letter out of the box; collected then
 * shows the gift and removes the row. The table kLooks decides by the type of a gift how it looks
 * and whether the mailbox stays open, and a type it doesn't list is treated as equipment.
 */
#include "game/social/MailLayer.h"

#include <algorithm>

#include "engine/Format.h"
#include "game/core/ServerClock.h"
#include "game/core/Texts.h"
#include "game/data/DataEquip.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/sync/NoticeManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/Lists.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr int64_t kYear = 31'556'926;  // who waits longer waits for ever
constexpr const char* kShipIcon = "Icon_Material_Blueprint.png";

// collect checks for Choose before it asks for the letter, while collected checks for Close after
// the letter has been taken.
enum class Then {
  Stay,    // for the next letter
  Close,   // what was in it goes on elsewhere
  Choose,  // the player chooses first, and only then the letter goes
};

// How a gift looks: in its row, and in the popup once it is collected. Without words it opens something that
// speaks for itself.
struct GiftLook {
  std::string_view type;
  const char* icon;
  const char* words = nullptr;
  const char* popupIcon = nullptr;  // where the popup has a larger one
  const char* info = nullptr;       // what the row tells, with the type in it; else the letter's own words
  Then then = Then::Stay;
};
// Fields left out keep their defaults, so nbox has no words and gets no popup. Where info is
// "Mail_%s", p_pet is described by the text Mail_p_pet; where it is "%s" alone, c_gender is
// described by the text c_gender.
constexpr GiftLook kLooks[] = {
    {"gold", "Icon_Get_Gold.png", "P_Reward_Gold"},
    {"dia", "Icon_Get_Dia.png", "P_Reward_Dia"},
    {"heart", "Icon_Heart.png", "P_Reward_Heart"},
    {"tstone", "Icon_Get_TovelStone.png", "P_Reward_TStone"},
    {"dstone", "Darksoul.png", "P_Reward_Goods"},
    {"mileage", "Icon_Mileage.png", "P_Reward_Goods"},
    {"gmedal", "GuildMedal.png", "P_Reward_Goods"},
    {"net", "NetSkill.png", "P_Reward_Item", "Icon_Item_Skill_Net.png"},
    {"chat", "Speaker.png", "P_Reward_Item", "Icon_Item_Speaker.png"},
    {"ship", kShipIcon, "P_Reward_Item"},
    {"spirit", "Icon_Material_Bless.png", "P_Reward_Item"},
    {"nbox", "Package_Gacha_3.png"},
    {"tbox", "Package_Gacha_4.png"},
    {"rbox", "Package_Gacha_2.png"},
    {"mbox", "Mileage_SummonPiece.png"},
    {.type = "p_gold30d", .icon = "Package_5.png", .info = "Mail_%s", .then = Then::Close},
    {.type = "p_dia30d", .icon = "Package_4.png", .info = "Mail_%s", .then = Then::Close},
    {.type = "p_ifuwant", .icon = "Package_Avatar.png", .info = "Mail_%s", .then = Then::Choose},
    {.type = "p_tresure", .icon = "Package_8.png", .info = "Mail_%s", .then = Then::Choose},
    {.type = "p_pet", .icon = "Package_9.png", .info = "Mail_%s", .then = Then::Choose},
    {.type = "p_fish", .icon = "Package_10.png", .info = "Mail_%s", .then = Then::Choose},
    {.type = "c_nickname", .icon = "Ticket_ChangeName.png", .info = "%s", .then = Then::Choose},
    {.type = "c_gender", .icon = "Ticket_ChangeGender.png", .info = "%s", .then = Then::Choose},
    {.type = "p_navy", .icon = "Package_Limited_1.png", .info = "%s"},
    {.type = "c_buffgold", .icon = "Gold_x2.png", .info = "Mail_%s"},
    {.type = "c_buffmove", .icon = "Movex_2.png", .info = "Mail_%s"}};

// Null for clothes and gear, which have pictures and names of their own.
const GiftLook* lookOf(std::string_view type) {
  const auto* found = std::find_if(std::begin(kLooks), std::end(kLooks),
                                   [&](const GiftLook& look) { return look.type == type; });
  return found == std::end(kLooks) ? nullptr : found;
}

// The count of a boost is its length in hours, so rows show it as a time and not as a number of
// pieces.
bool isBoost(const Letter& letter) { return letter.type.starts_with("c_buff"); }
std::string hours(const Letter& letter) { return format(text("T_Mail_Hour"), letter.count); }

// Some kinds share their words.
std::string wordsOf(int kind) {
  // Kinds 9, 10 and 16 read Mail_content_8, and kind 11 reads Mail_content_6. Titles aren't
  // shared: initCell picks them by the unchanged kind.
  if (kind == 9 || kind == 10 || kind == 16) kind = 8;
  if (kind == 11) kind = 6;
  return text(format("Mail_content_%d", kind));
}

// Equipment is described by its name, a listed gift without info by the words of the letter's
// kind, and the rest by a text of their type, to which boosts add their hours.
std::string infoOf(const Letter& letter, int kind) {
  const GiftLook* look = lookOf(letter.type);
  if (!look) return DataEquip::getEquipName(letter.type, player()->isDog());
  if (!look->info) return wordsOf(kind);
  const std::string info = text(format(look->info, letter.type));
  return isBoost(letter) ? info + " (" + hours(letter) + ")" : info;
}

}  // namespace

MailLayer::MailLayer(MasterScene* hub) : Screen("Csb/MailLayer.csb"), hub_(hub) {
  buttons(this, root(), {{"Button_Close", &MailLayer::close}});
  // Hidden until the answer is there, so that no row of the bare layout is seen; initPanel shows
  // the list again if it has letters.
  root()->find("ListView_Mail")->setVisible(false);
  load();
}

// The table comes first, then ships, which share one icon, and last the equipment data. An empty
// result makes read leave the letter out.
std::string MailLayer::iconOf(const Letter& gift) {
  if (const GiftLook* look = lookOf(gift.type)) return look->icon;
  if (equipKind(gift.type) == kEquipShip) return kShipIcon;
  return player()->dataEquip.getEquipIcon(gift.type, player()->isDog());
}

void MailLayer::showGift(MasterScene* hub, const Letter& gift) {
  const GiftLook* look = lookOf(gift.type);
  // No entry in the table and an entry without words are different cases: equipment has no entry
  // and still gets a popup, while a box has an entry with null words and gets none.
  const char* words = look ? look->words : "P_Reward_Item";
  const std::string icon = look && look->popupIcon ? look->popupIcon : iconOf(gift);
  if (words) hub->rewardPopup({}, {}, gift.count, icon, text(words));
}

// The lobby's red dot follows what is in the box now, which may be more than was listed.
void MailLayer::close() {
  NoticeManager::getInstance()->isNew_Mail();
  Screen::close();
}

void MailLayer::load() {
  Request question = data()->request("LOAD_MAIL");
  question.done = [this](const THttpResult& reply) { read(reply.doc["mail_data"]); };
  question.refused = [this](const THttpResult& reply) {
    // For the server an empty box is a refusal. Reading an empty list instead of showing an error
    // brings up the sign for no mail.
    reply.code == THttpResult::kNothingThere ? read({}) : data()->ErrorPopup(reply.code);
  };
  question.again = [] {};  // she opens it again
  ask(question);
}

// Those that ran out are hidden, here as at the server.
void MailLayer::read(const Json& mails) {
  mails.each([&](std::string_view, const Json& row) {
    Mail mail;
    mail.id = row.text("event_id");
    mail.type = row.text("type");
    mail.count = row.integer("count");
    mail.kind = row.integer("index");
    mail.limit = row.count("limit");
    // A letter without a picture is of a type unknown here; it isn't listed and so can't be
    // collected from this screen. Letters are appended, which is enough because they are loaded
    // once, from the constructor.
    if (mail.limit >= UtilManager::getServerNowTime() && !iconOf(mail).empty()) mails_.push_back(mail);
  });
  initPanel();
}

// Draws from mails_ as it stands, after loading and after each removal; each time the list goes
// back to its top.
void MailLayer::initPanel() {
  root()->find("Nomail")->setVisible(mails_.empty());
  auto* list = root()->find<ListView>("ListView_Mail");
  fillRows(list, "Panel_Mail_%d", mails_, [this](Widget* row, const Mail& mail) { initCell(row, mail); });
  list->setVisible(!mails_.empty());
  list->jumpToStart();
}

void MailLayer::initCell(Widget* row, const Mail& mail) {
  row->find<Text>("Text_MailTitle")->setText(text(format("Mail_title_%d", mail.kind)));
  row->find<Text>("Text_MailInfo")->setText(infoOf(mail, mail.kind));
  row->find<Text>("Text_RewardCount")->setText(isBoost(mail) ? hours(mail) : std::to_string(mail.count));
  UtilManager::changeImageViewTexture(row->find<Picture>("Icon_RewardItem"), iconOf(mail));
  // A letter with 30 days left shows its end; one with a year or more left shows neither the date
  // nor its background.
  const bool ends = mail.limit < UtilManager::getServerNowTime() + kYear;
  auto* timer = row->find<Text>("Text_MailTimer");
  row->find("Bg_Time")->setVisible(ends);
  timer->setVisible(ends);
  timer->setText(UtilManager::TimeSecToDateFormat(mail.limit, 1) + text("Mail_limt"));
  // The letter is copied into the handler, since its entry in mails_ may be gone or moved while
  // the request is under way.
  onPress(row->find<Widget>("Button_Get"), weakly(this, [this, mail](Widget*) { collect(mail); }));
}

// --- collecting

void MailLayer::collect(const Mail& mail) {
  const GiftLook* look = lookOf(mail.type);
  // These letters aren't taken here: the type and the letter's id are handed on, and the mailbox
  // closes to make way for the choice.
  if (look && look->then == Then::Choose) {
    data()->inappItemApplication(mail.type, true, mail.id);
    return close();
  }
  Request question = takeLetter(mail, [this, mail](bool ours) {
    if (ours) collected(mail);
  });
  // The handler that takeLetter set is copied before it is replaced, and it runs first, so that
  // nothing it does is lost. If the letter is no longer there the mailbox closes, and opening it
  // again loads a fresh list.
  question.refused = [this, refused = question.refused](const THttpResult& reply) {
    refused(reply);
    if (reply.code == THttpResult::kNothingThere) close();
  };
  ask(question);
}

void MailLayer::collected(const Mail& mail) {
  // The popup belongs to the hub and not to this screen, which may close right after.
  showGift(hub_, mail);
  const GiftLook* look = lookOf(mail.type);
  if (look && look->then == Then::Close) return close();
  remove(mail.id);
}

void MailLayer::remove(const std::string& id) {
  // Goes by id, since places in the list shift with each letter that leaves. When the last one
  // goes, initPanel brings up the sign for no mail.
  std::erase_if(mails_, [&](const Mail& mail) { return mail.id == id; });
  initPanel();
}

}  // namespace game
