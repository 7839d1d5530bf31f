/*
 * Builds the castle screen around the island and decides which controls and bars are to be seen.
 * The zoom step, the open panel and the visibility of the controls are its state, and arrange
 * turns them into bars, so it has to follow a change of any of them. A timer counts idle seconds
 * and hides the controls; what the player does here sets the count back. The way out sends the
 * buildings and the tiles to be saved before the hub changes the scene.
 */
#include "game/castle/CastleScene.h"

#include "engine/Animation.h"
#include "engine/Format.h"
#include "game/castle/PathFinder.h"
#include "game/castle/TileCastleLayer.h"
#include "game/hub/HubMemory.h"
#include "game/hub/MasterScene.h"
#include "game/player/StatsManager.h"
#include "game/social/ChatJsLayer.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/Effects.h"

namespace game {

namespace {

constexpr const char* kSheets[] = {"UI/SNGScene0.plist", "UI/SNGBuildings0.plist", "UI/SNGBuildings1.plist"};
// The buildings that move.
constexpr const char* kAlive[] = {"Castle",     "FerrisWheel",  "M_Windmill", "S_House",
                                  "D_Fountain", "W_Restaurant", "Balloon"};
constexpr Color kSea{53, 166, 219};
constexpr int kRootZ = 99;
constexpr int kIdleSeconds = 5;
constexpr double kFade = 0.2;
constexpr Bars kOnIsland{.material = Bars::DarkStones, .chat = true},
    kWholeIsland{.money = false, .chat = true}, kAlone{.money = false}, kToBuy{.material = Bars::DarkStones};

// The last step shows the whole island.
constexpr float kZooms[] = {1, 0.8189f, 0.6379f, 0.4569f, 0};
// The index of the last step, 4, at which the view is treated as showing everything.
constexpr int kWhole = std::size(kZooms) - 1;
constexpr float kSignsOfWhole = 1.7f;  // else they would be too small to see
constexpr Color kGrey{166, 166, 166};

struct Total {
  const char *name, *format;
  // Called when the text is written, so the table itself holds no figures.
  double (*value)();
  double (*more)() = nullptr;  // a second value in the same text
};
// Each name is part of a text's name in the layout: ATK is written to Text_Upgrade_ATK_Total.
// Where 100 is added the stat is a bonus, so 12.5 reads 112.5%.
constexpr Total kTotals[] = {{"MakeDarkStone", "%.1f", [] { return double(stats()->getDStonePHData()); }},
                             {"MakeTovelStone", "%.1f", [] { return double(stats()->getTstonePHData()); }},
                             {"MakeDia", "%.1f", [] { return double(stats()->getDiaPHData()); }},
                             {"MakeGold", "%.1f", [] { return double(stats()->getGoldPHData()); }},
                             {"ATK", "%.1f%% +%.0f", [] { return 100.0 + stats()->getBuildAtkData(); },
                              [] { return double(stats()->getBuildAbsAtkData()); }},
                             {"HP", "%.1f%% +%.0f", [] { return 100.0 + stats()->getBuildHpData(); },
                              [] { return double(stats()->getBuildAbsHpData()); }},
                             {"Score", "%.1f%%", [] { return 100.0 + stats()->getBuildScoreData(); }},
                             {"Recovery", "%.1f%%", [] { return 100.0 + stats()->getBuildRecoveryData(); }},
                             {"Gold", "%.1f%%", [] { return 100.0 + stats()->getBuildGoldData(); }},
                             {"Luck", "%.1f%%", [] { return 100.0 + stats()->getBuildLuckData(); }}};

std::string fileOf(const char* building) { return format("Ani/Building_%s.ExportJson", building); }

}  // namespace

CastleScene::CastleScene(MasterScene* hub) : HubScreen(hub, kOnIsland) {
  // Pictures and armatures are loaded before the island is made, because its buildings look them
  // up as they are created.
  for (const char* sheet : kSheets) Sheets::add(sheet);
  for (const char* building : kAlive) Armature::addFile(fileOf(building));
  add(make<ColorBox>(kSea), -1);
  root_ = add(centredLayout("Csb/SNGScene.csb"), kRootZ);
  ui_ = root_->find<Widget>("Panel_UI");
  buyPanel_ = root_->find<Widget>("Panel_Building");
  upgradePanel_ = root_->find<Widget>("Panel_Upgrade");
  auto* view = root_->find<ScrollView>("ScrollView_Map");

  island_ = view->content()->add(make<TileCastleLayer>(this), 0, -1, "TileCastle");
  island_->setView(view);
  setButtonEvent();
  // Needs the panels, the controls and the island with its view, so it comes after all of them.
  setZoom(0);
  initEffectInfo();
  schedule("schUI", 1, [this](float) { schUI(); });
}

CastleScene::~CastleScene() {
  // Gives back what the constructor loaded, from the same two lists.
  for (const char* building : kAlive) Armature::removeFile(fileOf(building));
  for (const char* sheet : kSheets) Sheets::remove(sheet);
}

void CastleScene::setButtonEvent() {
  buttons(this, ui_,
          {{"Button_ExitMap", &CastleScene::exit},
           {"Button_ScaleMap", [this] { setZoom(zoom_ + 1); }},
           {"Button_ScaleMap_Out", [this] { setZoom(zoom_ - 1); }},
           {"Button_Effect", [this] { showEffect(true); }},
           {"Button_Place", [this] { showEditMode(true); }},
           {"Button_Complete", [this] { showEditMode(false); }},
           {"Button_DirectMove", &CastleScene::goDirectMove}});
  // A touch anywhere on the panel closes it, with neither a change of size nor a sound.
  buttons(this, ui_, {{"Panel_EffectInfo", [this] { showEffect(false); }}}, {1, 1, Sound::None});
  buttons(this, root_,
          {{"Panel_Building/Button_Close", &CastleScene::leavePanel},
           {"Panel_Upgrade/Button_Close", &CastleScene::leavePanel}});
}

// --- the controls

void CastleScene::arrange() {
  idle_ = 0;
  const bool whole = zoom_ == kWhole;
  // The order matters: an open panel comes first, then hidden controls, and the zoom counts only
  // when neither applies.
  setBars(panelOpen() ? kToBuy : !ui_->visible() ? kAlone : whole ? kWholeIsland : kOnIsland);
  island_->avatar()->drawIconMe(whole && ui_->visible());
}

void CastleScene::showUI(bool show) {
  // Set back even when the controls are already in the wanted state, so each call also counts as a
  // sign of life.
  idle_ = 0;
  if (ui_->visible() == show) return;
  ui_->setVisible(show);
  arrange();
}

// The chat would close with the controls.
void CastleScene::schUI() {
  if (const auto* chat = hub_->child<ChatJsLayer>("ChatJsLayer"); chat && chat->isShown()) idle_ = 0;
  // The count is compared before it rises, so starting from 0 the controls go at the seventh tick.
  // While a panel is open it stands still.
  if (!panelOpen() && idle_++ > kIdleSeconds) showUI(false);
}

void CastleScene::setZoom(int step) {
  // The zoom buttons are merely greyed at the ends and can still be pressed; such a step is
  // dropped here.
  if (step < 0 || step > kWhole) return;
  zoom_ = step;
  const bool whole = step == kWhole;
  island_->spread(kZooms[step]);
  island_->setSignScale(whole ? kSignsOfWhole : 1);
  // A new scale would leave the view somewhere else, so it goes back to the player unless the
  // whole island is shown.
  if (!whole) island_->jumpViewPlayer();
  ui_->find("Button_Effect")->setVisible(!whole);
  // Its button is hidden at this step, so the panel must not stay behind.
  if (whole) ui_->find("Panel_EffectInfo")->setVisible(false);
  ui_->find("Button_ScaleMap")->setColor(whole ? kGrey : kWhite);
  ui_->find("Button_ScaleMap_Out")->setColor(step == 0 ? kGrey : kWhite);
  arrange();
}

void CastleScene::showEditMode(bool edit) {
  idle_ = 0;
  ui_->find("Button_Place")->setVisible(!edit);
  ui_->find("Button_Complete")->setVisible(edit);
  island_->showTarget(edit);
  // Signs that are out belong to the mode before: a touch offers to store a building while
  // editing, and to improve it otherwise.
  island_->hideBuildObjectButton();
}

// --- what the buildings bring

void CastleScene::initEffectInfo() {
  // The reset has to come before the getters are read. This runs again after each purchase,
  // placing or improvement.
  stats()->resetValue();
  for (const Total& effect : kTotals)
    ui_->find<Text>(format("Text_Upgrade_%s_Total", effect.name))
        ->setText(effect.more ? format(effect.format, effect.value(), effect.more())
                              : format(effect.format, effect.value()));
}

void CastleScene::showEffect(bool show) {
  idle_ = 0;
  Node* panel = ui_->find("Panel_EffectInfo");
  if (show) return showBubble(panel, kToReadSentences);
  // Ends what is left of the bubble, so that its actions don't run against the fade.
  panel->stopActions();
  panel->run(sequence({fadeOut(kFade), hide()}));
}

// --- the walk

void CastleScene::showDirectMoveButton(bool show) { ui_->find("Button_DirectMove")->setVisible(show); }

// Ends the walk at once. At sea that costs dia, here nothing.
void CastleScene::goDirectMove() {
  // Without a walk there is nothing to end or to save.
  if (!island_->travelling()) return;
  idle_ = 0;
  island_->avatar()->fastMove();
  data()->requestSaveUserData();
  data()->requestSaveCastleTileData();
}

// --- leaving

bool CastleScene::leave() {
  // The exit changes the scene by itself, and false is returned after that.
  exit();
  return false;
}

void CastleScene::exit() {
  data()->requestBuildData();
  data()->requestSaveCastleTileData();
  // Leads back to the map or to the main scene, by the flag in the hub's memory.
  hubMemory()->ReturnToMapFlag ? hub_->GoToMapScene(false) : hub_->GoToMainScene(false);
}

}  // namespace game
