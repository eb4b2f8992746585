#pragma once
// A queue for popups that the game opens by itself, such as medals and news. Each one opens when the one before it has
// closed. The queue is paused while a `Hold` exists. The code that changes scenes keeps one while the menu isn't
// visible.
//
// An action opens one popup and calls `next` after the popup has closed, or immediately if there is nothing to show. If
// all copies of `next` are destroyed without a call, the queue continues as well.
#include <functional>
#include <memory>

#include "engine/core/Event.h"

namespace core {

class FuncOrderManager {
 public:
  using Next = std::function<void()>;
  static constexpr Event<> FUNC_ORDER_END{"funcorderexcuteend"};  // sent when no popup is left to open

  static void push(std::function<void(Next)> action);
  // No popup opens while a copy of the returned object exists. A popup that is already open stays.
  using Hold = std::shared_ptr<void>;
  static Hold hold();
  static bool isRunning();  // a popup is open or about to open
  static int length();      // number of actions that are still waiting
  static void recycle();    // removes all waiting actions, and doesn't wait for the open popup
};

}  // namespace core
