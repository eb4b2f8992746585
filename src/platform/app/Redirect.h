#pragma once
// A tiny web server that only this machine can reach. After the player has logged in to a social network in the
// browser, the network's page redirects to it, and so the game gets the result.
#include <functional>
#include <string>
#include <vector>

#include "platform/time/Timers.h"

namespace platform {

class Redirect : public base::Object {
 public:
  // Returns whether a request for this path is the expected one. If so, the browser shows the text `goodbye`. Other
  // requests get an error 404.
  using RequestHandler = std::function<bool(const std::string& path)>;
  // Null if the port is in use.
  static base::Ref<Redirect> listen(std::uint16_t port, std::string goodbye, RequestHandler handler);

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
  struct Connection {
    Socket socket;
    double since;
    std::string request = {};
  };
  void serve();
  // Answers the request once it is complete. Returns true if the connection can be closed: the request was answered, it
  // is too large or too slow, or the browser has closed the connection.
  bool handleRequest(Connection& connection);

  Socket socket_;
  std::string goodbye_;
  RequestHandler handler_;
  std::vector<Connection> connections_;
  RepeatingTimer timer_{50};
  base::Scope scope_;
};

}  // namespace platform
