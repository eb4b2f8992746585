#pragma once
// Sends requests to a social network, or to a proxy that passes them on.
#include "game/social/ISns.h"
#include "rules/online/Wire.h"

namespace social {

base::Value readJson(const std::string& text);  // null if the text isn't JSON

struct FetchResult {
  std::string error;  // "": success
  std::string text = {};
  base::Value data = {};  // the parsed text, or null if it isn't JSON
};
// Only accepts https, or services on this machine, since the fields may hold access tokens.
void fetch(
    const std::string& address, const online::Fields& fields, std::function<void(const FetchResult&)> callback,
    bool post = false);

// Returns a function for `fetch` that passes the reply on to `callback`, or an error that begins with `errorPrefix`.
std::function<void(const FetchResult&)> forwardTo(Callback callback, const std::string& errorPrefix = "");

}  // namespace social
