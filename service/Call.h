#pragma once
// A request whose signature, login token and field lengths were already checked.
#include <functional>
#include <vector>

#include "rules/online/Wire.h"
#include "service/Refusal.h"

namespace service {

inline constexpr Refusal kTokenError{"TOKEN_ERROR"}, kNotUnderstood = refusal("NOT_UNDERSTOOD"),
                                                     kTooManyRequests = refusal("TOO_FAST");

struct Call {
  std::int64_t account = 0;  // 0: a guest
  online::Fields fields = {};
  std::size_t language = 0;  // the player's language, as an index of `texts::kLanguages`
  int uploadNumber = 0;      // for uploads: their number within the session
  std::string device = {};  // the random text that identifies the player's device; "" if the request doesn't contain it
  // The player's IP address, or "" for requests from this machine. IPv6 addresses are shortened to the part that all
  // devices of a home network share.
  std::string from = {};
  // For uploads: the newest revision that the player's device knows, see `online::PendingUploads`.
  std::string revision = {};
  // Number of the week by the player's calendar, or 0 if an older version of the game hasn't sent it.
  std::int64_t week = 0;

  const std::string& text(std::string_view name) const { return online::field(fields, name); }
  bool has(std::string_view name) const;
  int number(std::string_view name, int min, int max) const;  // a text that isn't a number counts as 0
  // Reads numbers that are separated by commas. Ignores all after the first 100.
  std::vector<std::int64_t> numbers(std::string_view name) const;
};

inline std::string addressText(const std::string& from) { return from.empty() ? "this machine" : from; }

// Ends a request. Every handler calls this exactly once, immediately or later. `work` makes the changes and returns the
// reply. If it throws an exception, such as a `Refusal`, all its changes are undone.
using Finish = std::function<void(std::function<base::Value()> work)>;
using Handler = std::function<void(const Call& call, const Finish& finish)>;

}  // namespace service
