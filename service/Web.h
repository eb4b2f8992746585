#pragma once
// Puts the service on the net: takes requests in, brings answers back.
#include <cstdint>

#include "service/Service.h"
#include "service/SmallNetwork.h"

struct MHD_Connection;
struct MHD_Daemon;

namespace service {

class Web {
 public:
  struct Options {
    std::uint16_t port = 0;            // 0: any that is free
    bool everywhere = false;           // true: other machines may connect; false: only this one
    std::filesystem::path packs = {};  // files that anybody may have, below /packs/
    SmallNetwork* network = nullptr;   // a small social network beside the service, for trying things out
    // How many bytes the bodies of all open requests may take together. Beyond that, the place that has most loses its
    // own first.
    std::size_t bodies = 256u << 20;
  };
  Web(Service& service, const Options& options);
  ~Web();
  Web(const Web&) = delete;

  void turn(double longest = 1000);  // waits for something to happen, at most so many ms, then does all of it
  std::uint16_t port() const;

 private:
  struct Exchange {
    std::uint64_t number;
    MHD_Connection* connection;
    std::string from;
    std::string body = {};
    bool dropped = false, asked = false, waits = false;
    std::optional<std::string> answer = {};
  };
  struct Callbacks;
  Service& service_;
  void hold(Exchange& exchange, const std::function<void(std::string& body)>& change);
  void drop();
  std::filesystem::path packs_;
  SmallNetwork* network_;
  std::map<std::uint64_t, Exchange> exchanges_;
  std::uint64_t newest_ = 0;
  std::size_t mostHeld_, held_ = 0;            // bytes of request bodies: the limit, and those held now
  std::map<std::string, std::size_t> heldOf_;  // the same for each place that requests come from
  MHD_Daemon* daemon_;
  base::Scope scope_;
};

}  // namespace service
