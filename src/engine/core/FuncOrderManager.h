#pragma once
// Popups one after another. An action gets `next` and calls it once when its popup has closed, or at once when it shows
// nothing; one that is dropped without a call goes on by itself.
#include <functional>
#include <memory>

#include "engine/core/Event.h"

namespace core {

class FuncOrderManager {
 public:
  using Next = std::function<void()>;
  static constexpr Event<> FUNC_ORDER_END{"funcorderexcuteend"};  // told when the queue is found empty

  static void push(std::function<void(Next)> action);
  static void run();   // starts the first action; nothing happens while a popup is open, or somebody holds them
  static void rest();  // the open popup is the last until the next `run`
  // Popups wait for as long as anybody keeps this, and then for the next `run`.
  using Hold = std::shared_ptr<void>;
  static Hold hold();
  static bool isRunning();
  static int length();  // how many actions still wait
  static void recycle();
};

}  // namespace core
