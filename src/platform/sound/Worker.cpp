#include "platform/sound/Worker.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "base/Log.h"

namespace platform {

struct Worker::State {
  std::mutex mutex;
  std::condition_variable wake;
  std::deque<Message> messages;
  bool ending = false;
  std::thread thread;

  void run(const std::function<std::unique_ptr<Logic>()>& make) {
    std::unique_ptr<Logic> logic = make();
    std::unique_lock lock(mutex);
    while (!ending) {
      wake.wait_for(lock, std::chrono::milliseconds(5), [this] { return ending || !messages.empty(); });
      std::deque<Message> taken = std::exchange(messages, {});
      lock.unlock();
      for (const Message& message : taken) base::guarded("worker", [&] { logic->command(message); });
      logic->turn();
      lock.lock();
    }
  }
};

Worker::Worker(std::function<std::unique_ptr<Logic>()> make) : state_(std::make_shared<State>()) {
  state_->thread = std::thread([state = state_.get(), make = std::move(make)] { state->run(make); });
}

Worker::~Worker() {
  {
    std::lock_guard lock(state_->mutex);
    state_->ending = true;
  }
  state_->wake.notify_one();
  state_->thread.join();
}

void Worker::send(Message message) {
  {
    std::lock_guard lock(state_->mutex);
    state_->messages.push_back(std::move(message));
  }
  state_->wake.notify_one();
}

}  // namespace platform
