/*
 * Runs each `Logic` on a thread of its own, which creates it, passes it the queued messages and
 * destroys it. `send` fills the queue, and the mutex guards both the queue and `ending`. A message
 * leaves the queue only once it is handled, so an empty queue means that the worker is idle, which
 * is what `finishAll` waits for.
 */
#include "platform/sound/Worker.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "base/Log.h"

namespace platform {

namespace {
std::vector<Worker*> workers;  // main thread only
}

struct Worker::State {
  std::mutex mutex;
  std::condition_variable wake, idle;
  std::deque<Message> messages;  // the first one stays here until it is handled
  bool ending = false;
  std::thread thread;

  void run(const std::function<std::unique_ptr<Logic>()>& make) {
    std::unique_ptr<Logic> logic = make();
    std::unique_lock lock(mutex);
    while (true) {
      wake.wait(lock, [this] { return ending || !messages.empty(); });
      if (ending) return;
      // Stays valid without the lock: `push_back` doesn't move a deque's elements, and only this
      // thread removes them.
      Message& message = messages.front();
      lock.unlock();
      base::guarded("worker", [&] { logic->command(message); });
      lock.lock();
      messages.pop_front();
      if (messages.empty()) idle.notify_all();
    }
  }
};

Worker::Worker(std::function<std::unique_ptr<Logic>()> make) : state_(std::make_unique<State>()) {
  state_->thread = std::thread([state = state_.get(), make = std::move(make)] { state->run(make); });
  workers.push_back(this);
}

Worker::~Worker() {
  std::erase(workers, this);
  {
    std::lock_guard lock(state_->mutex);
    state_->ending = true;
  }
  state_->wake.notify_one();
  // Waits for the message being handled, since the thread uses `state_` until it ends.
  state_->thread.join();
}

void Worker::send(Message message) {
  {
    std::lock_guard lock(state_->mutex);
    state_->messages.push_back(std::move(message));
  }
  state_->wake.notify_one();
}

void Worker::finishAll() {
  for (Worker* worker : workers) {
    std::unique_lock lock(worker->state_->mutex);
    worker->state_->idle.wait(lock, [&] { return worker->state_->messages.empty(); });
  }
}

}  // namespace platform
