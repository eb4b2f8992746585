#pragma once
// A second thread of the program with ordered one-way channels. Messages are copied, nothing is shared.
#include <functional>
#include <memory>

#include "base/Value.h"

namespace platform {

class Worker {
 public:
  // What runs over there. Calls come one after another on the worker's thread; it must not touch shared objects.
  class Logic {
   public:
    virtual ~Logic() = default;
    virtual void command(const base::Value& message) = 0;
    virtual void turn() {}  // several times in a frame's time, also without messages
  };

  Worker(const base::Life& life, std::function<std::unique_ptr<Logic>()> make);
  ~Worker();  // ends the thread

  bool running() const;                  // told on the main thread, once the worker has started
  void send(const base::Value& message);  // before it runs, messages wait and go out then, in order

 private:
  struct State;
  std::shared_ptr<State> state_;
};

}  // namespace platform
