#pragma once
// A request that has passed the checks in `Service::check`.
#include <functional>
#include <vector>

#include "rules/online/Wire.h"
#include "service/Refusal.h"

namespace service {

inline constexpr Refusal kTokenError{"TOKEN_ERROR"}, kNotUnderstood = refusal("NOT_UNDERSTOOD"),
                                                     kOtherVersion = refusal("OTHER_VERSION"),
                                                     kTooManyRequests = refusal("TOO_FAST");

struct Call {
  std::int64_t account = 0;  // 0 if the request has no valid login token, for example for guests
  online::Fields fields = {};
  std::size_t language = 0;  // the player's language, as an index of `texts::kLanguages`
  int uploadNumber = 0;      // for uploads: how many the game has sent since it was started
  std::string device = {};  // the random text that identifies the player's device; "" if the request doesn't contain it
  // The player's IP address, or "" for requests from this machine. IPv6 addresses are shortened to the part that all
  // devices of a home network share.
  std::string from = {};
  // For uploads: the newest revision that the player's device knows, see `online::PendingUploads`. For uploads of minor
  // changes: "none".
  std::string revision = {};
  // For scores and rankings: number of the week by the player's calendar. 0 for other requests, and if an older version
  // of the game hasn't sent it.
  std::int64_t week = 0;

  const std::string& text(std::string_view name) const { return online::field(fields, name); }
  bool has(std::string_view name) const;
  // Returns the field's number, clamped to this range. A text that isn't a number counts as 0.
  int number(std::string_view name, int min, int max) const;
  // Reads numbers that are separated by commas. Ignores all after the first 100.
  std::vector<std::int64_t> numbers(std::string_view name) const;
};

inline std::string addressText(const std::string& from) { return from.empty() ? "this machine" : from; }

// Ends a request. A handler calls this exactly once, immediately or later, unless it throws an exception. `work` makes
// the changes and returns the reply. If `work` throws an exception, such as a `Refusal`, all its changes are undone.
using Finish = std::function<void(std::function<base::Value()> work)>;
using Handler = std::function<void(const Call& call, const Finish& finish)>;

}  // namespace service
