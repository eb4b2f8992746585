#pragma once
// A second thread of the program. Messages are copied and arrive in order; nothing is shared.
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

  // What runs over there, one call after another. It must not touch shared objects.
  class Logic {
   public:
    virtual ~Logic() = default;
    virtual void command(const Message& message) = 0;
  };

  explicit Worker(std::function<std::unique_ptr<Logic>()> make);
  ~Worker();                   // ends the thread
  void send(Message message);  // messages sent before the thread runs wait for it
  static void finishAll();     // in stepped time: until all that was sent has been done

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace platform
