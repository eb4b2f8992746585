#pragma once
// Notices of the operator, which the service announces with a heartbeat: the newest that was not read is the next popup
// of the menu, unless the player wants to see no more of it today.
#include "rules/profile/Session.h"

namespace mail {

struct PlacardAndPushListener {
  inline static profile::OfPlayer<bool> NEED_GET_PUSH_INFO{true};  // a new notice may be waiting on the service
  static void addPushEventListener();                              // called once, when the game starts
  // Called when the menu opens, which doesn't wait for the answer.
  static void getClientPushInfos();
};

}  // namespace mail
