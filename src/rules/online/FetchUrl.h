#pragma once
// Plain requests to other services than the game's own: no signature, no cipher, no session.
#include <memory>

#include "base/Value.h"
#include "platform/files/Request.h"
#include "rules/online/Resends.h"
#include "rules/online/Wire.h"

namespace online {

class FetchUrl {
 public:
  using Answer = base::Handler<bool, const base::Value&>;
  struct Options {
    bool post = false;
    std::optional<Fields> fields = {};
    bool json = true;  // true: the answer is read as JSON; false: it is the body's text
    double timeout = 120000;
  };

  static FetchUrl& getInstance();
  static void destroy();
  // Resent up to eleven times, one a second. A body that is no JSON counts as no answer.
  void request(const std::string& url, const Options& options, Answer answer);

 private:
  void attempt(const std::string& url, const Options& options, Answer answer, int failedResends);
  Resends resends_{1000};
  base::Scope scope_;
};

// Asks once, without resending.
void fetchUrl(
    const std::string& url, const FetchUrl::Options& options, std::function<void(std::optional<base::Value>)> answer);

}  // namespace online
