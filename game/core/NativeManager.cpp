/*
 * Turns the game's calls into JSON messages for the phone, and the phone's messages into changed
 * members or calls of waiting functions. Outgoing calls mostly go through tell, which wraps a name
 * and its values; incoming ones arrive at receive, which picks by name. A sign-in and a film each
 * have a single waiting function, emptied before it runs, while purchases stay in a map by receipt
 * until finishPurchase. User id, language and switches are read from GameData, so the order of
 * saving and calling matters.
 */
#include "game/core/NativeManager.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <initializer_list>
#include <utility>

#include "engine/Format.h"
#include "engine/Phone.h"
#include "engine/Store.h"
#include "game/core/GameData.h"
#include "game/core/Numbers.h"

namespace game {

namespace {

bool isAnyOf(std::string_view text, std::initializer_list<std::string_view> others) {
  return std::find(others.begin(), others.end(), text) != others.end();
}

constexpr int kShortestPush = 11;  // seconds; the player has hardly put the phone down

// A message with its own name and whatever `params` adds.
void tell(std::string_view message, const std::function<void(JsonWriter&)>& params = {},
          std::string_view toBeCalled = {}) {
  JsonWriter json;
  json.beginObject().add("calling_method_name", message).key("calling_method_params").beginObject();
  // The name is repeated among the parameters unless the caller gives another, as igawCancelEnd
  // does.
  json.add("to_be_called", toBeCalled.empty() ? message : toBeCalled);
  if (params) params(json);
  json.endObject().endObject();
  Phone::send(json.take());
}

template <class T>
void tellWith(std::string_view message, std::string_view key, const T& value) {
  tell(message, [&](JsonWriter& params) { params.add(key, value); });
}

// A code's place is its LocaleId, used in both directions by setDBLocale and getDBLocale, so the
// order must follow the enum.
constexpr const char* kLocales[] = {"ko", "en", "jp", "cn", "tw"};

// The device's codes aren't the stored ones: ja here is jp in kLocales, and zh is cn. The tw comes
// from getLocale; any other language counts as English.
int localeOf(std::string_view language) {
  if (language == "ko") return kKorean;
  if (language == "ja") return kJapanese;
  if (language == "zh") return kChinese;
  return language == "tw" ? kTaiwanese : kEnglish;
}

}  // namespace

NativeManager::NativeManager() {
  // The listener is in place before the first question goes out, so its answer can't be missed.
  Phone::onMessage(bind(this, &NativeManager::receive));
  getInitialData();
}

NativeManager::~NativeManager() { Phone::onMessage({}); }

// --- what the phone says. All values are texts; a message that lacks its value changes nothing.
void NativeManager::receive(const std::string& message) {
  const Json json = Json::parse(message);
  const std::string name = json.text("calling_method_name");
  const Json params = json["calling_method_params"];

  const struct {
    std::string_view name;
    bool& flag;
    bool value = true;
  } signals[] = {
      {"setNoticeExist", NoticeExist},
      {"setUnityAdsAvailable", UnityAdsAvailable},
      {"setUnityAdsUnavailable", UnityAdsAvailable, false},
      {"setChartboostAvailable", ChartboostAvailable},
      {"setChartboostUnavailable", ChartboostAvailable, false},
      {"popupPermissionAlarm", PermissionFlags.PermissionAlarm},
      {"popupPermissionSettingAlarm", PermissionFlags.PermissionSettingAlarm},
      {"popupPermissionAlarm_Account", PermissionFlags.AccountPermissionAlarm},
      {"popupPermissionSettingAlarm_Account", PermissionFlags.AccountPermissionSettingAlarm},
      {"popupPermissionAlarm_Storage", PermissionFlags.StoragePermissionAlarm},
      {"popupPermissionSettingAlarm_Storage", PermissionFlags.StoragePermissionSettingAlarm},
      {"setGetAccountStatePermission", PermissionFlags.AccountPermissionAlarm, false},
      {"setGetAccountStatePermission", PermissionFlags.AccountPermissionGranted},
      {"setExternalStorageStatePermission", PermissionFlags.StoragePermissionAlarm, false},
      {"setExternalStorageStatePermission", PermissionFlags.StoragePermissionGranted},
  };
  // No stop at the first match: a granted permission has two rows, one to clear its alarm and one
  // to set its Granted flag.
  for (const auto& signal : signals)
    if (name == signal.name) signal.flag = signal.value;

  auto tells = [&](std::string_view wanted, const char* key) {
    return name == wanted && params[key].isText();
  };
  if (tells("videoCompleted", "reward")) {
    // The slot is emptied before the call, so the function can start the next film without its new
    // entry being wiped afterwards. Any reward but YES counts as not seen.
    if (const FilmOver over = std::exchange(filmOver_, nullptr)) over(params.text("reward") == "YES");
  } else if (tells("setLoginUserId", "userid")) {
    signedIn(params.text("userid"));
  } else if (tells("setAdPopcornRewadQuantity", "quantity")) {
    OfferWallRewardQuantities.push_back(UtilManager::StringToInt(params.text("quantity")));
  } else if (tells("setAdPopcornRewadEnable", "success")) {
    OfferWallRewardResults.push_back(params.text("success") == "true");
  } else if (tells("setInitialData", "device_id") && params["app_version"].isText()) {
    DeviceId = params.text("device_id");
    setVersion(params.text("app_version"));
  } else if (name == "productPurchased") {
    const std::string product = params.text("product_id"), receipt = params.text("receipt");
    // Noted before onPurchase runs, so that it may call finishPurchase at once and find the entry.
    // A receipt told twice keeps one entry, though onPurchase hears of it each time.
    deliveries_[receipt] = product;
    if (onPurchase) onPurchase(product, receipt);
  } else if (name == "setGPGSInfo" && params.isObject()) {
    GameServiceId = params.text("GPGS_ID");
    if (GameServiceId.empty()) return;
    Store::get().set("google_id", GameServiceId);
    Store::get().flush();
  }
}

void NativeManager::signedIn(const std::string& account) {
  // Emptied first, since the function may ask again on NotReady and so fill the slot anew.
  const SignInOver over = std::exchange(signInOver_, nullptr);
  // After giveUpLogin a late answer ends here and leaves Account as it was.
  if (!over) return;
  if (isAnyOf(account, {"NO", "FNO", "GNO", "ANO"})) return over(SignIn::NotReady);
  if (account == "FAIL") return over(SignIn::Failed);
  Account = account;
  over(SignIn::Done);
}

void NativeManager::setVersion(const std::string& version) {
  AppVersion = version;
  AppVersionNumber = 0;
  // Two digits for each field: 2.15.3 gives 2 * 10000 + 15 * 100 + 3 = 21503. Versions compare
  // rightly as numbers while the second and third fields stay below 100. The weight doesn't fall
  // below 1, so a fourth field adds to the third's place.
  int weight = 10000;
  for (const std::string& field : UtilManager::tokenize(version, ".")) {
    AppVersionNumber += UtilManager::StringToInt(field) * weight;
    weight = std::max(1, weight / 100);
  }
}

// --- who plays
bool NativeManager::isGuestId() const {
  return isAnyOf(GameData::LoadGameData(DB_SOCIAL_ID), {"false", "NO", "FNO", "GNO"});
}

std::string NativeManager::getUserId() const {
  // DeviceId arrives with setInitialData, so a guest's id can still be empty before that.
  return isGuestId() ? DeviceId : GameData::LoadGameData(DB_SOCIAL_ID);
}

void NativeManager::playAs(const std::string& account) {
  // Saved first, because setRegisterUserId reads the id back through getUserId. Playing as NO
  // makes a guest, and the phone then gets DeviceId.
  GameData::SaveGameData(DB_SOCIAL_ID, account);
  setRegisterUserId();
}

void NativeManager::setRegisterUserId() {
  GameData::SaveGameData(DB_SIGN, "YES");
  tellWith("setRegisterUserId", "user_id", getUserId());
}

bool NativeManager::login(std::string_view message, SignInOver over) {
  // In place before the message leaves. A second sign-in replaces the function of the first, which
  // is then not called any more. The result true says that the question went out, not that the
  // sign-in succeeded.
  signInOver_ = std::move(over);
  tell(message);
  return true;
}

bool NativeManager::loginGuest(SignInOver over) { return login("loginGuest", std::move(over)); }
bool NativeManager::loginGoogle(SignInOver over) { return login("loginGoogle", std::move(over)); }
bool NativeManager::loginFacebook(SignInOver over) { return login("loginFacebook", std::move(over)); }
bool NativeManager::loginApple(SignInOver over) { return login("loginApple", std::move(over)); }

std::string NativeManager::getVersionLine() const {
  return format("Ver %s[%s]", AppVersion, getOsTypeByLog());
}

// --- languages
std::string NativeManager::getLocale() {
  // The first variable that names a language decides: with LC_ALL set to C, LC_MESSAGES unset and
  // LANG set to ko_KR.UTF-8 the result is ko.
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    // getenv gives null for an unset variable, and a string_view can't be made from null.
    std::string_view value = std::getenv(name) ? std::getenv(name) : "";
    // Traditional Chinese has a code of its own.
    if (isAnyOf(value.substr(0, 5), {"zh_TW", "zh_HK", "zh_MO"})) return "tw";
    std::string language(value.substr(0, value.find_first_of("_.@")));
    if (!isAnyOf(language, {"", "C", "POSIX"})) return language;
  }
  return "en";
}

