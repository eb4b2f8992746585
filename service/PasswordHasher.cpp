/*
 * Runs at most four hashing jobs at once: adding a password or finishing a job fills the free
 * places, one password from the front queue per turn.
 */
#include "service/PasswordHasher.h"

#include <algorithm>
#include <memory>

#include "platform/files/Background.h"
#include "service/Call.h"
#include "service/Secrets.h"

namespace service {

void PasswordHasher::add(
    const std::string& queue, const std::string& password, const std::string& setting, Callback callback) {
  constexpr std::size_t kMaxWaiting = 100;
  auto own = std::ranges::find(queues_, queue, &Queue::name);
  if (own == queues_.end()) own = queues_.insert(own, {queue});
  // Running jobs don't count. A queue created just above is empty and passes, so the exception
  // leaves no empty queue behind.
  if (own->waiting.size() >= kMaxWaiting) throw kTooManyRequests;
  own->waiting.push_back({password, setting, std::move(callback)});
  startNext();
}

void PasswordHasher::startNext() {
  constexpr int kMaxRunning = 4;  // the number of worker threads
  while (running_ < kMaxRunning && !queues_.empty()) {
    Queue queue = std::move(queues_.front());
    queues_.pop_front();
    auto [text, setting, callback] = std::move(queue.waiting.front());
    queue.waiting.pop_front();
    // Dropping empty queues keeps `waiting.front()` valid. With A1 and A2 in one queue and B1 in
    // the next, the order is A1, B1, A2.
    if (!queue.waiting.empty()) queues_.push_back(std::move(queue));
    ++running_;
    // Shared by both functions below: the first fills it, the second reads it.
    auto digest = std::make_shared<std::string>();
    platform::inBackground(
        scope_, [=] { *digest = passwordHash(text, setting); },
        [=, this] {
          --running_;
          startNext();
          callback(*digest);
        });
  }
}

}  // namespace service
