#include "engine/core/FuncOrderManager.h"

#include <deque>
#include <utility>

#include "base/Scope.h"
#include "engine/core/GameEnds.h"
#include "engine/core/GlobalEventManager.h"
#include "platform/time/Timers.h"

namespace core {
namespace {

std::deque<std::function<void(FuncOrderManager::Next)>> queue;
// `recycle` restarts this scope. A popup that was opened before then no longer affects the queue when it closes.
base::Scope queueScope;
bool running = false;
int holds = 0;
std::uint32_t startTimer = 0;

void run();

// Waits for the next iteration of the main loop. By then, a caller that pushes several popups has pushed them all, and
// code that replaces one `Hold` with another has taken the new one.
void runSoon() {
  platform::Timers::cancel(startTimer);
  startTimer = platform::Timers::set(queueScope, 0, run);
}

// Represents the open popup. `next` calls `end`, which lets the next popup open. If `next` is never called, the
// destructor calls `end` once all copies of `next` have been destroyed.
struct OpenPopup {
  ~OpenPopup() { end(); }
  void end() {
    if (!std::exchange(open, false) || life.over()) return;
    running = false;
    runSoon();
  }
  base::Life life = queueScope;
  bool open = true;
};

void run() {
  if (running || holds) return;
  if (queue.empty()) return GlobalEventManager::dispatchEvent(FuncOrderManager::FUNC_ORDER_END);
  running = true;
  auto action = std::move(queue.front());
  queue.pop_front();
  action([popup = std::make_shared<OpenPopup>()] { popup->end(); });
}

}  // namespace

void FuncOrderManager::push(std::function<void(Next)> action) {
  atGameEnd(&FuncOrderManager::recycle);
  if (!action) return;
  queue.push_back(std::move(action));
  runSoon();
}

FuncOrderManager::Hold FuncOrderManager::hold() {
  ++holds;
  return {nullptr, [](void*) {
            if (!--holds) runSoon();
          }};
}

bool FuncOrderManager::isRunning() { return running || (!holds && !queue.empty()); }
int FuncOrderManager::length() { return int(queue.size()); }
void FuncOrderManager::recycle() {
  queueScope.restart();
  running = false;
  queue.clear();
}

}  // namespace core
