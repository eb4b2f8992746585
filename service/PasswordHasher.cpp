#include "service/PasswordHasher.h"

#include "service/Call.h"
#include "service/Secrets.h"

namespace service {

void PasswordHasher::add(
    const std::string& queue, const std::string& password, const std::string& setting, Callback callback) {
  constexpr std::size_t kMaxWaiting = 100;
  std::deque<Password>& waiting = queues_[queue];
  if (waiting.size() >= kMaxWaiting) throw kTooManyRequests;
  if (waiting.empty()) queueOrder_.push_back(queue);
  waiting.push_back({password, setting, std::move(callback)});
  startNext();
}

void PasswordHasher::startNext() {
  constexpr int kMaxRunning = 4;  // the number of worker threads
  while (running_ < kMaxRunning && !queueOrder_.empty()) {
    auto queue = queues_.find(queueOrder_.front());
    queueOrder_.pop_front();
    Password password = std::move(queue->second.front());
    queue->second.pop_front();
    if (queue->second.empty())
      queues_.erase(queue);
    else
      queueOrder_.push_back(queue->first);
    ++running_;
    hashInBackground(
        scope_, password.text, password.setting,
        [this, callback = std::move(password.callback)](const std::string& digest) {
          --running_;
          startNext();
          callback(digest);
        });
  }
}

}  // namespace service
