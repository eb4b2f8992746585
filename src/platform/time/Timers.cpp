#include "platform/time/Timers.h"

#include <limits>
#include <map>
#include <unordered_map>

#include "base/Log.h"
#include "platform/time/Clock.h"

namespace platform {
namespace {

struct Waiting {
  base::Life life;
  std::function<void()> function;
};
using Place = std::pair<double, std::uint64_t>;  // due time; number in order of creation

std::map<Place, std::pair<std::uint32_t, Waiting>> queue;
std::unordered_map<std::uint32_t, Place> places;
// Map nodes of the last timer that ran. The next timer reuses them, so that repeating timers don't allocate memory.
decltype(queue)::node_type spare;
decltype(places)::node_type sparePlace;
std::uint64_t made = 0;
std::uint32_t lastKey = 0;

}  // namespace

std::uint32_t Timers::set(const base::Life& life, double delay, std::function<void()> function) {
  do ++lastKey;
  while (lastKey == 0 || places.count(lastKey));
  Place place{Clock::now() + (delay > 0 ? delay : 0), ++made};
  std::pair entry{lastKey, Waiting{life, std::move(function)}};
  if (spare) {
    spare.key() = place;
    spare.mapped() = std::move(entry);
    queue.insert(std::move(spare));
  } else {
    queue.emplace(place, std::move(entry));
  }
  if (sparePlace) {
    sparePlace.key() = lastKey;
    sparePlace.mapped() = place;
    places.insert(std::move(sparePlace));
  } else {
    places.emplace(lastKey, place);
  }
  return lastKey;
}

bool Timers::cancel(std::uint32_t key) {
  auto place = places.find(key);
  if (place == places.end()) return false;
  auto dead = queue.extract(place->second);  // destroying the function may cancel further timers
  places.erase(place);
  return true;
}

void Timers::forgetAll() {
  places.clear();
  std::exchange(queue, {});
}

void Timers::runDue() {
  // Timers that are set while these run wait for the next call. Otherwise a function that always sets a new timer with
  // a delay of 0 would block the game.
  std::uint64_t newest = made;
  double now = Clock::now();
  for (auto next = queue.begin(); next != queue.end() && next->first.first <= now;) {
    if (next->first.second > newest) {
      ++next;
      continue;
    }
    Place place = next->first;
    auto due = queue.extract(next);
    auto itsPlace = places.extract(due.mapped().first);
    Waiting& waiting = due.mapped().second;
    if (waiting.function && !waiting.life.over()) base::guarded("timer", waiting.function);
    waiting = {};
    spare = std::move(due);
    sparePlace = std::move(itsPlace);
    next = queue.upper_bound(place);
  }
}

double Timers::nextDue() {
  if (queue.empty()) return std::numeric_limits<double>::infinity();
  return std::max(0., queue.begin()->first.first - Clock::now());
}

void RepeatingTimer::start(int firings) {
  if (running()) return;
  left_ = firings;
  key_ = Timers::set(scope_, period_, [this] { fire(); });
}

void RepeatingTimer::stop() { Timers::cancel(std::exchange(key_, 0)); }

void RepeatingTimer::restart(int firings) {
  stop();
  start(firings);
}

void RepeatingTimer::fire() {
  // Set the next firing first, since listeners may stop, restart or destroy this timer.
  bool last = left_ == 1;
  if (left_ > 0) --left_;
  key_ = last ? 0 : Timers::set(scope_, period_, [this] { fire(); });
  base::Life alive = scope_;
  fired_.send();
  if (last && !alive.over()) completed_.send();
}

}  // namespace platform
