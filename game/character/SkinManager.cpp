/*
 * Dresses figures by putting pictures, named after kind and slot, onto their bones. The player's
 * look, the looks of others and random outfits all go through dressKind, one kind at a time. A
 * random outfit is held in random_ and reaches the player only with saveRandomSkin. Whether the
 * vehicle is ridden is kept apart for the worn outfit and the random one, and for others it is the
 * result of the call.
 */
#include "game/character/SkinManager.h"

#include <algorithm>

#include "engine/Format.h"
#include "engine/Random.h"
#include "game/player/UserData.h"

namespace game {

namespace {

constexpr Size kSmallestShip{242, 188};
// Ships are drawn for a figure whose origin is the water line of the stage.
constexpr float kWaterLine = 465;

// The order in which outfits are drawn and worn; random outfits depend on it.
constexpr EquipKind kOutfit[] = {kEquipHair, kEquipPole, kEquipCostume, kEquipVehicle, kEquipWing};

bool isRidden(int slot) {
  const auto& vehicles = player()->dataEquip.lists[kEquipVehicle];
  // Kind 1 is ridden. A slot outside the list, such as -1, counts as not ridden.
  return slot >= 0 && slot < static_cast<int>(vehicles.size()) && vehicles[slot].vehicleKind == 1;
}

void dress(Armature* figure, std::string_view bone, const std::string& picture) {
  figure->setPicture(bone, 0, picture);
  figure->showPicture(bone, 0);
}

// What isn't in the wardrobe is not worn: the looks of others come from the server.
void dressKind(Armature* figure, EquipKind kind, int slot, bool dog) {
  if (slot < 0 || slot >= kEquipment[kind].slots) return;
  const char* look = dog ? "Dog" : "Cat";
  switch (kind) {
    case kEquipHair:
      // Slots count from 0 but these pictures from 1: the girl's slot 0 is Cat_Hair_1.png.
      return dress(figure, "Layer_Hair", format("%s_Hair_%d.png", look, slot + 1));
    case kEquipCostume:
      dress(figure, "Layer_Body", format("%s_Body_%d.png", look, slot + 1));
      dress(figure, "Layer_Hand1", format("%s_HandDown_%d.png", look, slot + 1));
      return dress(figure, "Layer_Hand2", format("%s_HandUp_%d.png", look, slot + 1));
    case kEquipPole:
      return dress(figure, "Layer_Line", format("Pole_%d.png", slot + 1));
    case kEquipVehicle:
      // Both sorts of vehicle draw on the same row of pictures, so slot 2 is Vehicle_A_3.png
      // either way; only the bone differs.
      return dress(figure, isRidden(slot) ? "Layer_Vehicle_A" : "Layer_Boat",
                   format("Vehicle_A_%d.png", slot + 1));
    // Wings are numbered from 0.
    case kEquipWing:
      return dress(figure, "Layer_Wing", format("Wing_%d.png", slot));
    // The remaining kinds, such as bait and ships, show nothing on the figure.
    default:
      return;
  }
}

}  // namespace

void SkinManager::initPlayerSkin(Armature* figure) {
  if (!figure) return;
  for (EquipKind kind : kOutfit) dressKind(figure, kind, player()->wornSlot(kind), player()->isDog());
  isVehicleA = isRidden(player()->wornSlot(kEquipVehicle));
}

void SkinManager::initShockPlayer(Armature* figure) {
  if (!figure) return;
  // The worn outfit goes on first and is then covered at hair, body and hands. Pole, vehicle and
  // wings stay as worn.
  initPlayerSkin(figure);
  dress(figure, "Layer_Hair", "Shock_head.png");
  dress(figure, "Layer_Body", "Shock_Body.png");
  dress(figure, "Layer_Hand1", "Shock_HandUp.png");
  dress(figure, "Layer_Hand2", "Shock_HandUp.png");
}

Ptr<Armature> SkinManager::createIdlePlayer() {
  Ptr<Armature> figure = Armature::create("Ani_Player_Cat");
  // Has to come before play(), since it sets isVehicleA.
  initPlayerSkin(figure);
  figure->play(isVehicleA ? "Animation_Idle_A" : "Animation_Idle");
  return figure;
}

bool SkinManager::initOtherPlayerSkin(Armature* figure, int gender, int hair, int costume, int wing, int pole,
                                      int vehicle) {
  if (!figure) return false;
  const std::pair<EquipKind, int> outfit[] = {{kEquipHair, hair},
                                              {kEquipPole, pole},
                                              {kEquipWing, wing},
                                              {kEquipVehicle, vehicle},
                                              {kEquipCostume, costume}};
  for (const auto& [kind, slot] : outfit) dressKind(figure, kind, slot, gender == 1);
  // isVehicleA isn't touched here, so the caller has to choose the animation by this result.
  return isRidden(vehicle);
}

Size SkinManager::initShipSkin(Armature* ship) {
  if (!ship) return kSmallestShip;
  const int slot = player()->wornSlot(kEquipShip);
  std::string picture = format("ship%d.png", slot + 1);
  dress(ship, "Layer1", picture);
  const auto& ships = player()->dataEquip.lists[kEquipShip];
  // For ships, vehicleKind is a height. A ship at y 0 gets it less the water line, so 500 would
  // give 35; a ship that stands elsewhere gets it as it is.
  if (slot < static_cast<int>(ships.size()))
    ship->setY(ships[slot].vehicleKind - (ship->y() == 0 ? kWaterLine : 0));
  // The first ship takes the smallest size without a look at its picture, and so does one whose
  // frame isn't found.
  FramePtr frame = slot > 0 ? Sheets::frame(picture) : nullptr;
  if (!frame) return kSmallestShip;
  // Each side is raised on its own: a frame of 300 by 150 gives 300 by 188.
  return {std::max(frame->size.width, kSmallestShip.width),
          std::max(frame->size.height, kSmallestShip.height)};
}

std::string SkinManager::getNowHeadPath() const {
  return format("%s_Hair_%d.png", player()->isDog() ? "Dog" : "Cat", player()->wornSlot(kEquipHair) + 1);
}

void SkinManager::setRandomSkin(Armature* figure) {
  if (!figure) return;
  for (EquipKind kind : kOutfit) {
    const std::vector<int>& states = player()->equip(kind);
    std::vector<int> owned;
    for (int slot = 0; slot < static_cast<int>(states.size()); ++slot)
      if (states[slot] != kEquipNone) owned.push_back(slot);
    // A kind of which nothing is owned keeps what the figure shows and gets no entry from this
    // draw.
    if (owned.empty()) continue;
    // Each draw replaces the one before, so the last outfit shown is the one that saveRandomSkin
    // takes.
    random_[kind] = Random::any(owned);
    dressKind(figure, kind, random_[kind], player()->isDog());
    if (kind == kEquipVehicle) randomVehicleA_ = isRidden(random_[kind]);
  }
}

// Changes the player's data here; asking for the save is left to the caller, as
// RandomCostume::setSkin does. Before the first draw nothing happens.
void SkinManager::saveRandomSkin() {
  for (auto [kind, slot] : random_) player()->wear(kind, slot);
}

}  // namespace game
