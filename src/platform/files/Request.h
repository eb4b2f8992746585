#pragma once
// Reads an installed file, or sends an HTTP request. The main loop calls `done` once with the result, never before
// `start` has returned. After `close`, or once `life` is over, `done` isn't called any more. Any number of requests can
// run at the same time.
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "base/Bytes.h"
#include "base/Scope.h"

namespace platform {

struct Response {
  bool good = false;
  base::Bytes body;   // also set if the server has returned an error status
  std::string error;  // doesn't contain the address, since that may include access tokens
  int status = 0;     // HTTP status; 0 for files, or if no response came
};

class Request : public base::Object {
 public:
  struct Options {
    // Sent in this order, in the body of a POST or in the query of a GET.
    std::vector<std::pair<std::string, std::string>> fields = {};
    bool post = false;
    std::vector<std::pair<std::string, std::string>> headers = {};
    double idleTimeout = 120000;  // in ms; starts anew whenever data is sent or received; longer after a long `post`
    std::function<void(std::size_t loaded, std::size_t total)> progress = {};  // `total` is 0 if it isn't known
    std::size_t maxBodySize = 512u << 20;  // limit for the body of an HTTP response, in bytes
  };
  using Done = std::function<void(const Response&)>;

  // `address` is the path of an installed file, or an http or https URL. Throws an exception if the request can't even
  // be started, for instance because the URL is invalid.
  static base::Ref<Request> start(const base::Life& life, std::string address, Done done, Options options);
  static base::Ref<Request> start(const base::Life& life, std::string address, Done done) {
    return start(life, std::move(address), std::move(done), Options());
  }
  virtual void close() = 0;

  // Each iteration of the main loop calls this. It continues the HTTP requests, and runs the callbacks of requests and
  // background work that have finished.
  static void deliver();
  static bool running();  // whether any request or background work is unfinished
  // Waits for all file reads and other background work, but not for HTTP requests. The main loop does this when the
  // clock is stepped by hand, so that every run is the same.
  static void finishBackgroundWork();
  // Cancels all requests and background work without calling their callbacks. Called at the end of the program, while
  // the objects that they use still exist.
  static void forgetAll();
};

bool isWebAddress(std::string_view address);
// Whether nobody can read or change a request on its way to this address: it uses https, or stays on this machine.
bool isSecure(std::string_view address);

}  // namespace platform
