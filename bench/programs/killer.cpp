// Plays the real game in a process of its own: shops, pays with real money, summons, fishes, sweeps, takes
// letters, raises pets and the aquarium, sets the phone's clock and fills its disk, signs in and out, and
// goes on with another phone. Kills it at a random moment, opens it again, and compares what the player has
// with what she had seen.
// It says what was lost or came twice, with the round's seed and what she was doing, and fails then.
#include <signal.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <random>
#include <string>
#include <thread>
#include <vector>

#include "bench/programs/Words.h"
#include "engine/Director.h"
#include "engine/Format.h"
#include "engine/Http.h"
#include "engine/Widget.h"
#include "game/core/Application.h"
#include "game/core/NativeManager.h"
#include "game/core/ServerClock.h"
#include "game/hub/MainScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/shop/Products.h"
#include "game/stage/FishObject.h"
#include "game/stage/PlayScene.h"
#include "game/stage/Player.h"
#include "game/sync/DataManager.h"
#include "game/sync/Ledger.h"
#include "phone/Angling.h"
#include "phone/AppStore.h"
#include "phone/Belongings.h"
#include "phone/Journey.h"

namespace {

using namespace engine;
using namespace game;
using phone::Angling;
using phone::Belongings;

constexpr const char* kFirst =
    R"("player": {"level": 40, "gold": 90000000, "dia": 900000, "tovel": 90000, "mileage": 5000, "heart": 15,
                  "mapinfo": {"Map1": {"map_clear": 200}}, "itemcount": [50, 50, 50, 50, 50],
                  "bait": [2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1]},
       "pet": {"Slime": {"Lv": 1, "Cnt": 300}, "Tovel": {"Lv": 1, "Cnt": 300}})";
constexpr int kLongestLife = 1500;  // milliseconds, from the hub on
constexpr auto kLongestStart = std::chrono::seconds(60);
constexpr int64_t kAway = 600;  // seconds that she is away from the hub at most, where time's gifts are given
constexpr size_t kMost = 2000, kPeople = 100;
constexpr const char* kAccount = "Gmina";  // signed in to again and again, from both phones
constexpr int kFarthestClock = 3 * 86400;  // seconds that she sets it ahead or back

// What she collects from a letter or pays for with real money: the one is hers wholly or still lies in the
// box, the other was never paid or comes once.
struct Gift {
  const char* name;  // the letter's type, or the product
  bool bought = false;
  int count = 1;                                             // in the letter
  std::vector<std::pair<const char*, int64_t>> brings = {};  // by the names of her belongings
  int64_t days = 0, letters = 0;
  bool surprise = false;  // brings all kinds of things beside
};
const std::vector<Gift> kGifts = {
    {.name = "dia", .count = 70, .brings = {{"dia", 70}, {"Dia", 70}}},
    {.name = "p_dia30d", .days = 30},
    {.name = "p_gold30d", .days = 30},
    {.name = "nbox", .count = 10, .brings = {{"Lotto", 10}}, .surprise = true},
    {.name = "d_120",
     .bought = true,
     .brings = {{"dia", 120}, {"Dia", 120}, {"spend", 1200}, {"mileage", 1}, {"bought d_120", 1}}},
    {.name = "c_nickname",
     .bought = true,
     .brings = {{"spend", 3900}, {"mileage", 3}, {"bought c_nickname", 1}},
     .letters = 1},
    {.name = "p_dia30d",
     .bought = true,
     .brings = {{"spend", 5900}, {"mileage", 5}, {"bought p_dia30d", 1}},
     .days = 30}};
constexpr int kNone = -1;

// A guest or an account, and what she had when she was last played: as it was shown, as it was when the game
// ended, and without the last thing that she did, where that may not have happened.
struct Person {
  char id[40];
  int64_t had[3][kMost];
  int64_t day, time;
};

// What outlives the game's process.
struct Memory {
  Person people[kPeople];
  char who[40];      // was played last
  char account[40];  // that she was signing in to
  bool otherPhone;   // is in her hand
  // Of the last two frames; `shown` is the whole one, which the player saw.
  int64_t frames[2][kMost];
  std::atomic<int> shown;
  // When it was killed: inside of a frame a purchase may be done, though nobody has seen it.
  int64_t end[kMost];
  size_t count;
  char doing[80];
  // Before the disk was full or the network lost: the one thing that she did then may not have happened.
  int64_t kept[kMost];
  bool unsure;
  // The gift that is on its way, and what she had before: her belongings, letters, and days of gifts.
  int gift;
  int64_t before[kMost], letters, days;
  int64_t day;   // on which she began to play
  int64_t time;  // of the last frame
  std::atomic<bool> playing;
  int faults;
};

