#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Json.h"
#include "game/core/Service.h"

namespace game {

// The game's languages, as stored and as numbered in tables.
enum LocaleId { kKorean = 0, kEnglish = 1, kJapanese = 2, kChinese = 3, kTaiwanese = 4 };

// How a sign-in ended. A phone that wasn't ready may be asked again.
enum class SignIn { Done, NotReady, Failed };

// The door to the phone's own side: sign-in, advertisements, notifications, permissions. Every call only
// sends a message; an answer comes later, to the function that was given or into the members below.
class NativeManager : public Service<NativeManager> {
 public:
  // Asks the phone who and what it is; DeviceId and the version are there a frame later.
  NativeManager();
  ~NativeManager() override;

  std::string AppVersion, DeviceId, GameServiceId;
  std::string Account;       // that the last sign-in gave
  int AppVersionNumber = 0;  // 1.2.3 is 10203
  bool NoticeExist = false;
  bool UnityAdsAvailable = false, ChartboostAvailable = false;

  struct {
    bool AccountPermissionGranted = false, StoragePermissionGranted = false;
    bool PermissionAlarm = false, PermissionSettingAlarm = false;
    // Refused: explain it and ask again. The setting ones: refused for good. The screen takes them back.
    bool AccountPermissionAlarm = false, AccountPermissionSettingAlarm = false;
    bool StoragePermissionAlarm = false, StoragePermissionSettingAlarm = false;
  } PermissionFlags;

  std::vector<int> OfferWallRewardQuantities;
  std::vector<bool> OfferWallRewardResults;

  // --- who plays
  // The account, or for a guest the device.
  std::string getUserId() const;
  bool isGuestId() const;
  void setRegisterUserId();
  // Who plays from the next login on.
  void playAs(const std::string& account);
  // The phone's next answer goes to who asked last. One that comes when nobody waits any more changes
  // nothing. False where this device has no such sign-in.
  using SignInOver = std::function<void(SignIn)>;
  bool loginGuest(SignInOver over);
  bool loginGoogle(SignInOver over);
  bool loginFacebook(SignInOver over);
  bool loginApple(SignInOver over);
  void giveUpLogin() { signInOver_ = nullptr; }

  // --- the build and the device
  const std::string& getVersion() const { return AppVersion; }
  std::string getVersionLine() const;  // "Ver 1.0.0[android]", as the title and the settings show it
  std::string getOsType() const { return "android"; }
  std::string getOsTypeByLog() const { return "android"; }
  static std::string getLocale();  // the device's language code

  // --- the game's language: the stored one; the first call settles it by the device's
  int getDBLocale();
  std::string getDBLocaleLog();
  void setDBLocale(int id);
  int getSystemLocale() const;

  // --- the device's services
  void getInitialData();
  // Web pages, store pages and mail only.
  bool openURL(std::string_view url);
  void copyToClipboard(std::string_view text);
  // Builds the game anew.
  void restartGame();
  void vibrate(float seconds);

  // Nothing that is less than 11 seconds away, and nothing while notifications are off.
  void localPush(int seconds, std::string_view message, int index);
  void cancelPush(int index);
  // Tells the phone the state after the switch; the caller stores it.
  void togglePush();

  // 80 the settings page, 81 the account, 82 the storage.
  void requestPermissions(int type);
  void checkPermissions(int type);
  void goApplicationSetting(int type);

  void checkUnityAdsAvailable();
  void checkChartboostAvailable();
  // Told once, whether the film was seen to its end.
  using FilmOver = std::function<void(bool seen)>;
  void showUnityAds(FilmOver over);
  void showChartboost(FilmOver over);
  void showAdPopcorn();

  // --- the phone's store. Whoever takes deliveries says so here; what was paid while nobody did comes again
  // with restorePurchases(), and as often until it is finished.
  std::function<void(const std::string& product, const std::string& receipt)> onPurchase;
  void buyProduct(std::string_view product, std::string_view title, std::string_view price);
  void restorePurchases();
  void finishPurchase(std::string_view receipt);
  // Paid, and still to be finished: products by receipt.
  const std::map<std::string, std::string, std::less<>>& deliveries() const { return deliveries_; }
  bool isDelivering(std::string_view product) const;

  void showLeaderBoards();
  void submitLeaderBoard(int score);
  void showNotice();
  void showCoupon();
  void showNaverCafe();

  // --- around the question whether to quit
  void igawPrepareEndPopup();
  void igawCancelEnd();
  void igawForceEndGame();

  // --- what players do. Nothing on this phone collects it but purchases.
  void igawRetention(std::string_view /*group*/, std::string_view /*name*/ = {}) {}
  void igawFirstTimeExperience(std::string_view /*name*/) {}
  void sendIgawCommerceInfo(std::string_view product, double won);

  // A message without parameters, not even its own name.
  static void sendBare(std::string_view message);
  // What the splash screen sends when its work begins.
  void startInitProcess();

 private:
  void receive(const std::string& message);
  bool login(std::string_view message, SignInOver over);
  void signedIn(const std::string& account);
  void setVersion(const std::string& version);

  SignInOver signInOver_;
  FilmOver filmOver_;
  std::map<std::string, std::string, std::less<>> deliveries_;
};

inline NativeManager* phone() { return NativeManager::getInstance(); }

}  // namespace game
