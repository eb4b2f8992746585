#include "engine/core/FuncOrderManager.h"

#include <deque>
#include <memory>

#include "base/Scope.h"
#include "engine/core/GameEnds.h"
#include "engine/core/GlobalEventManager.h"
#include "platform/time/Timers.h"

namespace core {
namespace {

std::deque<std::function<void(FuncOrderManager::Next)>> queue;
int runs = 0;  // counts the runs: a popup that closes after a `rest` belongs to an older run
bool running = false;
int holds = 0;

void next(int run);

// Goes on to the next action exactly once, even if the action is dropped without calling `next`.
struct Turn {
  ~Turn() {
    if (open) platform::Timers::set(base::Scope::program(), 0, [run = run] { next(run); });
  }
  int run;
  bool open = true;
};

void next(int run) {
  if (run != runs) return;
  running = !queue.empty() && !holds;
  if (queue.empty()) return GlobalEventManager::dispatchEvent(FuncOrderManager::FUNC_ORDER_END);
  if (!running) return;
  auto action = std::move(queue.front());
  queue.pop_front();
  auto turn = std::make_shared<Turn>(run);
  action([turn] {
    if (std::exchange(turn->open, false)) next(turn->run);
  });
}

}  // namespace

void FuncOrderManager::push(std::function<void(Next)> action) {
  if (action) queue.push_back(std::move(action));
  atGameEnd(&FuncOrderManager::recycle);
}

void FuncOrderManager::run() {
  if (!running) next(runs);
}

FuncOrderManager::Hold FuncOrderManager::hold() {
  ++holds;
  return {nullptr, [](void*) { --holds; }};
}

void FuncOrderManager::rest() {
  ++runs;
  running = false;
}

bool FuncOrderManager::isRunning() { return running; }
int FuncOrderManager::length() { return int(queue.size()); }
void FuncOrderManager::recycle() {
  rest();
  queue.clear();
}

}  // namespace core
