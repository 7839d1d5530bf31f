#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "game/sync/Parcels.h"
#include "game/ui/Screen.h"

namespace game {

class MasterScene;

// The mailbox: each letter in a row, with what is in it and until when it waits. Collecting takes it out of
// the box first; Parcels.h sees to it that what it brings arrives once.
class MailLayer : public Screen {
 public:
  explicit MailLayer(MasterScene* hub);
  void close() override;

  // The picture of a gift, wherever it is given; empty for what this version of the game doesn't know.
  static std::string iconOf(const Letter& gift);
  // Tells what she has got, unless it speaks for itself.
  static void showGift(MasterScene* hub, const Letter& gift);

 private:
  struct Mail : Letter {
    int kind = 0;  // chooses the words
    int64_t limit = 0;
  };

  void load();
  void read(const Json& mails);
  void initPanel();
  void initCell(Widget* row, const Mail& mail);
  void collect(const Mail& mail);
  void collected(const Mail& mail);
  void remove(const std::string& id);

  MasterScene* hub_;
  std::vector<Mail> mails_;
};

}  // namespace game
