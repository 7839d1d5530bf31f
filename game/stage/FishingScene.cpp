// The angler with his line, drops, effects, pause, "Again" and popups.
#include "game/stage/FishingScene.h"

#include <algorithm>

#include "engine/Director.h"
#include "engine/Format.h"
#include "engine/Random.h"
#include "game/core/Device.h"
#include "game/core/ExitReason.h"
#include "game/core/NativeManager.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/data/DataTrePet.h"
#include "game/player/StatsManager.h"
#include "game/player/UserData.h"
#include "game/stage/GoodsObject.h"
#include "game/stage/Hook.h"
#include "game/stage/Player.h"
#include "game/stage/VRope.h"
#include "game/sync/DataManager.h"
#include "game/ui/Buttons.h"
#include "game/ui/Effects.h"

namespace game {

namespace {

constexpr size_t kBursts = 5;
constexpr double kSlowMotion = 0.0015;   // the world's speed; 1 is normal
constexpr double kCameraThere = 0.0001;  // seconds at that speed: a few frames
constexpr double kCameraBack = 0.1;

// Null for a piece of a pet or a treasure, which is no amount.
int64_t* counterOf(Takings& takings, int goods) {
  switch (goods) {
    case kGoodsGold:
      return &takings.gold;
    case kGoodsDia:
      return &takings.dia;
    case kGoodsTStone:
      return &takings.tstone;
    case kGoodsDStone:
      return &takings.dstone;
    default:
      return nullptr;
  }
}

void addPiece(int type, int number) {
  ObjTrePet* record = recordOfPiece(type, number);
  // A piece without a record is passed over silently.
  if (!record) return;
  record->setCount(record->getCount() + 1);
  data()->requestSavePetTreasureData(record, type >= kGoodsPetLoveDragon ? kSavePets : kSaveTreasures);
}

}  // namespace

FishingScene::FishingScene(std::string_view layout, Depths depths)
    : depths_(depths), layout_(centredLayout(layout)) {
  add(layout_, depths.hud);
  hud_ = panel("Panel_UI");
  pausePanel_ = panel("Panel_Pause");
  hud_->setWakeful(true);
  setKeyboardEnabled(true);
}

// Otherwise the next scene would run in slow motion when she leaves this one in a close-up.
FishingScene::~FishingScene() { Director::get().scheduler().setTimeScale(1); }

// Has to run before the line is drawn or the game paused, since both use the angler, the hook and
// the line without asking whether they exist.
void FishingScene::buildAngler(Vec2 place, Vec2 hookPlace) {
  angler_ = add(make<Player>(this), depths_.angler);
  angler_->valueInit(place);
  hook_ = add(make<Hook>(this, hookPlace), depths_.line);
  line_ = add(make<VRope>(this), depths_.line);
}

void FishingScene::straightenFishLine() { line_->resetWithPoints(angler_->getPolePoint(), hook_->tip()); }

void FishingScene::drawFishLine(bool force) {
  line_->updateWithPoints(angler_->getPolePoint(), hook_->tip(), force);
  line_->updateSprites(force);
}

// --- drops

void FishingScene::dropGoods(int type, int value, Vec2 start, bool fromPet) {
  Ptr<GoodsObject> goods = make<GoodsObject>(type, value, start);
  // Goods that can't be created are dropped here, before the scene or the list knows of them.
  if (!goods->createGoods(this, fromPet)) return;
  add(goods, depths_.goods);
  goods_.push_back(goods);
}

void FishingScene::collectGoods() {
  for (const Ptr<GoodsObject>& goods : goods_) {
    if (goods->isRemoved()) continue;
    // The caption of an end pauses the game before this runs, so the goods stand still and must be
    // woken to fly.
    goods->resumeBranch();
    goods->CatchGoods(1);
  }
}

// Pieces are the player's at once, not only at the end of the run.
void FishingScene::catchGoods(int type, int value) {
  if (int64_t* counter = counterOf(won_, type))
    *counter += value;
  else
    addPiece(type, value);
}

void FishingScene::payTakings() {
  // Works on a copy. What is still on its way joins won_ only when it is caught, and adding it
  // here as well would count it twice. With 100 gold won and 20 on its way, 120 are paid; once
  // those 20 have arrived and 10 more are won, the next call pays 10.
  Takings all = won_;
  for (const Ptr<GoodsObject>& goods : goods_) {
    if (goods->isPaid() || goods->type() >= kGoodsFever) continue;  // surprises are for the run alone
    if (int64_t* counter = counterOf(all, goods->type())) {
      *counter += goods->value();
    } else {
      // Pieces have no running total to compare with, so they are booked now and marked as paid,
      // which makes a later call skip them.
      addPiece(goods->type(), goods->value());
      goods->payAhead();
    }
  }
  all.score = withBonus(all.score, scoreBonus());
  // What a bonus has paid stays, also when it has run out since.
  all.gold = std::max(withBonus(all.gold, goldBonus()), paid_.gold);
  // Only the difference to the last payment goes out. If 200 gold with a bonus of 10 percent have
  // paid 220 and the bonus then ends, the total stays 220 and nothing is taken back.
  payCatch({.gold = all.gold - paid_.gold,
            .dia = all.dia - paid_.dia,
            .tstone = all.tstone - paid_.tstone,
            .dstone = all.dstone - paid_.dstone});
  // Keeps the totals with their bonuses; forgetting this step would pay everything again at the
  // next call.
  paid_ = all;
}

float FishingScene::scoreBonus() const { return stats()->getNowScoreData(); }

float FishingScene::goldBonus() const { return stats()->getNowGoldData(); }

void FishingScene::removeGoodsObject(GoodsObject* goods) { std::erase(goods_, goods); }

// --- effects

void FishingScene::showSpark(Node* parent, Vec2 place) {
  Ptr<Skeleton> spark = Skeleton::create("Ani/Effect_Boss_Atack.json", "Ani/Effect_Boss_Atack.atlas");
  spark->setPosition(place);
  // One of four quarter turns, so that the same spark looks different from blow to blow.
  spark->setRotation(Random::range(1, 4) * 90.0f);
  spark->setAnimation("animation", false);
  spark->run(sequence({delay(0.5), removeSelf()}));
  parent->add(spark, 1);
}

void FishingScene::closeUp(Vec2 shift) {
  // The camera's move is slowed as well, hence its tiny duration: 0.0001 seconds at a speed of
  // 0.0015 take about 0.07 real seconds.
  Director::get().scheduler().setTimeScale(kSlowMotion);
  run(together({moveTo(kCameraThere, shift), scaleTo(kCameraThere, kCloseUp)}));
}

void FishingScene::endCloseUp(const std::function<void()>& then) {
  // Normal speed comes first, because the way back is measured in normal seconds; in slow motion
  // its 0.1 would last over a minute. An approach that is still running is then stopped, so that
  // it can't pull against the return.
  Director::get().scheduler().setTimeScale(1);
  stopActions();
  run(sequence({together({moveTo(kCameraBack, {}), scaleTo(kCameraBack, 1)}), call(then)}));
}

void FishingScene::buildBursts(const char* file, int z) {
  // Built in advance and hidden; showBurst() only lends them out in turn.
  for (size_t i = 0; i < kBursts; ++i) {
    bursts_.push_back(add(Skeleton::create(format("Ani/%s.json", file), format("Ani/%s.atlas", file)), z));
    bursts_.back()->setVisible(false);
  }
}

void FishingScene::showBurst(Vec2 position, const char* animation, double seconds) {
  Skeleton* burst = bursts_[nextBurst_];
  // Needs buildBursts() to have run, since the turn is taken modulo the number of bursts. With
  // five of them the sixth call takes over the first, even if it is still visible.
  nextBurst_ = (nextBurst_ + 1) % bursts_.size();
  burst->setVisible(true);
  burst->setPosition(position - Vec2{static_cast<float>(Random::range(-20, 20)), 50});
  // Drops the hiding that an earlier use has left behind, which would cut the new burst short.
  burst->stopActions();
  burst->setAnimation(animation, false);
  burst->run(sequence({delay(seconds), hide()}));
}

// --- pause. Timers run on, and each looks for itself whether the game is paused.

std::vector<Node*> FishingScene::actors() const {
  std::vector<Node*> all{angler_, line_, hook_};
  all.insert(all.end(), goods_.begin(), goods_.end());
  all.insert(all.end(), bursts_.begin(), bursts_.end());
  return all;
}

void FishingScene::gamePause() {
  std::vector<Node*> above;
  for (const char* name : {"PopUpUI", "StoryLayer"})
    if (Node* shown = child(name)) above.push_back(shown);
  // Popups are left out so that they keep moving above the still picture. The nodes that were
  // running are remembered, and goOn() wakes just these.
  pausedNodes_ = Director::get().actions().pauseRunning(above);
  paused_ = true;
  // The game counts as paused by now, so the line needs force to be drawn to the hook's last
  // place.
  drawFishLine(kByForce);
  for (Node* actor : actors()) actor->pauseBranch();
}

void FishingScene::gameResume() {
  if (!pausePanel_->visible()) goOn();
}

void FishingScene::goOn() {
  // The list is emptied as it is handed over, so a second call wakes nobody twice.
  Director::get().actions().resumeRunning(std::exchange(pausedNodes_, {}));
  // A derived scene may keep its clocks standing although the actors move again.
  paused_ = standsStill();
  for (Node* actor : actors()) actor->resumeBranch();
  hud_->setVisible(true);
}

void FishingScene::showOption(bool show) {
  // Asking for what is already so does nothing. Opening needs mayPause(); closing is possible in
  // any phase.
  if (show == pausePanel_->visible() || (show && !mayPause())) return;
  // Must come before the pause or resume below: gameResume() refuses as long as this panel is
  // visible.
  pausePanel_->setVisible(show);
  pausePanel_->find("Button_Exit")->ignoreTouches(kSeen);
  show ? gamePause() : gameResume();
  show ? sounds()->pauseSound() : sounds()->resumeSound();
}

// Set directly, since reach() never goes back. From here on isRunning() is false, which by default
// also bars the pause menu and the finger.
void FishingScene::endPlay() { phase_ = Phase::Still; }

Widget* FishingScene::showResult(bool lost) {
  Widget* result = panel("Panel_Result");
  result->find("Confetti")->setVisible(!lost);
  result->find("Ribbon")->setVisible(!lost);
  result->find("Plate")->setVisible(lost);
  result->find<Text>("Text_Result")->setTextColor(lost ? kWhite : kNavy);
  result->setVisible(true);
  result->find("Button_Restart")->ignoreTouches(kSeen);
  showBonuses(result, scoreBonus(), stats()->getNowDiaData(), goldBonus());
  showRestartPrice();
  // The price is looked up again every second, as hearts that arrive may change who pays.
  schedule("showRestartPrice", 1, [this](float) { showRestartPrice(); });
  return result;
}

// --- "Again"

// Hearts come meanwhile, and pay the next run.
void FishingScene::showRestartPrice() {
  Widget* result = panel("Panel_Result");
  // Due hearts are added before the price is asked, so that it already takes them into account.
  data()->addDueHearts();
  const Price price = priceAgain();
  result->find("Icon_Heart")->setVisible(price.hearts);
  result->find("Icon_Dia")->setVisible(!price.hearts);
  result->find<Text>("Text_Restart_Need")->setText(format("-%d", price.amount));
}

void FishingScene::checkGameReStart() {
  // Brings the label up to date first, so that the player is charged what she sees.
  showRestartPrice();
  const Price price = priceAgain();
  if (price.hearts) return restart();
  // Having exactly the price is enough: at a price of 10, 9 dia lead to the shop and 10 to the
  // question. Hearts are spent without asking.
  if (player()->getDia() < price.amount) return showShopPopup();
  ask({}, bind(this, &FishingScene::restart), format(text("T_GS_IsSpendDia"), price.amount), PopUpUI::YesNo);
}

void FishingScene::showShopPopup() {
  ask({}, bind(this, &FishingScene::GoToDia), text("P_NoDia"), PopUpUI::YesNo);
}

// --- popups

PopUpUI* FishingScene::popup(PopUpUI::Choice cancel, PopUpUI::Choice confirm, const std::string& message,
                             int kind) {
  // The scene keeps the popup alive; callers who remember it hold a weak pointer, which turns
  // empty when it closes.
  Ptr<PopUpUI> popup = make<PopUpUI>();
  popup->defaultPopup(std::move(cancel), std::move(confirm), message, kind, false);
  popup->showOn(this, depths_.popup);
  return popup;
}

void FishingScene::ask(PopUpUI::Choice cancel, PopUpUI::Choice confirm, const std::string& message,
                       int kind) {
  popup(std::move(cancel), std::move(confirm), message, kind);
}

void FishingScene::warningPopup() {
  // The flag is set only when no popup stands in the way, because the exchange comes last. Once
  // set, it silences further calls until schCheckConnect() clears it.
  if (exitPopup_ || networkPopup_ || std::exchange(toldToWait_, true)) return;
  networkPopup_ = popup({}, {}, data()->whyWaiting(), PopUpUI::Ok);
  schedule("schCheckConnect", 0.1, [this](float) { schCheckConnect(); });
}

// The run stays in its pause menu, from which she may leave. Who wants to go on is told again why she can't.
void FishingScene::schCheckConnect() {
  toldToWait_ = data()->isWaiting();
  if (!toldToWait_) return unschedule("schCheckConnect");
  // While the game is paused the check just goes on looking. As soon as the run continues and the
  // wait isn't over, the menu opens again.
  if (!isRunning() || paused_) return;
  showOption(true);
  // Cleared so that warningPopup() doesn't take the player for already told.
  toldToWait_ = false;
  warningPopup();
}

void FishingScene::gameExitWithPopup(int code) {
  // Code 0, a needed update and a second reason while the first is still shown open no popup here.
  if (code == 0 || code == kUpdateNeeded || exitPopup_) return;
  phone()->igawPrepareEndPopup();
  // Both choices end the game, so it doesn't matter how the popup is answered.
  PopUpUI* last = popup(&UtilManager::finishGame, &UtilManager::finishGame, exitReason(code), PopUpUI::Ok);
  last->mustBeRead();
  exitPopup_ = last;
}

}  // namespace game
