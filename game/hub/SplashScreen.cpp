#include "game/hub/SplashScreen.h"

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Format.h"
#include "game/core/GameConfig.h"
#include "game/core/GameData.h"
#include "game/core/NativeManager.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/hub/LocaleLayer.h"
#include "game/hub/SupportMail.h"
#include "game/ui/Buttons.h"

namespace game {

namespace {

constexpr Vec2 kLogo{276, 518};
constexpr const char* kLogos[] = {"Common/Title_kr.png", "Common/Title_en.png", "Common/Title_jp.png",
                                  "Common/Title_cn.png", "Common/Title_tw.png"};
constexpr int kFrontZ = 4, kLocaleZ = 6;
constexpr double kAsksAgainAfter = 0.5;  // seconds
constexpr Press kQuiet{0.9f, 1, Sound::None}, kQuietLarge{1.25f, 1.3f, Sound::None};

// Who can keep the player's account.
struct Provider {
  const char* button;
  bool (NativeManager::*ask)(NativeManager::SignInOver over);
};
constexpr Provider kProviders[] = {
    {"Button_Google", &NativeManager::loginGoogle},
    {"Button_Facebook", &NativeManager::loginFacebook},
    {"Button_Apple", &NativeManager::loginApple},
    {"Button_Guest", &NativeManager::loginGuest},
};

Widget* openFront(Node* parent, const char* layout) { return parent->add(centredLayout(layout), kFrontZ); }

}  // namespace

Ptr<Scene> SplashScreen::createScene() { return make<Scene>(make<SplashScreen>()); }

SplashScreen::SplashScreen() : StartScreen("Csb/TitleScene.csb") {
  phone()->sendBare("getInitialData");
  // The live server is asked first; its answer may lead to the other one.
  GameData::SaveGameData(DB_TESTMODE, false);
  initTitle();
  phone()->startInitProcess();
  startNext();
  sounds()->playBGM(Music::Title);
}

void SplashScreen::initTitle() {
  Ptr<Sprite> logo = Sprite::create(kLogos[phone()->getDBLocale()]);
  logo->setPosition(kLogo);
  root()->add(logo, 0, -1, "Logo");
  root()->find<Text>("Text_Ver")->setText(phone()->getVersionLine());
}

// Who goes on without knowing who she is, or what she has, becomes somebody else and writes over her own. On
// a full phone a new player has nothing to read yet.
void SplashScreen::unreadablePopup() {
  const std::string words =
      GameData::isFull() ? text("P_NoRoom") : format(text("T_Sl_Unreadable"), Files::writable());
  log(words);
  endWith(words);
}

// Nothing can be done about it here, so the message only leads out of the game.
void SplashScreen::endWith(const std::string& words) {
  auto quit = [] { Director::get().end(); };
  popup(words, PopUpUI::Ok, quit, quit)->mustBeRead();
}

void SplashScreen::startNext() {
  if (front_) front_->removeFromParent();
  front_ = nullptr;
  if (phone()->DeviceId.empty() || !GameData::isReadable()) return unreadablePopup();
  if (GameData::LoadGameData(DB_TERMS) == "NO") return initTerms();
  if (phone()->isGuestId() && GameData::LoadGameData(DB_SIGN) == "NO") return initLogin();
  phone()->showNotice();
  initLoading();
}

// --- the papers

void SplashScreen::initTerms() {
  front_ = openFront(this, "Csb/TermsLayer.csb");
  buttons(this, front_,
          {{"Button_Terms_1", [] { phone()->openURL(GameConfig::TERMS_ADDR); }},
           {"Button_Terms_2", [] { phone()->openURL(GameConfig::POLICY_ADDR); }},
           {"Button_Agree", &SplashScreen::agree},
           {"Button_Locale", &SplashScreen::openLocales}},
          kQuiet);
}

void SplashScreen::agree() {
  GameData::SaveGameData(DB_TERMS, "YES");
  startNext();
}

// --- the sign-in

void SplashScreen::initLogin() {
  front_ = openFront(this, "Csb/LoginLayer.csb");
  const char* between = phone()->getDBLocale() == kJapanese ? "" : "\n";
  front_->find<Text>("Text_Caution")->setText(text("T_Sl_Caution") + between + text("T_Sl_Caution2"));
  for (int i = 0; i < static_cast<int>(std::size(kProviders)); ++i)
    onPress(front_->find<Widget>(kProviders[i].button), weakly(this, [this, i](Widget*) { signIn(i); }),
            kQuietLarge);
  buttons(this, front_,
          {{"Button_CS", [] { openSupportMail("[BRONTAVEL]Feedback(Account)"); }},
           {"Button_Locale", &SplashScreen::openLocales}},
          kQuiet);
}

void SplashScreen::signIn(int provider) {
  provider_ = provider;
  unschedule("askAgain");
  const auto ask = kProviders[provider].ask;
  if (!(phone()->*ask)(bind(this, &SplashScreen::signedIn))) popup(text("P_AppleLogin"));
}

// A phone that wasn't ready is asked again. After a failure the player chooses anew.
void SplashScreen::signedIn(SignIn answer) {
  if (answer == SignIn::NotReady)
    return once("askAgain", kAsksAgainAfter, [this](float) { signIn(provider_); });
  if (answer == SignIn::Failed) return;
  phone()->playAs(phone()->Account);
  startNext();
}

// The choice of a language takes the place of the papers.
void SplashScreen::openLocales() {
  Ptr<Node> papers = front_->find("Panel_Front");
  Ptr<LocaleLayer> locales = make<LocaleLayer>(nullptr);
  locales->onClose = [papers] { papers->setVisible(true); };
  papers->setVisible(false);
  locales->openOn(this, kLocaleZ, "LocaleLayer");
}

}  // namespace game
