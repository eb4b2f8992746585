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
    bool everywhere = false;           // else heard by this machine alone
    std::filesystem::path packs = {};  // files that anybody may have, below /packs/
    SmallNetwork* network = nullptr;   // played beside the service, for trying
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
    std::string body = {};
    bool asked = false, waits = false;
    std::optional<std::string> answer = {};
  };
  struct Callbacks;
  Service& service_;
  std::filesystem::path packs_;
  SmallNetwork* network_;
  std::map<std::uint64_t, Exchange> exchanges_;
  std::uint64_t newest_ = 0;
  MHD_Daemon* daemon_;
  base::Scope scope_;
};

}  // namespace service
