#include "game/social/GuildShop.h"

#include <algorithm>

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

// Equipment by its slot, from 0; the chest has none.
struct GuildShop::Goods {
  const char* name;
  EquipKind kind;
  int slot;
  const char* word;  // of the kind, as achievements call it
};

namespace {

constexpr const char* kBox = "g_guildbox";
constexpr Size kPictureSize{210, 176};
constexpr Color kGrey{128, 128, 128};

constexpr GuildShop::Goods kGoods[] = {{kBox, kEquipHair, -1, ""},
                                       {"Hair_%s_36", kEquipHair, 35, "Hair"},
                                       {"Costume_%s_36", kEquipCostume, 35, "Costume"},
                                       {"Wing_15", kEquipWing, 14, "Wing"},
                                       {"Vehicle_18", kEquipVehicle, 17, "Vehicle"},
                                       {"Pole_22", kEquipPole, 21, "Pole"}};

const ObjEquip* itemOf(const GuildShop::Goods& goods) {
  const std::vector<ObjEquip>& items = player()->dataEquip.lists[goods.kind];
  return goods.slot >= 0 && goods.slot < static_cast<int>(items.size()) ? &items[goods.slot] : nullptr;
}

int64_t priceOf(const GuildShop::Goods& goods) {
  if (const ObjEquip* item = itemOf(goods)) return item->getMoney();
  const ShopInfo* box = goods.slot < 0 ? player()->dataShopInfo.findShopInfoData(kBox) : nullptr;
  return box ? box->getMoneyAmount() : 0;
}

bool isOwned(const GuildShop::Goods& goods) {
  const std::vector<int>& states = player()->equip(goods.kind);
  return goods.slot >= 0 && goods.slot < static_cast<int>(states.size()) && states[goods.slot] != kEquipNone;
}

std::string look() { return player()->isDog() ? "Dog" : "Cat"; }

// The pictures that lie over one another in a cell, from the back to the front.
std::vector<std::string> picturesOf(const GuildShop::Goods& goods) {
  if (goods.slot < 0) return {"Package_Gacha_2.png"};
  if (goods.kind == kEquipHair)
    return {player()->isDog() ? "Dog_head.png" : "head.png", look() + "_Hair_36.png"};
  if (goods.kind == kEquipCostume)
    return {look() + "_Body_36.png", make<SkinManager>()->getNowHeadPath(), look() + "_HandDown_36.png"};
  // Pictures of wings are numbered from 0, all others from 1.
  return {goods.kind == kEquipWing   ? "Wing_14.png"
          : goods.kind == kEquipPole ? "Pole_22.png"
                                     : "Vehicle_A_18.png"};
}

}  // namespace

GuildShop::GuildShop(GuildLayer* owner) : GuildPage(owner, "Csb/GuildScene_Shop.csb") { refresh(); }

void GuildShop::refresh() {
  fillRows(root()->find<ListView>("ListView_1"), "Panel_%d", kGoods,
           [this](Widget* cell, const Goods& goods) {
             const ObjEquip* item = itemOf(goods);
             const bool owned = isOwned(goods);
             cell->find<Text>("Text_Name")->setText(text(format(goods.name, UtilManager::ToLower(look()))));
             cell->find<Text>("Text_Info")
                 ->setText(item ? UtilManager::setTextOption(item->getNowOption()) : text(kBox));
             drawPictures(cell, goods);
             auto* button = cell->find<Button>("Button_Buy");
             button->setEnabled(!owned && priceOf(goods) > 0);
             button->find("GuildMedal")->setColor(owned ? kGrey : kWhite);
             button->find<Text>("Text_Cost")
                 ->setText(owned ? text("T_Sp_Finish") : UtilManager::numberWithComma(priceOf(goods)));
             onPress(button, [this, &goods](Widget*) { askToBuy(goods); });
           });
}

void GuildShop::drawPictures(Widget* cell, const Goods& goods) {
  auto* example = cell->find<Picture>("Item");
  const Rect place = Rect::around(example->position(), kPictureSize);
  example->setVisible(false);
  if (goods.slot >= 0)
    UtilManager::changeImageViewTexture(cell->find<Picture>("Grade"), "Kit_Grade_Master.png");
  if (Node* before = cell->child("Pictures")) before->removeFromParent();
  Ptr<Node> together = make<Node>();
  std::vector<Picture*> pictures;
  for (const std::string& name : picturesOf(goods)) pictures.push_back(together->add(make<Picture>(name)));
  fitTogether(pictures, place);
  cell->add(together, 1, -1, "Pictures");
}

// --- buying

void GuildShop::askToBuy(const Goods& goods) {
  const int64_t price = priceOf(goods);
  std::string question = format(text("T_Up_IsBuyGMedal"), price);
  if (goods.slot < 0) question += text("g_guildbox_info");
  hub()->askToBuy(Purse::GMedal, price, question,
                  weakly(this, [this, &goods] { goods.slot < 0 ? buyBox() : buyEquip(goods); }));
}

void GuildShop::buyEquip(const Goods& goods) {
  if (isOwned(goods)) return;
  std::vector<int>& states = player()->equip(goods.kind);
  if (static_cast<int>(states.size()) <= goods.slot) return;
  std::replace<std::vector<int>::iterator, int>(states.begin(), states.end(), kEquipWorn, kEquipOwned);
  states[goods.slot] = kEquipWorn;
  data()->pay(Purse::GMedal, priceOf(goods), kSaveNow);
  data()->requestSaveEquipData(UtilManager::ToLower(goods.word), false);
  achievements()->addAchieveCount(goods.word, 1, kSaveNow);
  refresh();
}

void GuildShop::buyBox() {
  ShopInfo* box = player()->dataShopInfo.findShopInfoData(kBox);
  if (!box) return;
  data()->pay(toPurse(box->moneyType), static_cast<int64_t>(box->getMoneyAmount()), kSaveNow);
  box->buyProcess(false);
  data()->requestSaveShopData();
  // No rare box, though it holds the same: the next one costs medals, and no quest counts it.
  hub()->showSummonBox({.kind = kBoxGuild, .again = true});
  sounds()->playThanks();
}

}  // namespace game