int NativeManager::getSystemLocale() const { return localeOf(getLocale().substr(0, 2)); }

void NativeManager::setDBLocale(int id) {
  GameData::SaveGameData(DB_LOCALE, kLocales[id >= kKorean && id <= kTaiwanese ? id : kEnglish]);
}

std::string NativeManager::getDBLocaleLog() {
  // NO stands for a language not yet stored. Once it is settled, a change of the device's language
  // doesn't alter the game's.
  if (GameData::LoadGameData(DB_LOCALE) == "NO") setDBLocale(getSystemLocale());
  return GameData::LoadGameData(DB_LOCALE);
}

int NativeManager::getDBLocale() {
  // The search compares contents, not pointers, because the value sought is a std::string. An
  // unknown code reads as English.
  auto found = std::find(std::begin(kLocales), std::end(kLocales), getDBLocaleLog());
  return found == std::end(kLocales) ? kEnglish : static_cast<int>(found - std::begin(kLocales));
}

// --- the device's services
void NativeManager::getInitialData() { tell("getInitialData"); }
void NativeManager::startInitProcess() { tell("startInitProcess"); }

void NativeManager::sendBare(std::string_view message) {
  Phone::send(JsonWriter().beginObject().add("calling_method_name", message).endObject().take());
}

bool NativeManager::openURL(std::string_view url) { return Phone::open(url); }

