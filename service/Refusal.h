#pragma once
// What a player reads when the service refuses his request.
#include <algorithm>
#include <array>
#include <string_view>

#include "engine/texts/Languages.h"

namespace service {

// Thrown to refuse a request. It holds a text in each language, which the player reads, or one word for the game.
struct Refusal {
  explicit constexpr Refusal(std::string_view word) { texts.fill(word); }

  std::array<std::string_view, texts::kLanguageCount> texts = {};
  std::string_view key = {};  // of the texts' row, by which the game knows why
};

// The table content/texts/answers.tsv, which the build writes into the program.
inline constexpr std::string_view kAnswers =
#include "answers.inc"
    ;

constexpr std::string_view cellOf(std::string_view row, std::size_t place) {
  while (place--) row.remove_prefix(std::min(row.find('\t'), row.size() - 1) + 1);
  return row.substr(0, row.find('\t'));
}

// The texts of a row. A key without one does not compile.
consteval Refusal refusal(std::string_view key) {
  std::string_view headings = kAnswers.substr(0, kAnswers.find('\n')), row, rest = kAnswers;
  while (cellOf(row, 0) != key) {
    if (rest.empty()) throw "content/texts/answers.tsv has no such row";
    row = rest.substr(0, rest.find('\n'));
    rest.remove_prefix(row.size() + 1);
  }
  Refusal all(cellOf(row, 1));  // English, where a language has no text
  all.key = cellOf(row, 0);
  for (std::size_t place = 1; !cellOf(headings, place).empty(); ++place)
    if (int language = texts::languageNamed(cellOf(headings, place)); language >= 0)
      if (std::string_view text = cellOf(row, place); !text.empty() && text != "-")
        all.texts[std::size_t(language)] = text;
  return all;
}

}  // namespace service
