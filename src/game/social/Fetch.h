#pragma once
// One request to a network, or to a service that speaks with one for the game.
#include "game/social/ISns.h"
#include "rules/online/Wire.h"

namespace social {

base::Value readJson(const std::string& text);  // none when the text isn't JSON

struct Fetched {
  std::string error;  // "": it was answered
  std::string text = {};
  base::Value data = {};  // of a text that is JSON
};
// Access tokens travel along, so it goes only where nobody on the way can read them.
void fetch(
    const std::string& address, const online::Fields& fields, std::function<void(const Fetched&)> answer,
    bool post = false);

// What `fetch` is to call, so that `callback` hears what came, or that it failed.
std::function<void(const Fetched&)> passOn(Callback callback, const std::string& failed = "");

}  // namespace social
