#include "phone/AppStore.h"

#include "engine/Clock.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Json.h"
#include "game/core/Buttons.h"
#include "game/core/Effects.h"
#include "game/core/Screen.h"

namespace phone {

using namespace engine;

namespace {

constexpr int kAboveTheGame = 1000;

std::string file() { return Files::writable() + "purchases.json"; }

bool write(const std::vector<Purchase>& purchases) {
  JsonWriter json;
  json.beginObject();
  for (const Purchase& one : purchases) json.add(one.receipt, one.product);
  return Files::write(file(), json.endObject().take());
}

class StoreWindow : public game::Screen {
 public:
  StoreWindow(const std::string& title, const std::string& price, std::function<void()> pay)
      : Screen("Csb/StoreWindow.csb", game::kBarsOfBelow), pay_(std::move(pay)) {
    root()->find<Text>("Text_Product")->setText(title);
    root()->find<Text>("Text_Price")->setText(price);
    game::buttons(this, root(),
                  {{"Button_Refuse", &StoreWindow::close}, {"Button_Pay", &StoreWindow::agree}});
    game::popIn(root());
  }

 private:
  void agree() {
    pay_();
    close();
  }
  std::function<void()> pay_;
};

}  // namespace

void AppStore::offer(const std::string& product, const std::string& title, const std::string& price,
                     Deliver deliver) {
  auto pay = [product, deliver = std::move(deliver)] {
    std::vector<Purchase> purchases = open();
    purchases.push_back({product, std::to_string(Clock::get().wallMicros())});
    // What can't be noted isn't paid.
    if (write(purchases)) deliver(purchases.back());
  };
  if (Scene* scene = Director::get().scene())
    make<StoreWindow>(title, price, pay)->openOn(scene, kAboveTheGame, "StoreWindow");
}

std::vector<Purchase> AppStore::open() {
  std::vector<Purchase> purchases;
  Json::parse(Files::read(file()).value_or("")).each([&](std::string_view receipt, const Json& product) {
    purchases.push_back({product.asText(), std::string(receipt)});
  });
  return purchases;
}

void AppStore::finish(const std::string& receipt) {
  std::vector<Purchase> purchases = open();
  std::erase_if(purchases, [&](const Purchase& one) { return one.receipt == receipt; });
  write(purchases);
}

}  // namespace phone
