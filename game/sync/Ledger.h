#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Json.h"
#include "game/core/GameData.h"
#include "game/core/Service.h"

namespace game {

struct THttpResult;

// Knows what the server has not got yet of all that the player has earned, and keeps it on the device until
// the server has it.
//
// Of each section of the player's record it remembers what the server was told, at the login and by every
// save since; what is different now is owed. A copy of each section lies on the device. Copies are written
// together, before the requests of the same frame leave, so that a purchase is never half there. While
// anything of a section is owed or unanswered, its copy is one second younger than the server's, and the next
// login takes it whole. Once the server has everything both are of the same second, and the server's counts.
// What she does on another phone makes all copies on this one void; that she only looks in there makes none
// of them older.
//
// Whose the copies are, and since when, is the Owner's to say: whoever signed in at the last login.
class Ledger : public Service<Ledger> {
 public:
  enum Section {
    Player,
    Achievements,
    Pets,
    Treasures,
    Medals,
    Castle,
    Guild,
    Bowls,
    WorldBoss,
    Day,
    kSections
  };

  // --- the login
  struct Newest {
    // The server's record, unless the copy holds what never reached it.
    Json record;
    bool fromDevice = false;
    // The device's, also where the server has it all. Nothing when it is another player's or damaged, or when
    // she has played elsewhere since.
    Json copy = {};
  };
  // Of each section, by the server's answer.
  using Records = std::array<Newest, kSections>;
  static Records newest(const Json& reply);
  // The player's record has been filled with these. Sends what only the device knew.
  void begin(const Json& reply, const Records& records);

  // --- whose it is
  struct Owner {
    std::string id, key;  // as whom, and with which login
    // The stamps of her saves begin here, after those of all logins before, even where a clock was ahead.
    int64_t since = 0;
  };
  // Nobody before the first login, and after she has signed out.
  const std::optional<Owner>& owner() const { return owner_; }
  // The time that saves bear. It never goes back.
  int64_t stamp() const;
  // She leaves this device, and nothing of her stays.
  void forget();
  static void removeCopies();
  // From now on she goes by this id. What lies here is hers all the same.
  void rename(const std::string& id);

  // --- requests
  // What one of them tells the server. Gone without an answer, it counts as not told.
  //
  // A purchase changes several sections, with its price in one and the goods in another; so does a letter,
  // with the note that it was given. One of these saves without the others would cost another phone's player
  // one of them. So while several are on their way, each carries `also` all that the server doesn't have yet,
  // and the server takes it in one step.
  class Message {
   public:
    explicit Message(std::string body, bool alone = false);
    Message(const Message&) = delete;
    ~Message() { close(false); }
    // As it leaves.
    std::string text() const;
    void answered(const THttpResult& reply);
    // The server will never take this save: the game goes on without it. The device keeps what it was about,
    // and offers it again at the next start.
    bool isRefused() const { return refused_; }
    // Refused, but perhaps for what it carried also: it has to be sent `alone`.
    bool carriedTooMuch() const { return tooMuch_; }

   private:
    friend Ledger;
    struct Line {
      Section section;
      std::string name, value;
      bool operator==(const Line&) const = default;
    };
    void add(Line line);
    bool saves() const;
    void carry(const std::vector<Line>& missing);
    void refuse(const THttpResult& reply);
    void close(bool arrived);
    std::string body_, also_, type_;
    int64_t stamp_ = 0;
    std::vector<Line> lines_;
    bool alone_, open_ = true, refused_ = false, tooMuch_ = false;
  };

  // --- what is still to be sent
  // The records of a section that the server doesn't have as they are now.
  const std::vector<std::string>& owed(Section section);
  bool isOnTheWay(Section section) const { return pages_[section].onTheWay > 0; }
  void sendOwed();
  // Nothing is owed, and every question has its answer.
  bool isAllTold();
  // Writes the copies that have changed. False when the device doesn't take them: then nothing is told to the
  // server either.
  bool keep(bool patient = false);

 private:
  friend Service<Ledger>;
  Ledger();
  ~Ledger() override;

  struct Page {
    std::map<std::string, std::string, std::less<>> told;   // by name of the record
    std::map<std::string, std::string, std::less<>> there;  // likewise: the server has answered to it
    std::string now;                                        // the section as last looked at
    std::vector<std::string> owed;
    bool toldMore = true;                        // `told` has changed since `owed` was worked out
    std::set<std::string, std::less<>> refused;  // by the server, for good
    int onTheWay = 0;                            // records without an answer yet
    int64_t stamp = 0;                           // of the latest message
    bool copied = false;                         // the device's copy holds the section as it is now
    int64_t copyStamp = 0;
    bool copyTold = false;  // the server had all of it
  };
  void look();
  void joinMessages();
  void writeCopy(Section section);
  bool isSignedIn() const;

  std::array<Page, kSections> pages_;
  std::optional<Owner> owner_;
  int64_t known_ = 0;               // the latest stamp that the server had at the login
  std::vector<Message*> messages_;  // without an answer yet
  std::vector<Message*> written_;   // since requests have left
};

inline Ledger* ledger() { return Ledger::getInstance(); }

}  // namespace game