void NativeManager::copyToClipboard(std::string_view text) { tellWith("copyToClipboard", "content", text); }
void NativeManager::restartGame() { tell("restartGame"); }
void NativeManager::vibrate(float seconds) { tellWith("vibrate", "second", static_cast<double>(seconds)); }

void NativeManager::localPush(int seconds, std::string_view message, int index) {
  if (seconds < kShortestPush || !GameData::isOn(DB_PUSH)) return;
  tell("localPush", [&](JsonWriter& params) {
    params.add("second", seconds).add("index", index).add("message", message);
  });
}

void NativeManager::cancelPush(int index) { tellWith("cancelPush", "index", index); }
void NativeManager::togglePush() {
  // DB_PUSH must still hold the old state here: when it is on, the phone is told false. Were the
  // new state stored first, the phone would be told the old one.
  tellWith("togglePush", "toggle", GameData::isOn(DB_PUSH) ? "false" : "true");
}

void NativeManager::requestPermissions(int type) { tellWith("requestPermissions", "type", type); }
void NativeManager::checkPermissions(int type) { tellWith("checkPermissions", "type", type); }
void NativeManager::goApplicationSetting(int type) { tellWith("goApplicationSetting", "type", type); }

void NativeManager::checkUnityAdsAvailable() { tell("isUnityAdsAvailable"); }
void NativeManager::checkChartboostAvailable() { tell("isChartboostAvailable"); }
void NativeManager::showUnityAds(FilmOver over) {
  // Both kinds of film share this slot, and receive doesn't look at which one was shown. Starting
  // another before the answer drops the first function uncalled.
  filmOver_ = std::move(over);
  tell("showUnityAds");
}
void NativeManager::showChartboost(FilmOver over) {
  filmOver_ = std::move(over);
  tell("showChartboost");
}
void NativeManager::showAdPopcorn() { tell("showAdPopcorn"); }

void NativeManager::buyProduct(std::string_view product, std::string_view title, std::string_view price) {
  tell("buyProduct", [&](JsonWriter& params) {
    params.add("product_id", product).add("title", title).add("price", price);
  });
}
void NativeManager::restorePurchases() { tell("restorePurchases"); }
void NativeManager::finishPurchase(std::string_view receipt) {
  std::erase_if(deliveries_, [receipt](const auto& one) { return one.first == receipt; });
  tellWith("finishPurchase", "receipt", receipt);
}
bool NativeManager::isDelivering(std::string_view product) const {
  // The map is ordered by receipt, so products are searched one by one. With two open receipts for
  // one product, finishing one still leaves this true.
  return std::ranges::any_of(deliveries_, [product](const auto& one) { return one.second == product; });
}

void NativeManager::showLeaderBoards() { tell("showLeaderBoards"); }
void NativeManager::submitLeaderBoard(int score) { tellWith("submitLeaderBoard", "score", score); }
void NativeManager::showNotice() { tell("showNotice"); }
void NativeManager::showCoupon() { tell("showCoupon"); }
void NativeManager::showNaverCafe() { tell("showNaverCafe"); }

void NativeManager::igawPrepareEndPopup() { tell("prepareEndPopup"); }
void NativeManager::igawCancelEnd() { tell("hideExitPopup", nullptr, "prepareEndPopup"); }
void NativeManager::igawForceEndGame() { tell("forceEndGame"); }

void NativeManager::sendIgawCommerceInfo(std::string_view product, double won) {
  // In test mode nothing is sent, so trial purchases aren't reported.
  if (GameData::isOn(DB_TESTMODE)) return;
  tell("sendIgawCommerceInfo", [&](JsonWriter& params) {
    params.add("product_id", product).add("order_id", product).add("price", format("%f", won));
  });
}

}  // namespace game