Memory* memory;
const Belongings* mine;

void killed(int) {
  mine->read(memory->end);
  ::kill(::getpid(), SIGKILL);
}

// --- the game's process

class Life {
 public:
  Life(const std::string& home, unsigned seed) : random_(seed), journey_({.home = home}) {
    journey_.takePhone(memory->otherPhone ? kOtherPhone : "");
    journey_.server.comeBack();
    paid_ = !phone::AppStore::open().empty();
    journey_.enterHub();
    rememberLast();
    const bool known = findPerson(me());
    if (!known) journey_.enterHub(kFirst);
    driver().until([] { return Http::waiting() == 0; });
    mine = &belongings_.emplace();
    if (known) compare(seed);
    memory->count = belongings_->size();
    memory->gift = kNone;
    std::snprintf(memory->who, sizeof memory->who, "%s", me().c_str());
    // From here on she has played here. A bare save would be no deed.
    data()->plusUserData(Purse::Mileage, 1, true);
    driver().until([] { return Http::waiting() == 0; });
    memory->day = data()->getTodayStartTime();
    // The crew rests until everything has been compared.
    journey_.crew = true;
    hub()->mainScene()->refreshAutoFish();
    show();
    journey_.driver.afterFrame = [this, clock = journey_.driver.afterFrame] {
      clock();
      show();
    };
    ::signal(SIGUSR1, killed);
  }

  [[noreturn]] void live() {
    memory->playing = true;
    for (;;) {
      const Habit& habit = anyHabit();
      std::snprintf(memory->doing, sizeof memory->doing, "%s", habit.name);
      (this->*habit.act)();
      goHome();
      // On a busy machine the answers come long after the touches.
      if (memory->gift != kNone) driver().until(hasArrived, 20);
      memory->gift = kNone;
    }
  }

 private:
  struct Habit {
    const char* name;
    void (Life::*act)();
    bool onFullDisk = true;  // may also happen then
  };
  static const std::vector<Habit> kHabits;
  static constexpr const char* kOtherPhone = "other";

  Driver& driver() { return journey_.driver; }
  static bool hasArrived() { return Http::waiting() == 0 && phone::AppStore::open().empty(); }
  static MasterScene* hub() { return Application::CurrentMasterScene; }
  const Habit& anyHabit() { return kHabits[upTo(kHabits.size() - 1)]; }
  int upTo(size_t most) { return std::uniform_int_distribution<int>(0, static_cast<int>(most))(random_); }

  void show() {
    const int next = 1 - memory->shown;
    belongings_->read(memory->frames[next]);
    memory->shown = next;
    memory->time = UtilManager::getServerNowTime();
  }

  // --- who she is

  static std::string me() { return NativeManager::getInstance()->getUserId(); }
  static Person* findPerson(const std::string& id) {
    Person* found = std::ranges::find_if(memory->people, [&](const Person& one) { return one.id == id; });
    return found == std::end(memory->people) ? nullptr : found;
  }
  // What the last life has seen is hers who lived it.
  static void rememberLast() {
    if (!*memory->who) return;
    Person* last = findPerson(memory->who);
    if (!last) last = findPerson("");
    if (!last) throw std::runtime_error("too many people");
    const int64_t* had[] = {memory->frames[memory->shown], memory->end,
                            memory->unsure ? memory->kept : memory->end};
    for (size_t i = 0; i < std::size(had); ++i) std::copy_n(had[i], kMost, last->had[i]);
    last->day = memory->day;
    last->time = memory->time;
    memory->unsure = false;
    // An account without a player has taken the guest along.
    const bool moved = me() == memory->account && !findPerson(me());
    std::snprintf(last->id, sizeof last->id, "%s", moved ? memory->account : memory->who);
  }

  // --- the judge

