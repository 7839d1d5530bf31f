#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Json.h"
#include "game/core/Service.h"
#include "game/player/GameData.h"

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
  // The device's copy, unless the server's section is younger. Nothing when it is another player's or
  // damaged.
  static Json copyOf(Section section, const Json& server);
  struct Newest {
    Json record;
    bool fromDevice = false;
  };
  // The server's section, unless the copy holds what never reached it.
  static Newest newest(Section section, const Json& server);
  // The player's record has been filled from this reply. Sends what only the device knew.
  void begin(const Json& reply);
  // Another device has the player now: what lies here is no longer his latest.
  void forget();
  static void removeCopies();

  // --- requests
  // What one of them tells the server. Gone without an answer, it counts as not told.
  class Message {
   public:
    explicit Message(const std::string& body);
    Message(const Message&) = delete;
    ~Message() { close(false); }
    void answered(const THttpResult& reply);

   private:
    struct Line {
      Section section;
      std::string name, value;
    };
    void close(bool arrived);
    std::vector<Line> lines_;
  };

  // --- what is still to be sent
  // The records of a section that the server doesn't have as they are now.
  const std::vector<std::string>& owed(Section section);
  bool isOnTheWay(Section section) const { return pages_[section].onTheWay > 0; }
  void sendOwed();
  // Writes the copies that have changed. False when the device doesn't take them: then nothing is told to the
  // server either.
  bool keep(bool patient = false);

 private:
  friend Service<Ledger>;
  Ledger();
  ~Ledger() override;

  struct Page {
    std::map<std::string, std::string, std::less<>> told;  // by name of the record
    std::string now;                                       // the section as last looked at
    std::vector<std::string> owed;
    bool toldMore = true;  // since then
    int onTheWay = 0;      // records without an answer yet
    int64_t stamp = 0;     // of the latest message
    bool copied = false;   // as it is now
    int64_t copyStamp = 0;
    bool copyTold = false;  // the server had all of it
  };
  void look();
  void writeCopy(Section section);
  bool isSignedIn() const;

  std::array<Page, kSections> pages_;
  std::optional<std::string> login_;
};

inline Ledger* ledger() { return Ledger::getInstance(); }

}  // namespace game
