/*
 * Sells without a real store: a window asks, and a yes puts the purchase into purchases.json, an
 * object with receipts as keys and products as values. Paying notes the purchase first and
 * delivers it afterwards; finish() strikes it out, and until then open() gives it again. The file
 * is the only state, so each change reads the whole list and writes it back.
 */
#include "phone/AppStore.h"

#include <optional>

#include "engine/Clock.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Json.h"
#include "game/ui/Buttons.h"
#include "game/ui/Effects.h"
#include "game/ui/Screen.h"

namespace phone {

using namespace engine;

namespace {

constexpr int kAboveTheGame = 1000;

std::string file() { return Files::writable() + "purchases.json"; }

// Nothing when they can't be read: then the list must not be written anew.
std::optional<std::vector<Purchase>> read() {
  std::string content;
  const Files::Reading reading = Files::read(file(), content);
  if (reading == Files::Reading::Failed) return std::nullopt;
  std::vector<Purchase> purchases;
  const Json list = Json::parse(content);
  // Content that isn't an object is set aside before an empty list takes its place. If that fails,
  // the caller gets nothing and leaves the file as it is.
  if (reading == Files::Reading::Done && !list.isObject() && !Files::setAside(file())) return std::nullopt;
  list.each([&](std::string_view receipt, const Json& product) {
    purchases.push_back({product.asText(), std::string(receipt)});
  });
  return purchases;
}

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
  // Keeps its own product and deliver, because the window outlives this call. The list is read
  // when the player pays, not when the window opens, so a change made in between isn't lost.
  auto pay = [product, deliver = std::move(deliver)] {
    // What can't be noted isn't paid.
    std::optional<std::vector<Purchase>> purchases = read();
    if (!purchases) return;
    purchases->push_back({product, std::to_string(Clock::get().wallMicros())});
    if (write(*purchases)) deliver(purchases->back());
  };
  if (Scene* scene = Director::get().scene())
    make<StoreWindow>(title, price, pay)->openOn(scene, kAboveTheGame, "StoreWindow");
}

// An unreadable list looks empty here, but nothing is written back from it.
std::vector<Purchase> AppStore::open() { return read().value_or(std::vector<Purchase>()); }

// What stays in the list, because of the disk, is delivered once more, and the game knows it by its receipt.
void AppStore::finish(const std::string& receipt) {
  std::optional<std::vector<Purchase>> purchases = read();
  if (!purchases) return;
  std::erase_if(*purchases, [&](const Purchase& one) { return one.receipt == receipt; });
  write(*purchases);
}

}  // namespace phone
