#pragma once
// A request that has been checked: signed, of the right length, and from whom it says.
#include <array>
#include <functional>
#include <vector>

#include "engine/texts/Languages.h"
#include "rules/online/Wire.h"

namespace service {

// Thrown by who says no. Players read it, in their own language: it has a text for each, or is a word for the game.
struct Refusal {
  explicit constexpr Refusal(const char* word) { texts.fill(word); }
  template <class... Texts>
    requires(sizeof...(Texts) == texts::kLanguageCount)
  constexpr Refusal(Texts... all) : texts{all...} {}

  std::array<const char*, texts::kLanguageCount> texts = {};
};
inline constexpr Refusal kTokenError{"TOKEN_ERROR"},
    kNotUnderstood{"The request is not valid.", "请求无效。", "잘못된 요청이에요."},
    kTooMany{"Too fast! Please wait a moment.", "太快啦！请稍等一下。", "너무 빨라요! 잠시 기다려 주세요."};

struct Call {
  std::int64_t account = 0;  // 0: a guest
  online::Fields fields = {};
  std::size_t language = 0;  // the player's: en, cn, kr
  int place = 0;             // among the uploads of its session
  std::string device = {};   // from which somebody signs in, or a guest plays
  std::string from = {};     // the address whence it comes; none: this machine
  std::string word = {};     // the newest that his device has kept, of those that answer uploads
  std::int64_t week = 0;     // by the player's own calendar; 0: an older game, which doesn't tell

  const std::string& text(std::string_view name) const { return online::field(fields, name); }
  bool has(std::string_view name) const;
  int number(std::string_view name, int least, int most) const;    // what is none counts as 0
  std::vector<std::int64_t> numbers(std::string_view name) const;  // of a list with commas, 100 at most
};

inline std::string placeName(const std::string& from) { return from.empty() ? "this machine" : from; }

// Answers exactly once, at once or later. What `work` changes is kept whole, or not at all when it refuses.
using Finish = std::function<void(std::function<base::Value()> work)>;
using Handler = std::function<void(const Call& call, const Finish& finish)>;

}  // namespace service
