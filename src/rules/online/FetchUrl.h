#pragma once
// Sends ordinary HTTP requests, for example to social networks. Requests to the game service that need a signature or a
// session go through `Client` instead.
#include <memory>

#include "base/Value.h"
#include "platform/files/Request.h"
#include "rules/online/RetryQueue.h"
#include "rules/online/Wire.h"

namespace online {

class FetchUrl {
 public:
  using Callback = base::Handler<bool, const base::Value&>;
  struct Options {
    bool post = false;
    std::optional<Fields> fields = {};
    bool json = true;  // whether to parse the response as JSON, or to return it as text
    double timeout = 120000;
  };

  static FetchUrl& getInstance();
  static void destroy();
  // Sends a request, and resends it up to eleven times, once per second, until it succeeds. Invalid JSON counts as a
  // failure.
  void request(const std::string& url, const Options& options, Callback callback);

 private:
  void attempt(const std::string& url, const Options& options, Callback callback, int resends);
  RetryQueue retryQueue_{1000};
  base::Scope scope_;
};

// Sends a request once. `callback` gets nothing if it fails.
void fetchUrl(
    const std::string& url, const FetchUrl::Options& options, std::function<void(std::optional<base::Value>)> callback);

}  // namespace online
