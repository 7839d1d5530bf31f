/*
 * Keeps the products the game knows in one constant table and hands it out whole or row by row. A
 * product's contents are plain numbers and texts in its row, so giving them out is left to the
 * callers. The table is fixed at compile time and lives as long as the program, which is why
 * callers get a view or a pointer into it and never a copy. Rows are identified by name, while
 * their sequence also carries meaning for saved purchases and for the layouts of the tabs.
 */
#include "game/data/Goods.h"

#include <algorithm>

namespace game {

namespace {

// Members left out keep the defaults of Goods: "g_guildbox" has no tab and so gets 0, and its box
// holds a count of 1, where "g_rare10" asks for 10. Members must be written in the order in which
// the struct declares them, so pieces come before dia and dia before gold, or the row doesn't
// compile. The number in a name is not the amount: "d_6500" holds 9100 dia and "g_300" holds 30000
// gold. A row with .texts, such as "m_buffgold", must name another row exactly, here
// "c_buffgoldd". Moving or inserting a row shifts the place of those behind it.
constexpr Goods kGoods[] = {
    // packages; what else is in some of them is in DataManager_goods.cpp
    {.name = "p_navy", .tab = kTabPackage, .picture = "Package_Limited_1.png", .money = true, .dia = 600},
    {.name = "p_ifuwant",
     .tab = kTabPackage,
     .picture = "Package_Avatar.png",
     .money = true,
     .choice = true,
     .pieces = {"equip", 1, "ifuwant"},
     .dia = 2500},
    {.name = "p_tresure",
     .tab = kTabPackage,
     .picture = "Package_8.png",
     .money = true,
     .choice = true,
     .pieces = {"treasure", 30, "Legend"},
     .dia = 6500,
     .gold = 600000},
    {.name = "p_goods",
     .tab = kTabPackage,
     .picture = "Package_11.png",
     .money = true,
     .dia = 1900,
     .tstone = 1000,
     .gold = 200000},
    {.name = "p_buffs",
     .tab = kTabPackage,
     .picture = "Package_12.png",
     .money = true,
     .dia = 6000,
     .gold = 400000,
     .goldHours = 168,
     .moveHours = 168},
    {.name = "p_starter",
     .tab = kTabPackage,
     .picture = "Package_7.png",
     .money = true,
     .dia = 600,
     .gold = 400000,
     .net = 50,
     .goldHours = 72},
    {.name = "p_dia30d", .tab = kTabPackage, .picture = "Package_4.png", .money = true},
    {.name = "p_gold30d", .tab = kTabPackage, .picture = "Package_5.png", .money = true},
    {.name = "p_tovel", .tab = kTabPackage, .picture = "Package_6.png", .money = true, .tstone = 400},

    // summon boxes
    {.name = "g_guildbox", .box = {.kind = kBoxRare, .mail = "rbox", .again = true}},
    {.name = "g_rare10",
     .tab = kTabGacha,
     .picture = "Package_Gacha_1.png",
     .box = {.kind = kBoxRare, .count = 10, .mail = "rbox", .again = true}},
    {.name = "g_rare",
     .tab = kTabGacha,
     .picture = "Package_Gacha_2.png",
     .box = {.kind = kBoxRare, .mail = "rbox", .again = true}},
    {.name = "g_normal",
     .tab = kTabGacha,
     .picture = "Package_Gacha_3.png",
     .box = {.kind = kBoxNormal, .mail = "nbox", .again = true}},
    {.name = "g_tovel",
     .tab = kTabGacha,
     .picture = "Package_Gacha_4.png",
     .box = {.kind = kBoxTovel, .mail = "tbox"}},

    // things that are used up
    {.name = "c_nickname",
     .tab = kTabConsume,
     .picture = "Ticket_ChangeName.png",
     .money = true,
     .choice = true},
    {.name = "c_gender",
     .tab = kTabConsume,
     .picture = "Ticket_ChangeGender.png",
     .money = true,
     .choice = true},
    {.name = "c_buffgoldd", .tab = kTabConsume, .picture = "Gold_x2.png", .money = true, .goldHours = 24},
    {.name = "c_buffmoved", .tab = kTabConsume, .picture = "Movex_2.png", .money = true, .moveHours = 24},
    {.name = "c_buffgoldh", .tab = kTabConsume, .picture = "Gold_x2.png", .goldHours = 1},
    {.name = "c_buffmoveh", .tab = kTabConsume, .picture = "Movex_2.png", .moveHours = 1},
    {.name = "c_itemnet", .tab = kTabConsume, .picture = "NetSkill.png", .net = 10},
    {.name = "c_itemboss", .tab = kTabConsume, .picture = "BossClear.png", .sweep = 10},
    {.name = "c_itemchat", .tab = kTabConsume, .picture = "Speaker.png", .chat = 100},

    // dia and gold
    {.name = "d_11900", .tab = kTabDia, .picture = "Diabag_6.png", .money = true, .dia = 17850},
    {.name = "d_6500", .tab = kTabDia, .picture = "Diabag_5.png", .money = true, .dia = 9100},
    {.name = "d_2500", .tab = kTabDia, .picture = "Diabag_4.png", .money = true, .dia = 3250},
    {.name = "d_1200", .tab = kTabDia, .picture = "Diabag_3.png", .money = true, .dia = 1440},
    {.name = "d_590", .tab = kTabDia, .picture = "Diabag_2.png", .money = true, .dia = 650},
    {.name = "d_120", .tab = kTabDia, .picture = "Diabag_1.png", .money = true, .dia = 120},
    {.name = "g_9600", .tab = kTabGold, .picture = "Goldbag_6.png", .gold = 960000},
    {.name = "g_4800", .tab = kTabGold, .picture = "Goldbag_5.png", .gold = 480000},
    {.name = "g_2400", .tab = kTabGold, .picture = "Goldbag_4.png", .gold = 240000},
    {.name = "g_1200", .tab = kTabGold, .picture = "Goldbag_3.png", .gold = 120000},
    {.name = "g_600", .tab = kTabGold, .picture = "Goldbag_2.png", .gold = 60000},
    {.name = "g_300", .tab = kTabGold, .picture = "Goldbag_1.png", .gold = 30000},

    // for mileage
    {.name = "m_box",
     .tab = kTabMileage,
     .picture = "Mileage_SummonPiece.png",
     .box = {.kind = kBoxMileage, .mail = "mbox", .again = true}},
    {.name = "m_buffgold",
     .tab = kTabMileage,
     .picture = "Gold_x2.png",
     .texts = "c_buffgoldd",
     .goldHours = 24},
    {.name = "m_buffmove",
     .tab = kTabMileage,
     .picture = "Movex_2.png",
     .texts = "c_buffmoved",
     .moveHours = 24},
    {.name = "m_itemboss", .picture = "BossClear.png", .sweep = 5},
    {.name = "m_tovel",
     .tab = kTabMileage,
     .picture = "Package_Gacha_4.png",
     .texts = "g_tovel",
     .box = {.kind = kBoxTovel, .mail = "tbox"}},

    // Hearts. What h_count and h_cooltime do follows from how often they were bought.
    {.name = "h_forever", .tab = kTabHeart, .picture = "HeartPack_1.png", .money = true, .dia = 500},
    {.name = "h_count", .tab = kTabHeart, .picture = "HeartMax.png"},
    {.name = "h_cooltime", .tab = kTabHeart, .picture = "HeartTime.png"},
    {.name = "h_10", .tab = kTabHeart, .picture = "Heartx10.png", .heart = 10},

    // only given
    {.name = "p_pet",
     .money = true,
     .choice = true,
     .pieces = {"pet", 300, "pet"},
     .dia = 10000,
     .gold = 600000},
    {.name = "p_fish",
     .money = true,
     .choice = true,
     .pieces = {"fish", 200, "Boss"},
     .dia = 10000,
     .gold = 600000}};

}  // namespace

// The span refers to the table itself and takes its length from it, so a new row shows up here
// without any other change. It can be kept for the whole run.
std::span<const Goods> allGoods() { return kGoods; }

// Walks the table from the front and compares whole names, with upper and lower case distinct. The
// names are unique now; with a duplicate, the earlier row would hide the later one. Rows without a
// tab, such as "p_pet", are found like the others, so a result doesn't mean that the shop shows
// the product.
const Goods* findGoods(std::string_view name) {
  // The projection makes the search compare the name of each row with the wanted text by content,
  // so it doesn't matter where the caller's text is stored.
  auto found = std::ranges::find(kGoods, name, &Goods::name);
  // On a plain array the search yields a plain pointer, which can be returned as it is. A miss
  // yields the place behind the last row, which must not be read and is therefore turned into
  // null.
  return found == std::end(kGoods) ? nullptr : found;
}

}  // namespace game
