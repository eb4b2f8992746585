#include "game/social/Fetch.h"

#include "platform/data/Json.h"
#include "platform/files/Request.h"

namespace social {

base::Value readJson(const std::string& text) {
  auto value = platform::parseJson(text);
  return value ? *value : base::Value();
}

void fetch(
    const std::string& address, const online::Fields& fields, std::function<void(const Fetched&)> answer, bool post) {
  constexpr double kPatience = 60000;  // ms without progress; shorter than usual, since the player may be waiting
  if (!platform::isPrivate(address)) return answer({.error = "the address isn't secure"});
  auto came = [answer](const platform::Response& reply) {
    if (!reply.good) return answer({.error = reply.error});
    std::string text(base::asText(reply.body));
    answer({.text = text, .data = readJson(text)});
  };
  try {
    platform::Request::start(
        base::Scope::program(), address, came, {.fields = fields, .post = post, .idleTimeout = kPatience});
  } catch (const std::exception& error) {
    answer({.error = error.what()});
  }
}

std::function<void(const Fetched&)> passOn(Callback callback, const std::string& failed) {
  return [=](const Fetched& got) {
    if (got.error.empty()) return tell(callback, 1, "", got.data);
    tell(callback, -1, failed + got.error);
  };
}

}  // namespace social
