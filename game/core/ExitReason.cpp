/*
 * Turns reply codes into sentences for the player by way of one constant table. A single lookup
 * serves both the yes-or-no question and the text, so a code that is added to the table becomes
 * known to both.
 */
#include "game/core/ExitReason.h"

#include <algorithm>
#include <iterator>

#include "game/core/Texts.h"

namespace game {

namespace {

struct Reason {
  int code;
  const char* text;
  bool terminated = false;
};
constexpr Reason kReasons[] = {{-777, "P_DuplicatedAccess", true},
                               {-666, "P_DuplicatedAccess", true},
                               {-1200, "P_TimeWrong", true},
                               {-1100, "P_UserDataCrash", true},
                               {-888, "P_UserDataCrash", true},
                               {kUpdateNeeded, "P_NeedUpdate"},
                               {-444, "P_Overhaul"},
                               {kNetworkFail, "P_NetworkFail"},
                               {-222, "P_Ban"},
                               {-111, "P_Ban"}};

const Reason* reasonOf(int code) {
  const auto* found = std::ranges::find(kReasons, code, &Reason::code);
  return found == std::end(kReasons) ? nullptr : found;
}

}  // namespace

bool hasExitReason(int code) { return reasonOf(code) != nullptr; }

std::string exitReason(int code) {
  const Reason* reason = reasonOf(code);
  // kNetworkWait, for one, has no line in the table and ends here.
  if (!reason) return text("P_GameExit");
  // -777 gives the text of P_DuplicatedAccess followed by that of P_Terminated, while -444 gives
  // P_Overhaul alone.
  return text(reason->text) + (reason->terminated ? text("P_Terminated") : "");
}

}  // namespace game
