#pragma once
// A port of this machine alone, to which pages in the player's browser lead back, such as at the end of a sign-in.
#include <functional>
#include <string>
#include <vector>

#include "platform/time/Timers.h"

namespace platform {

class Redirect : public base::Object {
 public:
  // Answers whether a request to this path is the awaited one. Then the browser shows the goodbye; any other request
  // finds nothing.
  using Heard = std::function<bool(const std::string& path)>;
  // Null when the port is not free.
  static base::Ref<Redirect> listen(std::uint16_t port, std::string goodbye, Heard heard);
  void clear() override;

 private:
  class Socket {
   public:
    explicit Socket(int number = -1) : number_(number) {}
    Socket(Socket&& other) noexcept : number_(std::exchange(other.number_, -1)) {}
    Socket& operator=(Socket&& other) noexcept {
      std::swap(number_, other.number_);
      return *this;
    }
    ~Socket();
    int operator*() const { return number_; }

   private:
    int number_;
  };
  struct Guest {
    Socket socket;
    double since;
    std::string request = {};
  };
  void serve();
  bool isServed(Guest& guest);  // true when the browser has its answer, or has hung up

  Socket socket_;
  std::string goodbye_;
  Heard heard_;
  std::vector<Guest> guests_;
  RepeatingTimer timer_{50};
  base::Scope scope_;
};

}  // namespace platform
