// The hub's start, the bars at its top, and the way out.
#include "game/hub/MasterScene.h"

#include <climits>

#include "engine/Format.h"
#include "game/core/Device.h"
#include "game/core/NativeManager.h"
#include "game/core/Numbers.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/HubMemory.h"
#include "game/player/UserData.h"
#include "game/social/ChatJsLayer.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"
#include "game/sync/Parcels.h"
#include "game/ui/Buttons.h"
#include "game/ui/Effects.h"
#include "game/ui/IndicatorLayer.h"
#include "game/ui/PopUpUI.h"
#include "game/ui/Textures.h"

namespace game {

namespace {

constexpr double kCounterSeconds = 0.1, kRestartSeconds = 0.5;
constexpr int kBuffSlots = 5;

// A number in the currency bar.
struct Counter {
  const char *group, *text;
  int64_t (*value)();
  std::string (*write)(int64_t) = UtilManager::numberWithDelimiterChar;
};

std::string whole(int64_t count) { return UtilManager::numberWithComma(count); }

const Counter kCounters[] = {
    {"UI_DiaCount_bg", "Text_CurrentDia", [] { return player()->getDia(); }},
    {"UI_GoldCount_bg", "Text_CurrentGold", [] { return player()->getGold(); }},
    {"UI_TovelstoneCount_bg", "Text_CurrentTovelstone", [] { return player()->getTStone(); }},
    {"UI_DarkstoneCount", "Text_CurrentDarkstone", [] { return player()->getDStone(); }},
    {"UI_Blueprint", "Text_Current", [] { return int64_t{player()->getItem("ship")}; }, whole},
    {"UI_BlessCount", "Text_Current", [] { return int64_t{player()->getItem("spirit")}; }, whole},
};

// Counters of materials: a screen that spends one has it shown.
struct Material {
  int number;
  const char* group;
};
constexpr Material kMaterials[] = {{Bars::Bless, "UI_BlessCount"},
                                   {Bars::Blueprints, "UI_Blueprint"},
                                   {Bars::DarkStones, "UI_DarkstoneCount"}};

// A bonus that runs: `left` gives seconds or days, 0 when it doesn't.
struct Buff {
  const char* icon;
  const char* info;
  int (*left)();
  std::string (*write)(int left);
};

// English in every language.
std::string hours(int seconds) { return format("%dh %.2dm", seconds / 3600, seconds % 3600 / 60); }
std::string days(int count) { return format(count == 1 ? "%d day" : "%d days", count); }
std::string nothing(int) { return {}; }

const Buff kBuffs[] = {
    {"Icon_Buff_Vip.png", "T_Buff_Vip", [] { return int{player()->isVip()}; }, nothing},
    {"Icon_Buff_Goldx2.png", "T_Buff_Gold", [] { return player()->getBuff(&DailyRewardRecord::BGold); },
     hours},
    {"Icon_Buff_Speedx2.png", "T_Buff_Speed", [] { return player()->getBuff(&DailyRewardRecord::BMove); },
     hours},
    {"Icon_Buff_Dia30day.png", "T_Buff_30Dia", [] { return player()->get30Dia(); }, days},
    {"Icon_Buff_Gold30day.png", "T_Buff_30Gold", [] { return player()->get30Gold(); }, days},
};

}  // namespace

Ptr<Scene> MasterScene::createScene() {
  Ptr<MasterScene> hub = make<MasterScene>();
  hub->init();
  return make<Scene>(hub);
}

MasterScene::MasterScene() { Application::CurrentMasterScene.enter(this); }

MasterScene::~MasterScene() { Application::CurrentMasterScene.leave(this); }

void MasterScene::init() {
  property_ = add(centredLayout("Csb/PropertyLayer.csb"), HubLayerZ::Property);
  buff_ = add(centredLayout("Csb/BuffLayer.csb"), HubLayerZ::Buff);
  setButtonEvent();
  setBuff();

  busy_ = add(make<IndicatorLayer>(), HubLayerZ::Busy);

  setKeyboardEnabled(true);
  checkResetDays();
  schedule("schProperty", kCounterSeconds, [this](float) { writeCounters(); });
  writeCounters();
  startClocks();
  startChatLayer();
  schedule("startChatLayer", 1, [this](float) { startChatLayer(); });
  // The phone's disk may have filled up at sea.
  if (GameData::isFull()) warningPopup();

  if (data()->getTutorial() > 0) {
    showIndicator(0);  // until the lesson begins
    checkTutorial();
    return;
  }
  hubMemory()->ReturnToMapFlag == 1 ? GoToMapScene(false) : GoToMainScene(false);
  awaitDeliveries();
  takeOpenLetters();
  // Who lacks dia for another fight comes to the shop first, and to the kraken's hall the next time.
  if (std::exchange(hubMemory()->OpenShopOnHub, false))
    GoToBuyDia();
  else if (hubMemory()->OpenWorldBossOnHub)
    GoToWorldBoss(false);
  checkStory();
}

// --- the bars

namespace {

// What the topmost of the screens in `parent` wants, if any of them up to that depth has a wish.
void readBars(Node& parent, Bars& bars, int highest = INT_MAX) {
  for (const Ptr<Node>& child : parent.drawingOrder()) {
    auto* screen = dynamic_cast<Screen*>(child.get());
    if (!screen || !screen->visible() || child->z() > highest) continue;
    bars = screen->bars(bars);
    readBars(*screen, bars);
  }
}

}  // namespace

void MasterScene::arrangeBars() {
  if (!screen_) return;
  bars_ = screen_->bars();
  readBars(*screen_.get(), bars_);
  readBars(*this, bars_, HubLayerZ::Chat);
  // The open chat makes way for what it would cover, and waits below what covers it.
  const bool chats = chat_ && chat_->isShown();
  if (chats && !bars_.chat) return chat_->showChatUI(false);
  readBars(*this, bars_);
  if (chats && !bars_.chat) chat_->stopTyping();
  property_->setVisible(bars_.money);
  property_->setZ(bars_.above ? HubLayerZ::Shop + 1 : HubLayerZ::Property);
  showItemCount(bars_.material);
  setBuff();
  showChatButton();
}

void MasterScene::setButtonEvent() {
  buttons(this, property_,
          {{"UI_DiaCount_bg/Button_DiaPlus", &MasterScene::GoToBuyDia},
           {"UI_GoldCount_bg/Button_GoldPlus", &MasterScene::GoToBuyGold},
           {"UI_TovelstoneCount_bg/Button_TovelstonePlus", &MasterScene::GoToBuyTStone}});
  for (const Material& material : kMaterials)
    onPress(property_->find(material.group)->find<Widget>("Button_Info"),
            [](Widget* button) { showBubble(button->find("Info_Bg")); });
  for (int slot = 1; slot <= kBuffSlots; ++slot)
    buff_->find<Widget>(format("Button_Buff_%d", slot))->onTouch([this, slot](Widget*, TouchPhase phase) {
      touchBuff(slot, phase);
    });

  // The chat is above the ranking, which hides the rest of the bar.
  Ptr<Widget> chat = property_->find<Widget>("Button_Chat");
  chat->removeFromParent();
  onPress(
      chat, [this](Widget*) { attachChattingLayer(true); }, kTabPress);
  add(chat, HubLayerZ::Chat);
  showChatButton();
}

void MasterScene::writeCounters() {
  shownCounts_.resize(std::size(kCounters), -1);
  for (size_t i = 0; i < std::size(kCounters); ++i) {
    const int64_t value = kCounters[i].value();
    if (std::exchange(shownCounts_[i], value) == value) continue;
    property_->find(kCounters[i].group)->find<Text>(kCounters[i].text)->setText(kCounters[i].write(value));
  }
}

void MasterScene::showItemCount(int number) {
  for (const Material& material : kMaterials)
    property_->find(material.group)->setVisible(material.number == number);
}

void MasterScene::drawHeartTimer() {
  if (screen_) screen_->drawHeart(player()->getHeart(), data()->secondsToHeart());
}

// --- the bar of running bonuses

void MasterScene::setBuff() {
  if (!buff_) return;
  buff_->setVisible(bars_.bonuses);
  for (int slot = 1; slot <= kBuffSlots; ++slot)
    buff_->find(format("Button_Buff_%d", slot))->setVisible(false);
  int slot = 0;
  for (const Buff& buff : kBuffs) {
    const int left = buff.left();
    if (left <= 0) continue;
    ++slot;
    auto* button = buff_->find<Button>(format("Button_Buff_%d", slot));
    button->setVisible(true);
    UtilManager::changeButtonTexture(button, buff.icon, buff.icon, buff.icon);
    button->find<Text>("Text_Buff_1")->setText(buff.write(left));
    buff_->find(format("Bg_BuffInfo_%d", slot))
        ->find<Text>("Text_BuffInfo_1")
        ->setText(format(text(buff.info), left));
  }
}

void MasterScene::touchBuff(int slot, TouchPhase phase) {
  Node* bubble = buff_->find(format("Bg_BuffInfo_%d", slot));
  const bool held = phase == TouchPhase::Began || phase == TouchPhase::Moved;
  held ? showBubble(bubble, kWhileHeld) : showBubble(bubble);
  bubble->setZ(++topBubble_);
}

// --- the back key and the way out

void MasterScene::onBackKey() {
  if (!isEnableBackKeyFunc()) return;
  if (!screen_->leave()) return;
  if (current_ != HubScreenId::Main) {
    current_ == HubScreenId::Land ? GoToMapScene(false) : GoToMainScene(false);
    return sounds()->playSoundEffect(Sound::Close);
  }
  phone()->igawPrepareEndPopup();
  defaultPopup([] { phone()->igawCancelEnd(); }, bind(this, &MasterScene::finishGame), text("P_FinishGame"),
               PopUpUI::YesNo);
}

void MasterScene::enterBackground() {
  detachChattingLayer();
  if (screen_) screen_->enterBackground();
}

void MasterScene::enterForeground() {
  startChatLayer();
  schHeart();
  if (screen_) screen_->enterForeground();
  if (current_ == HubScreenId::Map) GoToMapScene(true);
  // What the castle has asked waits for its answer.
  if (current_ == HubScreenId::Castle && !child("PopUpUI")) GoToCastleScene(true);
}

void MasterScene::finishGame() { UtilManager::finishGame(); }

// The restart waits a moment, so that the player can read of it.
void MasterScene::reStartGame(bool wipe) {
  ledger()->sendOwed();
  data()->RequestStopFlag = true;
  if (wipe) GameData::resetGameData();
  showPopupConfirm("P_Restart");
  once("restart", kRestartSeconds, [](float) { phone()->restartGame(); });
}

}  // namespace game
