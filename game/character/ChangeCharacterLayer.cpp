/*
 * Gives the player another name or the other gender, for a letter whose id goes along with the
 * save. The name is checked on the device, then asked about at the server, then saved; the gender
 * is played as an animation first and saved after it. Both ways meet in save(), which sends the
 * change, has the letter struck out if there is an id, and ends in the member function that it was
 * given.
 */
#include "game/character/ChangeCharacterLayer.h"

#include "engine/Animation.h"
#include "game/character/CharacterScene.h"
#include "game/core/Texts.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/DataManager.h"
#include "game/sync/Parcels.h"
#include "game/ui/Buttons.h"

namespace game {

namespace {

constexpr int kBoy = 1, kGirl = 2, kNameLength = 8;
// The boat and the leaving figure both move by this much. The other figure is set as far to the
// right of its own place, so it appears where the boat has arrived.
constexpr Vec2 kWalk{500, 0};
// The first figure has faded out at 2.5 while the other fades in from 2 to 3, so the two overlap
// by half a unit. The save starts at 4, when the new figure has been fully visible for a while.
constexpr double kLeaves = 2.5, kComesAfter = 2, kComes = 1, kChangesAfter = 4;

}  // namespace

Ptr<Screen> ChangeCharacterLayer::showNickNameChanger(MasterScene* hub, const std::string& mailId) {
  Ptr<ChangeCharacterLayer> changer = make<ChangeCharacterLayer>(hub, mailId);
  changer->askForName();
  return changer;
}

Ptr<Screen> ChangeCharacterLayer::showCharacterEffect(MasterScene* hub, const std::string& mailId) {
  Ptr<ChangeCharacterLayer> changer = make<ChangeCharacterLayer>(hub, mailId);
  changer->transform();
  return changer;
}

ChangeCharacterLayer::ChangeCharacterLayer(MasterScene* hub, const std::string& mailId)
    : Screen("Csb/CharacterScene.csb"), hub_(hub), mailId_(mailId) {
  // The layout is the one of CharacterScene, with far more in it than is needed here. Each of the
  // two ways shows its own parts again.
  for (const Ptr<Node>& part : root()->children()) part->setVisible(false);
  root()->setTouchEnabled(true);  // nothing below is reached meanwhile
}

// --- the name

void ChangeCharacterLayer::askForName() {
  Node* panel = root()->find("Panel_NickName");
  panel->setVisible(true);
  panel->find<Text>("Text_Title")->setText(text("T_Ch_Title"));
  auto* field = panel->find<TextField>("TextField_NickName");
  field->setLimit(kNameLength);
  field->setPlaceholder(text("T_Ch_InputName"));
  field->setText(player()->getNickName());
  buttons(this, panel,
          {{"Button_Yes", &ChangeCharacterLayer::checkEnable}, {"Button_No", &ChangeCharacterLayer::close}});
}

void ChangeCharacterLayer::checkEnable() {
  // A name in pendingName_ means that a question is under way, so a second tap is ignored.
  if (!pendingName_.empty()) return;
  const std::string name = root()->find<TextField>("TextField_NickName")->text();
  if (name.empty()) return hub_->showPopupConfirm("T_Ch_InputName");
  if (name == player()->getNickName()) return hub_->showPopupConfirm("T_Ch_SameName");
  if (texts()->holdsBadWord(name)) return hub_->showPopupConfirm("T_Ch_NoWord");
  pendingName_ = name;
  requestEnableNickName();
}

void ChangeCharacterLayer::requestEnableNickName() {
  // The answer needs a copy of its own: pendingName_ is emptied when the question is over, and the
  // name to save is the one that was asked about, not what the field holds by then.
  const std::string name = pendingName_;
  Request question = data()->requestEnableNickName(name, [this, name](bool free) {
    if (!free) return hub_->showPopupConfirm("T_Ch_SameName");
    save(name, player()->getGender(), &ChangeCharacterLayer::nameChanged);
  });
  // Without this, checkEnable would return at once on every later tap, and a taken name could not
  // be followed by another try.
  question.over = [this] { pendingName_.clear(); };
  send(this, question);
}

void ChangeCharacterLayer::nameChanged() {
  if (MainScene* lobby = hub_->mainScene()) lobby->refreshAutoFish();  // the name stands over the angler
  hub_->showPopupConfirm("P_ChangeNickname");
  close();
}

// --- the gender

// The one sails away to the right and fades; there the other appears, and smiles.
void ChangeCharacterLayer::transform() {
  for (const char* name : {"BG_Sea", "Boat"}) root()->find(name)->setVisible(true);
  root()->find("Boat")->run(moveBy(kLeaves, kWalk));
  // isDog() stands for the boy. So girl is the figure that leaves, and !girl the one that comes.
  const bool girl = !player()->isDog();
  CharacterScene::figure(root(), girl)->run(together({moveBy(kLeaves, kWalk), fadeOut(kLeaves)}));
  Skeleton* other = CharacterScene::figure(root(), !girl);
  other->setPosition(other->position() + kWalk);
  other->setOpacity(0);
  other->setSkin("smile");
  other->setAnimation("ani_smile", true);
  other->run(sequence({delay(kComesAfter), fadeIn(kComes)}));
  run(sequence({delay(kChangesAfter), call([this] { changeGender(); })}));
}

void ChangeCharacterLayer::changeGender() {
  hub_->showPopupConfirm("P_ChangeGender");
  // The save takes name and gender together, so the present name goes along unchanged.
  save(player()->getNickName(), player()->isDog() ? kGirl : kBoy, &ChangeCharacterLayer::genderChanged);
}

void ChangeCharacterLayer::genderChanged() {
  data()->requestSaveAvatar();
  hub_->reStartGame(false);
}

// --- both

void ChangeCharacterLayer::save(const std::string& name, int gender, void (ChangeCharacterLayer::*then)()) {
  // She reads about her new look meanwhile, and nothing else can be touched. The name's panel has to wait.
  const bool reads = gender != player()->getGender();
  // Both requests of a save, the change and the letter, take the same way: ask() for the name,
  // send() for the gender.
  const auto tell = [this, reads](Request request) {
    if (!reads) return ask(std::move(request));
    send(this, std::move(request));
  };
  // Runs after save() has returned, so it holds copies of then and tell; references to them would
  // dangle.
  auto saved = [this, then, tell] {
    if (mailId_.empty()) return (this->*then)();
    // The server has taken the letter with the save already; here it is struck out as any other.
    tell(takeLetter({.id = mailId_}, [this, then](bool) { (this->*then)(); }));
  };
  tell(data()->requestSaveUserNickGender(name, gender, saved, mailId_));
}

}  // namespace game
