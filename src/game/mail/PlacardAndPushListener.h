#pragma once
// Shows notices from the operator, which the service announces in its answers to heartbeats. When the menu opens, the
// newest unread notice becomes a popup, unless the player has hidden it for today.
#include "rules/profile/Session.h"

namespace mail {

struct PlacardAndPushListener {
  inline static profile::PerPlayer<bool> NEED_GET_PUSH_INFO{true};  // a new notice may be waiting on the service
  static void addPushEventListener();                               // called once, when the game starts
  // Called when the menu opens, which doesn't wait for the answer.
  static void getClientPushInfos();
};

}  // namespace mail
