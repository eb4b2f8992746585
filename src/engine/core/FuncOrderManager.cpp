#include "engine/core/FuncOrderManager.h"

#include <deque>
#include <memory>

#include "base/Scope.h"
#include "engine/core/GlobalEventManager.h"
#include "platform/time/Timers.h"

namespace core {
namespace {

std::deque<std::function<void(FuncOrderManager::Next)>> queue;
bool running = false;

// Goes on exactly once, also when nobody calls.
struct Turn {
  ~Turn() {
    if (open) platform::Timers::set(base::Scope::program(), 0, &FuncOrderManager::run);
  }
  bool open = true;
};

}  // namespace

void FuncOrderManager::push(std::function<void(Next)> action) {
  if (action) queue.push_back(std::move(action));
}

void FuncOrderManager::run() {
  if (queue.empty()) {
    running = false;
    GlobalEventManager::dispatchEvent(FUNC_ORDER_EXCUTE_END);
    return;
  }
  auto action = std::move(queue.front());
  queue.pop_front();
  running = true;
  auto turn = std::make_shared<Turn>();
  action([turn] {
    if (std::exchange(turn->open, false)) run();
  });
}

bool FuncOrderManager::isRunning() { return running; }
int FuncOrderManager::length() { return int(queue.size()); }
void FuncOrderManager::recycle() { queue.clear(); }

}  // namespace core
