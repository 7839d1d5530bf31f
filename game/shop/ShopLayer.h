#pragma once

#include <string>

#include "game/ui/Buttons.h"
#include "game/ui/Screen.h"

namespace game {

class LogLine;
class MasterScene;
class ShopInfo;

// Lavi's shop: seven tabs of products. Each tells what it is, how often it can be had and what it costs;
// touching the price asks first. How products are named and priced is in Products.h.
class ShopLayer : public Screen {
 public:
  ShopLayer(MasterScene* hub, int tab);

  // The nearest one where there is no such tab.
  void showPanel(int tab);
  // A new day has begun.
  void refresh() override;
  // Writes the product's cell anew, when what is left of it has changed.
  void redrawCell(const std::string& product);
  // The shopkeeper thanks for a purchase.
  void playBuySoundRado();
  void close() override;

 private:
  void showTab(int tab);
  Widget* cellOf(const std::string& product) const;
  void drawCell(Widget* cell, ShopInfo& product);
  void drawPrice(Widget* cell, const ShopInfo& product);
  void drawFreeBoxes();
  void drawMileage();

  // --- buying
  void showConfirmPopup(const std::string& product);
  void removeProduct(const std::string& product);
  bool pay(ShopInfo& product, LogLine& line);

  MasterScene* hub_;
  Ptr<Tabs> tabs_;
};

}  // namespace game
