#include "game/core/ExitReason.h"

#include "game/sync/DataManager.h"

namespace game {

std::string exitReason(int code) {
  if (isSignedInElsewhere(code)) return text("P_DuplicatedAccess") + text("P_Terminated");
  switch (code) {
    case -1200:
      return text("P_TimeWrong") + text("P_Terminated");
    case -1100:
    case -888:
      return text("P_UserDataCrash") + text("P_Terminated");
    case kUpdateNeeded:
      return text("P_NeedUpdate");
    case -444:
      return text("P_Overhaul");
    case kNetworkFail:
      return text("P_NetworkFail");
    case -222:
    case -111:
      return text("P_Ban");
    default:
      return text("P_GameExit");
  }
}

}  // namespace game
