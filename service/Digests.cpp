/*
 * Feeds waiting passwords to `digestPassword`, four at a time at most, taking one from each queue
 * in turn. `add` and each finished digest call `next`, which fills the free places.
 */
#include "service/Digests.h"

#include "service/Call.h"
#include "service/Secrets.h"

namespace service {

void Digests::add(const std::string& queue, const std::string& password, const std::string& setting, Made made) {
  constexpr std::size_t kMostWaiting = 100;
  std::deque<Password>& waiting = queues_[queue];
  if (waiting.size() >= kMostWaiting) throw kTooMany;
  // A queue's name is in `turns_` once while passwords wait in it, and not otherwise.
  if (waiting.empty()) turns_.push_back(queue);
  waiting.push_back({password, setting, std::move(made)});
  next();
}

void Digests::next() {
  constexpr int kAtOnce = 4;  // the number of worker threads
  while (working_ < kAtOnce && !turns_.empty()) {
    auto queue = queues_.find(turns_.front());
    turns_.pop_front();
    Password password = std::move(queue->second.front());
    queue->second.pop_front();
    if (queue->second.empty())
      queues_.erase(queue);
    else
      turns_.push_back(queue->first);
    ++working_;
    digestPassword(
        scope_, password.text, password.setting, [this, made = std::move(password.made)](const std::string& digest) {
          // Freed first, so that `next` can start another digest before `made` runs.
          --working_;
          next();
          made(digest);
        });
  }
}

}  // namespace service
