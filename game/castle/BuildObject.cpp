/*
 * Puts the buildings and the free sites of the castle island on the screen, and runs the
 * production of each building. A building's constructor makes the picture, then the signs above
 * it, and starts a timer if it produces. The timer keeps the countdown and shows the collect
 * button once the period is over; getReward pays and starts the next period. The start time lies
 * in the building's data, not in the node, and is sent off whenever it changes here.
 */
#include "game/castle/BuildObject.h"

#include <algorithm>

#include "engine/Animation.h"
#include "engine/Format.h"
#include "game/castle/TileCastleLayer.h"
#include "game/core/ServerClock.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/data/Records.h"
#include "game/hub/MasterScene.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/Effects.h"

namespace game {

namespace {

constexpr float kTile = 80, kSignScale = 1.5f;
constexpr Size kCastleSize{640, 480};
constexpr float kCastleSigns = 0;  // at its gate: all higher up is out of sight as the island opens
constexpr double kShownFor = 2.6, kGoneIn = 0.3;
constexpr Press kSignPress{.pressed = 1.4f, .rest = kSignScale};
constexpr Vec2 kIconAt{40, 50};

struct Yield {
  std::string_view option;
  Purse purse;
  const char* icon;
  float iconScale;
};
// The keys are those of the effects in a building's options. An effect that is not listed here,
// such as luck, is no production.
constexpr Yield kYields[] = {{"gph", Purse::Gold, "Icon_Get_Gold.png", 0.7f},
                             {"dph", Purse::Dia, "Icon_Get_Dia.png", 0.6f},
                             {"tvph", Purse::TStone, "Icon_Get_TovelStone.png", 0.6f},
                             {"dsph", Purse::DStone, "Darksoul.png", 0.8f}};

}  // namespace

std::string titleOf(const ObjBuild& building) {
  const std::string name = text("B_" + building.name);
  // Buildings of one tile are shown without a level.
  return building.size == 1 ? name : format("%s Lv.%d", name, building.level);
}

std::optional<Production> productionOf(const std::string& options) {
  std::optional<Production> found;
  for (const Effect& effect : readEffects(options))
    for (const Yield& goods : kYields)
      if (effect.key == goods.option)
        found = {goods.purse, goods.icon, goods.iconScale, truncate(effect.value)};
  // With several productions in the options the last one wins. A value with a fraction is cut to a
  // whole number.
  return found;
}

// --- a site

BluePrintObject::BluePrintObject(int size, Tile tile) : size_(size), tile_(tile) {
  // Anchored at the lower left, so that the position is also the corner from which
  // getBluePrintRect measures.
  setAnchor({0, 0});
  Ptr<Sprite> picture = Sprite::create(format("Btn_%dx%d.png", size, size));
  picture->setAnchor({0, 0});
  add(picture);
}

Rect BluePrintObject::getBluePrintRect() const {
  // A site of 3 tiles is 240 points wide and high.
  const float side = kTile * static_cast<float>(size_);
  return {x(), y(), side, side};
}

// --- a building

BuildObject::BuildObject(TileCastleLayer* owner, ObjBuild* kind, int copy, Tile tile)
    : owner_(owner),
      kind_(kind),
      copy_(copy),
      tile_(tile),
      produces_(kind->period > 0 && productionOf(kind->getOption(-1))) {
  setAnchor({0, 0});
  initBuilding();
  initButton();
  // The signs have to exist by now: schGetReward writes to the timer and the collect button
  // without a test, and only a building that produces has them.
  if (!produces_) return;
  // Once at once, so that the timer is not blank until the first tick.
  schGetReward();
  schedule("schGetReward", 0.1, [this](float) { schGetReward(); });
}

void BuildObject::initBuilding() {
  // A building with a known armature moves; any other gets a still picture.
  if (const std::string alive = "Building_" + kind_->name; Armature::known(alive)) {
    Ptr<Armature> figure = Armature::create(alive);
    figure->play("Animation_Idle");
    picture_ = figure;
  } else {
    picture_ = Sprite::create(kind_->getBuildFile());
  }
  picture_->setAnchor({0, 0});
  // Centres a small one on its tile: a picture 60 wide starts at 10.
  if (kind_->size == 1) picture_->setX((kTile - picture_->size().width) / 2);
  add(picture_, 1, -1, "m_Building");
}

void BuildObject::initButton() {
  const float lower = kind_->size == 1 ? 25 : 0;
  const bool castle = kind_->name == "Castle";
  signs_ = make<Node>();
  // The signs hang over the middle of the picture, at the height given for the kind, except at the
  // castle.
  signs_->setPosition(picture_->x() + picture_->size().width / 2,
                      castle ? kCastleSigns : static_cast<float>(kind_->height));
  add(signs_, 2);
  upgrade_ = makeButton("Btn_BuildingUp.png", 68 - lower, &BuildObject::upgrade);
  signs_->add(upgrade_, 2, -1, "m_Upgrade");
  // The castle keeps store_ at null, and those who use the signs have to allow for that.
  if (!castle) {
    store_ = makeButton("Btn_GoInven.png", 60 - lower, &BuildObject::removeBuilding);
    signs_->add(store_, 1, -1, "m_Inven");
  }
  name_ = makeLabel(22, 2, 50 - lower);
  name_->setText(titleOf(*kind_));
  signs_->add(name_, 0, -1, "Text_Level");
  if (!produces_) return;

  time_ = makeLabel(18, 1, 15);
  signs_->add(time_, 0, -1, "Text_Timer");
  collect_ = makeButton("Btn_GetGoods.png", 0, &BuildObject::getReward);
  // There is a value here, because produces_ was set from the same options.
  const Production goods = *productionOf(kind_->getOption(-1));
  Ptr<Sprite> icon = Sprite::create(goods.icon);
  icon->setScale(goods.iconScale);
  icon->setPosition(kIconAt);
  collect_->add(icon);
  // The three moves add up to 0, so the button bobs without drifting away.
  collect_->run(forever(sequence({moveBy(0.25, {0, -5}), moveBy(0.5, {0, 10}), moveBy(0.25, {0, -5})})));
  signs_->add(collect_, 3, -1, "m_Reward");
}

Ptr<Button> BuildObject::makeButton(const char* picture, float y, void (BuildObject::*act)()) {
  Ptr<Button> button = make<Button>(picture);
  button->setAnchor({0.5f, 0});
  button->setScale(kSignScale);
  button->setPosition(0, y);
  // Signs start hidden, until a touch or a finished period brings them out.
  button->setVisible(false);
  onPress(
      button, [this, act](Widget*) { (this->*act)(); }, kSignPress);
  return button;
}

Ptr<Label> BuildObject::makeLabel(float size, float outline, float y) {
  TextStyle style;
  style.font = "title";
  style.size = size;
  style.outline = outline;
  style.shadowColor = kBlack;
  style.shadow = {2, -2};
  Ptr<Label> label = make<Label>("", style);
  label->setScale(kSignScale);
  label->setPosition(0, y);
  label->setVisible(false);
  return label;
}

// The area of the building by its tiles, not by its picture; the castle has a fixed one that is
// not square.
Rect BuildObject::getBuildRect() const {
  const float side = kTile * static_cast<float>(kind_->size);
  const Size size = kind_->name == "Castle" ? kCastleSize : Size{side, side};
  return {x(), y(), size.width, size.height};
}

// --- what it makes

int64_t BuildObject::secondsLeft() const {
  // The period is in hours, so 1.5 gives 5400 seconds. The result turns negative once the reward
  // is overdue.
  return copy().time + static_cast<int64_t>(kind_->period * 3600) - UtilManager::getServerNowTime();
}

// At exactly 0 seconds it is not due yet; it is one second later.
bool BuildObject::checkReward() const { return produces_ && copy().time > 0 && secondsLeft() < 0; }

void BuildObject::schGetReward() {
  const int64_t now = UtilManager::getServerNowTime();
  // A period that has no start, or one that lies ahead of the server's clock, begins now. Without
  // this the countdown would be wrong or longer than a period.
  if (copy().time <= 0 || copy().time > now) {
    copy().time = now;
    data()->requestBuildEachData(kind_);
  }
  // Stays at 00:00:00 while a reward waits. 3725 seconds read 01:02:05.
  const int64_t left = std::max<int64_t>(secondsLeft(), 0);
  time_->setText(format("%.2lld:%.2lld:%.2lld", left / 3600, left / 60 % 60, left % 60));
  // Written again at each tick, since the level can rise while the building stands.
  name_->setText(titleOf(*kind_));
  collect_->setVisible(checkReward());
}

void BuildObject::getReward() {
  if (!checkReward()) return;
  const Production goods = *productionOf(kind_->getOption(-1));
  // The next period counts from the taking, not from when the reward was due, so time spent
  // waiting earns nothing more. Setting it also makes checkReward false, and a second touch pays
  // nothing.
  copy().time = UtilManager::getServerNowTime();
  data()->plusUserData(goods.purse, goods.amount, kSaveNow);
  data()->requestBuildEachData(kind_);
  collect_->setVisible(false);
  owner_->hub()->rewardPopup({}, {}, goods.amount, goods.icon, text("P_Reward_Gold"));
}

// --- what can be done with it

void BuildObject::clickBuilding() {
  // A reward that is due comes before the signs; it takes another touch to see those.
  if (checkReward()) return getReward();
  showButton(owner_->editing() ? store_.get() : upgrade_.get());
}

void BuildObject::showButton(Node* button) {
  name_->setText(titleOf(*kind_));
  for (Node* sign : std::initializer_list<Node*>{button, name_, time_}) {
    if (sign) showBubble(sign, kShownFor);  // the castle can't be put away, and not all earn something
  }
}

void BuildObject::hideButton() {
  // The collect button is left out, because it shows that something is due and not that the
  // building was touched.
  for (Node* sign : std::initializer_list<Node*>{upgrade_, store_, name_, time_})
    if (sign) sign->setVisible(false);
}

void BuildObject::upgrade() {
  upgrade_->setVisible(false);
  owner_->showUpgradePopup(kind_->name);
}

void BuildObject::removeBuilding() {
  // If the data refuses, the building stays as it is.
  if (!kind_->processCancel(copy_)) return;
  // The node lives on while it fades, and its timer must not go on writing to a copy that has been
  // put away.
  unschedule("schGetReward");
  data()->requestBuildEachData(kind_);
  store_->setVisible(false);
  sounds()->playSoundEffect(Sound::GetItem);
  // The island is told at once, while the picture takes another 0.3 seconds to fade and then
  // removes itself.
  owner_->removeBuilding(this);
  run(sequence({together({fadeOut(kGoneIn), moveBy(kGoneIn, {0, 25})}), removeSelf()}));
}

}  // namespace game
