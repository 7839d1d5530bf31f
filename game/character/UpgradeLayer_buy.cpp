// Buying equipment, and wearing it.

#include "game/character/UpgradeLayer.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/social/GuildLayer.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/LogLine.h"
#include "game/ui/PopUpUI.h"

namespace game {

namespace {

// Items count from 1 and the list from 0, so item 1 is at index 0. The number is not checked: it
// must belong to an item of this kind.
const ObjEquip& itemOf(EquipKind kind, int number) { return player()->dataEquip.lists[kind][number - 1]; }

}  // namespace

// The way of payment decides where a press leads. Ways not named here, such as gold or dia, fall
// through to checkBuyPopup.
void UpgradeLayer::touchBuy(EquipKind kind, int number) {
  const std::string& moneyType = itemOf(kind, number).moneyType;
  if (moneyType == "gacha") {
    hub_->defaultPopup({}, bind(hub_, &MasterScene::GoToBuyGacha), text("T_Up_IsBuyGacha"), PopUpUI::YesNo);
  } else if (moneyType == "inapp") {
    hub_->defaultPopup({}, bind(hub_, &MasterScene::GoToBuyTStone), text("T_Up_IsBuyInapp"), PopUpUI::YesNo);
  } else if (moneyType != "gmedal") {
    checkBuyPopup(kind, number);
  } else if (!player()->isGuild()) {
    hub_->showPopupConfirm("P_NoGuild");
  } else {
    hub_->GoToGuildLayer(GuildLayer::Shop);
    close();
  }
}

void UpgradeLayer::checkBuyPopup(EquipKind kind, int number) {
  const ObjEquip& item = itemOf(kind, number);
  hub_->askToBuy(toPurse(item.moneyType), item.getMoney(),
                 bind(this, &UpgradeLayer::processBuy, kind, number));
}

void UpgradeLayer::processBuy(EquipKind kind, int number) {
  sounds()->playSoundEffect(Sound::Buy);
  const ObjEquip& item = itemOf(kind, number);
  // The state is read again after the question, so an item that is already owned or worn is not
  // paid for once more.
  if (player()->equip(kind)[number - 1] != kEquipNone) return;
  wear(kind, number);
  // pay hands back the balance from before, which the log sets beside the new ones.
  const int64_t before = data()->pay(toPurse(item.moneyType), item.getMoney(), kSaveNow);
  saveServerEquipState(kind);
  achievements()->addAchieveCount(kEquipment[kind].word, 1, kSaveNow);
  LogLine().add("equip", item.name).balances().add("pre_" + item.moneyType, before).send("BuyEquip");
}

void UpgradeLayer::processSelect(EquipKind kind, int number) {
  // An item not yet bought, or already worn, is left as it is.
  if (player()->equip(kind)[number - 1] != kEquipOwned) return;
  wear(kind, number);
  saveServerEquipState(kind);
}

void UpgradeLayer::wear(EquipKind kind, int number) {
  // This must be read before the change, or the row that loses its mark would not be redrawn. Slot
  // 2 worn means row 3.
  const int before = player()->wornSlot(kind) + 1;
  player()->wear(kind, number - 1);
  initCell(kind, before);
  initCell(kind, number);
  initPlayerCell();
}

void UpgradeLayer::saveServerEquipState(EquipKind kind) {
  data()->requestSaveEquipData(kEquipment[kind].key, false);
  data()->requestSaveAvatar();
}

}  // namespace game