  void compare(unsigned seed) {
    const Person& person = *findPerson(me());
    const int64_t away = kAway + UtilManager::getServerNowTime() - person.time;
    std::vector<Belongings::Values> sound;
    for (const auto& had : person.had) sound.emplace_back(had, had + memory->count);
    const Belongings::Values now = belongings_->read();
    // Much begins anew with a day.
    if (data()->getTodayStartTime() != person.day) return;
    std::vector<std::string> wrong;
    if (memory->gift != kNone && me() == memory->who) wrong = judgeGift(kGifts[memory->gift], sound, now);
    auto lostSince = [&](const Belongings::Values& one) {
      std::vector<std::string> lost = belongings_->differences(one, now, away);
      // DComplete only counts the others, and one too many after signing out, when the game doesn't know of
      // the chat yet. Charges for auto-fishing stay on their phone.
      std::erase_if(lost, [](const std::string& each) {
        return each.starts_with("DComplete") || each.starts_with("af_count");
      });
      return lost;
    };
    if (std::ranges::none_of(sound, [&](const auto& one) { return lostSince(one).empty(); }))
      for (const std::string& lost : lostSince(sound.front())) wrong.push_back(lost);
    if (wrong.empty()) return;
    ++memory->faults;
    std::printf("killed in round %u while she %s (%s, now %s):\n", seed - 1, memory->doing, memory->who,
                me().c_str());
    for (const std::string& one : wrong) std::printf("  %s\n", one.c_str());
    std::fflush(stdout);
  }
  size_t placeOf(std::string_view name) const {
    return static_cast<size_t>(std::ranges::find(belongings_->names(), name) - belongings_->names().begin());
  }
  // Writes into what would be sound what the gift has to have brought, and gives what is wrong beside that.
  std::vector<std::string> judgeGift(const Gift& gift, std::vector<Belongings::Values>& sound,
                                     const Belongings::Values& now) {
    const auto letters = static_cast<int64_t>(mailbox().size());
    const size_t spend = placeOf("spend");
    const bool hers = gift.bought
                          ? paid_ || std::max(sound.front()[spend], now[spend]) > memory->before[spend]
                          : letters < memory->letters;
    if (gift.surprise) sound = {now};
    for (const auto& [name, more] : gift.brings)
      for (Belongings::Values& one : sound)
        one[placeOf(name)] = memory->before[placeOf(name)] + (hers ? more : 0);

    std::vector<std::string> wrong;
    const auto expect = [&](const char* what, int64_t is, int64_t should) {
      if (is != should) wrong.push_back(format("%s: %lld, not %lld", what, is, should));
    };
    expect("days of gifts", giftDays(), memory->days + (hers ? gift.days : 0));
    if (gift.bought) expect("letters", letters, memory->letters + (hers ? gift.letters : 0));
    return wrong;
  }
  static int64_t giftDays() { return player()->get30Dia() + player()->get30Gold(); }

  // --- habits

  bool tap(const std::string& name, double wait = 0.3) {
    const bool tapped = driver().tap(name);
    driver().step(wait);
    return tapped;
  }
  void taps(std::initializer_list<const char*> names) {
    for (const char* name : names) tap(name);
  }
  void goHome() {
    for (int i = 0; i < 60 && !driver().shows("Button_Start"); ++i) {
      const char* const ways[] = {"Panel_Result/Button_OK", "Button_ok", "Button_Ok", "Button_OK"};
      if (std::ranges::none_of(ways, [this](const char* way) { return tap(way, 0.2); })) driver().back();
      driver().step(0.2);
    }
  }

  void shop() {
    std::vector<std::string> products;
    const int shelf = kTabMileage + upTo(4);
    if (shelf == kTabDia) return;  // for real money
    products = productsOf(shelf);
    buy(products[upTo(products.size() - 1)], shelf);
  }
  void summon() {
    const char* const boxes[] = {"g_normal", "g_rare", "g_rare10"};
    buy(boxes[upTo(2)], kTabGacha);
  }
  void buy(const std::string& product, int shelf) {
    hub()->GoToShopLayer(shelf);
    hub()->find<ListView>(format("ListView_Shop_%d", shelf))->jumpToItem(product);
    driver().step(0.3);
    tap(product + "/Button_Buy");
    tap("Button_Yes", upTo(30) * 0.1);
  }

  void fish() {
    // The trip is paid and saved first. Only when the lobby ends, its crew lands what hangs on the hooks: the
    // frame in between shows her the one without the other, as a kill may leave it.
    Ptr<Scene> trip = PlayScene::createScene(1, StageMode::Normal);
    driver().step();
    Director::get().replace(std::move(trip));
    auto stage = [] { return Application::CurrentPlayScene.get(); };
    if (!driver().until([&] { return stage() && stage()->isRunning(); }, 20)) return;
    for (int i = 0; i < 4; ++i) {
      for (const Ptr<FishObject>& fish : stage()->getFishes()) {
        if (!fish->isCatchable() || !Angling::inReach(fish)) continue;
        Angling(driver()).pullAt(fish);
        break;
      }
      driver().step(2.2);
    }
    stage()->getPlayer()->setHP(1);
    driver().until([this] { return driver().shows("Panel_Result"); }, 20);
    driver().step(upTo(4));
  }
  void sweep() {
    hub()->showGameResult();
    driver().step(upTo(3));
  }

