/*
 * Fills a list with the six goods of kGoods and sells them for guild medals. Goods travel as plain
 * name strings, and price, ownership and pictures are looked up from the name whenever they are
 * needed. A press on a row's button leads to askToBuy, which hands the hub a question together
 * with buyBox or buyEquip as the step that follows. buyEquip fills the rows again so that the item
 * shows as sold; buyBox leaves them as they are, since the box never counts as owned.
 */
#include "game/social/GuildShop.h"

#include "engine/Format.h"
#include "game/character/SkinManager.h"
#include "game/core/Numbers.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/ui/Lists.h"
#include "game/ui/OptionTexts.h"
#include "game/ui/Pictures.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr const char* kBox = "g_guildbox";
constexpr Size kPictureSize{210, 176};
constexpr Color kGrey{128, 128, 128};

constexpr const char* kGoods[] = {kBox, "Hair_36", "Costume_36", "Wing_15", "Vehicle_A_18", "Pole_22"};

// Null for the box.
const ObjEquip* itemOf(const std::string& goods) { return player()->dataEquip.getObjEquipFromName(goods); }

// Clothes and gear carry their own price, while the box has its price in the shop table. A box
// without an entry there gives 0, and refresh then disables the button.
int64_t priceOf(const std::string& goods) {
  if (const ObjEquip* item = itemOf(goods)) return item->getMoney();
  const ShopInfo* box = player()->dataShopInfo.findShopInfoData(goods);
  return box ? box->getMoneyAmount() : 0;
}

// False for the box, because itemOf finds nothing for it, so it can be bought again and again.
bool isOwned(const std::string& goods) { return itemOf(goods) && !data()->isEmptyItem(goods); }

std::string look() { return player()->isDog() ? "Dog" : "Cat"; }

// The pictures that lie over one another in a cell, from the back to the front.
std::vector<std::string> picturesOf(const std::string& goods) {
  if (goods == kBox) return {"Package_Gacha_2.png"};
  const EquipKind kind = equipKind(goods);
  if (kind == kEquipHair) return {player()->isDog() ? "Dog_head.png" : "head.png", look() + "_Hair_36.png"};
  // The head worn now goes between the body and the hand, so the costume is seen on the player's
  // own figure.
  if (kind == kEquipCostume)
    return {look() + "_Body_36.png", make<SkinManager>()->getNowHeadPath(), look() + "_HandDown_36.png"};
  // Pictures of wings are numbered from 0, all others from 1.
  return {kind == kEquipWing ? "Wing_14.png" : goods + ".png"};
}

}  // namespace

GuildShop::GuildShop(GuildLayer* owner) : GuildPage(owner, "Csb/GuildScene_Shop.csb") { refresh(); }

void GuildShop::refresh() {
  fillRows(root()->find<ListView>("ListView_1"), "Panel_%d", kGoods,
           [this](Widget* cell, const std::string& goods) {
             const ObjEquip* item = itemOf(goods);
             const bool owned = isOwned(goods);
             cell->find<Text>("Text_Name")->setText(DataEquip::getEquipName(goods, player()->isDog()));
             cell->find<Text>("Text_Info")
                 ->setText(item ? UtilManager::setTextOption(item->getNowOption()) : text(kBox));
             drawPictures(cell, goods);
             auto* button = cell->find<Button>("Button_Buy");
             button->setEnabled(!owned && priceOf(goods) > 0);
             button->find("GuildMedal")->setColor(owned ? kGrey : kWhite);
             button->find<Text>("Text_Cost")
                 ->setText(owned ? text("T_Sp_Finish") : UtilManager::numberWithComma(priceOf(goods)));
             // The name is copied into the handler: kGoods holds char pointers, so the string that
             // arrives here is a temporary and gone by the time of a press.
             onPress(button, [this, goods](Widget*) { askToBuy(goods); });
           });
}

void GuildShop::drawPictures(Widget* cell, const std::string& goods) {
  auto* example = cell->find<Picture>("Item");
  // The layout's own picture marks the place. It is hidden rather than removed, so that a later
  // refresh measures from the same spot.
  const Rect place = Rect::around(example->position(), kPictureSize);
  example->setVisible(false);
  if (goods != kBox)
    UtilManager::changeImageViewTexture(cell->find<Picture>("Grade"), "Kit_Grade_Master.png");
  // Rows are drawn again after a purchase, and without this the new pictures would pile up on the
  // old ones. The name given on adding them is what finds them here.
  if (Node* before = cell->child("Pictures")) before->removeFromParent();
  Ptr<Node> together = make<Node>();
  std::vector<Picture*> pictures;
  for (const std::string& name : picturesOf(goods)) pictures.push_back(together->add(make<Picture>(name)));
  fitTogether(pictures, place);
  cell->add(together, 1, -1, "Pictures");
}

// --- buying

void GuildShop::askToBuy(const std::string& goods) {
  const int64_t price = priceOf(goods);
  std::string question = format(text("T_Up_IsBuyGMedal"), price);
  if (goods == kBox) question += text("g_guildbox_info");
  hub()->askToBuy(Purse::GMedal, price, question,
                  weakly(this, [this, goods] { goods == kBox ? buyBox() : buyEquip(goods); }));
}

void GuildShop::buyEquip(const std::string& item) {
  // Asked once more, since time passes between the press and the answer: what is owned by now
  // isn't paid for again.
  if (isOwned(item)) return;
  const EquipKind kind = equipKind(item);
  // The item's index is one higher than the number that wear takes, so index 36 is worn as 35. The
  // box, for which itemOf is null, never gets here.
  player()->wear(kind, itemOf(item)->index - 1);
  data()->pay(Purse::GMedal, priceOf(item), kSaveNow);
  data()->requestSaveEquipData(kEquipment[kind].key, false);
  achievements()->addAchieveCount(kEquipment[kind].word, 1, kSaveNow);
  refresh();
}

void GuildShop::buyBox() {
  ShopInfo* box = player()->dataShopInfo.findShopInfoData(kBox);
  // Without an entry in the shop table nothing is paid and nothing opens.
  if (!box) return;
  data()->pay(toPurse(box->moneyType), static_cast<int64_t>(box->getMoneyAmount()), kSaveNow);
  box->buyProcess(false);
  data()->requestSaveShopData();
  // Not kBoxRare, though it holds the same: one more costs medals, too, and no quest counts it.
  hub()->showSummonBox({.kind = kBoxGuild, .again = true});
  sounds()->playThanks();
}

}  // namespace game
