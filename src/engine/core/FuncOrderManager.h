#pragma once
// Popups one after another, which come by themselves: the first in the turn after its `push`, the others as each one
// before them closes. They wait while anybody holds them: the scenes do whenever the menu isn't seen.
//
// An action gets `next` and calls it once when its popup has closed, or at once when it shows nothing; one that is
// dropped without a call goes on by itself.
#include <functional>
#include <memory>

#include "engine/core/Event.h"

namespace core {

class FuncOrderManager {
 public:
  using Next = std::function<void()>;
  static constexpr Event<> FUNC_ORDER_END{"funcorderexcuteend"};  // told when the queue is found empty

  static void push(std::function<void(Next)> action);
  // No popup opens for as long as anybody keeps this. One that is open stays.
  using Hold = std::shared_ptr<void>;
  static Hold hold();
  static bool isRunning();  // a popup is open or about to open
  static int length();      // how many actions still wait
  static void recycle();    // forgets them all
};

}  // namespace core