  Json mailbox() const {
    return journey_.server.control("player?user_id=" + NativeManager::getInstance()->getUserId())["mail"];
  }
  // From now on it may come at any moment.
  void await(const Gift& gift) {
    belongings_->read(memory->before);
    memory->letters = static_cast<int64_t>(mailbox().size());
    memory->days = giftDays();
    memory->gift = static_cast<int>(&gift - kGifts.data());
  }
  const Gift& anyGift(bool bought) {
    for (;;)
      if (const Gift& gift = kGifts[upTo(kGifts.size() - 1)]; gift.bought == bought) return gift;
  }
  void readLetter() {
    const Gift& gift = anyGift(false);
    journey_.server.control("mail", format(R"({"user_id": "%s", "type": "%s", "count": %d})",
                                           NativeManager::getInstance()->getUserId(), gift.name, gift.count));
    tap("Button_Mail");
    const std::string row = format("Panel_Mail_%d", mailbox().size());
    if (!driver().until([&] { return hub()->has(row); }, 5)) return;
    hub()->find<ListView>("ListView_Mail")->jumpToItem(row);
    driver().step(0.1);
    await(gift);
    tap(row + "/Button_Get", upTo(30) * 0.1);
  }
  void payWithMoney() {
    const Gift& gift = anyGift(true);
    // As if its month were over.
    ShopInfo* product = player()->dataShopInfo.findShopInfoData(gift.name);
    product->count = 0;
    product->lastTime = 0;
    int shelf = kTabPackage;
    while (!std::ranges::count(productsOf(shelf), gift.name)) ++shelf;
    buy(gift.name, shelf);
    if (!driver().until([this] { return driver().shows("Button_Pay"); }, 2)) return;
    await(gift);
    tap("Button_Pay", upTo(30) * 0.1);
  }

  void levelUp() { taps({"Button_Upgrade", "Button_LevelUp", "Button_YES"}); }
  void dress() {
    tap("Button_Upgrade");
    tap(format("Panel_Hair_%d/Button_Buy_1_gold", 2 + upTo(2)));
    tap("Button_YES");
  }
  void raisePet() {
    taps({"Button_Pet", upTo(1) ? "Panel_Pet_2/Button_Buy_1_dia" : "Panel_Pet_3/Button_Buy_1_dia",
          "Button_YES"});
  }
  void raiseBowl() {
    taps({"Button_FishBowl", "Button_FishBowl_Upgrade", "Panel_Ship_1/Button_Buy_1_gold", "Button_YES"});
  }
  void feedBowl() {
    taps({"Button_FishBowl", "Button_FishBowl", "Normal_1", "Button_LevelUp", "Button_OK", "Button_Change",
          "Normal_1"});
    driver().back();
    journey_.pass(kAway / 2);
    driver().step(5);
    tap("Button_Gold");
  }
  void leaveForAWhile() {
    journey_.toBackground();
    driver().clock().advance(upTo(100));
    journey_.toForeground();
  }

  void setClock() {
    ManualClock& clock = driver().clock();
    clock.setWall(clock.wallMicros() + (upTo(1) ? 1 : -1) * upTo(kFarthestClock) * int64_t{1'000'000});
    driver().step(upTo(70));
  }
  void fillDisk() {
    belongings_->read(memory->kept);
    memory->unsure = true;
    setRoom(0);
    const Habit* habit = &anyHabit();
    while (!habit->onFullDisk) habit = &anyHabit();
    (this->*habit->act)();
    setRoom(RLIM_INFINITY);
    driver().until([] { return !data()->isWaiting(); }, 60);
    memory->unsure = false;
  }
  static void setRoom(rlim_t bytes) {
    ::signal(SIGXFSZ, SIG_IGN);
    const rlimit room{bytes, RLIM_INFINITY};
    ::setrlimit(RLIMIT_FSIZE, &room);
  }

