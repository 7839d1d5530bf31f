#include "game/hub/LocaleLayer.h"

#include "engine/Format.h"
#include "game/core/NativeManager.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/PopUpUI.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

// By LocaleId; the rows are numbered from 1.
constexpr int kLanguageCount = 5;
constexpr const char *kOff = "Btn_Check_off.png", *kOn = "Btn_Check_on.png";
constexpr double kRestartSeconds = 0.5;
// At the right, where the papers were. In the hub it keeps clear of the currencies.
constexpr Vec2 kPlaceOnTitle{256, 36};

void tick(Node* root, int chosen) {
  for (int id = 0; id < kLanguageCount; ++id) {
    auto* button = root->find<Button>(format("Button_%d", id + 1));
    UtilManager::changeButtonTexture(button, kOff, kOff, kOn);
    if (id == chosen) UtilManager::ButtonDisableToNormal(button);
  }
}

}  // namespace

LocaleLayer::LocaleLayer(MasterScene* hub)
    : Screen("Csb/LocaleLayer.csb", kBarsOfBelow), hub_(hub), before_(phone()->getDBLocale()) {
  if (!hub_) {
    root()->find("Panel_back")->setOpacity(0);
    root()->setPosition(kCentre + kPlaceOnTitle);
  }
  for (int id = 0; id < kLanguageCount; ++id) {
    auto choose = weakly(this, [this, id](Widget*) { toggleLocale(id); });
    onPress(root()->find<Widget>(format("Button_%d", id + 1)), choose);
    onPress(root()->find<Widget>(format("Row_%d", id + 1)), choose, {1, 1, Sound::Click});
  }
  buttons(this, root(), {{"Button_Ok", &LocaleLayer::GoToOk}});
  tick(root(), before_);
}

void LocaleLayer::toggleLocale(int id) {
  tick(root(), id);
  phone()->setDBLocale(id);
}

void LocaleLayer::GoToOk() {
  if (phone()->getDBLocale() == before_) return close();
  if (!hub_) return restartGame();
  hub_->defaultPopup({}, bind(this, &LocaleLayer::restartGame), text("P_ChangeLocale"), PopUpUI::YesNo);
}

// Every text and picture may differ, so all is built anew.
void LocaleLayer::restartGame() {
  if (hub_) return hub_->reStartGame(false);
  data()->RequestStopFlag = true;
  // The timer is the title's, since the back key may close this layer before.
  parent()->once("restart", kRestartSeconds, [](float) { phone()->restartGame(); });
}

}  // namespace game
