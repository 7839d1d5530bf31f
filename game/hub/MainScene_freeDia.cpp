// Dia for looking at offers. The phone's offers need two permissions; who refuses one is told why it is
// needed, or is led to the phone's settings, as the phone sees fit.
#include "game/core/NativeManager.h"
#include "game/core/Texts.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/ui/PopUpUI.h"

namespace game {

using Flags = decltype(NativeManager::PermissionFlags);

struct Permission {
  int type;
  bool Flags::*granted;
  bool Flags::*explain;
  bool Flags::*settings;
};

namespace {

constexpr int kSettingsPage = 80;
constexpr double kLook = 0.5;  // seconds between two looks at the phone's answer
constexpr Permission kStorage{82, &Flags::StoragePermissionGranted, &Flags::StoragePermissionAlarm,
                              &Flags::StoragePermissionSettingAlarm};
constexpr Permission kAccount{81, &Flags::AccountPermissionGranted, &Flags::AccountPermissionAlarm,
                              &Flags::AccountPermissionSettingAlarm};

const Permission* missing() {
  for (const Permission* permission : {&kStorage, &kAccount})
    if (!(phone()->PermissionFlags.*permission->granted)) return permission;
  return nullptr;
}

}  // namespace

void MainScene::checkFreeDia() {
  const Permission* needed = missing();
  if (!needed) return phone()->showAdPopcorn();
  phone()->checkPermissions(needed->type);
  explain([this, needed] {
    phone()->requestPermissions(needed->type);
    ask(*needed);
  });
}

// Looks until it is granted or the player has had enough.
void MainScene::ask(const Permission& permission) {
  phone()->checkPermissions(permission.type);
  schedule("permission", kLook, [this, &permission](float) {
    Flags& flags = phone()->PermissionFlags;
    if (flags.*permission.granted) {
      unschedule("permission");
      if (const Permission* next = missing()) return ask(*next);
      return phone()->showAdPopcorn();
    }
    if (std::exchange(flags.*permission.settings, false)) {
      flags.*permission.explain = false;
      goToSettings();
    }
    if (std::exchange(flags.*permission.explain, false))
      explain([&permission] { phone()->requestPermissions(permission.type); });
  });
}

void MainScene::explain(std::function<void()> allowed) {
  hub_->defaultPopup(weakly(this, [this] { unschedule("permission"); }), weakly(this, std::move(allowed)),
                     text("P_DescPermissions_Ad"), PopUpUI::YesNo);
}

void MainScene::goToSettings() {
  hub_->defaultPopup(
      weakly(this, [this] { unschedule("permission"); }),
      [] { phone()->goApplicationSetting(kSettingsPage); }, text("P_NotyPermissionsSetting"), PopUpUI::YesNo);
}

}  // namespace game