  // The game ends by itself, and the next life opens it again.
  [[noreturn]] void leave() {
    belongings_->read(memory->end);
    ::signal(SIGUSR1, SIG_DFL);
    journey_.takePhone("");
    ::_exit(0);
  }
  void signInOrOut() {
    journey_.java->account = upTo(3) ? kAccount : format("G%d", upTo(kPeople * kPeople));
    std::snprintf(memory->account, sizeof memory->account, "%s", journey_.java->account.c_str());
    taps({"Button_Option", "Button_Login_GG"});
    if (driver().until([] { return Director::get().restarting(); }, 20)) leave();
  }
  // Sometimes after a purchase that the server never hears of.
  void takeOtherPhone() {
    auto told = [] {
      ledger()->sendOwed();
      return ledger()->isAllTold();
    };
    if (!driver().until(told, 20)) return;
    if (upTo(1)) {
      belongings_->read(memory->kept);
      memory->unsure = true;
      journey_.server.goAway();
      raisePet();
    }
    memory->otherPhone = !memory->otherPhone;
    leave();
  }

  std::mt19937 random_;
  phone::Journey journey_;
  std::optional<Belongings> belongings_;
  bool paid_ = false;  // and not delivered when the game was opened
};

const std::vector<Life::Habit> Life::kHabits = {{"shopped", &Life::shop},
                                                {"summoned", &Life::summon},
                                                {"fished", &Life::fish},
                                                {"swept", &Life::sweep},
                                                {"read a letter", &Life::readLetter},
                                                {"rose a level", &Life::levelUp},
                                                {"dressed", &Life::dress},
                                                {"raised a pet", &Life::raisePet},
                                                {"raised the aquarium", &Life::raiseBowl},
                                                {"fed the aquarium", &Life::feedBowl},
                                                {"was called away", &Life::leaveForAWhile},
                                                {"paid with money", &Life::payWithMoney, false},
                                                {"set the clock", &Life::setClock, false},
                                                {"filled the disk", &Life::fillDisk, false},
                                                {"signed in or out", &Life::signInOrOut, false},
                                                {"took the other phone", &Life::takeOtherPhone, false}};

// --- the killer's own

// False when the game never came as far as the hub.
bool playRound(const std::string& home, unsigned seed, int milliseconds) {
  using std::chrono::steady_clock;
  memory->playing = false;
  std::fflush(stdout);
  const pid_t killer = ::getpid(), game = ::fork();
  if (game == 0) {
    // The server ends with the killer. A game that outlived them would talk to whoever gets its port next,
    // and set the clock of somebody else's test.
    ::prctl(PR_SET_PDEATHSIG, SIGKILL);
    if (::getppid() != killer) ::_exit(1);
    try {
      (new Life(home, seed))->live();
    } catch (const std::exception& trouble) {
      std::printf("round %u: %s\n", seed, trouble.what());
      std::fflush(stdout);
    }
    ::_exit(1);
  }
  const auto begin = steady_clock::now();
  int status = 0;
  while (!memory->playing && steady_clock::now() - begin < kLongestStart &&
         ::waitpid(game, &status, WNOHANG) == 0)
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  const bool played = memory->playing;
  if (played) std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
  ::syscall(SYS_tgkill, game, game, played ? SIGUSR1 : SIGKILL);
  ::waitpid(game, &status, 0);
  return played;
}

}  // namespace

int main(int count, char** given) {
  Words words(count, given, "[rounds] [seed]");
  const int rounds = words.number(200);
  const unsigned first = words.number(1);
  words.end();
  void* shared = ::mmap(nullptr, sizeof(Memory), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  if (shared == MAP_FAILED) return 1;
  memory = new (shared) Memory();

  std::string home = (std::filesystem::temp_directory_path() / "brontavel-killer-XXXXXX").string();
  if (!::mkdtemp(home.data())) return 1;
  phone::LocalServer server(home + "/server", true);
  if (!server.start()) return 1;
  std::mt19937 random(first);
  int lost = 0;
  for (unsigned seed = first; seed < first + rounds; ++seed)
    if (!playRound(home, seed, static_cast<int>(random() % kLongestLife))) ++lost;
  // Once more, to look at what the last one left.
  playRound(home, first + rounds, 0);
  std::printf("%d rounds, %d with losses, %d without a hub\n", rounds, memory->faults, lost);
  server.stop();
  std::error_code ignored;
  std::filesystem::remove_all(home, ignored);
  return memory->faults + lost ? 1 : 0;
}
