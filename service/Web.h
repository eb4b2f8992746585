#pragma once
// The HTTP server of the game service. It passes the requests to `Service`, and sends the replies.
#include <cstdint>
#include <set>

#include "service/FakeNetwork.h"
#include "service/Service.h"
#include "service/Turns.h"

struct MHD_Connection;
struct MHD_Daemon;

namespace service {

class Web {
 public:
  struct Options {
    std::uint16_t port = 0;            // 0: any that is free
    bool everywhere = false;           // true: other machines may connect; false: only this one
    std::filesystem::path packs = {};  // folder with files that everybody can download from /packs/
    FakeNetwork* network = nullptr;    // a fake social network for testing, or null
    // Memory limit for the bodies of all open requests and of replies that aren't sent yet, in bytes. Beyond it, those
    // of the address that uses most memory are dropped.
    std::size_t maxBodyBytes = 256u << 20;
    unsigned maxConnections = 10000;  // further ones have to wait
  };
  Web(Service& service, const Options& options);
  ~Web();
  Web(const Web&) = delete;

  // One iteration of the main loop: waits for an event, at most `longest` ms, and handles everything that is due.
  void runOnce(double longest = 1000);
  std::uint16_t port() const;

 private:
  struct Exchange {  // an HTTP request and its reply
    std::uint64_t number;
    MHD_Connection* connection;
    std::string from;
    std::string body = {};  // of the request, and later of the reply
    bool isDropped = false, isSuspended = false;
    unsigned status = 0;  // HTTP status of the reply; 0 until it exists
  };
  struct Address {
    std::size_t bodyBytes = 0;               // memory for the bodies of its open requests
    std::set<std::uint64_t> exchanges = {};  // the numbers of these requests, the oldest first
  };
  struct Callbacks;
  Exchange& begin(MHD_Connection* connection);
  void end(Exchange& exchange);
  void drop(Exchange& exchange);
  void keepConnectionsFree();
  void changeBody(Exchange& exchange, const std::function<void(std::string& body)>& change);
  void dropLongestBody();

  Service& service_;
  const Options options_;
  std::map<std::uint64_t, Exchange> exchanges_;
  std::uint64_t lastNumber_ = 0;
  std::map<std::string, Address> addresses_;  // all that have open requests
  std::size_t bodyBytes_ = 0;                 // memory for the bodies of all open requests
  Turns turns_;
  MHD_Daemon* daemon_;
  base::Scope scope_;
};

}  // namespace service
