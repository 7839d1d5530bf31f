// Takes the hub's calls where there is no hub to show anything. To be deleted by whoever adds
// MasterScene.cpp and NoticeManager.cpp.
#include "game/hub/MasterScene.h"
#include "game/hub/NoticeManager.h"

namespace game {

// Empty bodies let callers link and run; the arguments are ignored and nothing is shown.
void NoticeManager::checkNotice(bool) {}
void NoticeManager::isNew_Mail() {}

// Registers this scene as the current one for as long as it lives. The destructor has to take it
// back, or CurrentMasterScene would still refer to a scene that is gone.
MasterScene::MasterScene() { Application::CurrentMasterScene.enter(this); }
MasterScene::~MasterScene() { Application::CurrentMasterScene.leave(this); }
void MasterScene::setBuff() {}
void MasterScene::showBuff() {}
void MasterScene::hideBuff() {}
void MasterScene::GoToMainScene(bool) {}
void MasterScene::refreshSweepButton(bool, bool) {}
void MasterScene::GoToDailyRewardLayer() {}
void MasterScene::GoToWorldBoss(bool) {}
void MasterScene::showSummonBox(int, int, bool, bool) {}
void MasterScene::showPieceSelect(const std::string&, int, const std::string&, const std::string&) {}
void MasterScene::showNickNameChanger(const std::string&) {}
void MasterScene::showCharacterEffect(const std::string&) {}
void MasterScene::showPopupConfirm(std::string_view) {}
void MasterScene::warningPopup() {}
void MasterScene::gameExitWithPopup(int) {}
void MasterScene::showIndicator(int) {}
void MasterScene::hideIndicator(bool) {}
// The one call here that has to answer: it reports the back key as enabled at any time, although
// onBackKey below does nothing.
bool MasterScene::isEnableBackKeyFunc() const { return true; }
void MasterScene::enterBackground() {}
void MasterScene::enterForeground() {}
void MasterScene::onBackKey() {}
void MasterScene::reStartGame(bool) {}

}  // namespace game
