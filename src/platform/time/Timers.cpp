#include "platform/time/Timers.h"

#include <limits>
#include <map>
#include <unordered_map>

#include "base/Log.h"
#include "platform/time/Clock.h"

namespace platform {
namespace {

struct Timer {
  base::Life life;
  std::function<void()> function;
};
using QueueKey = std::pair<double, std::uint64_t>;  // due time; number in order of creation

std::map<QueueKey, std::pair<std::uint32_t, Timer>> queue;
std::unordered_map<std::uint32_t, QueueKey> queueKeys;
// Map nodes of the last timer that ran. The next timer reuses them, so that repeating timers don't allocate memory.
decltype(queue)::node_type spareNode;
decltype(queueKeys)::node_type spareKeyNode;
std::uint64_t createdCount = 0;
std::uint32_t lastKey = 0;

}  // namespace

std::uint32_t Timers::set(const base::Life& life, double delay, std::function<void()> function) {
  do ++lastKey;
  while (lastKey == 0 || queueKeys.count(lastKey));
  QueueKey queueKey{Clock::now() + (delay > 0 ? delay : 0), ++createdCount};
  std::pair entry{lastKey, Timer{life, std::move(function)}};
  if (spareNode) {
    spareNode.key() = queueKey;
    spareNode.mapped() = std::move(entry);
    queue.insert(std::move(spareNode));
  } else {
    queue.emplace(queueKey, std::move(entry));
  }
  if (spareKeyNode) {
    spareKeyNode.key() = lastKey;
    spareKeyNode.mapped() = queueKey;
    queueKeys.insert(std::move(spareKeyNode));
  } else {
    queueKeys.emplace(lastKey, queueKey);
  }
  return lastKey;
}

bool Timers::cancel(std::uint32_t key) {
  auto queueKey = queueKeys.find(key);
  if (queueKey == queueKeys.end()) return false;
  // Extract the timer instead of erasing it, since destroying its function may cancel other timers.
  auto dead = queue.extract(queueKey->second);
  queueKeys.erase(queueKey);
  return true;
}

void Timers::forgetAll() {
  queueKeys.clear();
  std::exchange(queue, {});
}

void Timers::runDue() {
  // Timers that are set while these run wait for the next call. Otherwise a function that always sets a new timer with
  // a delay of 0 would block the game.
  std::uint64_t newest = createdCount;
  double now = Clock::now();
  for (auto next = queue.begin(); next != queue.end() && next->first.first <= now;) {
    if (next->first.second > newest) {
      ++next;
      continue;
    }
    QueueKey queueKey = next->first;
    auto due = queue.extract(next);
    auto keyNode = queueKeys.extract(due.mapped().first);
    Timer& timer = due.mapped().second;
    if (timer.function && !timer.life.over()) base::guarded("timer", timer.function);
    timer = {};
    spareNode = std::move(due);
    spareKeyNode = std::move(keyNode);
    next = queue.upper_bound(queueKey);
  }
}

double Timers::nextDue() {
  if (queue.empty()) return std::numeric_limits<double>::infinity();
  return std::max(0., queue.begin()->first.first - Clock::now());
}

void RepeatingTimer::start(int firings) {
  if (running()) return;
  firingsLeft_ = firings;
  key_ = Timers::set(scope_, period_, [this] { fire(); });
}

void RepeatingTimer::stop() { Timers::cancel(std::exchange(key_, 0)); }

void RepeatingTimer::restart(int firings) {
  stop();
  start(firings);
}

void RepeatingTimer::fire() {
  // Set the next firing first, since listeners may stop, restart or destroy this timer.
  bool last = firingsLeft_ == 1;
  if (firingsLeft_ > 0) --firingsLeft_;
  key_ = last ? 0 : Timers::set(scope_, period_, [this] { fire(); });
  base::Life alive = scope_;
  fired_.send();
  if (last && !alive.over()) completed_.send();
}

}  // namespace platform
