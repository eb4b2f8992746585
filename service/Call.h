#pragma once
// A request that has been checked: signed, of the right length, and from whom it says.
#include <functional>
#include <vector>

#include "rules/online/Wire.h"
#include "service/Refusal.h"

namespace service {

inline constexpr Refusal kTokenError{"TOKEN_ERROR"}, kNotUnderstood = refusal("NOT_UNDERSTOOD"),
                                                     kTooMany = refusal("TOO_FAST");

struct Call {
  std::int64_t account = 0;  // 0: a guest
  online::Fields fields = {};
  std::size_t language = 0;  // the player's, by its place in texts::kLanguages
  int place = 0;             // the number of this upload within its session
  std::string device = {};   // the device from which somebody signs in, or on which a guest plays
  std::string from = {};     // the address whence it comes; none: this machine
  // The newest word that the player's device has kept, of those with which uploads are answered.
  std::string word = {};
  std::int64_t week = 0;  // the week by the player's own calendar; 0: an older game, which doesn't tell it

  const std::string& text(std::string_view name) const { return online::field(fields, name); }
  bool has(std::string_view name) const;
  int number(std::string_view name, int least, int most) const;    // a text that is no number counts as 0
  std::vector<std::int64_t> numbers(std::string_view name) const;  // the numbers of a list with commas, 100 at most
};

inline std::string placeName(const std::string& from) { return from.empty() ? "this machine" : from; }

// Answers exactly once, at once or later. What `work` changes is kept whole, or not at all when it refuses.
using Finish = std::function<void(std::function<base::Value()> work)>;
using Handler = std::function<void(const Call& call, const Finish& finish)>;

}  // namespace service
