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
base::Scope present;  // until all is forgotten: what closes later leads to nothing
bool running = false;
int holds = 0;
std::uint32_t start = 0;

void run();

// By the next turn all has been pushed that belongs together, and who ended one hold may have begun another.
void runSoon() {
  platform::Timers::cancel(start);
  start = platform::Timers::set(present, 0, run);
}

// Ends when it is told to, or else when the last one who could tell it has gone.
struct Turn {
  ~Turn() { end(); }
  void end() {
    if (!std::exchange(open, false) || life.over()) return;
    running = false;
    runSoon();
  }
  base::Life life = present;
  bool open = true;
};

void run() {
  if (running || holds) return;
  if (queue.empty()) return GlobalEventManager::dispatchEvent(FuncOrderManager::FUNC_ORDER_END);
  running = true;
  auto action = std::move(queue.front());
  queue.pop_front();
  action([turn = std::make_shared<Turn>()] { turn->end(); });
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
  present.restart();
  running = false;
  queue.clear();
}

}  // namespace core
