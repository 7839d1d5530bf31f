/*
 * Draws and grants the rewards of summon boxes at once, then plays them back chest by chest.
 * Requests are split into chests of at most ten boxes, which queue in waiting_; openNext moves the
 * first into shown_, and the end of the opening animation calls showResult, which sends the prizes
 * flying. Each step of the show reads shown_, so the flights of one chest must be stopped before
 * the next takes its place. Asking for more charges her, adds chests to the same queue and goes on
 * with openNext, which closes the screen once nothing waits.
 */
#include "game/shop/SummonBoxLayer.h"

#include <algorithm>

#include "engine/Director.h"
#include "engine/Format.h"
#include "game/core/Numbers.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"
#include "game/ui/Artwork.h"
#include "game/ui/Buttons.h"
#include "game/ui/Effects.h"
#include "game/ui/Pictures.h"
#include "game/ui/PopUpUI.h"

namespace game {

namespace {

// Also the number of SummonItem10 places. A full chest has an eleventh slot, the bonus, whose
// index is therefore equal to this.
constexpr int kMostBoxes = 10;
constexpr int kCloses = 1;  // the tag of the action that closes it in the end
constexpr Vec2 kChest{568, 320}, kFliesFrom{568, 495}, kBonusAt{993, 320};
constexpr float kRow = 450, kGap = 180;  // above the open chest, wide enough for the names
// In seconds. A flight takes 0.4, so one prize has landed before the next sets off; the eleventh
// starts after 5.
constexpr double kNextAfter = 0.5, kClosesAfter = 30;
constexpr double kSale = 0.95;
constexpr float kPurse = 39;  // its icon, as wide in every currency

struct Kind {
  const char* product;
  Purse purse;  // pays for one more, whichever the shop's table takes for the first
  int price;    // when the shop has none
  const char* skin;
  const char* quest;
  const char* icon;
};
// Ten rare boxes have a price of their own.
constexpr const char* kTenRare = "g_rare10";

// Indexed by the kind of box, so the rows must keep the order of the kBox numbers. The empty first
// row answers for unknown kinds, and its null skin and quest are tested where they are used.
constexpr Kind kKinds[] = {{},
                           {nullptr, Purse::None, 0, "normal", nullptr, nullptr},
                           {"m_box", Purse::Mileage, 50, "premium", nullptr, "Icon_Mileage.png"},
                           {"g_normal", Purse::Gold, 5000, "normal", "DBoxNor", "Gold.png"},
                           {"g_rare", Purse::Dia, 250, "rare", "DBoxRare", "dia.png"},
                           {"g_tovel", Purse::Dia, 100, "Tovel", nullptr, "dia.png"},
                           {"g_guildbox", Purse::GMedal, 50, "rare", nullptr, "GuildMedal.png"}};

const Kind& of(int kind) { return kind >= kBoxMap && kind <= kBoxGuild ? kKinds[kind] : kKinds[0]; }

// Some kinds have one colour whatever their grade. The rest go by grade, which indexes kByGrade
// and so must match the order of BoxPrize::Grade.
Color colorOf(const BoxPrize& prize) {
  constexpr Color kHero{255, 86, 255}, kRare{38, 192, 255}, kLegend{255, 206, 0};
  constexpr Color kByGrade[] = {kWhite, kRare, kHero, kLegend};
  switch (prize.kind) {
    case BoxPrize::Dia:
      return kRare;
    case BoxPrize::TovelStone:
    case BoxPrize::Pet:
      return kHero;
    case BoxPrize::Equipment:
      return kLegend;
    default:
      return kByGrade[prize.grade];
  }
}

Piece pieceOf(const BoxPrize& prize) {
  if (!prize.pieces) return Piece::None;
  if (prize.kind == BoxPrize::Pet) return Piece::Pet;
  return prize.kind == BoxPrize::Treasure ? Piece::Treasure : Piece::Fish;
}

}  // namespace

SummonBoxLayer::SummonBoxLayer(MasterScene* hub) : Screen("Csb/SummonBoxLayer.csb"), hub_(hub) {
  // Remembered now, because fly() moves these sprites and their places in the layout could not be
  // read from them afterwards.
  for (int i = 1; i <= kMostBoxes; ++i)
    places_.push_back(root()->find(format("SummonItem10_%d", i))->position());
  Ptr<Skeleton> chest =
      Skeleton::create(artwork()->getEffectSkeletonDataCache("Ani/Effect_Treasure_Open.json"));
  chest_ = chest;
  chest->setPosition(kChest);
  chest->onComplete = [this](const std::string& animation) {
    // Only the end of the opening starts the results; the looping animation set below must not
    // start them again.
    if (animation != "animation_open") return;
    chest_->setAnimation("animation_open2", true);
    showResult();
  };
  root()->find("Panel_SummonBox_Resault")->add(chest, 1);
  buttons(this, root(),
          {{"Panel_SummonBox_Resault/Button_Ok", &SummonBoxLayer::openNext},
           {"Panel_SummonBox_Resault/Button_MoreSummon", &SummonBoxLayer::askAgain}});
}

// Counts from 0: 0 to 9 are SummonItem10_1 to SummonItem10_10, and 10 is the sprite of the bonus.
Sprite* SummonBoxLayer::place(size_t number) const {
  return root()->find<Sprite>(number < kMostBoxes ? format("SummonItem10_%d", static_cast<int>(number) + 1)
                                                  : "SummonItem1");
}

void SummonBoxLayer::showSummonBox(SummonBox boxes) {
  boxes.count = std::max(boxes.count, 1);
  drawBoxes(boxes);
  // Only the first call starts the show. Later ones just add to the queue, which openNext works
  // off. The drawing comes first, as openNext would close on an empty queue.
  if (!std::exchange(showing_, true)) openNext();
}

void SummonBoxLayer::drawBoxes(const SummonBox& boxes) {
  // 25 boxes make chests of 10, 10 and 5. Each keeps the full count of 25, because cost() and
  // another round are about all of them together.
  for (int left = boxes.count; left > 0; left -= kMostBoxes) {
    Chest& chest = waiting_.emplace_back(Chest{boxes});
    chest.slots = drawSummonBoxes(boxes.kind, std::min(left, kMostBoxes));
    // Granted one by one, so a pet that is new in one slot counts as a duplicate in a later one.
    for (SummonSlot& slot : chest.slots) grantSummonSlot(boxes.kind, slot, chest.newPets);
  }
  achievements()->addAchieveCount("Lotto", boxes.count, kSaveLater);
  if (of(boxes.kind).quest) achievements()->addQuestCount(of(boxes.kind).quest, boxes.count, kSaveLater);
  // Comes last, when the rewards and counts put off with kSaveLater are complete.
  ledger()->sendOwed();
}

// No more than ten at a time; when all have been seen, it closes.
void SummonBoxLayer::openNext() {
  // The buttons lead here as well as the timer; one left running would cut the next chest short.
  stopAction(kCloses);
  if (waiting_.empty()) return close();
  shown_ = std::move(waiting_.front());
  waiting_.pop_front();
  // The <= takes in the bonus sprite. Stopping its actions matters as much as hiding it, since a
  // flight left over would land with a number that belongs to the old shown_.
  for (size_t i = 0; i <= kMostBoxes; ++i) {
    place(i)->stopActions();
    place(i)->setVisible(false);
  }
  for (const char* part : {"Sprite_Bonus", "Button_Ok", "Button_MoreSummon"})
    root()->find(part)->setVisible(false);
  root()->find<Text>("Text_Resault")->setText(text("T_Up_Gacha"));
  if (of(shown_.kind).skin) chest_->setSkin(of(shown_.kind).skin);
  chest_->setAnimation("animation_open", false);
}

// --- the results

void SummonBoxLayer::showResult() {
  sounds()->playSoundEffect(Sound::BoxOpens);
  root()->find<Text>("Text_Resault")->setText(text("T_SB_Result"));
  for (size_t i = 0; i < shown_.slots.size(); ++i) fly(place(i), shown_.slots[i], i);
  // The button otherwise comes with the last flight, and here there is none.
  if (shown_.slots.empty()) showButton();
  run(sequence({delay(kClosesAfter), call([this] { openNext(); })}))->tagged(kCloses);
}

Vec2 SummonBoxLayer::target(size_t number) const {
  if (number == kMostBoxes) return kBonusAt;
  const size_t shown = shown_.slots.size();
  // The count includes the bonus. Up to five prizes stand in a row centred on the chest: three are
  // at x 388, 568 and 748.
  if (shown > 5) return places_[number];
  return {kChest.x - kGap / 2 * (shown - 1) + kGap * number, kRow};
}

void SummonBoxLayer::fly(Sprite* place, const SummonSlot& slot, size_t number) {
  place->setZ(2);
  // The sprites are used again for each chest and still have the place, scale and turn of their
  // last landing.
  place->setPosition(kFliesFrom);
  place->setScale(0.2f);
  place->setRotation(0);
  place->setVisible(false);
  place->setPicture(slot.icon);
  label(place, slot);
  // The first leaves at once, the fourth after 1.5 seconds. On the way it turns three times.
  Actions way{delay(number * kNextAfter), show(), call([] { sounds()->playSoundEffect(Sound::GetItem); }),
              together({moveTo(0.4, target(number)), scaleTo(0.2, 1.1f), rotateBy(0.2, 1080)}),
              call([this, place, number] { land(place, number); })};
  // Steps of their own: a new pet holds the rest of the sequence until it has been seen.
  if (number + 1 == shown_.slots.size()) way.push_back(call([this] { showButton(); }));
  place->run(sequence(way));
}

void SummonBoxLayer::land(Sprite* place, size_t number) {
  const SummonSlot& slot = shown_.slots[number];
  // The glow is for whole treasures, pets and equipment, not for pieces or amounts.
  place->find("Ani_Get_FinishedItem")->setVisible(!slot.prize.pieces && !slot.prize.isCounted());
  if (number + 1 == shown_.slots.size()) flash(this, target(number), 2);
  presentPets(slot);
}

void SummonBoxLayer::label(Sprite* place, const SummonSlot& slot) {
  const bool piece = slot.prize.pieces, amount = slot.prize.isCounted();
  TextStyle heavy;  // thin letters of some colours can't be read on the box's rays
  heavy.font = "Common/Fonts/LILITAONE-REGULAR.TTF";
  heavy.size = 18;
  heavy.outline = 2;

  // Works on a copy of the style, so that the width and alignment set here don't reach the count
  // label below.
  Label* name = childOf<Label>(place, "Text_Name", 1, [style = heavy]() mutable {
    style.align = Align::Center;
    style.area = {140, 65};
    Ptr<Label> made = make<Label>("", style);
    made->setPosition(50, -30);
    return made;
  });
  name->setText(piece ? text(slot.text) + " " + text("txt_piece") : text(slot.text));
  name->setColor(colorOf(slot.prize));

  Label* count = childOf<Label>(place, "Text_Count", 1, [&heavy] {
    Ptr<Label> made = make<Label>("", heavy);
    made->setAnchor({1, 0.5f});
    made->setPosition(92, 19);
    return made;
  });
  // Gold shows as "500", pieces as "x35". A whole prize has its count hidden.
  count->setText(format(amount ? "%d" : "x%d", slot.count));
  count->setVisible(amount || piece);

  markPiece(place, pieceOf(slot.prize));

  childOf<Armature>(place, "Ani_Get_FinishedItem", -1, [place] {
    Ptr<Armature> glow = Armature::create("Ani_Get_FinishedItem");
    glow->setPosition(place->size().width / 2, place->size().height / 2);
    glow->play("Animation1");
    return glow;
  })->setVisible(false);
}

// A new pet has the screen to itself; the rest waits in the air.
void SummonBoxLayer::presentPets(const SummonSlot& slot) {
  const auto pet = shown_.newPets.find(slot.text);
  // A later slot may hold the same pet as pieces and would match the name too, but only the whole
  // one is presented.
  if (pet == shown_.newPets.end() || slot.prize.pieces) return;
  // Paused before the effect starts, so that the effect itself runs on.
  paused_ = Director::get().actions().pauseRunning();
  hub_->showPetEffect(pet->first, pet->second, true);
}

// Empties the list as it resumes, so a second call has nothing left to resume.
void SummonBoxLayer::resumeSummon() { Director::get().actions().resumeRunning(std::exchange(paused_, {})); }

// --- more of the same

// One function for showing, testing and charging.
int SummonBoxLayer::cost() const {
  auto priceOf = [](const char* product) {
    const ShopInfo* info = player()->dataShopInfo.findShopInfoData(product);
    return info ? info->getMoneyAmount() : 0;
  };
  // This is the price of all ten together, so it isn't multiplied by the count.
  if (shown_.kind == kBoxRare && shown_.count == kMostBoxes && priceOf(kTenRare) > 0)
    return static_cast<int>(priceOf(kTenRare) * kSale);
  const double price = priceOf(of(shown_.kind).product);
  // Rounded down for one box, then multiplied: at 250 each, one costs 237 and three cost 711.
  return static_cast<int>((price > 0 ? price : of(shown_.kind).price) * kSale) * shown_.count;
}

void SummonBoxLayer::showButton() {
  bool ten = shown_.slots.size() > kMostBoxes;
  bool more = shown_.again && shown_.kind != kBoxMap && shown_.kind != kBoxTovel;
  root()->find("Sprite_Bonus")->setVisible(ten);
  Widget* button = root()->find<Widget>("Button_MoreSummon");
  button->setVisible(more);
  if (more) {
    Sprite* goods = childOf<Sprite>(button, "Sprite_Goods", 1, [] {
      Ptr<Sprite> made = make<Sprite>();
      made->setPosition(68, 39);
      return made;
    });
    goods->setPicture(of(shown_.kind).icon);
    // Brings icons of different sizes to the same width: one of 78 is halved.
    goods->setScale(kPurse / goods->size().width);
    button->find<Text>("Text_More")->setText(text("T_SB_More"));
    button->find<Text>("Text_Cost")->setText(UtilManager::numberWithComma(cost()));
    button->find<Text>("Text_Cost_0")->setText(text(ten ? "T_SB_Bonus" : "T_SB_Sale"));
  }
  Widget* ok = root()->find<Widget>("Button_Ok");
  ok->setVisible(true);
  ok->setX(more ? 719.5f : 568);
  ok->find<Text>("Text_Ok")->setText(text("T_OK"));
}

// While she reads the question, the boxes don't close by themselves.
void SummonBoxLayer::askAgain() {
  stopAction(kCloses);
  if (!hub_->canPay(of(shown_.kind).purse, cost())) return;
  hub_->defaultPopup(bind(this, &SummonBoxLayer::answer, false), bind(this, &SummonBoxLayer::answer, true),
                     text("T_SB_Summon"), PopUpUI::YesNo);
}

// Only while the chest that was asked about is still shown: the next one is to be seen first.
void SummonBoxLayer::answer(bool more) {
  // The button's visibility serves as the mark, because openNext hides it before another chest
  // appears.
  if (!root()->find("Button_MoreSummon")->visible()) return;
  // Tested again, as her purse may have changed while the question was open.
  if (more && hub_->canPay(of(shown_.kind).purse, cost())) {
    data()->pay(of(shown_.kind).purse, cost(), kSaveLater);
    // Must run while shown_ is still the chest asked about, as does the charge above. The new
    // chests go behind those already waiting.
    drawBoxes(shown_);
  }
  openNext();
}

}  // namespace game
