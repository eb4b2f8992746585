#pragma once
// Notices of the operator, which the service announces with a heartbeat: the newest that was not read is the next popup
// of the menu, unless the player wants to see no more of it today.
#include "rules/profile/Session.h"

namespace mail {

struct PlacardAndPushListener {
  inline static profile::OfPlayer<bool> NEED_GET_PUSH_INFO{true};  // there may be one
  static void addPushEventListener();                              // once, with the game
  static void getClientPushInfos();                                // as the menu opens, which doesn't wait for it
};

}  // namespace mail
