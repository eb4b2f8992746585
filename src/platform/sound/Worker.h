#pragma once
// A background thread that handles messages in order.
#include <functional>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "base/Bytes.h"
#include "base/Scope.h"

namespace platform {

class Worker {
 public:
  using Field = std::variant<std::monostate, bool, double, std::string, base::Bytes>;
  using Message = std::vector<Field>;

  // Handles the messages on the background thread. It must not use objects that belong to other threads.
  class Logic {
   public:
    virtual ~Logic() = default;
    virtual void command(const Message& message) = 0;
  };

  explicit Worker(std::function<std::unique_ptr<Logic>()> make);
  ~Worker();                   // ends the thread, even if messages are waiting
  void send(Message message);  // can be called before the thread runs
  static void finishAll();     // waits until all workers are idle; for a clock that is stepped by hand

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace platform
