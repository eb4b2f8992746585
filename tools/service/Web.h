#pragma once
// Puts the service on the net: takes requests in, brings answers back.
#include <cstdint>

#include "service/Service.h"

struct MHD_Connection;
struct MHD_Daemon;

namespace service {

class Web {
 public:
  // Heard by this machine alone, or `everywhere`. Port 0: any that is free.
  Web(Service& service, std::uint16_t port, bool everywhere = false);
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
  std::map<std::uint64_t, Exchange> exchanges_;
  std::uint64_t newest_ = 0;
  MHD_Daemon* daemon_;
  base::Scope scope_;
};

}  // namespace service
