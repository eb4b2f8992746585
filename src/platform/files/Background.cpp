#include "platform/files/Background.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "base/Log.h"

namespace platform {
namespace {

// Runs jobs on a few worker threads. Their callbacks run on the main thread, in the order in which the jobs were
// started.
class Workers {
 public:
  struct Job {
    base::Life life;
    std::function<void()> work, done;
    std::function<bool()> portion;
    bool ended = false;
  };

  ~Workers() {
    {
      std::lock_guard lock(mutex_);
      stopping_ = true;
    }
    wake_.notify_all();
    for (std::thread& thread : threads_) thread.join();
  }

  void begin(
      const base::Life& life, std::function<void()> work, std::function<void()> done, std::function<bool()> portion) {
    if (isForgetting_) return;
    auto job = std::make_shared<Job>(Job{life, std::move(work), std::move(done), std::move(portion)});
    jobs_.push_back(job);
    std::lock_guard lock(mutex_);
    if (threads_.size() < kThreads) threads_.emplace_back([this] { run(); });
    waiting_.push_back(std::move(job));
    wake_.notify_one();
  }

  void deliver() {
    // Only handle jobs that exist now. Those that the callbacks start are delivered in a later iteration.
    for (std::size_t left = jobs_.size(); left && ended(*jobs_.front()); --left) {
      if (!runPortion(*jobs_.front())) return;
      std::shared_ptr<Job> job = std::move(jobs_.front());
      jobs_.pop_front();
      if (!job->life.over()) base::guarded("load", job->done);
    }
  }

  bool isBusy() const { return !jobs_.empty(); }

  void finish() {
    std::unique_lock lock(mutex_);
    finished_.wait(
        lock, [this] { return std::all_of(jobs_.begin(), jobs_.end(), [](auto& job) { return job->ended; }); });
  }

  void forgetAll() {
    {
      std::lock_guard lock(mutex_);
      for (auto& job : waiting_) job->ended = true;
      waiting_.clear();
    }
    finish();
    // This destroys callbacks, and with them the objects that they own. Their destructors can't start new jobs.
    isForgetting_ = true;
    std::exchange(jobs_, {});
    isForgetting_ = false;
  }

 private:
  static constexpr std::size_t kThreads = 4;

  bool ended(const Job& job) {
    std::lock_guard lock(mutex_);
    return job.ended;
  }

  static bool runPortion(const Job& job) {
    bool isComplete = true;  // stays true if `portion` throws an exception, which ends the job
    if (job.portion && !job.life.over()) base::guarded("load", [&] { isComplete = job.portion(); });
    return isComplete;
  }

  void run() {
    std::unique_lock lock(mutex_);
    while (true) {
      wake_.wait(lock, [this] { return stopping_ || !waiting_.empty(); });
      if (stopping_) return;
      std::shared_ptr<Job> job = std::move(waiting_.front());
      waiting_.pop_front();
      lock.unlock();
      base::guarded("background work", job->work);
      lock.lock();
      job->ended = true;
      job = nullptr;
      finished_.notify_all();
    }
  }

  // All jobs whose `done` hasn't run yet, in the order of their start. Only the main thread uses this.
  std::deque<std::shared_ptr<Job>> jobs_;
  bool isForgetting_ = false;
  // Jobs that no thread has begun yet. `mutex_` guards this, and the jobs' `ended`.
  std::deque<std::shared_ptr<Job>> waiting_;
  std::mutex mutex_;
  std::condition_variable wake_, finished_;
  std::vector<std::thread> threads_;
  bool stopping_ = false;
};

Workers& workers() {
  static Workers instance;
  return instance;
}

}  // namespace

void inBackground(
    const base::Life& life, std::function<void()> work, std::function<void()> done, std::function<bool()> portion) {
  workers().begin(life, std::move(work), std::move(done), std::move(portion));
}

namespace background {
void deliver() { workers().deliver(); }
bool isBusy() { return workers().isBusy(); }
void finish() { workers().finish(); }
void forgetAll() { workers().forgetAll(); }
}  // namespace background

}  // namespace platform
