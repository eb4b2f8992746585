/*
 * Turns the outcome of an HTTP request into an optional value: text, parsed JSON, or nothing after
 * a failure. The shared instance repeats such single tries through its retry queue until a value
 * arrives or the resends are used up, so a caller hears only the final outcome.
 */
#include "rules/online/FetchUrl.h"

#include "base/Log.h"
#include "base/Random.h"
#include "platform/data/Json.h"

namespace online {

using base::Value;

static std::unique_ptr<FetchUrl> fetcher;

FetchUrl& FetchUrl::getInstance() {
  if (!fetcher) fetcher = std::make_unique<FetchUrl>();
  return *fetcher;
}
void FetchUrl::destroy() { fetcher = nullptr; }

void FetchUrl::request(const std::string& url, const Options& options, Callback callback) {
  attempt(url, options, std::move(callback), 0);
}

void FetchUrl::attempt(const std::string& url, const Options& options, Callback callback, int resends) {
  constexpr int kMaxResends = 11;
  auto handleReply = base::ifAlive(scope_, [=, this](const std::optional<Value>& value) {
    // `resends` is 0 on the first try, so the twelfth failure in a row is the one that reports
    // false, with an empty value.
    if (value || resends == kMaxResends) return callback(value.has_value(), value.value_or(Value()));
    retryQueue_.add([=, this] { attempt(url, options, callback, resends + 1); });
  });
  fetchUrl(url, options, handleReply);
}

void fetchUrl(
    const std::string& url, const FetchUrl::Options& options, std::function<void(std::optional<Value>)> callback) {
  Fields fields = options.fields.value_or(Fields());
  // Added only if the caller gave fields, even an empty list; otherwise the request goes out
  // without any.
  if (options.fields) fields.emplace_back("_random", base::numberText(base::Random::views().next()));
  auto read = [callback, json = options.json](const platform::Response& reply) {
    if (!reply.good) return callback({});
    callback(json ? platform::parseJson(base::asText(reply.body)) : Value(base::asText(reply.body)));
  };
  try {
    platform::Request::start(
        base::Scope::program(), url, read,
        {.fields = std::move(fields), .post = options.post, .idleTimeout = options.timeout});
  } catch (const std::exception& error) {
    // A request that can't even be started counts as failed, so `attempt` queues it again like one
    // without a good reply.
    base::log("Send request error: {}", error.what());
    callback({});
  }
}

}  // namespace online
