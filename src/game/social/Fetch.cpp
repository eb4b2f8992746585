/*
 * Sends web requests and brings every outcome into one `FetchResult`, so that callers handle a
 * refused address, a failed request and a reply in the same callback.
 */
#include "game/social/Fetch.h"

#include "platform/data/Json.h"
#include "platform/files/Request.h"

namespace social {

base::Value readJson(const std::string& text) {
  auto value = platform::parseJson(text);
  return value ? *value : base::Value();
}

void fetch(
    const std::string& address, const online::Fields& fields, std::function<void(const FetchResult&)> callback,
    bool post) {
  constexpr double kIdleTimeout = 60000;  // ms without progress; shorter than usual, since the player may be waiting
  // Nothing is sent in this case, and the callback runs before `fetch` returns.
  if (!platform::isSecure(address)) return callback({.error = "the address isn't secure"});
  auto handleResponse = [callback](const platform::Response& response) {
    if (!response.good) return callback({.error = response.error});
    std::string text(base::asText(response.body));
    // Text that isn't JSON is no error here: `error` stays empty and `data` is null, so callers
    // must check `data` themselves.
    callback({.text = text, .data = readJson(text)});
  };
  try {
    platform::Request::start(
        base::Scope::program(), address, handleResponse, {.fields = fields, .post = post, .idleTimeout = kIdleTimeout});
  } catch (const std::exception& error) {
    // An exception at the start becomes an ordinary error result and doesn't reach the caller.
    callback({.error = error.what()});
  }
}

std::function<void(const FetchResult&)> forwardTo(Callback callback, const std::string& errorPrefix) {
  return [=](const FetchResult& result) {
    if (result.error.empty()) return respond(callback, 1, "", result.data);
    respond(callback, -1, errorPrefix + result.error);
  };
}

}  // namespace social
