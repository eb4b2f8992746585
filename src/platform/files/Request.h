#pragma once
// Reads a file or an address. Each started request answers exactly once, from the main loop and never within `start`;
// after `close` or the end of its life nothing comes. Any number runs at once.
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "base/Bytes.h"
#include "base/Scope.h"

namespace platform {

struct Response {
  bool good = false;
  base::Bytes body;   // the answer's body, also when the status is an error
  std::string error;  // never holds the address, whose query can carry tokens
  int status = 0;     // of HTTP; 0 for files
};

class Request : public base::Object {
 public:
  struct Options {
    std::vector<std::pair<std::string, std::string>> fields = {};  // in this order; a GET adds them to the query
    bool post = false;
    std::vector<std::pair<std::string, std::string>> headers = {};
    double idleTimeout = 120000;                                               // ms without progress
    std::function<void(std::size_t loaded, std::size_t total)> progress = {};  // total may be 0
    std::size_t largest = 512u << 20;                                          // of an answer from the web; bytes
  };
  using Done = std::function<void(const Response&)>;

  // A path of the installation, or an http or https address. What cannot even be started raises an exception.
  static base::Ref<Request> start(const base::Life& life, std::string address, Done done, Options options);
  static base::Ref<Request> start(const base::Life& life, std::string address, Done done) {
    return start(life, std::move(address), std::move(done), Options());
  }
  virtual void close() = 0;

  static void deliver();  // called by the main loop
  static bool running();  // whether anything is being read, decoded or sent
  // In stepped time a turn first waits for file reads and decodes already begun.
  static void finishFiles();
  // At the end of the program: drops all that runs, unanswered, while what it refers to is still there.
  static void forgetAll();
};

bool isWebAddress(std::string_view address);
// Whether nobody on the way can read or change what travels: over https, or within this machine.
bool isPrivate(std::string_view address);

// Work beside the main thread whose result comes back to it, in order of starting. `work` may make objects, and must
// touch none that the main thread holds.
// `portion` is what only the main thread can do with the result: it is called once a turn until it says that all is
// done, and only then `done` follows.
void inBackground(
    const base::Life& life, std::function<void()> work, std::function<void()> done, std::function<bool()> portion = {});

}  // namespace platform
